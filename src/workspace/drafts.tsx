// What somebody has begun to type stays when they look at another file, another tab or another screen, and shows again
// when they come back. It lies in the page's memory, which belongs to one person at one clinic.
//
//   <DraftKeeper name={`chart:${patientId}`}>            around the screen
//   const [text, setText] = useDraft("complaint", "")     in place of useState
import {
  createContext,
  type Dispatch,
  type ReactNode,
  type SetStateAction,
  useContext,
  useEffect,
  useRef,
  useState,
} from "react";
import { isSame } from "../data/is-same.ts";
import { forget, recall, remember, scopeTo } from "../data/page-memory.ts";
import { useStaff } from "./staff-context.tsx";

const DRAFT_MS = 12 * 60 * 60_000;

/** By name, only what differs from an untouched screen. */
type Parts = Map<string, unknown>;

const Context = createContext<Parts | null>(null);

export function DraftKeeper({ name, children }: { name: string; children: ReactNode }) {
  const { clinic, clinician } = useStaff().session;
  const [parts] = useState((): Parts => {
    scopeTo(clinic.id, clinician.id);
    return new Map(recall<Parts>(name, DRAFT_MS));
  });
  useEffect(() => {
    // The time counts from when the screen is left.
    return () => (parts.size > 0 ? remember(name, new Map(parts)) : forget(name));
  }, [name, parts]);
  return <Context value={parts}>{children}</Context>;
}

/** Like `useState`. Outside a `DraftKeeper` it is nothing more. */
export function useDraft<Value>(part: string, nothing: Value): [Value, Dispatch<SetStateAction<Value>>] {
  const parts = useContext(Context);
  const untouched = useRef(nothing);
  const [value, setValue] = useState(() => (parts?.has(part) ? (parts.get(part) as Value) : nothing));
  useEffect(() => {
    if (isSame(value, untouched.current)) parts?.delete(part);
    else parts?.set(part, value);
  }, [parts, part, value]);
  return [value, setValue];
}
