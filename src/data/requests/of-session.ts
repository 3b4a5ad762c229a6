// Requests of an ended session never settle. So a note of what is under way belongs to the session in which it was begun.
// In the next one nothing waits for it, also when the same person has signed in again without loading the page anew.
import { heldSessionId } from "./held-session.ts";

/**
 * The returned function gives what `create` has made for the present session. Call it when the request begins: what is noted
 * later may already lie in the next session.
 */
export function ofSession<Value>(create: () => Value): () => Value {
  let made: { session: string | null; value: Value } | null = null;
  return () => {
    const session = heldSessionId();
    if (!made || made.session !== session) made = { session, value: create() };
    return made.value;
  };
}
