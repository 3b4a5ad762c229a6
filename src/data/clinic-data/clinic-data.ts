// The one object through which the staff screens read and write the clinic's records.
import { type ClinicData, createClinicSource } from "../api/clinic-source.ts";
import { withOfflineLayer } from "../offline/offline-layer.ts";

export type { ClinicData };

let data: ClinicData | undefined;

/** With the device's copies and waiting writes; the same object on every call of the page. */
export function getClinicData(): ClinicData {
  data ??= withOfflineLayer(createClinicSource());
  return data;
}
