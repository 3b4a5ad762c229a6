/*
 * Checks that the list on screen survives late answers, double entries and refused clearings.
 * `shown` stands in for the React state that the list operations write to, and each test starts
 * with the same three notifications.
 */
import type { SetStateAction } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { Notification } from "../../data/records/alerts.ts";
import { clearNotificationOptimistic } from "./clear-notification.ts";
import { notification } from "./notification-fixture.ts";
import { listOperations } from "./notification-list.ts";

/**
 * Takes a single digit only: `at(9)` is 09:00, which makes `a` the newest and `c` the oldest.
 */
const at = (hour: number) => ({ createdAt: `2026-03-09T0${hour}:00:00.000Z` });
const [a, b, c] = [notification("a", at(9)), notification("b", at(8)), notification("c", at(7))];

let shown: Notification[];
/**
 * Holds the resolver of each open read, so that a test decides when and with what the server
 * answers.
 */
let answers: ((list: Notification[]) => void)[];
const db = {
  getNotifications: () => new Promise<Notification[]>((resolve) => void answers.push(resolve)),
  clearNotification: vi.fn<() => Promise<Notification | null>>(),
};
let list: ReturnType<typeof listOperations>;

beforeEach(() => {
  shown = [a, b, c];
  answers = [];
  list = listOperations(db, (next: SetStateAction<Notification[]>) => {
    shown = typeof next === "function" ? next(shown) : next;
  });
});

test("what is put back takes its place by time, and nothing stands there twice", () => {
  list.removeNotifications(["b"]);
  // `b` returns between its neighbours, while the "older" copy of `a` is dropped because that id
  // is already listed.
  list.restoreNotifications([b, { ...a, body: "older" }]);
  expect(shown).toEqual([a, b, c]);
});

test("an answer from before a change is asked for again", async () => {
  const read = list.readNotifications();
  list.removeNotifications(["a"]);
  // This answer still has `a`, removed after the read began. It must lead to a second request and
  // not bring `a` back.
  answers[0]?.([a, b, c]);
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  expect(shown).toEqual([b, c]);
  answers[1]?.([b]);
  expect(await read).toEqual([b]);
  expect(shown).toEqual([b]);
});

test.each([
  ["clears", () => Promise.resolve(a), [b, c], 0],
  ["no longer knows", () => Promise.resolve(null), [b, c], 0],
  ["refuses to clear", () => Promise.reject(new Error("→ 500")), [a, b, c], 1],
])("a notification that the server %s", async (_what, answer, left, complaints) => {
  db.clearNotification.mockImplementation(answer);
  const onError = vi.fn();
  clearNotificationOptimistic({ db, n: a, onError, ...list });
  // Gone before the server has answered, whatever the answer will be.
  expect(shown).toEqual([b, c]);
  // A timer runs after the settled promises' callbacks, so a refusal has been handled by then.
  await new Promise((done) => setTimeout(done));
  expect(shown).toEqual(left);
  expect(onError).toHaveBeenCalledTimes(complaints);
});
