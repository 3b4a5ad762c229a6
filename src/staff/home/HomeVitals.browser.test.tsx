/*
 * Renders the home in a real browser against a made-up clinic and checks what staff see, press and
 * hear. `show` passes in a `db` that ends in mocks, and `listOf` picks one of three mocks for a
 * read of bookings by the length of its window. Answers are set up before `show`; later ones come
 * through `comeBack`, `reloadScreen` or `announceRevalidated`. The mocks are shared by all tests
 * and set back before each. Many tests hold an answer back in an open promise, to fix the order in
 * which answers arrive.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { cleanup } from "vitest-browser-react";
import "../../shell/boot/global.css";
import {
  currentSignals,
  noteCacheServe,
  OfflineReadUnavailableError,
} from "../../data/offline/reads/read-signals.ts";
import { accepts, announceRevalidated, currentRepainter } from "../../data/offline/reads/revalidation.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import type { StorageUsage } from "../../data/records/media.ts";
import type { Patient } from "../../data/records/patients.ts";
import type { StaffMember } from "../../data/records/session.ts";
import { comeBack } from "../../kit/come-back-fixture.ts";
import { reportWaitingRequests } from "../../shell/services/waiting-requests.ts";
import { loadTexts, STR } from "../workspace/dictionary/dictionary.ts";
import type { StaffTexts } from "../workspace/dictionary/en.ts";
import { notification } from "../workspace/notifications/notification-fixture.ts";
import { onReloadScreen, reloadScreen } from "../workspace/reads/use-read.ts";
import { type Given, renderStaff, SESSION } from "../workspace/staff-fixture.tsx";
import { HomeVitals } from "./HomeVitals.tsx";
import { homeWindows } from "./home-board.ts";

// Half past noon in Baghdad; the device is in London.
const NOW = "2026-03-09T09:30:00.000Z";

/**
 * By default a booking for five past two in the afternoon in Baghdad, which is still ahead at NOW.
 * `given` is spread last and so overrides any default. The cast is needed because only some of the
 * fields of a Reservation are filled in.
 */
const booking = (id: string, given: Partial<Reservation> = {}) =>
  ({
    ...{ id, name: `Guest ${id}`, nameAr: `ضيف ${id}`, patientId: `p-${id}`, status: "booked" },
    ...{
      slotStart: "2026-03-09T11:05:00.000Z",
      assignedClinicianId: "d1",
      shared: false,
      chiefComplaint: "",
    },
    ...given,
  }) as Reservation;

/**
 * Shared by many tests, so they spread it into a new object instead of changing it.
 */
const arrived = booking("a", { status: "arrived" });
const staff = [{ id: "d1", fullName: "Dr. Sam", fullNameAr: "" }] as StaffMember[];

/**
 * Hides the DOM's global type of the same name in this module. Both ends are optional because
 * `listOf` may be called without a window.
 */
type Window = { from?: string; to?: string };

/**
 * Answers for the main window of weeks, and for any window that is neither 1 nor 90 days long.
 */
const listReservations = vi.fn<(window?: Window) => Promise<Reservation[]>>();
/** The chosen day alone, which is asked for while the weeks are on their way. */
const listDay = vi.fn<() => Promise<Reservation[]>>();
/**
 * Answers for the window of 90 days, where bookings that were moved far ahead are found.
 */
const listTail = vi.fn<() => Promise<Reservation[]>>();
const getStaff = vi.fn(async () => staff);
const updateReservation = vi.fn<(id: string, change: object) => Promise<Reservation>>();

beforeEach(async () => {
  history.replaceState(null, "");
  // Fakes nothing but `Date`. Timers, animation frames and `performance.now()` run on in real
  // time, and the polls and the measured delay below depend on that.
  vi.useFakeTimers({ now: Date.parse(NOW), toFake: ["Date"] });
  await page.viewport(1280, 900);
  listReservations.mockReset().mockResolvedValue([]);
  // The read of the single day fails unless a test says otherwise, so what appears comes from the
  // answer for the weeks.
  listDay.mockReset().mockRejectedValue(new Error("refused"));
  listTail.mockReset().mockResolvedValue([]);
  getStaff.mockReset().mockResolvedValue(staff);
  updateReservation.mockReset().mockResolvedValue(arrived);
});

