import { expect, test } from "vitest";
import { page } from "vitest/browser";
import type { WantedBookings } from "../../../data/api/clinic/bookings.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import { renderStaff } from "../staff-fixture.tsx";
import { type BookingsRead, useBookings } from "./use-bookings.ts";

const WEEKS = { from: "2026-02-28T21:00:00.000Z", to: "2026-03-28T21:00:00.000Z" };
/**
 * Shares no day with `WEEKS`, so 2026-04-09 can become known only through the read of that day.
 */
const LATER = { from: "2026-03-31T21:00:00.000Z", to: "2026-04-28T21:00:00.000Z" };
const NEXT_DAY = "2026-03-10T09:00:00.000Z";

/**
 * Set anew by each render, so the test gets the hook's latest result.
 */
let bookings: BookingsRead;

function Shown({ day = "2026-03-09", weeks = WEEKS }) {
  bookings = useBookings(day, weeks);
  return <output>{bookings.read.value?.map(({ id, slotStart }) => `${id}:${slotStart}`).join(" ")}</output>;
}

test("a booking that somebody moves to another day while the weeks are on their way is still known", async () => {
  let told = [
    { id: "a", slotStart: "2026-03-09T09:00:00.000Z" },
    { id: "b", slotStart: "2026-03-09T10:00:00.000Z" },
  ] as Reservation[];
  const weeks = Promise.withResolvers<void>();
  const listReservations = async ({ from = "", to = "" }: WantedBookings = {}) => {
    // The start of the span tells the reads apart. That of the single day matches neither and is
    // answered at once.
    if (from === WEEKS.from) await weeks.promise;
    if (from === LATER.from) await new Promise(() => {});
    return told.filter(({ slotStart }) => from <= slotStart && slotStart < to);
  };
  const { show } = await renderStaff(<Shown />, { db: { listReservations } });
  const shown = () => expect.element(page.getByRole("status").first());
  await shown().toMatchTextContent(`a:${told[0]?.slotStart} b:${told[1]?.slotStart}`);

  const move = (rows: Reservation[]) =>
    rows.map((row) => (row.id === "a" ? { ...row, slotStart: NEXT_DAY } : row));
  told = move(told);
  // "a" leaves the day's rows, and the weeks aren't there yet. The hook has to keep it apart as
  // moved out, or it would vanish from the screen.
  bookings.read.change(move);
  await shown().toMatchTextContent(`a:${NEXT_DAY} b:${told[1]?.slotStart}`);
  weeks.resolve();
  await expect.poll(() => bookings.read.isLoading).toBe(false);
  await shown().toMatchTextContent(`a:${NEXT_DAY} b:${told[1]?.slotStart}`);

  // Once the weeks have told of it, what they say counts, also while those of another month are on their way.
  const moved = "2026-03-11T09:00:00.000Z";
  told = told.map((row) => (row.id === "a" ? { ...row, slotStart: moved } : row));
  // Now "a" is on 11 March at the clinic, while the move noted here said 10 March.
  await bookings.read.reload();
  await shown().toMatchTextContent(`a:${moved} b:${told[1]?.slotStart}`);
  // The day is needed alone again, so moved bookings are laid over the last weeks once more. Had
  // the old move been kept, "a" would jump back to 10 March.
  await show(<Shown day="2026-04-09" weeks={LATER} />);
  await expect.poll(() => bookings.isKnown("2026-04-09")).toBe(true);
  await shown().toMatchTextContent(`a:${moved} b:${told[1]?.slotStart}`);
});
