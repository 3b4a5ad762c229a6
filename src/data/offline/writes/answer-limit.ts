// How long a write may go without an answer before it counts as unanswered. It may arrive all the same. When the page
// leaves because the session is over no answer will come: what was written must be safe before the page is gone.
import { onAuthLoss } from "../../requests/auth-lost.ts";

const ANSWER_LIMIT_MS = 30_000;

export async function withinLimit<Answer>(answer: Promise<Answer>, complaint: string): Promise<Answer> {
  const limit = Promise.withResolvers<never>();
  const giveUp = () => limit.reject(new Error(complaint));
  const timer = setTimeout(giveUp, ANSWER_LIMIT_MS);
  const stopListening = onAuthLoss(giveUp);
  try {
    return await Promise.race([answer, limit.promise]);
  } finally {
    clearTimeout(timer);
    stopListening();
  }
}
