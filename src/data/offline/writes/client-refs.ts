// A new record carries a reference, so that the server makes it once, however often it is sent. When it is unclear
// whether saving worked, and the person saves the same again, they mean the same record, and it keeps its reference.
// After a clear answer the same content is another record.
import { newClientRef } from "../../requests/client-ref.ts";
import { isRetryable, statusOf } from "../../requests/request-errors.ts";
import { markScope } from "../scope.ts";

/** References of creations without a clear answer, by person and content. */
const unclear = new Map<string, string>();

export async function withClientRef<Answer>(
  content: unknown[],
  create: (clientRef: string) => Promise<Answer>,
  /** The status of an answer that reports a refusal as a value; undefined for a success. */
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

/** For a sign-out, because they contain what the person has typed. */
export function forgetClientRefs(): void {
  unclear.clear();
}
