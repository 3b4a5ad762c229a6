// Stops waiting for an answer after a while, although the request may still reach the server. Stops at once when the
// page leaves because the session is over: no answer will come then, and a write must be safe on the device before the
// page is gone.
import { onAuthLoss } from "../../requests/auth-lost.ts";
import { expectAnswer, whenSilent } from "../../requests/silence.ts";
import { withinTime } from "../../requests/within-time.ts";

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
