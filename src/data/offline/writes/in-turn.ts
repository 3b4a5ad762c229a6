const turns = new Map<string, Promise<unknown>>();

/** Runs what comes under one name strictly one after another, whatever becomes of each. */
export function inTurn<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  const before = turns.get(name) ?? Promise.resolve();
  const mine = before.then(run, run);
  turns.set(name, mine);
  return mine;
}
