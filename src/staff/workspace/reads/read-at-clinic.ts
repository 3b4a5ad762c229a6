// The clinic's own answer, never this device's copy: for what has to be right at this moment, such as an allergy. Everything
// on the screen that shows the same record gets it too.
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { isOfflineReadFailure, sampleReadSignals } from "../../../data/offline/reads/read-signals.ts";
import { announceRevalidated } from "../../../data/offline/reads/revalidation.ts";
import { settledWrites } from "../../../data/requests/api-fetch.ts";
import { forgetRunningReads } from "../../../data/requests/shared-reads.ts";
import { keyOfRead } from "./use-read.ts";

type Answer<Name extends keyof ClinicData> = Awaited<ReturnType<ClinicData[Name]>>;

/** Null when the clinic can't be reached. Fails when it refuses. */
export async function readAtClinic<Name extends keyof ClinicData>(
  db: ClinicData,
  name: Name,
  ...args: Parameters<ClinicData[Name]>
): Promise<Answer<Name> | null> {
  const question = keyOfRead(name, ...args);
  const method = db[name] as (...args: Parameters<ClinicData[Name]>) => Promise<Answer<Name>>;
  try {
    while (true) {
      // The clinic may have answered a read that is under way before a colleague's change.
      forgetRunningReads();
      const writesBefore = settledWrites();
      const [answer, signals] = sampleReadSignals(() => method(...args), { isForClinic: true });
      const value = await answer;
      if (signals.servedFromCache) return null;
      // Otherwise it may lack a write that the screen already shows.
      if (writesBefore === settledWrites()) {
        announceRevalidated(question, { ok: true, value });
        return value;
      }
    }
  } catch (error) {
    if (isOfflineReadFailure(error)) return null;
    announceRevalidated(question, { ok: false, error });
    throw error;
  }
}
