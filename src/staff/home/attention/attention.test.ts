/*
 * Checks how the home's attention list is built and where its alerts lead. The first test passes
 * notes, bookings and notifications through homeAttentionItems and then groupHomeAttention, so the
 * order of the rows and their merging are checked together. The others give alertTarget one
 * notification and a small set of loaded notes and bookings, and compare the path it returns, or
 * undefined when the alert leads nowhere.
 */
import { expect, test } from "vitest";
import type { Notification } from "../../../data/records/alerts.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Note } from "../../../data/records/chart.ts";
import { notification } from "../../workspace/notifications/notification-fixture.ts";
import { alertTarget } from "./alert-target.ts";
import { groupHomeAttention, homeAttentionItems } from "./attention-items.ts";

const note = (id: string, patientId = "p1") => ({ id, patientId }) as Note;
const booking = (id: string, fields: Partial<Reservation> = {}) => ({ id, ...fields }) as Reservation;
/**
 * The given fields are spread last, so a case could still override the urgency.
 */
const urgent = (id: string, given: Partial<Notification>) => notification(id, { urgent: true, ...given });

test("colleagues’ urgent messages come first, then notes, late and missed bookings, and other urgent alerts; repeated ones share a row", () => {
  const items = homeAttentionItems({
    notes: [note("a")],
    overdue: [booking("b")],
    noShows: [booking("b"), booking("c")],
    notifications: [
      urgent("1", { type: "chat", body: "Call the lab" }),
      urgent("2", { type: "change", body: "Call the lab" }),
      notification("calm", { type: "chat", body: "Call the lab" }),
      urgent("read", { type: "chat", body: "Call the lab", readAt: "2026-03-09T08:01:00.000Z" }),
      urgent("3", { type: "chat", body: "Call the lab" }),
      urgent("4", { type: "chat", body: undefined }),
      urgent("5", { type: "chat", body: "" }),
      urgent("6", { type: "chat", body: "Call the lab", writer: "Hala" }),
    ],
  });
  // Four from the note and the three booking entries, six from the urgent unread notifications.
  // The calm one and the read one are dropped before any grouping.
  expect(items).toHaveLength(10);
  const rows = groupHomeAttention(items).map(({ key, members }) => [key, members.map(({ id }) => id).join()]);
  // Messages 1 and 3 have the same type, text and writer, so they merge; 6 has another writer and
  // stays apart. A missing body and an empty one count as the same, hence 4 with 5. Booking b
  // keeps two rows because its key includes the reason.
  expect(rows).toEqual([
    ["n-1", "1,3"],
    ["n-4", "4,5"],
    ["n-6", "6"],
    ["note-a", ""],
    ["r-b-overdue", ""],
    ["r-b-no_show", ""],
    ["r-c-no_show", ""],
    ["n-2", "2"],
  ]);
});

/**
 * Both bookings start at 21:30 UTC, which is 00:30 on 10 March in Baghdad. So r1 opens 10 March,
 * while r2 opens 9 March because its own dayKey wins over the time. The note "loose" has no
 * patient, so no chart can be opened for it.
 */
const known = {
  notes: [note("n1"), note("n2", "p2"), note("loose", "")],
  reservations: [
    booking("r1", { slotStart: "2026-03-09T21:30:00.000Z" }),
    booking("r2", { slotStart: "2026-03-09T21:30:00.000Z", dayKey: "2026-03-09" }),
  ],
  areMoreComing: false,
  tz: "Asia/Baghdad",
};

test.each<[Partial<Notification>, string | undefined]>([
  [{ type: "chat", ref: "m1", audience: "everyone" }, "chat /app/chats?thread=all"],
  [{ type: "chat", ref: "m1", toStaffId: "hala" }, "chat /app/chats?thread=team:hala"],
  [{ type: "username", ref: "u1" }, "requests /app/settings?section=team"],
  [{ type: "note", ref: "n1" }, "profile /app/profiles/p1?section=notes"],
  [{ type: "note", ref: "gone" }, undefined],
  [{ type: "note", ref: "loose" }, undefined],
  [
    { type: "note", ref: "n1", refKind: "annotation", refAnnotationId: "n2" },
    "profile /app/profiles/p2?section=notes",
  ],
  [{ type: "note", ref: "n1", refKind: "annotation" }, undefined],
  [{ type: "note", ref: "n1", refKind: "unknown" }, undefined],
  [{ type: "arrived", ref: "r1" }, "booking /app/reservations?date=2026-03-10&res=r1"],
  [{ type: "new_booking", ref: "r2" }, "booking /app/reservations?date=2026-03-09&res=r2"],
  [{ type: "change", ref: "of next year" }, undefined],
  [{ type: "change", ref: "p3", refKind: "patient" }, "profile /app/profiles/p3"],
  [{ type: "password", ref: "r1" }, undefined],
])("an alert with %j leads to %s", (given, expected) => {
  // Kind and path are joined into one string so that each case fits on a line; undefined stays
  // undefined.
  const target = alertTarget(notification("1", given), known);
  expect(target ? `${target.kind} ${target.path}` : undefined).toBe(expected);
});

test("while other days' bookings are on their way, an alert leads to the appointment book, which waits for them", () => {
  // The same kind of ref gives undefined in the cases above, where areMoreComing is false. Here
  // the booking may still arrive, so the path carries its id but no date.
  const alert = notification("1", { type: "change", ref: "of next week" });
  const path = "/app/reservations?res=of next week";
  expect(alertTarget(alert, { ...known, areMoreComing: true })).toEqual({ kind: "booking", path });
});
