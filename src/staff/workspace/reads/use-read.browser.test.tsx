/*
 * Checks in a real browser which answer of a read reaches the screen when answers, copies,
 * failures and announced values arrive in awkward orders. A small component reads through the hook
 * and hands its latest result to the tests. The data method behind it is a mock that leaves its
 * promises open in `asked`, so a test ends the reads in whatever order it wants. An index there
 * counts the reads begun since the test started, and many expectations are simply about that
 * count. Reachability is shared by the whole module, so it is put back after each test.
 */
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { onBackOnline } from "../../../data/offline/back-online.ts";
import {
  currentSignals,
  noteCacheServe,
  OfflineReadUnavailableError,
} from "../../../data/offline/reads/read-signals.ts";
import { accepts, announceRevalidated, currentRepainter } from "../../../data/offline/reads/revalidation.ts";
import { markReachable, markUnreachable } from "../../../data/offline/sync-status.ts";
import type { Visit } from "../../../data/records/patients.ts";
import { apiFetch } from "../../../data/requests/api-fetch.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { type Given, renderStaff, SESSION } from "../staff-fixture.tsx";
import { type Read, reloadScreen, useClinicRead, verdictOf } from "./use-read.ts";

const visits = (...ids: string[]) => ids.map((id) => ({ id }) as Visit);

/** The reads that were begun. Each waits until the test answers it. */
type Asked = Record<"answer" | "answerFromCopy", (value: Visit[]) => void> & {
  fail: (error: unknown) => void;
};
const asked: Asked[] = [];
const getVisits = vi.fn((_patientId: string) => {
  const { promise, resolve, reject } = Promise.withResolvers<Visit[]>();
  // Taken while the read is being started, because `answerFromCopy` runs later, when the current
  // signals may belong to another read.
  const signals = currentSignals();
  const answerFromCopy = (value: Visit[]) => {
    // The mark must be there by the time the waiting read goes on: it then looks at
    // `servedFromCache` to tell a copy from the clinic's answer. A plain `answer` leaves it unset.
    noteCacheServe(signals);
    resolve(value);
  };
  asked.push({ answer: resolve, answerFromCopy, fail: reject });
  return promise;
});

let read: Read<Visit[]>;
function Visits({ of }: { of: string }) {
  // Replaced each time the component is drawn, so tests look at `read` anew. A function taken out
  // of it earlier still belongs to the question of that earlier drawing.
  read = useClinicRead("getVisits", of);
  return null;
}

const open = (of = "p1") => renderStaff(<Visits of={of} />, { db: { getVisits } });
const shown = () => read.value?.map(({ id }) => id).join(" ");
/**
 * Polls, because the hook usually shows answers in a transition, and they are not on the screen
 * right after the promise resolves.
 */
const isShown = (ids: string | undefined) => expect.poll(shown).toBe(ids);
/** Gives answers that must change nothing time to arrive. */
const settle = () => new Promise((done) => setTimeout(done, 30));

afterEach(() => {
  asked.length = 0;
  markReachable();
});

test("answers to an earlier question are ignored, and so are older answers that come late", async () => {
  const screen = await open("p1");
  expect([read.value, read.isLoading]).toEqual([undefined, true]);
  await screen.show(<Visits of="p2" />);
  asked[1]?.answer(visits("a"));
  await isShown("a");
  // The new question has replaced `turns.current`, so this read finds that its own turns are no
  // longer the present ones and drops its answer.
  asked[0]?.answer(visits("of the first patient"));

  void read.reload();
  void read.reload();
  asked[3]?.answer(visits("newest"));
  await isShown("newest");
  // This is turn 2 of the second patient, while turn 3 is already shown: 2 < 3, so it is dropped.
  asked[2]?.answer(visits("late"));
  await settle();
  expect(shown()).toBe("newest");

  // `value` belongs to the present question and is empty at once, while `last` still has the one
  // visit of the patient before.
  await screen.show(<Visits of="p3" />);
  expect([shown(), read.last?.length, read.isLoading]).toEqual([undefined, 1, true]);
});

