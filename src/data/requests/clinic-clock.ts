// The clinic's clock, which is the platform's. That of a device may be wrong by hours, and receipts stand in the order of
// their times.

/** An answer may take this long, so a smaller difference says nothing about the device's clock. */
const SLOW_ANSWER_MS = 60_000;

let aheadMs = 0;

/** To be called with every answer: its head says when it was made. */
export function noteClinicTime({ headers }: Response): void {
  const ahead = Date.parse(headers.get("date") ?? "") - Date.now();
  if (!Number.isNaN(ahead)) aheadMs = Math.abs(ahead) > SLOW_ANSWER_MS ? ahead : 0;
}

/** In milliseconds since the epoch. Before the first answer it is the device's own time. */
export const clinicNow = (): number => Date.now() + aheadMs;
