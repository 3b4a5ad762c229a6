// What the team wrote more than 12 months ago. Whoever reads a conversation backwards gets a year at a time.
import { useCallback, useEffect, useEffectEvent, useMemo, useState } from "react";
import { isPendingId } from "../../data/offline/read-policy.ts";
import type { CommsMessage } from "../../data/records/messages.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import type { Older } from "../../kit/conversation/OlderMessages.tsx";
import type { Read } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";

const NONE: never[] = [];

const ELEVEN_MONTHS_MS = 335 * 86_400_000;

/** `newest`: the clinic's list of the last 12 months, the newest first, as are all lists here. */
export function useOlderComms({ value, signals }: Read<CommsMessage[]>) {
  const newest = value ?? NONE;
  const { db } = useStaff();
  /** Begins with the list of the last 12 months as it was then: that moves on with the months. */
  const [known, setKnown] = useState<CommsMessage[]>([]);
  /** Null until there may be older ones. */
  const [state, setState] = useState<Older["state"] | null>(null);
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

  /** Where nobody wrote in the first of the 12 months, as in a new clinic, there is hardly anything older. */
  const askWhetherWhole = useEffectEvent(async () => {
    const before = newest.findLast(({ id }) => !isPendingId(id))?.createdAt ?? new Date().toISOString();
    const isYoung = Date.parse(before) > clinicNow() - ELEVEN_MONTHS_MS;
    const isWhole = isYoung && (await db.getOlderComms(before).catch(() => null))?.length === 0;
    setState((now) => now ?? (isWhole ? "whole" : "more"));
  });
  const isRead = value !== undefined && !signals.servedFromCache;
  useEffect(() => {
    if (isRead) void askWhetherWhole();
  }, [isRead]);

  return { all, state, readOn, withOlder };
}

/** The newer list as it is, and of the other one what is older than that. */
export function joinYears(newest: CommsMessage[], known: CommsMessage[]): CommsMessage[] {
  const first = newest.at(-1)?.createdAt ?? "~";
  return [...newest, ...known.filter(({ createdAt }) => createdAt < first)];
}
