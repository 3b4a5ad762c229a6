// A new record carries a reference, so that the server makes it once however often it is sent. Somebody who saves the
// same again because nobody knew what became of it means the same record; after a clear answer it is another one.
import { newClientRef } from "../../requests/client-ref.ts";
import { isRetryable, statusOf } from "../../requests/request-errors.ts";
import { markScope } from "../scope.ts";

/** References of creations without a clear answer, by person and content. */
const unclear = new Map<string, string>();

export async function withClientRef<Answer>(
  content: unknown[],
  create: (clientRef: string) => Promise<Answer>,
  /** Of an answer that reports a refusal as a value. */
  refusalOf: (answer: Answer) => number | null | undefined = () => undefined,
): Promise<Answer> {
  const record = JSON.stringify([markScope().account, ...content]);
  const clientRef = unclear.get(record) ?? newClientRef();
  const settle = (status: number | null | undefined) => {
    if (status !== undefined && isRetryable(status)) unclear.set(record, clientRef);
    else unclear.delete(record);
  };
  try {
    const answer = await create(clientRef);
    settle(refusalOf(answer));
    return answer;
  } catch (error) {
    settle(statusOf(error));
    throw error;
  }
}

/** They hold what was typed. */
export function forgetClientRefs(): void {
  unclear.clear();
}
