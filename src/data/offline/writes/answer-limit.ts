// Stops waiting for an answer after a while, although the request may still reach the server. Stops at once when the
// page leaves because the session is over: no answer will come then, and a write must be safe on the device before the
// page is gone.
import { onAuthLoss } from "../../requests/auth-lost.ts";

export const ANSWER_LIMIT_MS = 30_000;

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
