// The staff data source as the screens use it: kept reads and waiting writes go through this folder, and every
// method understands the ids of records that were made on this device.
import type { ClinicData } from "../api/clinic-source.ts";
import { noteWork } from "../requests/api-fetch.ts";
import { isFromQueue } from "../requests/from-queue.ts";
import { idbSupported } from "./device/indexed-db.ts";
import { READ_POLICY } from "./read-policy.ts";
import { catchUpFully } from "./reads/catch-up.ts";
import { readThroughMethod } from "./reads/read-through.ts";
import { workingScope } from "./scope.ts";
import { wireConnectivityEvents } from "./sync-status.ts";
import { drain, wireDrainTriggers } from "./writes/drain.ts";
import { refreshDepth } from "./writes/queue-depth.ts";
import { setReplayTarget } from "./writes/replay-lanes.ts";
import { keepDirect } from "./writes/taken-writes.ts";
import { WRITE_POLICY } from "./writes/write-policy.ts";
import { writeThroughMethod } from "./writes/write-through.ts";

type Method = (...args: unknown[]) => Promise<unknown>;

/** They read tables that are part of the app. */
const WITHOUT_REQUEST: readonly (keyof ClinicData)[] = ["getGlyphCategories", "getSpecialtySections"];

/** Every other method changes something at the clinic. */
const IS_READ = /^(get|list|find|count)/;

let wrapped: ClinicData | null = null;

/** Made by the first call in a page; later ones get the same object. */
export function withOfflineLayer(source: ClinicData): ClinicData {
  if (wrapped) return wrapped;
  setReplayTarget(source);
  if (idbSupported()) {
    wireConnectivityEvents();
    wireDrainTriggers();
    void refreshDepth();
    void drain();
  }
  const names = Object.keys(source) as (keyof ClinicData)[];
  wrapped = Object.fromEntries(names.map((name) => [name, wrap(source, name)])) as ClinicData;
  return wrapped;
}

function wrap(source: ClinicData, name: keyof ClinicData): Method {
  const method = source[name] as Method;
  if (READ_POLICY[name]) return (...args) => readThroughMethod(source, name, args);
  if (WRITE_POLICY[name]) return (...args) => writeThroughMethod(source, name, args);
  if (WITHOUT_REQUEST.includes(name)) return method;
  if (IS_READ.test(name)) return async (...args) => method(...(await catchUpFully(name, args)));
  return async (...args) => {
    // Then it has waited for the older ones already.
    if (isFromQueue()) return method(...args);
    // It counts as unsent from the press, until its request does.
    const known = await noteWork(catchUpFully(name, args));
    const scope = workingScope();
    const answer = await method(...known);
    void keepDirect(scope, name, known, answer);
    return answer;
  };
}
