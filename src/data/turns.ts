// Work that takes turns, so that a long list doesn't send hundreds of requests at once, or fill a phone's memory.
import { ofSession } from "./requests/of-session.ts";

/** The returned function begins a piece of it when it is its turn. By then nobody may want it any more: it fails instead. */
export function createTurns(atOnce: number) {
  const turns = ofSession(() => ({ free: atOnce, waiting: [] as (() => void)[] }));
  return async function inTurn<Answer>(
    isWanted: () => boolean,
    work: () => Promise<Answer>,
  ): Promise<Answer> {
    const own = turns();
    if (own.free > 0) own.free--;
    else await new Promise<void>((begin) => own.waiting.push(begin));
    try {
      if (!isWanted()) throw new Error("Nobody wants this any more");
      return await work();
    } finally {
      const next = own.waiting.shift();
      if (next) next();
      else own.free++;
    }
  };
}
