// A long answer that hasn't changed isn't sent again. The clinic's platform names its content by a tag. Who reads the same
// address again names the tag of the answer that this page still has, and gets that one if the clinic would send the same.
import { untilForgotten } from "../page-memory.ts";

/** Where an answer came from. It is kept with the answer's copy on the device. */
export type Origin = { path: string; tag: string };

/** Of answers as they came. A list that was changed or put together is another object, and has none. */
const origins = new WeakMap<object, Origin>();

/** By path. They are in memory only as long as a screen shows them. After a sign-out nobody gets them. */
const answers = new Map<string, { answer: WeakRef<object>; life: AbortSignal }>();

export function noteOrigin(answer: unknown, origin: Origin): void {
  if (typeof answer !== "object" || answer === null) return;
  origins.set(answer, origin);
  answers.set(origin.path, { answer: new WeakRef(answer), life: untilForgotten() });
}

export const originOf = (answer: unknown): Origin | undefined => origins.get(answer as object);

export function heldAnswer(path: string): { answer: unknown; tag: string } | null {
  const held = answers.get(path);
  const answer = held?.life.aborted ? undefined : held?.answer.deref();
  const origin = originOf(answer);
  return origin ? { answer, tag: origin.tag } : null;
}
