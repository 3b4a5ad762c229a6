import { noteWork } from "../../requests/api-fetch.ts";
import { onAuthLoss } from "../../requests/auth-lost.ts";
import { heldSessionId } from "../../requests/held-session.ts";

const turns = new Map<string, Promise<unknown>>();

/** Runs functions with the same name one after another. One that fails does not stop the next. */
export function oneAfterAnother<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  const before = turns.get(name) ?? Promise.resolve();
  const mine = before.then(run, run);
  turns.set(name, mine);
  return mine;
}

/** The same for what somebody has changed. While it waits for its turn it counts as unsent, because it lies nowhere yet. */
export function inTurn<Result>(name: string, save: () => Promise<Result>): Promise<Result> {
  const wait = Promise.withResolvers<void>();
  void noteWork(wait.promise);
  // The one before may have lost its session, and then never settles. In the next session nothing waits for it.
  const stopListening = onAuthLoss(wait.resolve);
  return oneAfterAnother(`${heldSessionId()} ${name}`, () => {
    stopListening();
    wait.resolve();
    return save();
  });
}
