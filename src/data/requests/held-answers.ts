// A long answer that hasn't changed isn't sent again. The clinic's platform names its content by a tag. Who reads the same
// address again names the tag of the answer that this page still has, and gets that one if the clinic would send the same.

/** Where an answer came from. It is kept with the answer's copy on the device. */
export type Origin = { path: string; tag: string };

/** Of answers as they came. A list that was changed or put together is another object, and has none. */
const origins = new WeakMap<object, Origin>();

/** By path. They are in memory only as long as a screen shows them. */
const answers = new Map<string, WeakRef<object>>();

export function noteOrigin(answer: unknown, origin: Origin): void {
  if (typeof answer !== "object" || answer === null) return;
  origins.set(answer, origin);
  answers.set(origin.path, new WeakRef(answer));
}

export const originOf = (answer: unknown): Origin | undefined => origins.get(answer as object);

export function heldAnswer(path: string): { answer: unknown; tag: string } | null {
  const answer = answers.get(path)?.deref();
  const origin = originOf(answer);
  return origin ? { answer, tag: origin.tag } : null;
}
