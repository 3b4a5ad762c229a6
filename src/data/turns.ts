// Work that takes turns, so that a long list doesn't send hundreds of requests at once, or fill a phone's memory.

/** The returned function begins a piece of it when it is its turn. By then nobody may want it any more: it fails instead. */
export function createTurns(atOnce: number) {
  let free = atOnce;
  const waiting: (() => void)[] = [];
  return async function inTurn<Answer>(
    isWanted: () => boolean,
    work: () => Promise<Answer>,
  ): Promise<Answer> {
    if (free > 0) free--;
    else await new Promise<void>((begin) => waiting.push(begin));
    try {
      if (!isWanted()) throw new Error("Nobody wants this any more");
      return await work();
    } finally {
      const next = waiting.shift();
      if (next) next();
      else free++;
    }
  };
}
