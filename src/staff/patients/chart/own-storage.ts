// What this device and this page keep about a patient's chart, beside the records.
import { deviceStorage } from "../../../data/device-storage.ts";
import { moveMemory } from "../../../data/page-memory.ts";
import type { Id } from "../../../data/records/session.ts";

/** The open tab and section. */
export const TAB_PREFIX = "dc_profile_tab:";
/** Hidden examinations. */
export const HIDDEN_PREFIX = "dc_sp_off:";

/** What somebody has half typed. */
export const draftName = (patientId: Id): string => `chart:${patientId}`;

/** The clinic has given another id to a patient who was added on this device. */
export function renameChart(from: Id, to: Id): void {
  moveMemory(draftName(from), draftName(to));
  for (const prefix of [TAB_PREFIX, HIDDEN_PREFIX]) {
    const text = deviceStorage.read(prefix + from);
    if (text === null) continue;
    deviceStorage.write(prefix + to, text);
    deviceStorage.remove(prefix + from);
  }
}

const RETIRED = [
  "dc_dock",
  "dc_dockflow",
  "dc_secopen",
  "dc_profcols",
  "dc_chip_bar_open",
  "dc_chip_fab_open",
];
const DONE = "dc_dock_retired";

/** Removes what earlier layouts of the chart have stored, once for the device. */
export function removeRetiredLayouts(): void {
  if (deviceStorage.read(DONE) === "1") return;
  for (const key of RETIRED) deviceStorage.remove(key);
  deviceStorage.removeAll("dc_railpin:");
  deviceStorage.write(DONE, "1");
}