test("a copy shows first, then the clinic's answer", async () => {
  await open();
  expect(getVisits.mock.calls.at(-1)).toEqual(["p1"]);
  asked[0]?.answerFromCopy(visits("copy"));
  await isShown("copy");
  expect(verdictOf(read)).toEqual({ kind: "rows", cached: true });
  // Announced values are matched by key, so the one for another patient must leave this screen
  // alone.
  announceRevalidated("getVisits|p2", { ok: true, value: visits("other") });
  announceRevalidated("getVisits|p1", { ok: true, value: visits("fresh") });
  await isShown("fresh");
  expect(verdictOf(read)).toEqual({ kind: "rows", cached: false });
});

test("a refusal that is there before the copy still counts", async () => {
  await open();
  // The read has to have begun before the refusal comes. Then `refused` is 1, and the copy that
  // ends turn 1 keeps the failure (1 <= 1). The retry is turn 2, whose answer clears it.
  await expect.poll(() => asked.length).toBe(1);
  announceRevalidated("getVisits|p1", { ok: false, error: new Error("→ 403") });
  asked[0]?.answerFromCopy(visits("copy"));
  await isShown("copy");
  expect(verdictOf(read)).toEqual({ kind: "rows", cached: true, isOld: true });
  read.retry();
  asked[1]?.answer(visits("fresh"));
  await isShown("fresh");
  expect(verdictOf(read)).toEqual({ kind: "rows", cached: false });
});

test("the device may answer a screen's read with a copy at once, but not what is printed next", async () => {
  let mayBeCopy = false;
  const answer = async () => {
    // Looked up while the read is being started. `reload()` starts it through `asRepainter`, which
    // can show a fresh value later; `reload(true)` goes through `refresh`, which has no such way
    // to correct a copy.
    mayBeCopy = accepts(currentRepainter(), "getVisits|p1");
    return [];
  };
  getVisits.mockImplementationOnce(answer).mockImplementationOnce(answer);
  await open();
  await expect.poll(() => verdictOf(read).kind).toBe("empty");
  expect(mayBeCopy).toBe(true);
  await read.reload(true);
  expect(mayBeCopy).toBe(false);
});

test("what is printed next shows the clinic's answer at once, whatever copies and older news come meanwhile", async () => {
  await open();
  asked[0]?.answer(visits("old"));
  await isShown("old");
  const isOnScreen = read.reload(true);
  void read.reload();
  asked[2]?.answerFromCopy(visits("copy"));
  await isShown("copy");
  announceRevalidated("getVisits|p1", { ok: true, value: visits("old") });
  await isShown("old");
  // The printed read has turn 2, and by now the copy and the announced value have raised `shown`
  // to 4. It is shown all the same, because with `isAtOnce` only a change overtakes it.
  asked[1]?.answer(visits("fresh"));
  await isOnScreen;
  // No polling here: the answer is drawn with `flushSync`, so it must be on the screen when the
  // promise resolves.
  expect(shown()).toBe("fresh");

  const isInVain = read.reload(true);
  asked[3]?.answerFromCopy(visits("copy"));
  await isInVain;
  const isNewer = read.reload(true);
  void read.reload();
  asked[4]?.answer(visits("newer"));
  await isNewer;
  // The printed answer has set `copiesFrom` to 8, one above the last turn begun. This copy ends
  // turn 7, so it changes only the signals, not the rows.
  asked[5]?.answerFromCopy(visits("copy"));
  await settle();
  expect(shown()).toBe("newer");
  const isTooOld = read.reload(true);
  // Sets `changed` to 8, the turn of the printed read that is still under way. Its answer may lack
  // the change, and as 8 <= 8 it is dropped.
  read.change(() => visits("changed"));
  asked[6]?.answer(visits("from before the change"));
  await isTooOld;
  await settle();
  expect(shown()).toBe("changed");
});

test("a failed read can be tried again, and a later failure leaves the answer on the screen", async () => {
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
  expect([shown(), verdictOf(read)]).toEqual(["a", { kind: "rows", cached: false, isOld: true }]);
});

test("a question that failed before shows as loading when it is asked again", async () => {
  const screen = await open("p1");
  asked[0]?.fail(new Error("refused → 500"));
  await expect.poll(() => verdictOf(read).kind).toBe("error");
  // Asking another question clears the failure. Otherwise it would still match the first patient's
  // question on the way back, and show as an error while the new read is under way.
  await screen.show(<Visits of="p2" />);
  await screen.show(<Visits of="p1" />);
  expect(verdictOf(read).kind).toBe("loading");
});

