// Stops waiting for an answer after a while, although the request may still reach the server. Stops at once when the
// page leaves because the session is over: no answer will come then, and a write must be safe on the device before the
// page is gone. What becomes of a write also tells whether the clinic can be reached.
import { onAuthLoss } from "../../requests/auth-lost.ts";
import { statusOf } from "../../requests/request-errors.ts";
import { answersSoFar, expectAnswer, whenSilent } from "../../requests/silence.ts";
import { withinTime } from "../../requests/within-time.ts";
import { isOfflineReadFailure } from "../reads/read-signals.ts";
import { markReachable, markUnreachable } from "../sync-status.ts";

export const ANSWER_LIMIT_MS = 30_000;

export const withinLimit = <Answer>(
  answer: Promise<Answer>,
  complaint: string,
  watch: (giveUp: () => void) => () => void = onAuthLoss,
): Promise<Answer> => withinTime(answer, ANSWER_LIMIT_MS, () => new Error(complaint), watch);

/** For what somebody waits for: it also stops as soon as the clinic is silent. */
export const unlessSilent = <Answer>(answer: Promise<Answer>, complaint: string): Promise<Answer> =>
  expectAnswer(
    withinLimit(answer, complaint, (giveUp) => {
      const ends = [onAuthLoss(giveUp), whenSilent(giveUp)];
      return () => {
        for (const end of ends) end();
      };
    }),
  );

/**
 * Sends a write, and notes by what becomes of it whether the clinic can be reached. An answer alone doesn't tell: it may be a
 * proxy's.
 */
export async function noteReach<Answer>(send: () => Promise<Answer>): Promise<Answer> {
  const before = answersSoFar();
  const noteAnswers = () => {
    if (answersSoFar() > before) markReachable();
  };
  try {
    const answer = await send();
    noteAnswers();
    return answer;
  } catch (error) {
    if (statusOf(error) !== null) noteAnswers();
    else if (isOfflineReadFailure(error)) markUnreachable();
    throw error;
  }
}
