// Whether an answer is so new that nothing has to be read again for somebody who comes back to the page. Whoever goes to and
// fro between two windows would otherwise fill a slow line with the same answers.
import { settledWrites } from "../../../data/requests/api-fetch.ts";

const NEW_MS = 5000;
/** An answer that is on its way counts too, but not forever. */
const UNDER_WAY_MS = 30_000;

export type Freshness = ReturnType<typeof createFreshness>;

export function createFreshness() {
  let until = 0;
  let writes = -1;
  return {
    noteAsked(): void {
      until = Date.now() + UNDER_WAY_MS;
      writes = settledWrites();
    },
    /** A failed read is repeated at the next opportunity. */
    noteEnd(isAnswered: boolean): void {
      until = isAnswered ? Date.now() + NEW_MS : 0;
    },
    /** Never after a write on this device: somebody may have changed the same record in another tab. */
    isFresh(): boolean {
      const left = until - Date.now();
      // The clock may have been set back.
      return writes === settledWrites() && left > 0 && left <= UNDER_WAY_MS;
    },
  };
}