// The screen is unmounted first, while the faked clock still holds, so it doesn't render once more
// with the real date. Clearing `localStorage` closes the alerts again for tests that don't open
// them.
afterEach(async () => {
  await cleanup();
  localStorage.clear();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Length of a window in days. From 21:00 UTC on 8 March to 21:00 UTC on 9 March gives 1, one whole
 * day in Baghdad. A missing end is parsed as an invalid date and gives NaN, which equals neither 1
 * nor 90.
 */
const daysIn = ({ from = "", to = "" }: Window = {}) => (Date.parse(to) - Date.parse(from)) / 86_400_000;

function listOf(window?: Window) {
  if (daysIn(window) === 1) return listDay();
  return daysIn(window) === 90 ? listTail() : listReservations(window);
}

/**
 * `db` comes after `...given` and spreads `given.db` last. A test can thus replace a single call,
 * such as `getStorageUsage`, and keep the others.
 */
const show = (given: Given = {}) =>
  renderStaff(<HomeVitals />, {
    ...given,
    db: {
      listReservations: listOf,
      getStaff,
      updateReservation,
      getStorageUsage: async () => ({ usedBytes: 5 * 2 ** 20, quotaBytes: 2 ** 30 }),
      getAllAnnotations: async () => [],
      ...given.db,
    },
  });

const byRole = (role: string) => `[data-role="${role}"]`;
const textOf = (selector: string) => document.querySelector(selector)?.textContent;

/** Ids of the bookings in each column of today. */
const columns = () =>
  Object.fromEntries(
    ["coming", "arrived", "completed"].map((column) => [
      column,
      [...document.querySelectorAll<HTMLElement>(`[data-col=${column}] ${byRole("home-attn-row")}`)]
        .map(({ dataset }) => dataset.resId)
        .join(" "),
    ]),
  );
/**
 * Polls until the column holds exactly these ids in this order, as in "a z". An empty string
 * stands for a column without rows, which is also what a screen gives that hasn't loaded yet. The
 * other columns aren't compared.
 */
const isIn = (column: string, ids: string) => expect.poll(columns).toMatchObject({ [column]: ids });

/**
 * The name of the read and the ends of its window, joined as the key for `announceRevalidated`. It
 * is worked out at each call, so that it goes with the clock as the test has set it.
 */
const mainKey = () => {
  const { from, to } = homeWindows("Asia/Baghdad").main;
  return `listReservations|${from}|${to}`;
};

/**
 * Starts at the 5 MB that `show` answers with and is never set back. The first call therefore
 * waits for "6.0 MB", and no later call can be satisfied by a text that an earlier one left on the
 * screen.
 */
let megabytes = 5;
/** Waits until every answer so far is on the screen: the storage's new size is rendered with them or after them. */
async function allIsDrawn() {
  await new Promise(requestAnimationFrame);
  const value = { usedBytes: ++megabytes * 2 ** 20, quotaBytes: 2 ** 30 };
  announceRevalidated("getStorageUsage", { ok: true, value });
  await expect.element(page.getByText(`${megabytes}.0 MB`)).toBeVisible();
}

// Covers the greeting, a row, the summary and the storage. Guest a has no Arabic name and Guest b
// has one, so both the fallback and the normal case are on the screen. 11:05 UTC has to read as
// 2:05 in the afternoon, three hours later.
test("in Arabic people without an Arabic name show their other one, and times are in the clinic's zone", async () => {
  listReservations.mockResolvedValue([booking("a", { nameAr: "", status: "arrived" }), booking("b")]);
  const view = await show({ lang: "ar", session: { clinician: { ...SESSION.clinician, fullNameAr: "" } } });
  await expect.element(page.getByRole("heading", { level: 1 })).toMatchTextContent("مرحباً، Dr Zainab Karim");
  await isIn("arrived", "a");
  expect(textOf("[data-col=arrived] button")).toBe("2:05 مGuest aDr. Sam");
  expect(textOf(byRole("home-day-summary-next"))).toBe("التالي2:05 مضيف b");
  expect(textOf(byRole("home-storage-strip"))).toBe("التخزين 5.0 MB");
  await page.getByRole("button", { name: "ضيف b" }).click();
  expect(view.history.at(-1)).toBe("/app/profiles/p-b");
});

test.each<[string, Partial<Reservation>, string]>([
  ["leads to somebody else's file", { fileName: "Ahmed Ali", fileNameAr: "" }, "File of Ahmed Ali"],
  ["may be for somebody else", { patientId: null, perhapsOf: "ahmed" }, "May be for somebody else"],
])("where a booking %s, every list says so", async (_what, given, says) => {
  localStorage.setItem("dc_home_attn_open", "1");
  const ofMazin = { name: "Mazin", ...given };
  // Nine o'clock UTC is noon in Baghdad, half an hour before NOW, so `late` is overdue while
  // `next` is still ahead. Together they must give three mentions, not just one in the board.
  listReservations.mockResolvedValue([
    booking("next", ofMazin),
    booking("late", { ...ofMazin, slotStart: "2026-03-09T09:00:00.000Z" }),
  ]);
  await show();
  const said = () => [...document.querySelectorAll(byRole("other-file"))].map((each) => each.textContent);
  await expect.poll(said).toEqual([says, says, says]);
});

test("an older answer never replaces a newer one, whichever way they arrive", async () => {
  // The staff's answer is held back while the bookings have already been answered with `copy`.
  const slowStaff = Promise.withResolvers<StaffMember[]>();
  getStaff.mockReturnValueOnce(slowStaff.promise);
  listReservations.mockResolvedValueOnce([booking("copy")]);
  await show();
  // The newer answer arrives while the first load still waits for the staff. When that load ends,
  // its own older bookings must not replace `fresh`.
  announceRevalidated(mainKey(), { ok: true, value: [booking("fresh")] });
  slowStaff.resolve(staff);
  await isIn("coming", "fresh");
  expect(textOf(byRole("home-row-doctor"))).toBe("Dr. Sam");

  const slow = Promise.withResolvers<Reservation[]>();
  // The first of the two reloads gets the promise that stays open, the second is answered at once.
  // The order of these `Once` answers therefore decides which read is the late one.
  listReservations.mockReturnValueOnce(slow.promise).mockResolvedValueOnce([booking("newest")]);
  reloadScreen();
  reloadScreen();
  await isIn("coming", "newest");
  slow.resolve([booking("late")]);
  // Without this wait the last check could pass simply because `late` had not been drawn yet.
  await allIsDrawn();
  await isIn("coming", "newest");
});

test("a doctor's name may come from the device's copy, and is replaced by the server's answer", async () => {
  listReservations.mockResolvedValue([arrived]);
  const mayBeCopy: boolean[] = [];
  // Notes, from inside the call, whether the reader that is asking would accept a later answer for
  // "getStaff". One entry of true also proves that the staff was read just once.
  getStaff.mockImplementation(async () => {
    mayBeCopy.push(accepts(currentRepainter(), "getStaff"));
    return staff;
  });
  await show();
  const doctor = () => textOf(byRole("home-row-doctor"));
  await expect.poll(doctor).toBe("Dr. Sam");
  expect(mayBeCopy).toEqual([true]);
  // Stands for the server's answer after the copy: the name in the row has to change without
  // another read.
  announceRevalidated("getStaff", { ok: true, value: [{ ...staff[0], fullName: "Dr. Samir" }] });
  await expect.poll(doctor).toBe("Dr. Samir");
});

test("a finished visit stays finished, also when an older answer comes late", async () => {
  const next = booking("z", { status: "arrived" });
  listReservations.mockResolvedValue([arrived, next]);
  // Keeps the save open, so that older answers can be sent in while it is still under way.
  const saved = Promise.withResolvers<Reservation>();
  updateReservation.mockReturnValue(saved.promise);
  await show();
  // the second click hits the next row's button, which has moved up
  await page.getByRole("button", { name: "Finish Guest a's visit" }).dblClick({ delay: 80 });
  await isIn("completed", "a");
  await isIn("arrived", "z");
  // The second click of the double click landed after the rows had moved, and must not have
  // finished the visit of Guest z.
  expect(updateReservation).toHaveBeenCalledExactlyOnceWith("a", { status: "completed" });

  // while it is being saved
  comeBack();
  // This answer still has Guest a as arrived. The new Guest b shows that it was taken in, so
  // `completed` for Guest a isn't just the sign of an answer that was ignored.
  announceRevalidated(mainKey(), { ok: true, value: [arrived, booking("b")] });
  await isIn("coming", "b");
  expect(columns()).toMatchObject({ arrived: "", completed: "a" });

  // asked for before it was saved, answered after
  const old = Promise.withResolvers<Reservation[]>();
  const told = Promise.withResolvers<Reservation[]>();
  // The read that `comeBack` starts gets `old`. The one that follows the save gets `told`, and
  // `noteCacheServe` is called within it to mark that answer as coming from the device's copy.
  listReservations.mockReturnValueOnce(old.promise).mockImplementationOnce(() => {
    noteCacheServe();
    return told.promise;
  });
  comeBack();
  // Counted after the read for `old` has been started, so one more call means the read that
  // follows the save.
  const asked = listReservations.mock.calls.length;
  saved.resolve({ ...arrived, status: "completed" });
  await expect.poll(() => listReservations.mock.calls.length).toBe(asked + 1);
  // Both answers say `arrived` and come after the save has succeeded, but neither is proof that
  // the visit was reopened.
  old.resolve([arrived]);
  announceRevalidated(mainKey(), { ok: true, value: [arrived] });
  await allIsDrawn();
  expect(columns()).toMatchObject({ arrived: "", completed: "a" });

  // the connection is lost, and the device's copy is from before the change
  told.resolve([arrived]);
  await allIsDrawn();
  expect(columns()).toMatchObject({ arrived: "", completed: "a" });

  // Now the clinic itself says `completed`. Guest c is there so that the test can tell when this
  // answer is on the screen.
  listReservations.mockResolvedValue([booking("a", { status: "completed" }), booking("c")]);
  comeBack();
  await isIn("coming", "c");
  expect(columns()).toMatchObject({ arrived: "", completed: "a" });
});

test("when a visit can't be finished, it goes back to its column and a message says so", async () => {
  listReservations.mockResolvedValue([arrived]);
  // An ordinary error means that the clinic refused, so the row has to return to "arrived".
  updateReservation.mockRejectedValue(new Error("refused"));
  await show();
  const finish = page.getByRole("button", { name: "Finish Guest a's visit" });
  await finish.click();
  await expect.element(page.getByText("Could not finish this visit.")).toBeVisible();
  await isIn("arrived", "a");

  // With the browser offline the press is answered by another message and sends nothing, which is
  // why the number of updates is still one at the end.
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await finish.click();
  await expect.element(page.getByText(/needs a connection/)).toBeVisible();
  expect(updateReservation).toHaveBeenCalledOnce();
});

/** A clinic that keeps what is changed. */
function keepBook(...bookings: Reservation[]) {
  // A Map keeps a changed booking at its old place, so the order of the rows doesn't depend on
  // what was changed last.
  const book = new Map(bookings.map((one) => [one.id, one]));
  listReservations.mockImplementation(async () => [...book.values()]);
  updateReservation.mockImplementation(async (id, change) => {
    const changed = { ...book.get(id), ...change } as Reservation;
    book.set(id, changed);
    return changed;
  });
}

test.each([1280, 390])(
  "on a window of %i px a slow second press on “Finish visit” neither finishes the next patient's nor undoes this one",
  async (width) => {
    await page.viewport(width, 900);
    keepBook(arrived, booking("z", { status: "arrived" }));
    await show();
    const finish = page.getByRole("button", { name: "Finish Guest a's visit" });
    // Where messages show.
    await page.viewport(width, Math.ceil(finish.element().getBoundingClientRect().bottom) + 86);
    // The listener is added before the click, because the event's position and time are needed
    // later. `once` removes it after the first click.
    const pressed = new Promise<MouseEvent>((note) => window.addEventListener("click", note, { once: true }));
    await finish.click();
    await isIn("arrived", "z");
    const { clientX, clientY, timeStamp } = await pressed;
    // Looks up which button now lies at the point of the first press. It gives undefined while
    // there is none, and the poll goes on.
    const underPointer = () => document.elementFromPoint(clientX, clientY)?.closest("button")?.ariaLabel;
    await expect.poll(underPointer).toBe("Finish Guest z's visit");
    await expect.element(page.getByRole("button", { name: "Undo" })).toBeVisible();
    // An event's `timeStamp` and `performance.now()` count from the same origin, and neither is
    // faked. More than 900 ms must have passed before the next patient's button lies under the
    // pointer, so a slow second press can't reach it earlier.
    expect(performance.now() - timeStamp).toBeGreaterThan(900);
  },
);

// Focus can't stay on a button that disappears with its row. It goes to the next row, and once the
// column is empty to its title; HomeRow and HomeList give both a `tabIndex` of -1 for this.
test("whoever finishes visits by keyboard goes on at the next patient, then at the list's title, and hears what was done", async () => {
  keepBook(arrived, booking("z", { status: "arrived" }));
  await show();
  const finish = (who: string) => page.getByRole("button", { name: `Finish Guest ${who}'s visit` });
  await expect.element(finish("a")).toBeVisible();
  (finish("a").element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  const said = page.getByRole("status").filter({ hasText: "Guest a's visit is finished" });
  await expect.element(said).toBeVisible();
  // The row itself has the focus, not its button, so the second Enter below sets nothing off.
  await expect.element(page.getByRole("listitem").filter({ has: finish("z") })).toHaveFocus();
  // A slow second press, which was meant for the first patient.
  await userEvent.keyboard("{Enter}");
  expect(updateReservation).toHaveBeenCalledOnce();

  // The next visit can be finished after its button has been focused on purpose.
  (finish("z").element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await isIn("completed", "a z");
  await expect.element(page.getByRole("heading", { name: "Arrived" })).toHaveFocus();
});

test("a visit that was finished by mistake is taken back from its message, which stays until that has worked", async () => {
  keepBook(arrived);
  await show();
  // Finds the button anew at each press. That it can be pressed four times proves that the message
  // outlives each failed attempt.
  const undo = () => page.getByRole("button", { name: "Undo" }).click();
  await page.getByRole("button", { name: "Finish Guest a's visit" }).click();
  await expect.element(page.getByText("Guest a's visit is finished")).toBeVisible();
  await isIn("completed", "a");

  // First failure: the device knows that it is offline, and no update is sent.
  const network = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await undo();
  await expect.element(page.getByText(/needs a connection/)).toBeVisible();
  expect(updateReservation).toHaveBeenCalledOnce();
  // The device has to be online again, or the two rejections prepared below would never be
  // reached.
  network.mockRestore();
  // A colleague may have canceled it meanwhile.
  updateReservation.mockRejectedValueOnce(new Error("refused"));
  await undo();
  await expect.element(page.getByText("Could not undo this for Guest a.")).toBeVisible();
  await isIn("completed", "a");
  // The device has a network that leads nowhere.
  updateReservation.mockRejectedValueOnce(new TypeError("Failed to fetch"));
  await undo();
  await expect.element(page.getByText(/needs a connection/)).toBeVisible();

  // Both prepared rejections are used up, so this update reaches the book of `keepBook` and is
  // stored.
  await undo();
  await expect.element(page.getByText("Guest a's visit goes on")).toBeVisible();
  await isIn("arrived", "a");
  expect(updateReservation.mock.lastCall).toEqual(["a", { status: "arrived" }]);
});

test("a visit is finished when the clinic has saved it, even if the answer was lost", async () => {
  // The first read shows the visit as arrived, and every later one as completed, as if the save
  // had worked although the update is rejected.
  listReservations.mockResolvedValueOnce([arrived]).mockResolvedValue([{ ...arrived, status: "completed" }]);
  updateReservation.mockRejectedValue(new TypeError("Failed to fetch"));
  await show();
  await isIn("arrived", "a");
  // Set after the first load, so that a read of the day alone, too, finds the visit completed from
  // here on.
  listDay.mockResolvedValue([{ ...arrived, status: "completed" }]);
  await page.getByRole("button", { name: "Finish Guest a's visit" }).click();
  // It follows every change.
  await expect.poll(() => listReservations.mock.calls.length).toBe(2);
  await allIsDrawn();
  expect(columns()).toMatchObject({ arrived: "", completed: "a" });
  await expect.element(page.getByText("Could not finish this visit.")).not.toBeInTheDocument();
});

test("coming back to the page updates day and time, even while nothing can be read", async () => {
  // From the second read on, nothing is ever answered. Whatever changes on the screen then comes
  // from the clock.
  listReservations.mockResolvedValueOnce([booking("b")]).mockReturnValue(new Promise(() => {}));
  await show();
  await isIn("coming", "b");
  // One minute past the time of Guest b's booking, which therefore leaves the column of those
  // still to come.
  vi.setSystemTime("2026-03-09T11:06:00.000Z");
  comeBack();
  await isIn("coming", "");
  // Midnight in Baghdad. The first tab has to be Tuesday the 10th, although it is still the 9th in
  // UTC.
  vi.setSystemTime("2026-03-09T21:00:00.000Z");
  comeBack();
  await expect.element(page.getByRole("tab").first()).toMatchTextContent("Tue10");
});

test("a reload without news renders no card again", async () => {
  const drawBoard = vi.fn(() => "No upcoming bookings.");
  await loadTexts("en");
  // Counts renders through a getter: each time the board reads this text, `drawBoard` is called.
  // It is defined on a copy, so the shared dictionary stays as it is.
  const t = Object.defineProperty({ ...STR.en }, "homeNoUpcoming", { get: drawBoard }) as StaffTexts;
  // Every read gives new objects with the same content. A comparison by identity would see news in
  // each of them and render again.
  listReservations.mockImplementation(async () => [{ ...arrived }]);
  getStaff.mockImplementation(async () => structuredClone(staff));
  await show({ staff: { t } });
  await isIn("arrived", "a");
  const before = drawBoard.mock.calls.length;
  // Half a minute later it is still 12:30, so the clock gives no reason to render either.
  vi.setSystemTime(Date.parse(NOW) + 30_000);
  comeBack();
  announceRevalidated(mainKey(), { ok: true, value: [{ ...arrived }] });
  // The second read of the staff shows that the reload took place; otherwise an unchanged count
  // would prove nothing.
  await expect.poll(() => getStaff.mock.calls.length).toBe(2);
  await allIsDrawn();
  expect(drawBoard).toHaveBeenCalledTimes(before);
  // The counter-check: a real change has to raise the count.
  listReservations.mockResolvedValue([arrived, booking("b")]);
  comeBack();
  await isIn("coming", "b");
  expect(drawBoard.mock.calls.length).toBeGreaterThan(before);
});

test.each([390, 800, 1280])(
  "at %i px nothing moves when the bookings appear, nor when the storage does",
  async (width) => {
    await page.viewport(width, 900);
    // Bookings and storage are held back separately, so that the layout can be measured before and
    // after each arrives.
    const bookings = Promise.withResolvers<Reservation[]>();
    const storage = Promise.withResolvers<StorageUsage>();
    listReservations.mockReturnValue(bookings.promise);
    await show({ db: { getStorageUsage: () => storage.promise } });
    /** The upper edges of the first two cards, the week and the board. */
    const tops = (section: string) =>
      [...(document.querySelector(section)?.children ?? [])]
        .slice(0, 2)
        .map((card) => card.getBoundingClientRect().top);
    const before = tops("[data-skeleton-section=dayrow] > *");
    // Guards the comparisons below, where a missing edge would be taken as 0 and two missing ones
    // would agree.
    expect(before).toHaveLength(2);

    bookings.resolve([arrived, booking("b")]);
    await isIn("coming", "b");
    const dayRow = "[data-screen-section=dayrow]";
    const shown = tops(dayRow);
    // With 0 digits the week may differ by less than half a pixel. The board below it is allowed
    // less than 10.
    expect(shown[0]).toBeCloseTo(before[0] ?? 0, 0);
    expect(Math.abs((shown[1] ?? 0) - (before[1] ?? 0))).toBeLessThan(10);

    storage.resolve({ usedBytes: 5 * 2 ** 20, quotaBytes: 2 ** 30 });
    await expect.element(page.getByText("5.0 MB")).toBeVisible();
    // The storage must not move anything at all, so the edges have to be exactly equal.
    expect(tops(dayRow)).toEqual(shown);

    const widthOf = (role: string) => document.querySelector<HTMLElement>(byRole(role))?.offsetWidth ?? 0;
    expect(widthOf("home-day-cell") * 7).toBeGreaterThan(widthOf("home-day-rows") - 7); // the week fills its card
  },
);

test("a failed read is reported, keeps what was read before, and can be tried again", async () => {
  localStorage.setItem("dc_home_attn_open", "1");
  // The alerts say it too: they may lack somebody who is late.
  const retry = page.getByRole("button", { name: "Try again" }).first();
  const slow = Promise.withResolvers<Reservation[]>();
  // The first read fails, the second stays open until `slow` is resolved, and later ones succeed.
  // This gives the error, the loading state and the loaded screen one after the other.
  listReservations
    .mockRejectedValueOnce(new Error("refused"))
    .mockReturnValueOnce(slow.promise)
    .mockResolvedValue([arrived]);
  await show();
  await expect.element(retry).toBeVisible();
  // After a failed first read nobody knows whether there are bookings, so neither text for an
  // empty list may show.
  await expect.element(page.getByText("No reservations this day.")).not.toBeInTheDocument();
  await expect.element(page.getByText("All clear.")).not.toBeInTheDocument();
  await retry.click();
  await expect.element(retry).not.toBeInTheDocument();
  expect(textOf("[data-skeleton]")).toContain("Loading…");
  slow.resolve([arrived]);
  await expect.element(page.getByText("All clear.")).toBeVisible();
  await isIn("arrived", "a");

  // This time there is something to keep: Guest a stays on the screen beside the report of the
  // failure.
  listReservations.mockRejectedValueOnce(new Error("refused")).mockResolvedValue([booking("b")]);
  comeBack();
  await expect.element(retry).toBeVisible();
  expect(columns()).toMatchObject({ arrived: "a", coming: "" });
  // Now the staff's read fails while the bookings succeed. The new booking appears with the
  // doctor's name from before, and the button stays until a further try has worked.
  getStaff.mockRejectedValueOnce(new Error("refused"));
  await retry.click();
  await isIn("coming", "b");
  expect(textOf(byRole("home-row-doctor"))).toBe("Dr. Sam");
  await retry.click();
  await expect.element(retry).not.toBeInTheDocument();
});

test("bookings that were moved far ahead are read a second time, then reported as missing", async () => {
  // Silences the expected error and counts it.
  const said = vi.spyOn(console, "error").mockImplementation(() => {});
  // The booking was moved from NOW to July, so its button has to name the old time as 12:30 in
  // Baghdad.
  const moved = booking("far", { slotStart: "2026-07-01T09:00:00.000Z", prevSlotStart: NOW });
  const partial = page.getByText(/Partial view/);
  const far = page.getByRole("button", { name: /Guest far.*Was 09\/03\/2026 · 12:30/ });

  // A single failure is made good by the second read, and nothing is reported. The other booking
  // in the answer has no earlier time.
  listTail.mockRejectedValueOnce(new Error("refused")).mockResolvedValue([moved, booking("not moved")]);
  await show();
  await expect.element(far).toBeVisible();
  await expect.element(partial).not.toBeInTheDocument();

  // The reset also clears the number of calls, so the two counted below belong to this round
  // alone. The main read fails as well, and still there is one entry in the console.
  listTail.mockReset().mockRejectedValue(new Error("refused"));
  listReservations.mockRejectedValueOnce(new Error("refused"));
  comeBack();
  await expect.element(partial).toBeVisible();
  await expect.element(far).not.toBeInTheDocument();
  expect(listTail).toHaveBeenCalledTimes(2);
  expect(said).toHaveBeenCalledOnce();

  listTail.mockResolvedValue([moved]);
  await page.getByRole("button", { name: "Try again" }).click();
  await expect.element(far).toBeVisible();
});

test.each([
  ["en", "ArrowRight"],
  ["ar", "ArrowLeft"],
] as const)("in %s the arrow keys choose a day, and the highlight moves to it", async (lang, onward) => {
  // a minute past midnight in Baghdad, still the evening before on the device
  vi.setSystemTime("2026-03-09T21:01:00.000Z");
  // Six o'clock UTC is nine in the morning in Baghdad, on the day after the one that is chosen at
  // first.
  listReservations.mockResolvedValue([booking("b", { slotStart: "2026-03-11T06:00:00.000Z" })]);
  await show({ lang });
  const day = (key: string) => document.querySelector<HTMLElement>(`[data-daykey="${key}"]`);
  await expect.poll(() => day("2026-03-10")?.getAttribute("aria-selected")).toBe("true");
  expect(document.querySelectorAll("[role=tab]")[0]).toBe(day("2026-03-10"));

  day("2026-03-10")?.focus();
  await userEvent.keyboard(`{${onward}}`);
  expect(document.activeElement).toBe(day("2026-03-11"));
  // The panel takes its name from its tab: weekday, date and number of bookings.
  const panel = page.getByRole("tabpanel", { name: lang === "en" ? "Wed 11 1" : "أربعاء 11 1" });
  await expect.element(panel.getByRole("button")).toMatchTextContent(lang === "en" ? "9:00 AM" : "9:00 ص");
  // Adds up how far the highlight is from the day's cell in position and in width. The fallbacks 0
  // and 99 differ, so a missing element fails instead of passing as a match. It is polled because
  // the highlight may still be on its way.
  await expect
    .poll(() => {
      const [thumb, cell] = [document.querySelector(byRole("home-day-thumb")), day("2026-03-11")].map(
        (element) => element?.getBoundingClientRect(),
      );
      return (
        Math.abs((thumb?.left ?? 0) - (cell?.left ?? 99)) +
        Math.abs((thumb?.width ?? 0) - (cell?.width ?? 99))
      );
    })
    .toBeLessThan(1);

  // Home goes to the first day. One step back from there wraps round to the last of the seven, the
  // 16th.
  await userEvent.keyboard("{Home}");
  await userEvent.keyboard(`{${onward === "ArrowLeft" ? "ArrowRight" : "ArrowLeft"}}`);
  expect(document.activeElement).toBe(day("2026-03-16"));
});

test("somebody is here without a file: one press opens their chart to the dentist", async () => {
  const patient = { id: "p1", fullName: "Zainab Kadhim", fullNameAr: "", age: 7, mobilePhone: "07005550101" };
  const here = booking("z", { status: "arrived", patientId: null, mobilePhone: "9647005550101" });
  listReservations.mockResolvedValue([here]);
  // Linking changes what the next read answers. The row gets a `patientId` that way, and HomeRow
  // makes it a button that opens the chart.
  const linkChart = vi.fn(async () => {
    listReservations.mockResolvedValue([{ ...here, patientId: "p1" }]);
    return { patient };
  });
  const { history } = await show({
    lang: "en",
    db: { linkChart, listPatients: async () => [patient as Patient] },
  });
  await page.getByRole("button", { name: "File of Zainab Kadhim Age 7" }).click();
  await page.getByRole("button", { name: /Guest z.*Dr. Sam/ }).click();
  expect(history.at(-1)).toBe("/app/profiles/p1");
  expect(linkChart).toHaveBeenCalledExactlyOnceWith("z", { patientId: "p1", instead: null });
});

test("a father has booked for his son: the home asks for the name, too, before it offers a file", async () => {
  // `perhapsOf` is what makes HomeFile ask whose booking it is instead of offering a file.
  const here = booking("z", {
    ...{
      status: "arrived",
      patientId: null,
      perhapsOf: "father",
      name: "Ahmed Ali",
      nameAr: "",
      sex: "male",
    },
    ...{ mobilePhone: "9647005550101", note: "For my son Yusuf" },
  });
  listReservations.mockResolvedValue([here]);
  const yusuf = { ...here, name: "Yusuf Ahmed", perhapsOf: null };
  const listPatients = vi.fn(async () => [] as Patient[]);
  // The work is done, and only the answer is lost.
  updateReservation.mockRejectedValue(new TypeError("Failed to fetch"));
  // At first the clinic still has the old booking, so reading it after the failed update can't
  // confirm the new name.
  const getReservation = vi.fn(async () => here);
  await show({ lang: "en", db: { listPatients, getReservation } });
  const ahmed = page.getByRole("button", { name: "Ahmed Ali himself" });
  await expect.element(ahmed).toBeVisible();
  await page.getByRole("button", { name: "Somebody else" }).click();
  await userEvent.keyboard("Yusuf Ahmed{Enter}");
  await expect.element(page.getByText(/^The name wasn’t saved/)).toBeVisible();
  // No file is looked for while it is open whose booking it is.
  expect(listPatients).not.toHaveBeenCalled();
  // Now the booking has the new name and no `perhapsOf`. The update is rejected again, but the
  // read after it confirms that the name was stored.
  getReservation.mockResolvedValue(yusuf);
  listReservations.mockResolvedValue([yusuf]);
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("button", { name: "Choose or create the file" })).toBeVisible();
  await expect.element(page.getByRole("listitem").filter({ hasText: "Yusuf" })).toHaveFocus();
  expect(updateReservation.mock.lastCall).toEqual(["z", { name: "Yusuf Ahmed", isSamePatient: false }]);
});

test("the day can be used before the weeks are there, and until then other days look neither free nor busy", async () => {
  const weeks = Promise.withResolvers<Reservation[]>();
  const tomorrow = booking("t", { slotStart: "2026-03-10T09:00:00.000Z" });
  // The day alone is answered at once, while the weeks stay open until `weeks` is resolved.
  listDay.mockResolvedValueOnce([arrived]);
  listReservations.mockReturnValue(weeks.promise);
  await show();
  await isIn("arrived", "a");
  const postponed = () => textOf("[data-box=postponed]");
  expect(postponed()).toBe("RescheduledLoading…");
  // The far window isn't asked for before the weeks have been answered.
  expect(listTail).not.toHaveBeenCalled();
  updateReservation.mockResolvedValue({ ...arrived, status: "completed" });
  await page.getByRole("button", { name: "Finish Guest a's visit" }).click();
  await isIn("completed", "a");

  const day = page.getByRole("tab", { name: "Tue 10" });
  // A day that hasn't been read has no number in its name, since leaving it out would look like a
  // free day.
  await expect.element(day).toHaveAccessibleName("Tue 10 Loading…");
  await day.click();
  await expect.element(page.getByRole("tabpanel")).toMatchTextContent("Loading…");
  expect(textOf(byRole("home-board-daysummary"))).toContain("Loading…");
  // The weeks agree with the visit finished in the meantime, and bring the booking for the day
  // that was chosen while loading.
  weeks.resolve([{ ...arrived, status: "completed" }, tomorrow]);
  await expect.element(page.getByRole("tabpanel")).toMatchTextContent("Guest t");
  await expect.element(day).toHaveAccessibleName("Tue 10 1");
  await expect.poll(postponed).toBe("RescheduledNo reschedules today.");
});

test("without a network the home says which days it doesn't know", async () => {
  // Marks the answer as the device's copy and names the gap in it. From 21:00 UTC on the 10th to
  // 21:00 UTC on the 12th covers the 11th and the 12th in Baghdad.
  listReservations.mockImplementation(async () => {
    noteCacheServe();
    currentSignals().missing = [{ from: "2026-03-10T21:00:00.000Z", to: "2026-03-12T21:00:00.000Z" }];
    return [arrived];
  });
  listDay.mockRejectedValue(new OfflineReadUnavailableError("listReservations", null));
  await show();
  await isIn("arrived", "a");
  const names = () =>
    page
      .getByRole("tab")
      .elements()
      .map((each) => each.textContent);
  // Weekday, date and mark run together: "Mon91" is Monday the 9th with one booking, "Wed11?" a
  // day that isn't known, and "Fri13" a day known to be empty.
  expect(names()).toEqual(["Mon91", "Tue10", "Wed11?", "Thu12?", "Fri13", "Sat14", "Sun15"]);
  await page.getByRole("tab", { name: "Wed 11" }).click();
  const panel = page.getByRole("tabpanel");
  await expect.element(panel).toMatchTextContent("This list could not be loaded offline");
  // Trying again reads the chosen day by itself, which fills the gap although the weeks still come
  // from the copy.
  listDay.mockResolvedValue([booking("w", { slotStart: "2026-03-11T09:00:00.000Z" })]);
  await panel.getByRole("button", { name: "Try again" }).click();
  await expect.element(panel).toMatchTextContent("Guest w");
  // The 10th lies outside the gap, so here an empty list may be called empty.
  await page.getByRole("tab", { name: "Tue 10" }).click();
  await expect.element(panel).toMatchTextContent("No reservations this day.");
});

test("a home that stays open for weeks shows the bookings of the present day", async () => {
  // Unlike the other mocks, this one respects the window, with `from` included and `to` left out.
  // The times share one ISO format, so comparing them as text puts them in order.
  listReservations.mockImplementation(async ({ from = "", to = "" } = {}) =>
    ["2026-03-09", "2026-04-20"]
      .map((day) => booking(day, { slotStart: `${day}T11:05:00.000Z` }))
      .filter(({ slotStart }) => from <= slotStart && slotStart < to),
  );
  await show();
  await isIn("coming", "2026-03-09");
  // Six weeks later. The present day's booking has to be in the window that is read now, and the
  // old one must be gone from the column.
  vi.setSystemTime("2026-04-20T09:30:00.000Z");
  comeBack();
  await isIn("coming", "2026-04-20");
});

test("requests that couldn't be read aren't none, and can be read again", async () => {
  // Null stands for a failed read, which has to look different from 0.
  reportWaitingRequests(null);
  await show();
  await expect.element(page.getByText("The booking requests couldn’t be read.")).toBeVisible();
  // Puts the answer of a second read in place: the button reloads the screen, and this callback
  // then reports two requests.
  const stop = onReloadScreen(async () => reportWaitingRequests(2));
  await page.getByRole("button", { name: "Try again" }).click();
  await expect.element(page.getByText("2 booking requests waiting for approval")).toBeVisible();
  stop();
  // The number is kept outside the rendered screen and isn't cleared by the hooks above, so it is
  // set back for the next test.
  reportWaitingRequests(0);
});

// The number is the sign of the distance between the two upper edges: -1 means that the alerts are
// above the calendar, 1 that they are below. Both messages are urgent, but just the chat moves the
// alerts up.
test.each([
  ["chat", -1],
  ["arrived", 1],
] as const)(
  "on a phone, a colleague’s urgent message brings the alerts above the day: %s %i",
  async (type, side) => {
    await page.viewport(390, 800);
    await show({ notifications: [notification("latex", { type, urgent: true })] });
    // A missing element gives NaN, whose sign is neither -1 nor 1, so the poll waits until both
    // are there.
    const top = (role: string) =>
      document.querySelector(byRole(role))?.getBoundingClientRect().top ?? Number.NaN;
    await expect.poll(() => Math.sign(top("home-alerts-strip") - top("home-calendar-preview"))).toBe(side);
  },
);
