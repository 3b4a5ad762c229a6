/*
 * Drives `useClinicRead` through a small component and checks which answers reach the screen. The
 * fake `getVisits` leaves its promises open in `asked`, in the order of the calls, so a test
 * decides which read ends first, from the clinic or from a copy, or fails. The component puts its
 * latest result into `read`, which the tests poll, because answers are drawn some time after they
 * arrive. `asked` has to be empty when a test starts, as the tests pick reads by their index.
 */
import { afterEach, expect, test, vi } from "vitest";
import {
  currentSignals,
  noteCacheServe,
  OfflineReadUnavailableError,
} from "../../data/offline/reads/read-signals.ts";
import { accepts, announceRevalidated, currentRepainter } from "../../data/offline/reads/revalidation.ts";
import { markReachable, markUnreachable } from "../../data/offline/sync-status.ts";
import type { Visit } from "../../data/records/patients.ts";
import { type Given, renderStaff, SESSION } from "../staff-fixture.tsx";
import { type Read, reloadScreen, useClinicRead, verdictOf } from "./use-read.ts";

/**
 * The cast is enough here because the tests only look at ids.
 */
const visits = (...ids: string[]) => ids.map((id) => ({ id }) as Visit);

/** Every read waits until the test ends it. */
type Asked = Record<"answer" | "answerFromCopy", (value: Visit[]) => void> & {
  fail: (error: unknown) => void;
};
const asked: Asked[] = [];
const getVisits = vi.fn((_patientId: string) => {
  const { promise, resolve, reject } = Promise.withResolvers<Visit[]>();
  // Taken during the call, so that a copy served later is still noted on the signals of this very
  // read.
  const signals = currentSignals();
  const answerFromCopy = (value: Visit[]) => {
    noteCacheServe(signals);
    resolve(value);
  };
  asked.push({ answer: resolve, answerFromCopy, fail: reject });
  return promise;
});

/**
 * With several `Visits` on the screen, this is the result of whichever rendered last.
 */
let read: Read<Visit[]>;
function Visits({ of }: { of: string }) {
  read = useClinicRead("getVisits", of);
  return null;
}

const open = (of = "p1") => renderStaff(<Visits of={of} />, { db: { getVisits } });
const shown = () => read.value?.map(({ id }) => id).join(" ");
const isShown = (ids: string | undefined) => expect.poll(shown).toBe(ids);
/** Lets answers that must change nothing arrive. */
const settle = () => new Promise((done) => setTimeout(done, 30));

afterEach(() => {
  // Emptied in place, since `getVisits` pushes into this same array. Its recorded calls stay, so a
  // test looks at the last one.
  asked.length = 0;
  markReachable();
});

test("only what is asked now is answered, the newest answer last", async () => {
  const screen = await open("p1");
  expect([read.value, read.isLoading]).toEqual([undefined, true]);
  await screen.show(<Visits of="p2" />);
  asked[1]?.answer(visits("a"));
  await isShown("a");
  // p1 was asked under turns that were replaced when the question became p2, so this answer is
  // dropped.
  asked[0]?.answer(visits("of the first patient"));

  void read.reload();
  void read.reload();
  // The reads of p2 have turns 1, 2 and 3. Turn 3 is shown first, so turn 2, being lower, is
  // dropped when it comes.
  asked[3]?.answer(visits("newest"));
  await isShown("newest");
  asked[2]?.answer(visits("late"));
  await settle();
  expect(shown()).toBe("newest");

  await screen.show(<Visits of="p3" />);
  expect([shown(), read.last?.length, read.isLoading]).toEqual([undefined, 1, true]);
});

test("a copy shows first, then what the clinic tells", async () => {
  await open();
  expect(getVisits.mock.calls.at(-1)).toEqual(["p1"]);
  asked[0]?.answerFromCopy(visits("copy"));
  await isShown("copy");
  expect(verdictOf(read)).toEqual({ kind: "rows", cached: true });
  // The key names another question than the one on the screen, so this must not show.
  announceRevalidated("getVisits|p2", { ok: true, value: visits("other") });
  announceRevalidated("getVisits|p1", { ok: true, value: visits("fresh") });
  await isShown("fresh");
  expect(verdictOf(read)).toEqual({ kind: "rows", cached: false });
});

test("its reads may be answered by a copy", async () => {
  let mayBeCopy = false;
  getVisits.mockImplementationOnce(async () => {
    // Has to run before any await: the repainter is current only while the read is being called.
    mayBeCopy = accepts(currentRepainter(), "getVisits|p1");
    return [];
  });
  await open();
  await expect.poll(() => verdictOf(read).kind).toBe("empty");
  expect(mayBeCopy).toBe(true);
});

