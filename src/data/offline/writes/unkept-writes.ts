// Writes under way that lie in no queue, such as a new booking: they are lost when the page is closed before the clinic
// has them. So the browser asks the person first.
import { unansweredWrites } from "../../requests/api-fetch.ts";
import { onAuthLoss } from "../../requests/auth-lost.ts";
import { isLeaving } from "../../tables/leaving.ts";

/** Requests of this page that the queue would send again. */
let kept = 0;

/** To be called with the answer to every write that lies in the queue. */
export function noteKept<Answer>(answer: Promise<Answer>): Promise<Answer> {
  let isOver = false;
  const end = () => {
    if (!isOver) kept -= 1;
    isOver = true;
    stopListening();
  };
  kept += 1;
  // after the loss of a session, requests never settle
  const stopListening = onAuthLoss(end);
  answer.then(end, end);
  return answer;
}

export const countUnkept = (): number => Math.max(0, unansweredWrites().length - kept);

globalThis.addEventListener?.("beforeunload", (event) => {
  if (countUnkept() > 0 && !isLeaving()) event.preventDefault();
});
