// Writes that would be lost with the page: those that lie in no queue, such as a new booking, until the clinic has answered,
// and the others until they lie there. So people are asked first.
import { watchLosses } from "../../page-losses.ts";
import { noteWork, unansweredWrites } from "../../requests/api-fetch.ts";
import { newClientRef } from "../../requests/client-ref.ts";

/**
 * For a write that is on its way into the queue: it counts from the press, although no request is sent yet. `write` gets a
 * function to call as soon as the write is safe there, or a request counts for it.
 */
export function noteUntilKept<Answer>(write: (end: () => void) => Promise<Answer>): Promise<Answer> {
  const isKept = Promise.withResolvers<void>();
  void noteWork(isKept.promise);
  const end = () => isKept.resolve();
  const answer = write(end);
  answer.then(end, end);
  return answer;
}

const LONG_WORK = "tvr.long-work.";
const ofThisPage = `${LONG_WORK}${newClientRef()}.`;

/**
 * For work that takes minutes, such as an upload: a sign-out in another tab would end it too, and asks first. The page
 * holds a lock for it, which the browser takes away when the page is closed.
 */
export function noteLongWork(work: Promise<unknown>): void {
  void noteWork(work);
  // Whoever started the work tells what went wrong.
  const end = work.catch(() => {});
  void navigator.locks?.request(ofThisPage + newClientRef(), () => end);
}

export async function countLongWorkElsewhere(): Promise<number> {
  const held = (await navigator.locks?.query())?.held ?? [];
  return held.filter(({ name = "" }) => name.startsWith(LONG_WORK) && !name.startsWith(ofThisPage)).length;
}

watchLosses(() => (unansweredWrites().length > 0 ? { what: "change" } : null));
