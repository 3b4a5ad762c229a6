// What people do with one of the clinic's files: one thing at a time. What went wrong stands on the card until they do the
// next, and is told in a toast to those who have left the card.
import { useState } from "react";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

/** `words`: what to say when something goes wrong. `stored`: what the card knows of the clinic's file. */
export function useFileWrites<Fault extends string, Stored>(words: Record<Fault, string>, stored: Stored) {
  const { showFailure } = useStaff();
  const { busy, run } = useOneWrite();
  const isHere = useIsHere();
  const [fault, setFault] = useState<{
    name: Fault;
    isOver?: (stored: Stored) => boolean;
    why?: string;
  } | null>(null);
  return {
    busy,
    fault: fault && !fault.isOver?.(stored) ? (fault.why ?? words[fault.name]) : null,
    begin: (action: () => Promise<void>) =>
      run(async () => {
        setFault(null);
        await action();
      }),
    /**
     * `isOver`: perhaps only the answer got lost. Says whether the clinic has the change after all. `why`: the platform's own
     * words.
     */
    tell: (name: Fault, isOver?: (stored: Stored) => boolean, why?: string) =>
      isHere.current ? setFault({ name, isOver, why }) : showFailure(why ?? words[name]),
  };
}
