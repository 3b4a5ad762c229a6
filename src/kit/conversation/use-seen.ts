// Which messages of a conversation somebody has seen: an answer counts only for those.
import { type RefObject, useLayoutEffect, useRef } from "react";

/** A message that comes just before somebody presses Send is not read yet. */
const READ_MS = 1000;

/**
 * The returned function looks at what is in view, and answers the id of the newest message seen so far, or "". Seen is what
 * was there when the person typed last, at `typedAt`, or what has been there for a while.
 */
export function useSeen(area: RefObject<HTMLElement | null>, messages: { id: string }[]) {
  const since = useRef<Map<string, number>>(null);
  const seenId = useRef("");

  useLayoutEffect(() => {
    // Whoever opens a conversation sees what is in it.
    const now = since.current ? performance.now() : Number.NEGATIVE_INFINITY;
    since.current ??= new Map();
    for (const { id } of messages) if (!since.current.has(id)) since.current.set(id, now);
  }, [messages]);

  return (typedAt = 0): string => {
    const end = area.current?.getBoundingClientRect().bottom ?? 0;
    const latest = Math.max(typedAt, performance.now() - READ_MS);
    const drawn = [...(area.current?.querySelectorAll<HTMLElement>("[data-msg-id]") ?? [])];
    const inView = drawn.findLast((row) => {
      const wasThere = (since.current?.get(row.dataset.msgId ?? "") ?? latest) <= latest;
      return wasThere && row.offsetHeight > 0 && row.getBoundingClientRect().bottom <= end + 1;
    });
    const placeOf = (sought = "") => messages.findIndex(({ id }) => id === sought);
    const newest = inView?.dataset.msgId;
    if (newest && placeOf(newest) > placeOf(seenId.current)) seenId.current = newest;
    return placeOf(seenId.current) < 0 ? "" : seenId.current;
  };
}
