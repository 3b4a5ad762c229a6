// What the team wrote more than 12 months ago. Whoever reads a conversation backwards gets a year at a time.
import { useCallback, useMemo, useState } from "react";
import { isPendingId } from "../../data/offline/read-policy.ts";
import type { CommsMessage } from "../../data/records/messages.ts";
import type { Older } from "../../kit/conversation/OlderMessages.tsx";
import { useStaff } from "../workspace/staff-context.tsx";

export type OlderComms = ReturnType<typeof useOlderComms>;

/** `newest`: the clinic's list of the last 12 months, the newest first, as are all lists here. */
export function useOlderComms(newest: CommsMessage[]) {
  const { db } = useStaff();
  /** Begins with the list of the last 12 months as it was then: that moves on with the months. */
  const [known, setKnown] = useState<CommsMessage[]>([]);
  const [state, setState] = useState<Older["state"]>("more");
  const withOlder = useCallback((list: CommsMessage[]) => joinYears(list, known), [known]);
  const all = useMemo(() => withOlder(newest), [withOlder, newest]);

  /** Goes back until there is a message of this kind, or none at all. */
  async function readOn(isWanted: (message: CommsMessage) => boolean): Promise<void> {
    setState("loading");
    let read = all.filter(({ id }) => !isPendingId(id));
    try {
      for (;;) {
        const before = read.at(-1)?.createdAt ?? new Date().toISOString();
        const year = (await db.getOlderComms(before)).filter(({ createdAt }) => createdAt < before);
        read = [...read, ...year];
        setKnown(read);
        if (year.length === 0) return setState("whole");
        if (year.some(isWanted)) return setState("more");
      }
    } catch {
      setState("failed");
    }
  }

  return { all, state, readOn, withOlder };
}

/** The newer list as it is, and of the other one what is older than that. */
export function joinYears(newest: CommsMessage[], known: CommsMessage[]): CommsMessage[] {
  const first = newest.at(-1)?.createdAt ?? "~";
  return [...newest, ...known.filter(({ createdAt }) => createdAt < first)];
}
