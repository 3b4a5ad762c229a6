import { beginningOf } from "../../data/tables/message-length.ts";

/**
 * What a full field keeps when somebody writes or pastes into it: all that was there, and as much of what is new as a message
 * may have.
 */
export function withinLength(before: string, next: string): string {
  if (next.length <= before.length || beginningOf(next) === next) return next;
  let start = 0;
  while (start < before.length && before[start] === next[start]) start++;
  let after = 0;
  while (after < before.length - start && before.at(-1 - after) === next.at(-1 - after)) after++;
  const [head, added, tail] = [
    next.slice(0, start),
    next.slice(start, next.length - after),
    next.slice(next.length - after),
  ];
  return head + beginningOf(head + tail + added).slice(head.length + tail.length) + tail;
}
