import { expect, test } from "vitest";
import { page } from "vitest/browser";
import type { WantedBookings } from "../../../data/api/clinic/bookings.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import { renderStaff } from "../staff-fixture.tsx";
import { type BookingsRead, useBookings } from "./use-bookings.ts";

const WEEKS = { from: "2026-02-28T21:00:00.000Z", to: "2026-03-28T21:00:00.000Z" };
const NEXT_DAY = "2026-03-10T09:00:00.000Z";

let bookings: BookingsRead;

function Shown() {
  bookings = useBookings("2026-03-09", WEEKS);
  return <output>{bookings.read.value?.map(({ id, slotStart }) => `${id}:${slotStart}`).join(" ")}</output>;
}

test("a booking that somebody moves to another day while the weeks are on their way is still known", async () => {
  let told = [
    { id: "a", slotStart: "2026-03-09T09:00:00.000Z" },
    { id: "b", slotStart: "2026-03-09T10:00:00.000Z" },
  ] as Reservation[];
  const weeks = Promise.withResolvers<void>();
  const listReservations = async ({ from = "", to = "" }: WantedBookings = {}) => {
    if (from === WEEKS.from) await weeks.promise;
    return told.filter(({ slotStart }) => from <= slotStart && slotStart < to);
  };
  await renderStaff(<Shown />, { db: { listReservations } });
  const shown = () => expect.element(page.getByRole("status").first());
  await shown().toMatchTextContent(`a:${told[0]?.slotStart} b:${told[1]?.slotStart}`);

  const move = (rows: Reservation[]) =>
    rows.map((row) => (row.id === "a" ? { ...row, slotStart: NEXT_DAY } : row));
  told = move(told);
  bookings.read.change(move);
  await shown().toMatchTextContent(`a:${NEXT_DAY} b:${told[1]?.slotStart}`);
  weeks.resolve();
  await expect.poll(() => bookings.read.isLoading).toBe(false);
  await shown().toMatchTextContent(`a:${NEXT_DAY} b:${told[1]?.slotStart}`);
});
