// When the clinic and each of its doctors can be booked, as staff read and set it. Both calls fail unless the server
// has done what was asked.
import type { BookingAvailability, BookingHours } from "../records/bookings.ts";
import { readAnswer, readAnswerOrNull } from "../requests/api-fetch.ts";
import { staffFailure } from "../requests/request-errors.ts";
import { staffFetch } from "../requests/staff-fetch.ts";
import { withinTime } from "../requests/within-time.ts";

const NAME = "/booking-availability";
const PATH = `/api/staff${NAME}`;

/** Only the days that changed, and how their writer has seen them. */
export type HoursChanges = Omit<Partial<BookingHours>, "days"> & {
  days: Partial<BookingHours["days"]>;
  seen?: object;
};

/**
 * Only what changed. A doctor whose `availability` is null follows the clinic's hours; `seen` is then how the writer has
 * seen the doctor's own days.
 */
export type AvailabilityChanges = {
  bookingHours?: HoursChanges;
  team?: { teamId: string; availability: HoursChanges | null; seen?: object }[];
};

/** After this time the call fails, so that the person can try again. */
const LIMIT_MS = 20_000;

export const readBookingAvailability = (): Promise<BookingAvailability> => request({ cache: "no-store" });

/** Returns what is stored now. Fails, as `changedMeanwhile` tells, when a colleague has changed one of these days. */
export async function writeBookingAvailability(changes: AvailabilityChanges): Promise<BookingAvailability> {
  const answer = await request({
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify(changes),
  });
  if (answer.ok !== true) throw staffFailure(NAME, "not stored");
  return answer;
}

const request = (init: RequestInit) => withinTime(answerTo(init), LIMIT_MS);

async function answerTo(init: RequestInit): Promise<BookingAvailability & { ok?: boolean }> {
  const response = await staffFetch(PATH, init);
  if (!response.ok) throw staffFailure(NAME, response.status, await readAnswerOrNull(response, PATH));
  const answer = await readAnswer<(BookingAvailability & { ok?: boolean }) | null>(response, PATH);
  if (!answer) throw staffFailure(NAME, "no answer");
  return answer;
}
