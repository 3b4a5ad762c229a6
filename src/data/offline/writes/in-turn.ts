const turns = new Map<string, Promise<unknown>>();

/** Runs functions with the same name one after another. One that fails does not stop the next. */
export function inTurn<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  const before = turns.get(name) ?? Promise.resolve();
  const mine = before.then(run, run);
  turns.set(name, mine);
  return mine;
}