test("when the server is back, only the reads that it did not answer are repeated", async () => {
  markUnreachable();
  await renderStaff([<Visits key="p1" of="p1" />, <Visits key="p2" of="p2" />], { db: { getVisits } });
  asked[1]?.answer(visits("b"));
  await isShown("b");
  // Whichever is noticed first, this failure or the server's return, the read is repeated once:
  // either `isUnanswered` is already set when the server is back, or the failing turn 1 is no
  // later than `back`.
  asked[0]?.fail(new OfflineReadUnavailableError("getVisits", 0));
  markReachable();
  await expect.poll(() => asked.length).toBe(3);
  expect(getVisits).toHaveBeenLastCalledWith("p1");
});

test.each([
  ["with a copy", (slow?: Asked) => slow?.answerFromCopy(visits("copy"))],
  ["in vain", (slow?: Asked) => slow?.fail(new OfflineReadUnavailableError("getVisits", 0))],
])("a read that ends %s only after the server is back is repeated too", async (_, end) => {
  markUnreachable();
  await open();
  const isBack = new Promise<void>((resolve) => onBackOnline(resolve));
  markReachable();
  await isBack;
  // The return itself repeats nothing, since the read hasn't ended yet. It only notes turn 1 in
  // `back`, and that is what makes the read start again when it ends without the clinic's answer.
  expect(asked.length).toBe(1);
  end(asked[0]);
  await expect.poll(() => asked.length).toBe(2);
  asked[1]?.answer(visits("fresh"));
  await isShown("fresh");
});

test("whoever comes back to the page sees what the clinic has now, but nothing is read twice within seconds", async () => {
  const goToAndFro = () => window.dispatchEvent(new Event("focus"));
  await open();
  goToAndFro();
  asked[0]?.answer(visits("a"));
  await isShown("a");
  goToAndFro();
  expect(asked.length).toBe(1);

  comeBack();
  expect([asked.length, shown(), verdictOf(read).kind]).toEqual([2, "a", "rows"]);
  asked[1]?.answer(visits("a", "of a colleague"));
  await isShown("a of a colleague");

  // In another tab, or in another part of the screen.
  await apiFetch("/api/staff/visits", { method: "POST" }).catch(() => {});
  goToAndFro();
  expect(asked.length).toBe(3);
  asked[2]?.fail(new Error("refused → 500"));
  await expect.poll(() => read.failure).toBeInstanceOf(Error);
  // A failed read doesn't count as fresh, so the next return asks again, however soon it comes.
  goToAndFro();
  expect([asked.length, shown()]).toEqual([4, "a of a colleague"]);
});

/** The screen shows "a", and the test decides how the time goes by. */
async function openWithTimer() {
  // The clock is replaced before the component is drawn, because the first read on the screen
  // starts the page's timer.
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  await open();
  asked[0]?.answer(visits("a"));
  await isShown("a");
}

test("what a colleague changes shows within half a minute, and nothing else is noticed of the reading", async () => {
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(false);
  onTestFinished(() => hidden.mockRestore());
  const nextTick = () => vi.advanceTimersByTimeAsync(30_000);
  await openWithTimer();

  // A new object each time the component is drawn.
  const before = read;
  for (const end of [
    (next?: Asked) => next?.answer(visits("a")),
    (next?: Asked) => next?.answerFromCopy(visits("copy")),
    (next?: Asked) => next?.fail(new OfflineReadUnavailableError("getVisits", 0)),
  ]) {
    // The index that the next read will get: with one read begun so far, the tick must add
    // `asked[1]`.
    const last = asked.length;
    await nextTick();
    expect(asked.length).toBe(last + 1);
    end(asked[last]);
    await vi.advanceTimersByTimeAsync(1000);
    // The same object means that nothing was drawn: an equal answer keeps the old state, and a
    // copy or an offline failure never gets as far as setting it.
    expect(read).toBe(before);
  }
  await nextTick();
  asked[4]?.answer(visits("a", "of a colleague"));
  await isShown("a of a colleague");

  // A clinic that can't be reached is asked once it is back, and nothing is asked for a page that nobody sees.
  markUnreachable();
  // While the clinic is out of reach, a tick only sets `isUnanswered`. That is why its return then
  // begins the sixth read.
  await nextTick();
  expect(asked.length).toBe(5);
  markReachable();
  await vi.advanceTimersByTimeAsync(1000);
  expect(asked.length).toBe(6);
  hidden.mockReturnValue(true);
  document.dispatchEvent(new Event("visibilitychange"));
  await nextTick();
  expect(asked.length).toBe(6);

  // Whoever comes back to it has it read once, although the timer is due as well.
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event("visibilitychange"));
  await vi.advanceTimersByTimeAsync(1000);
  expect(asked.length).toBe(7);
});

