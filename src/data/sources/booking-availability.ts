// When the clinic and each of its doctors can be booked, as staff read and set it. Both calls fail unless the server
// has done what was asked.
import type { BookingAvailability } from "../records/bookings.ts";
import { apiFetch, readAnswer } from "../requests/api-fetch.ts";

const PATH = "/api/staff/booking-availability";

/** Only what changed. A doctor without hours of his own follows the clinic's. */
export type AvailabilityChanges = {
  bookingHours?: BookingAvailability["bookingHours"];
  team?: Pick<NonNullable<BookingAvailability["team"]>[number], "teamId" | "availability">[];
};

export async function readBookingAvailability(): Promise<BookingAvailability> {
  return answerIn(await apiFetch(PATH, { cache: "no-store" }));
}

/** Answers what holds now. */
export async function writeBookingAvailability(changes: AvailabilityChanges): Promise<BookingAvailability> {
  const response = await apiFetch(PATH, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify(changes),
  });
  const answer = await answerIn(response);
  if (answer.ok !== true) throw new Error("/booking-availability → not stored");
  return answer;
}

async function answerIn(response: Response): Promise<BookingAvailability & { ok?: boolean }> {
  if (!response.ok) throw new Error(`/booking-availability → ${response.status}`);
  const answer = await readAnswer<(BookingAvailability & { ok?: boolean }) | null>(response, PATH);
  if (!answer) throw new Error("/booking-availability → no answer");
  return answer;
}
