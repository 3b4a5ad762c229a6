// The clinic's clock, which is the platform's. That of a device may be wrong by hours, and receipts stand in the order of
// their times. The device remembers how wrong it is, for when the app is opened without a network.
import { deviceStorage } from "../device-storage.ts";

const KEY = "tvr_clinic_clock_ahead";

/** An answer may take this long, so a smaller difference says nothing about the device's clock. */
const SLOW_ANSWER_MS = 60_000;

let aheadMs: number | undefined;

/** To be called with every answer: its head says when it was made. */
export function noteClinicTime({ headers }: Response): void {
  const answeredAt = Date.parse(headers.get("date") ?? "");
  if (Number.isNaN(answeredAt) || Math.abs(answeredAt - clinicNow()) < SLOW_ANSWER_MS) return;
  aheadMs = answeredAt - Date.now();
  deviceStorage.write(KEY, String(aheadMs));
}

/** In milliseconds since the epoch. Before the first answer ever it is the device's own time. */
export const clinicNow = (): number => toClinicTime(Date.now());

/** What the clinic's clock showed when this device's showed `here`, unless somebody has set the device's since. */
export function toClinicTime(here: number): number {
  aheadMs ??= Number(deviceStorage.read(KEY)) || 0;
  return here + aheadMs;
}