test("a failure takes nothing away, and can be tried again", async () => {
  await open();
  asked[0]?.fail(new Error("refused → 500"));
  await expect.poll(() => verdictOf(read).kind).toBe("error");
  read.retry();
  await expect.poll(() => verdictOf(read).kind).toBe("loading");
  asked[1]?.answer(visits("a"));
  await isShown("a");
  void read.reload();
  asked[2]?.fail(new Error("refused → 500"));
  await expect.poll(() => read.failure).toBeInstanceOf(Error);
  // The failure is kept, but the verdict leaves it out as long as there is a value.
  expect([shown(), verdictOf(read).kind]).toEqual(["a", "rows"]);
});

test("who comes back to what could not be read sees that it is read again", async () => {
  const screen = await open("p1");
  asked[0]?.fail(new Error("refused → 500"));
  await expect.poll(() => verdictOf(read).kind).toBe("error");
  await screen.show(<Visits of="p2" />);
  await screen.show(<Visits of="p1" />);
  // A change of question clears the stored failure, so p1 starts as loading and not with its old
  // error.
  expect(verdictOf(read).kind).toBe("loading");
});

test("what the network did not give is read again when it is back, and nothing else", async () => {
  markUnreachable();
  await renderStaff([<Visits key="p1" of="p1" />, <Visits key="p2" of="p2" />], { db: { getVisits } });
  asked[1]?.answer(visits("b"));
  await isShown("b");
  asked[0]?.fail(new OfflineReadUnavailableError("getVisits", 0));
  markReachable();
  // The third read starts about half a second after the return, when the failure has reached the
  // state. p2 has neither an offline failure nor a copy, so it isn't asked.
  await expect.poll(() => asked.length).toBe(3);
  expect(getVisits).toHaveBeenLastCalledWith("p1");
});

test("a change that was saved late shows only where it was made", async () => {
  const screen = await open("p1");
  asked[0]?.answer(visits("a"));
  await isShown("a");
  const { change } = read;
  await screen.show(<Visits of="p2" />);
  asked[1]?.answer(visits("b"));
  await isShown("b");
  // This `change` belongs to p1. With p2 asked now it returns at once, so no row is added and no
  // third read starts.
  change((known) => [...known, ...visits("of the first patient")]);
  await settle();
  expect([shown(), asked.length]).toEqual(["b", 2]);
});

test("somebody else who signs in sees nothing that the last person was shown", async () => {
  const given: Given = { db: { getVisits } };
  const screen = await renderStaff(<Visits of="p1" />, given);
  asked[0]?.answer(visits("a"));
  await isShown("a");
  // The question stays the same; only the reader differs, which alone must empty the state and ask
  // again.
  given.session = { clinician: { ...SESSION.clinician, id: "somebody else" } };
  await screen.show(<Visits of="p1" />);
  expect([read.last, read.isLoading]).toEqual([undefined, true]);
  asked[1]?.answer(visits("b"));
  await isShown("b");
});

test("a saved change stays until the clinic itself has told it", async () => {
  await open();
  asked[0]?.answer(visits("a"));
  await isShown("a");
  void read.reload();
  read.change((known) => [...known, ...visits("new")]);
  await isShown("a new");
  // The change raised `shown` to 3, so this answer with turn 2 is dropped. The announcement is
  // ignored too, but only because it comes before the copy of turn 3, which lets announcements
  // count again.
  asked[1]?.answer(visits("a"));
  announceRevalidated("getVisits|p1", { ok: true, value: visits("a") });
  asked[2]?.answerFromCopy(visits("a"));
  await expect.poll(() => verdictOf(read).cached).toBe(true);
  // The copy altered the signals only; the rows with the change stay.
  expect(shown()).toBe("a new");
  reloadScreen();
  // An answer from the clinic itself replaces the changed rows, and copies count again.
  asked[3]?.answer(visits("a", "new", "b"));
  await isShown("a new b");

  read.change((known) => known.slice(1));
  asked[4]?.answerFromCopy(visits("a", "new", "b"));
  await settle();
  expect(shown()).toBe("new b");
  // the copy was shown while the clinic was asked, so this is newer than the change
  announceRevalidated("getVisits|p1", { ok: true, value: visits("new", "b", "c") });
  await isShown("new b c");
});
