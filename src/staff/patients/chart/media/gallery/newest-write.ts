// For texts that are saved while somebody types: written one after another, so that an older text never arrives last.
import { withinLimit } from "../../../../../data/offline/writes/answer-limit.ts";
import { inTurn } from "../../../../../data/offline/writes/in-turn.ts";

const newest = new Map<string, symbol>();

/**
 * Resolves to false when a newer write of the same thing has been asked for meanwhile. Only that one's outcome counts, and
 * of those that wait for their turn only the newest is sent.
 */
export function writeNewest(thing: string, write: () => Promise<unknown>): Promise<boolean> {
  const own = Symbol(thing);
  const isNewest = () => newest.get(thing) === own;
  newest.set(thing, own);
  return inTurn(`newest ${thing}`, async () => {
    if (!isNewest()) return false;
    try {
      await withinLimit(write(), "the text was not saved in time");
    } catch (error) {
      if (isNewest()) throw error;
    }
    return isNewest();
  });
}
