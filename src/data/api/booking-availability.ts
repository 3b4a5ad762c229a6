// When the clinic and each of its doctors can be booked, as staff read and set it. Both calls fail unless the server
// has done what was asked.
import type { BookingAvailability } from "../records/bookings.ts";
import { readAnswer } from "../requests/api-fetch.ts";
import { staffFetch } from "../requests/staff-fetch.ts";
import { withinTime } from "../requests/within-time.ts";

const PATH = "/api/staff/booking-availability";

/** Only what changed. A doctor whose `availability` is null follows the clinic's hours. */
export type AvailabilityChanges = {
  bookingHours?: BookingAvailability["bookingHours"];
  team?: Pick<NonNullable<BookingAvailability["team"]>[number], "teamId" | "availability">[];
};

/** After this time the call fails, so that the person can try again. */
const LIMIT_MS = 20_000;

export const readBookingAvailability = (): Promise<BookingAvailability> => request({ cache: "no-store" });

/** Returns what is stored now. */
export async function writeBookingAvailability(changes: AvailabilityChanges): Promise<BookingAvailability> {
  const answer = await request({
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify(changes),
  });
  if (answer.ok !== true) throw new Error("/booking-availability → not stored");
  return answer;
}

const request = (init: RequestInit) => withinTime(answerTo(init), LIMIT_MS);

async function answerTo(init: RequestInit): Promise<BookingAvailability & { ok?: boolean }> {
  const response = await staffFetch(PATH, init);
  if (!response.ok) throw new Error(`/booking-availability → ${response.status}`);
  const answer = await readAnswer<(BookingAvailability & { ok?: boolean }) | null>(response, PATH);
  if (!answer) throw new Error("/booking-availability → no answer");
  return answer;
}
