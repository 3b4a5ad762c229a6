/*
 * Checks the drawer's order by building short lists with `at`, whose ids join type and minute
 * (change12), and comparing the ids that groupDrawerNotifications returns. `shown` writes a group
 * as one string, so a single array tells both the order and what was folded.
 */
import { expect, test } from "vitest";
import type { Notification } from "../../../data/records/alerts.ts";
import { groupDrawerNotifications, isGroup } from "./drawer-groups.ts";
import { notification } from "./notification-fixture.ts";

const at = (minute: number, type: Notification["type"], given: Partial<Notification> = {}) =>
  notification(`${type}${minute}`, {
    type,
    createdAt: `2026-03-09T08:${String(minute).padStart(2, "0")}:00.000Z`,
    ...given,
  });

/** A group as "[type: ids]". */
function shown(list: Notification[]) {
  const { pinned, rest } = groupDrawerNotifications(list);
  const entries = rest.map((entry) =>
    isGroup(entry) ? `[${entry.key}: ${entry.items.map(({ id }) => id).join(" ")}]` : entry.id,
  );
  return { pinned: pinned.map(({ id }) => id), rest: entries };
}

test("three notifications of a type fold into a group, in the place of the newest", () => {
  // Three is the least that folds. The group takes its place by its newest item, minute 9, between
  // 12 and 3; the two changes stay single.
  const bookings = [5, 9, 1].map((minute) => at(minute, "new_booking"));
  expect(shown([at(3, "change"), ...bookings, at(12, "change")]).rest).toEqual([
    "change12",
    "[group:new_booking: new_booking9 new_booking5 new_booking1]",
    "change3",
  ]);
});

test("urgent notifications come first, the newest at the top, and never go into a group", () => {
  // Four changes would fold if urgent ones counted; the two that are left are below three.
  const urgent = [at(0, "change", { urgent: true }), at(2, "change", { urgent: true })];
  expect(shown([at(9, "change"), at(8, "change"), ...urgent]).rest).toEqual([
    "change2",
    "change0",
    "change9",
    "change8",
  ]);
});

test("a colleague’s urgent message stays above the arrivals after it, until it is done", () => {
  const arrivals = [at(8, "arrived", { urgent: true }), at(9, "arrived", { urgent: true })];
  const warning = at(3, "chat", { urgent: true });
  expect(shown([...arrivals, warning]).rest).toEqual(["chat3", "arrived9", "arrived8"]);
  // With `doneAt` set the warning no longer waits, so time alone decides and minute 3 goes below 9
  // and 8.
  const done = { ...warning, doneAt: "2026-03-09T08:10:00.000Z" };
  expect(shown([...arrivals, done]).rest).toEqual(["arrived9", "arrived8", "chat3"]);
});

test("pinned notifications, urgent or not, have a list of their own and keep their order", () => {
  const pinned = [at(1, "note", { pinned: true }), at(4, "note", { pinned: true, urgent: true })];
  expect(shown([...pinned, at(3, "note"), at(2, "note")])).toEqual({
    pinned: ["note1", "note4"],
    rest: ["note3", "note2"],
  });
});

test("notifications of the same moment keep their order", () => {
  // Equal times compare as 0, and both the grouping by type and the sort then keep the given
  // order.
  expect(shown([at(1, "note"), at(1, "chat"), at(1, "change")]).rest).toEqual(["note1", "chat1", "change1"]);
});
