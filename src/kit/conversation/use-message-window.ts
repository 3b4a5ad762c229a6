// Which messages of a conversation are drawn. At first these are the newest ones, and those that come later.
import { useState } from "react";

/** How many messages show at first, and how many more each time somebody comes near the first or last of them. */
const STEP = 40;
/** How many messages show above one that somebody goes to. */
const ABOVE = 10;

export function useMessageWindow(messages: { id: string }[]) {
  /** The ids of the first and the last one. Without the last one, all up to the newest are drawn. */
  const [ends, setEnds] = useState<{ first?: string; last?: string }>({});
  const placeOf = (id: string | undefined) => messages.findIndex((message) => message.id === id);
  const [first, last] = [placeOf(ends.first), placeOf(ends.last)];
  const end = last < 0 ? messages.length : last + 1;
  const start = first < 0 ? Math.max(0, end - STEP) : first;

  const show = (from: number, to: number) =>
    setEnds({
      first: messages[Math.max(0, from)]?.id,
      last: to < messages.length ? messages[to - 1]?.id : undefined,
    });

  return {
    start,
    end,
    /** Adds older messages. */
    growUp: () => show(start - STEP, end),
    /** Adds newer ones, when somebody has gone to an old message. */
    growDown: () => show(start, end + STEP),
    /** Draws the message too. From one that is far away, the messages between aren't drawn: they may be thousands. */
    include(id: string): void {
      const place = placeOf(id);
      if (place < start) show(place - ABOVE, place + STEP < start ? place + STEP : end);
      else if (place >= end) show(place - STEP < end ? start : place - STEP, place + ABOVE);
    },
    reset: () => setEnds({}),
  };
}