test("what somebody has just saved isn't undone by a reading that the timer had begun before", async () => {
  await openWithTimer();
  await vi.advanceTimersByTimeAsync(30_000);
  read.change((known) => [...known, ...visits("new")]);
  await isShown("a new");
  // The timer's read took no turn of its own and runs as turn 1. The change has set `shown` to 2,
  // so this answer is too old.
  asked[1]?.answer(visits("a"));
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toBe("a new");
});

test("when an answer takes longer than half a minute, the timer doesn't ask anew beside it", async () => {
  await openWithTimer();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked.length).toBe(2);
  asked[1]?.answer(visits("b"));
  await isShown("b");
  await vi.advanceTimersByTimeAsync(30_000);
  expect(asked.length).toBe(3);
});

test("a change that is saved late does not show on the next patient", async () => {
  const screen = await open("p1");
  asked[0]?.answer(visits("a"));
  await isShown("a");
  const { change } = read;
  await screen.show(<Visits of="p2" />);
  asked[1]?.answer(visits("b"));
  await isShown("b");
  // This `change` was made for the first patient's question. It neither touches the rows nor reads
  // again, so the count stays at 2.
  change((known) => [...known, ...visits("of the first patient")]);
  await settle();
  expect([shown(), asked.length]).toEqual(["b", 2]);
});

test("a change that is saved after the screen was left and opened again shows there", async () => {
  const { show } = await open();
  asked[0]?.answer(visits("a"));
  await isShown("a");
  const { change } = read;
  await show(<Visits key="again" of="p1" />);
  asked[1]?.answer(visits("a"));
  await isShown("a");
  // The read that this belongs to has left the screen, so its update isn't applied. Instead,
  // whatever now shows the same question is read again once the copies are changed.
  change((known) => [...known, ...visits("new")]);
  await expect.poll(() => asked.length).toBe(3);
  asked[2]?.answer(visits("a", "new"));
  await isShown("a new");
});

test("the next person who signs in sees nothing of what the last one was shown", async () => {
  const given: Given = { db: { getVisits } };
  const screen = await renderStaff(<Visits of="p1" />, given);
  asked[0]?.answer(visits("a"));
  await isShown("a");
  given.session = { clinician: { ...SESSION.clinician, id: "somebody else" } };
  await screen.show(<Visits of="p1" />);
  // Unlike another question, another reader also empties `last`.
  expect([read.last, read.isLoading]).toEqual([undefined, true]);
  asked[1]?.answer(visits("b"));
  await isShown("b");
});

test("a saved change stays on the screen until an answer from after it comes", async () => {
  await open();
  asked[0]?.answer(visits("a"));
  await isShown("a");
  void read.reload();
  read.change((known) => [...known, ...visits("new")]);
  await isShown("a new");
  // The change came while turn 2 was under way and set `shown` to 3, so this answer is dropped.
  // The announced value is ignored until turn 3, begun after the change, has ended. The copy that
  // ends it is below `copiesFrom`, so only the signals change.
  asked[1]?.answer(visits("a"));
  announceRevalidated("getVisits|p1", { ok: true, value: visits("a") });
  asked[2]?.answerFromCopy(visits("a"));
  await expect.poll(() => verdictOf(read).cached).toBe(true);
  expect(shown()).toBe("a new");
  reloadScreen();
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

test("without a network after a saved change, what is written next shows from the device's copy", async () => {
  await open();
  asked[0]?.answer(visits("a"));
  await isShown("a");
  read.change((known) => [...known, ...visits("saved")]);
  asked[1]?.answerFromCopy(visits("a"));
  await settle();
  expect(shown()).toBe("a saved");
  // Turn 2 was begun with the change itself, when the copy might not have had it yet. Once the
  // copies are changed, `copiesFrom` is 3, so the copy that answers this third read counts.
  reloadScreen();
  asked[2]?.answerFromCopy(visits("a", "saved", "waiting"));
  await isShown("a saved waiting");
});
