import { isRetryable, statusOf } from "./request-errors.ts";

/** When no clear answer came, sends once more. Only for what changes nothing the second time: perhaps the answer was lost. */
export const orAgain = <Answer>(send: () => Promise<Answer>): Promise<Answer> =>
  send().catch((error) => {
    if (isRetryable(statusOf(error))) return send();
    throw error;
  });
