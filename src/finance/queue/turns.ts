// Reads that take turns, so that a long list doesn't send hundreds of requests at once.

/** The returned function begins a read when it is its turn. By then nobody may want it any more: it fails instead. */
export function createTurns(atOnce: number) {
  let free = atOnce;
  const waiting: (() => void)[] = [];
  return async function inTurn<Answer>(
    isWanted: () => boolean,
    read: () => Promise<Answer>,
  ): Promise<Answer> {
    if (free > 0) free--;
    else await new Promise<void>((begin) => waiting.push(begin));
    try {
      if (!isWanted()) throw new Error("Nobody wants this any more");
      return await read();
    } finally {
      const next = waiting.shift();
      if (next) next();
      else free++;
    }
  };
}
