import { afterEach, expect, test, vi } from "vitest";
import { useNotesStore } from "../../../data/clinic-data/notes-store.ts";
import { markReachable, markUnreachable } from "../../../data/offline/sync-status.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { reloadScreen, useClinicRead } from "../reads/use-read.ts";
import { useStaff } from "../staff-context.tsx";
import { renderStaff } from "../staff-fixture.tsx";
import { useSharedReads, useWarmReads } from "./use-shared-reads.ts";

// Reachability and the faked clock would otherwise carry over into the next test.
afterEach(() => {
  markReachable();
  vi.useRealTimers();
});

function Home() {
  const { db, session } = useStaff();
  useSharedReads();
  useNotesStore(db, session.clinician.id);
  return null;
}

test("what the frame reads for all screens is read anew with the screen, on a return, and when the network is back", async () => {
  const asked: string[] = [];
  // Notes the name before it answers. The cast to `never` lets one empty list stand for answers of
  // different types, such as a count.
  const answer = (name: string) => async () => {
    asked.push(name);
    return [] as never;
  };
  const db = {
    countRequestedReservations: answer("requests"),
    getNotifications: answer("notifications"),
    getAllAnnotations: answer("notes"),
  };
  await renderStaff(<Home />, { db, staff: { refreshSession: answer("session") } });
  // Waits until exactly these names have been asked, in alphabetical order because the calls are
  // sorted. Then it empties the same array that `answer` fills, so a surplus call that comes late
  // shows up in the next step.
  const areAsked = async (...names: string[]) => {
    await expect.poll(() => asked.toSorted()).toEqual(names);
    asked.length = 0;
  };
  // The session isn't refreshed on opening, but it is in the three steps that follow.
  await areAsked("notes", "notifications", "requests");
  reloadScreen();
  await areAsked("notes", "notifications", "requests", "session");
  comeBack();
  await areAsked("notes", "notifications", "requests", "session");
  markUnreachable();
  markReachable();
  await areAsked("notes", "notifications", "requests", "session");
});

test("somebody who goes on working hears within two minutes what waits for them", async () => {
  // Just the date and timeouts are faked; intervals and animation frames stay real.
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  const getNotifications = vi.fn(async () => []);
  const countRequestedReservations = vi.fn(async () => 0);
  await renderStaff(<Home />, { db: { getNotifications, countRequestedReservations } });
  const before = getNotifications.mock.calls.length;
  // The async form lets promises settle between the timers, so reads that they start can finish.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(getNotifications).toHaveBeenCalledTimes(before + 1);
  expect(countRequestedReservations).toHaveBeenCalledTimes(2);
});

/**
 * Reads the patients itself, beside what is read ahead.
 */
function Patients() {
  useWarmReads();
  useClinicRead("listPatients", "");
  return null;
}

test("what other screens need first is read ahead every day, except for what the open one reads itself", async () => {
  const db = {
    listReservations: vi.fn(async () => []),
    listPatients: vi.fn(async () => []),
    getToothNumbering: vi.fn(async () => "fdi" as const),
    listSectionLabels: vi.fn(async () => []),
  };
  await renderStaff(<Patients />, { db });
  // The counts below are compared as soon as the labels have been asked for, so the other reads
  // must have begun by then.
  await expect.poll(() => db.listSectionLabels.mock.calls.length, { timeout: 5000 }).toBe(1);
  // The bookings of today and of some weeks, and the requests. Of the patients the newest are still to be read.
  expect(Object.values(db).map(({ mock }) => mock.calls.length)).toEqual([3, 2, 1, 1]);

  // The page stays open, and the device sleeps.
  vi.useFakeTimers({ now: Date.now() + 86_400_000, toFake: ["Date"] });
  // The clock jumped by 86,400,000 ms, which is 24 hours. Timers stay real, so the page's own
  // timers and this poll go on running.
  await expect.poll(() => db.listSectionLabels.mock.calls.length, { timeout: 10_000 }).toBe(2);
});
