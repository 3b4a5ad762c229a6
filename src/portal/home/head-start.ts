// Begins to read the home while the portal still finds out whose it is: on a slow line patients see their visits a
// second sooner. Nobody but the patient whose session this device has noted gets the answer.
import { getPatientPortalData } from "../../data/api/portal/portal-data.ts";
import { deviceStorage } from "../../data/device-storage.ts";
import type { Id } from "../../data/records/session.ts";
import { isPreviewing } from "../../data/requests/portal-preview.ts";
import { SESSION_KEY } from "../provider/boot.ts";
import { type HomeReading, readHome } from "./home-data.ts";

/** Later the home is read anew. */
const GOOD_FOR_MS = 20_000;

type Begun = { userId: Id; at: number; reading: HomeReading };

let begun: Begun | null = begin();

function begin(): Begun | null {
  const userId = deviceStorage.read(SESSION_KEY);
  // An operator's preview would read another patient's.
  if (!userId || isPreviewing()) return null;
  const reading = readHome(getPatientPortalData());
  // The home reads again then.
  Promise.all(Object.values(reading)).catch(() => {});
  return { userId, at: performance.now(), reading };
}

/**
 * For when nobody turns out to be signed in: the session may be that of another patient than the device has noted, and
 * so what is being read.
 */
export function dropHeadStart(): void {
  begun = null;
}

/** Only for the first reading of the page. */
export function takeHeadStart(userId: Id): HomeReading | null {
  const taken = begun;
  begun = null;
  const isGood = taken?.userId === userId && performance.now() - taken.at < GOOD_FOR_MS;
  return isGood ? taken.reading : null;
}
