/*
 * Drives the hook through a small list that prints each row as `id:status:name`, so that a single
 * text shows both the rows read and the changes laid over them. The tests hold back or reject the
 * answers of `send` and of the list read by hand, which fixes the order in which they arrive. The
 * read of the screen and the hook's second look after a lost answer use the same mock, so what it
 * returns stands for what the clinic has saved.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { Reservation } from "../../../data/records/bookings.ts";
import { ApiNetworkError } from "../../../data/requests/api-fetch.ts";
import { renderStaff } from "../staff-fixture.tsx";
import { useClinicRead } from "./use-read.ts";
import { type ChangeOutcome, useRowChanges } from "./use-row-changes.ts";

const row = (id: string, fields: Partial<Reservation> = {}) =>
  ({ id, status: "booked", name: id, ...fields }) as Reservation;

const listReservations = vi.fn<() => Promise<Reservation[]>>();
/**
 * Set anew on each render, so the tests reach the rows and functions of the latest one.
 */
let list: ReturnType<typeof useRowChanges<Reservation>> & { reload: () => Promise<void> };

function List() {
  const read = useClinicRead("listReservations");
  list = { ...useRowChanges(read, listReservations), reload: read.reload };
  return <output>{list.rows.map(({ id, status, name }) => `${id}:${status}:${name}`).join(" ")}</output>;
}

const shown = () => expect.element(page.getByRole("status").first());
/**
 * The error counts as an offline failure, which turns the outcome into "unreachable" instead of
 * "refused".
 */
const noAnswer = () => Promise.reject(new ApiNetworkError("/", false, null));

// Waits for the rows before a test begins, because a change to a row that is not shown yet would
// end as "absent".
beforeEach(async () => {
  listReservations.mockReset().mockResolvedValue([row("a"), row("b")]);
  await renderStaff(<List />, { db: { listReservations } });
  await shown().toMatchTextContent("a:booked:a b:booked:b");
});

test("a change shows at once, and no answer from before it undoes it", async () => {
  const saved = Promise.withResolvers<Partial<Reservation>>();
  const old = Promise.withResolvers<Reservation[]>();
  const arriving = list.change("a", { status: "arrived" }, () => saved.promise);
  await shown().toMatchTextContent("a:arrived:a b:booked:b");
  expect([...list.changing]).toEqual(["a"]);

  // Asked for before the change was saved, answered after it.
  listReservations.mockReturnValueOnce(old.promise);
  void list.reload();
  listReservations.mockResolvedValue([row("a", { status: "arrived" }), row("b", { name: "new" })]);
  saved.resolve({ status: "arrived", patientId: "p" });
  expect((await arriving).outcome).toBe("ok");
  // This late answer has `a` booked and `b` named "old". The text awaited below has neither, and
  // its "new" can come only from the later read.
  old.resolve([row("a"), row("b", { name: "old" })]);
  await shown().toMatchTextContent("a:arrived:a b:booked:new");
});

// A rename is left waiting while a second change of the same row fails. The failed one must give
// back the status and leave the name alone.
test("a refused change takes back its own fields only, and says whether the clinic could be reached", async () => {
  const outcomes = ["refused", "unreachable"] as ChangeOutcome[];
  const refusals = [() => Promise.resolve(null), noAnswer];
  for (const [place, refuse] of refusals.entries()) {
    const name = Promise.withResolvers<Partial<Reservation>>();
    const renaming = list.change("a", { name: `new ${place}` }, () => name.promise);
    // The list still has `a` booked, so the second look doesn't find "canceled" there and the
    // failure stands.
    expect((await list.change("a", { status: "canceled" }, refuse)).outcome).toBe(outcomes[place]);
    await shown().toMatchTextContent(`a:booked:new ${place} b:booked:b`);
    // The clinic's list has to hold the new name before the rename is answered, since reads from
    // then on are shown without the patch.
    listReservations.mockResolvedValue([row("a", { name: `new ${place}` }), row("b")]);
    // An empty object is an answer too: saved, with no further fields to lay over the row. Null
    // would mean refused.
    name.resolve({});
    expect((await renaming).outcome).toBe("ok");
  }
  const send = vi.fn();
  expect((await list.change("gone", {}, send)).outcome).toBe("absent");
  expect(send).not.toHaveBeenCalled();
});

test("when one change of a row is saved, another one that is on its way stays", async () => {
  const name = Promise.withResolvers<Partial<Reservation>>();
  const renaming = list.change("a", { name: "new" }, () => name.promise);
  // The clinic's row `a` still has its old name, so "new" below can come only from the waiting
  // patch. "read" on `b` proves that a fresh list has arrived beneath it.
  listReservations.mockResolvedValue([row("a", { status: "arrived" }), row("b", { name: "read" })]);
  expect((await list.change("a", { status: "arrived" }, async () => ({}))).outcome).toBe("ok");
  await shown().toMatchTextContent("a:arrived:new b:booked:read");
  name.resolve({});
  expect((await renaming).outcome).toBe("ok");
});

test("a change whose answer was lost counts when the clinic has it", async () => {
  const moved = { slotStart: "2026-03-09T09:00:00.000Z", confirmedAt: "2026-03-09T08:00:00.000Z" };
  // `confirmedAt` is a second later than the one sent. For names ending in "At" it is enough that
  // both sides have a value, while `slotStart` has to be equal. Row `b` is missing, which is how
  // the removal below is found to be saved.
  listReservations.mockResolvedValue([row("a", { ...moved, confirmedAt: "2026-03-09T08:00:01.000Z" })]);
  expect((await list.change("a", moved, noAnswer)).outcome).toBe("ok");
  expect((await list.change("b", null, noAnswer)).outcome).toBe("ok");
  await shown().toMatchTextContent("a:booked:a");
});
