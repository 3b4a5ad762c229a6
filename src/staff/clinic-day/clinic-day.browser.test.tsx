// The clinic is in Baghdad, three hours ahead of this device, where it is still the day before.
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { NewScheduleEntry } from "../../data/api/clinic/rooms-and-stock.ts";
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import { currentSignals } from "../../data/offline/reads/read-signals.ts";
import { forgetPageMemory } from "../../data/page-memory.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import type { Patient } from "../../data/records/patients.ts";
import type { ClinicRoom, ScheduleEntry } from "../../data/records/rooms.ts";
import type { StaffMember } from "../../data/records/session.ts";
import type { InventoryUsageDecision, InventoryUsageEvent } from "../../data/records/stock.ts";
import { ApiNetworkError } from "../../data/requests/api-fetch.ts";
import { keepMovedRowsResting } from "../../kit/moved-rows-fixture.ts";
import type { Lang } from "../../shell/boot/language.ts";
import { skipPauses } from "../staff-kit/skip-pauses-fixture.ts";
import { reloadScreen } from "../workspace/reads/use-read.ts";
import { renderStaff } from "../workspace/staff-fixture.tsx";
import { InventoryScreen } from "./InventoryScreen.tsx";

/**
 * The clock set in beforeEach stands at 22:30 UTC on 9 March, which is 01:30 on 10 March in
 * Baghdad at UTC+3. A screen that took its day from UTC would ask for 9 March and find no rows.
 */
const TODAY = "2025-03-10";

/**
 * The time is in UTC and rows show the clinic's time, so "06:00" appears as 09:00. The given
 * fields are spread last and win over the defaults, which book the archived room "surgery" for
 * nobody.
 */
const entry = (id: string, time: string, fields: Partial<ScheduleEntry> = {}): ScheduleEntry => ({
  ...{ id, kind: "room", roomId: "surgery", staffId: null, itemId: null, subject: null, patientId: null },
  ...{ startsAt: `${TODAY}T${time}:00.000Z`, endsAt: null, units: null, note: null, archivedAt: null },
  ...fields,
});

/**
 * What the server holds for each day. Tests change it while a screen is open, and the next read
 * sees the change because answerOf looks it up when it is called.
 */
let days: Record<string, ScheduleEntry[]>;
let rooms: ClinicRoom[];
const listScheduleEntries = vi.fn<ClinicData["listScheduleEntries"]>();
const listReservations = vi.fn<ClinicData["listReservations"]>();
const getPatient = vi.fn<ClinicData["getPatient"]>();
const addScheduleEntry = vi.fn<ClinicData["addScheduleEntry"]>();
const archiveScheduleEntry = vi.fn<ClinicData["archiveScheduleEntry"]>();

/**
 * A day without a key answers with an empty list, so an unbooked day is a successful read and not
 * a failure.
 */
const answerOf = (day: string) => ({ entries: days[day] ?? [], timezone: "Asia/Baghdad" });
/**
 * A request that got no answer, so the sender can't tell whether the server acted on it. Tests of
 * a plain refusal throw an Error with a status instead.
 */
const noAnswer = () => Promise.reject(new ApiNetworkError("/", false, null));

beforeEach(() => {
  // Page memory and the state of the history entry outlive an unmounted screen. Without these two
  // lines a test could start on the view or day that the previous one left.
  forgetPageMemory();
  history.replaceState(null, "");
  // Just Date is faked here, so polls and timeouts run in real time. Tests that must jump ahead in
  // time call useFakeTimers again with setTimeout in the list.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2025-03-09T22:30:00Z") });
  days = {};
  // One room in use and one archived: forms and the count of rooms offer just "Room 1", while
  // entries booked in "Surgery" still show its name.
  rooms = [
    { id: "first", name: "Room 1", nameAr: null, archivedAt: null },
    { id: "surgery", name: "Surgery", nameAr: null, archivedAt: "2025-03-01T09:00:00.000Z" },
  ];
  // mockReset also drops answers queued with the Once methods that an earlier test didn't use up,
  // then the default is put back.
  listScheduleEntries.mockReset().mockImplementation(async (day) => answerOf(day));
  listReservations.mockReset().mockResolvedValue([]);
  getPatient.mockReset().mockImplementation(async (id) => ({ id, fullName: `Patient ${id}` }) as Patient);
  // No default answer: a test that saves an entry has to say what the server returns.
  addScheduleEntry.mockReset();
  archiveScheduleEntry.mockReset().mockResolvedValue();
});
// Also ends the wider faking that some tests turn on themselves, so their stopped clock doesn't
// reach the next test.
afterEach(() => void vi.useRealTimers());

/**
 * Given calls are spread last and replace the defaults. Without a tab nothing is pressed, so the
 * screen shows the view that it chose or remembered itself, which the test about coming back
 * relies on.
 */
async function openScreen(tab?: string, calls: Partial<ClinicData> = {}, lang: Lang = "en") {
  const view = await renderStaff(<InventoryScreen />, {
    lang,
    session: { role: "receptionist" },
    db: {
      ...{ listScheduleEntries, listReservations, getPatient, addScheduleEntry, archiveScheduleEntry },
      // Reads the variable at each call, so a test can assign a new list to rooms and have the
      // next read return it.
      listClinicRooms: async () => rooms,
      listInventoryItems: async () => [],
      listInventoryUsage: async () => [],
      getStaff: async () => [{ id: "rand", fullName: "Dr. Rand" } as StaffMember],
      ...calls,
    },
  });
  if (tab) await page.getByRole("tab", { name: tab }).click();
  return view;
}

/**
 * Returns a poll that retries its matcher until it passes, so callers must await the matcher. With
 * no list items on the page the text list is empty, which lets toEqual([]) check for an empty day.
 */
const rows = () =>
  expect.poll(() =>
    page
      .getByRole("listitem")
      .elements()
      .map((row) => row.textContent),
  );
/**
 * Exact, because "+ Add" is also the beginning of "+ Add the first entry". The first match is
 * taken since several rows can each have a Delete button.
 */
const press = (name: string) => page.getByRole("button", { name, exact: true }).first().click();

test("rows and failures belong to their day, however late the answers come", async () => {
  days[TODAY] = [entry("a", "06:00", { note: "today" })];
  days["2025-03-11"] = [entry("b", "07:00", { note: "tomorrow" })];
  await openScreen("Clinic");
  // 06:00 UTC is 09:00 at the clinic, and the archived room still gives the row its name.
  await rows().toEqual([expect.stringMatching(/^09:00Surgery.*today/)]);

  // Holds back the answer for 11 March until the view has moved on to 12 March, whose own read
  // fails.
  const late = Promise.withResolvers<ReturnType<typeof answerOf>>();
  listScheduleEntries.mockReturnValueOnce(late.promise);
  await press("Next day");
  await rows().toEqual([]);
  await expect.element(page.getByText("Loading the day…")).toBeInTheDocument();
  listScheduleEntries.mockImplementationOnce(noAnswer);
  await press("Next day");
  await expect.element(page.getByRole("alert")).toMatchTextContent("Could not load the day");
  // The answer for 11 March arrives while 12 March is shown. It must neither put a row there, nor
  // clear the failure, nor make the day look empty.
  late.resolve(answerOf("2025-03-11"));
  await expect.element(page.getByText("Nothing booked on this day.")).not.toBeInTheDocument();
  await rows().toEqual([]);

  // Back on 11 March the row is there and the alert is gone, since the failure belonged to 12
  // March.
  await press("Previous day");
  await rows().toEqual([expect.stringContaining("tomorrow")]);
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("whoever comes back from a patient's file finds the view and the day that they left", async () => {
  days["2025-03-11"] = [entry("b", "07:00", { note: "tomorrow" })];
  const { unmount } = await openScreen("Clinic");
  await press("Next day");
  await rows().toEqual([expect.stringContaining("tomorrow")]);
  // Opens a further history entry, as the way to a patient's file would, so that going back
  // returns to the entry in which the screen was left.
  history.pushState(null, "");
  await unmount();
  history.back();
  // history.back() returns before the browser has moved, so the screen may be opened again after
  // popstate and not earlier.
  await new Promise((resolve) => addEventListener("popstate", resolve, { once: true }));
  // No tab is named: the view has to come back by itself, together with 11 March.
  await openScreen();
  await rows().toEqual([expect.stringContaining("tomorrow")]);
});

test("left open at midnight, the view shows the new day, but a begun entry keeps its own", async () => {
  // This is 23:59:30 on 10 March in Baghdad, so the minute that is advanced below ends at 00:00:30
  // on 11 March.
  const now = new Date("2025-03-10T20:59:30Z");
  // setTimeout is faked as well, so that advancing the clock also fires whatever waits for
  // midnight.
  vi.useFakeTimers({ now, toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });
  days[TODAY] = [entry("a", "06:00", { note: "today" })];
  days["2025-03-11"] = [entry("b", "07:00", { note: "tomorrow" })];
  days["2025-03-12"] = [entry("c", "08:00", { note: "the day after" })];
  await openScreen("Clinic");
  // Going away and back picks today by hand. The view must still move on at midnight, as if nobody
  // had pressed anything.
  await press("Next day");
  await press("Previous day");
  await rows().toEqual([expect.stringContaining("today")]);
  await vi.advanceTimersByTimeAsync(60_000);
  await rows().toEqual([expect.stringContaining("tomorrow")]);

  await press("+ Add");
  // The note makes the entry a begun one on 11 March, which from now on holds the view to that
  // day.
  await page.getByLabelText("Note").fill("Implant");
  // 21:00 UTC on 11 March is midnight at the clinic, the start of 12 March. Setting the time fires
  // no timers by itself, which is why the clock is advanced afterwards.
  vi.setSystemTime("2025-03-11T21:00:00Z");
  await vi.advanceTimersByTimeAsync(60_000);
  // The button offers the way to today, since the day shown has become yesterday. The row of 12
  // March would appear below if the view had moved.
  await expect.element(page.getByRole("button", { name: "Today", exact: true })).toBeVisible();
  await rows().toEqual([expect.stringContaining("tomorrow")]);
});

test("a removal that fails brings back its own row beside one that was added meanwhile", async () => {
  skipPauses();
  // Both rows name the same patient, which the count of getPatient calls further down depends on.
  days[TODAY] = [entry("a", "06:00", { patientId: "p" }), entry("b", "08:00", { patientId: "p" })];
  await openScreen("Clinic");
  await rows().toHaveLength(2);
  // Keeps the removal unanswered. The row of 09:00 has to disappear on Confirm already, leaving
  // the one of 11:00.
  const removal = Promise.withResolvers<void>();
  archiveScheduleEntry.mockReturnValueOnce(removal.promise);
  await press("Delete");
  await press("Confirm");
  await rows().toEqual([expect.stringMatching(/^11:00/)]);

  // Saves the way a server would: the entry joins the day, so a later read contains it too, and is
  // returned with the fields that the form sent.
  addScheduleEntry.mockImplementation(async (fields) => {
    const added = { ...entry("c", "07:00"), ...(fields as Partial<ScheduleEntry>) };
    days[TODAY] = [...(days[TODAY] ?? []), added];
    return added;
  });
  await press("+ Add");
  await page.getByLabelText("Room *").selectOptions("Room 1");
  await page.getByLabelText("From *").fill("10:00");
  await press("Save");
  // 11:00 in Surgery stands before 10:00 in Room 1, so the rows are not in plain order of time
  // across rooms.
  await rows().toEqual([expect.stringMatching(/^11:00/), expect.stringMatching(/^10:00Room 1/)]);
  // The day can't be read again, which would put a lost row right.
  listScheduleEntries.mockImplementation(noAnswer);
  removal.reject(new Error("→ 500"));
  await expect.element(page.getByText("Couldn’t remove — try again")).toBeVisible();
  // The failed removal puts back row "a" alone. Restoring the whole list as it was before the
  // removal would give two rows and lose "c", which was added in between.
  await rows().toHaveLength(3);
  listScheduleEntries.mockImplementation(async (day) => answerOf(day));
  // Rows "a" and "b" share patient "p", and neither the removal nor its return asks for the name
  // again.
  expect(getPatient).toHaveBeenCalledOnce();

  // That another day lacks the row doesn't mean that it was removed.
  const second = Promise.withResolvers<void>();
  archiveScheduleEntry.mockReturnValueOnce(second.promise);
  // Takes away the first failure message, so that the one expected at the end can come just from
  // the second removal.
  await press("Hide message");
  await press("Delete");
  await press("Confirm");
  await press("Next day");
  // The removal fails after the view has gone to another day, and the person still has to be told.
  second.reject(new Error("→ 500"));
  await expect.element(page.getByText("Couldn’t remove — try again")).toBeVisible();
});

test("in Arabic an entry and a room are deleted, and each question confirmed", async () => {
  skipPauses();
  const archiveClinicRoom = vi.fn(async () => {});
  days[TODAY] = [entry("a", "06:00")];
  // Empties the day, so that the next Delete button on the page is the one of the room and not of
  // the entry again.
  archiveScheduleEntry.mockImplementation(async () => void (days = {}));
  await openScreen("العيادة", { archiveClinicRoom }, "ar");
  // Delete and Confirm for the entry, then the list of rooms is opened and the same two are
  // pressed for a room. The 1 counts the room in use and leaves out the archived one.
  for (const name of ["حذف", "تأكيد", "الغرف (1)", "حذف", "تأكيد"]) await press(name);
  expect(archiveScheduleEntry).toHaveBeenCalledWith("a");
  expect(archiveClinicRoom).toHaveBeenCalledWith("first");
});

test("a half-filled entry waits while another view is shown, and makes one entry however often it is sent", async () => {
  await openScreen("Clinic");
  await press("Next day");
  await press("+ Add");
  // Opening the form by its button puts the focus on the field that the entry is about. Shift and
  // Tab lead from there back to the tabs of the kinds.
  await expect.element(page.getByLabelText("Room *")).toHaveFocus();
  await userEvent.tab({ shift: true });
  await userEvent.keyboard("{ArrowRight}");
  await expect.element(page.getByLabelText("Assistant *")).toBeVisible();
  // Changing the kind shows a new first field, which must not pull the focus away from somebody
  // who moves through the tabs by arrow keys.
  await expect.element(page.getByRole("tab", { name: "Assistant" })).toHaveFocus();
  await page.getByLabelText("Or type the name").fill("Aya");
  addScheduleEntry.mockImplementationOnce(noAnswer);
  await press("Save");
  await expect.element(page.getByText(/saved only once/)).toBeVisible();
  // Save is disabled while the request runs, which costs it the focus, so the form has to give it
  // back.
  await expect.element(page.getByRole("button", { name: "Save" })).toHaveFocus();

  await page.getByRole("tab", { name: "Clinic" }).click();
  // The arrow keys leave the clinic view and return to it. The form is then filled from the draft,
  // as "Aya" shows.
  await userEvent.keyboard("{ArrowRight}");
  await expect.element(page.getByRole("tab", { name: "Inventory" })).toHaveFocus();
  await userEvent.keyboard("{ArrowLeft}");
  await expect.element(page.getByLabelText("Or type the name")).toHaveValue("Aya");
  addScheduleEntry.mockImplementationOnce(async (fields) => entry("c", "06:00", fields as ScheduleEntry));
  await press("Save");
  await expect.element(page.getByLabelText("Or type the name")).not.toBeInTheDocument();
  // Collects what both attempts sent, including the reference by which the server can tell a
  // repeat from a second entry.
  const [first, second] = addScheduleEntry.mock.calls.map(
    ([fields]) => fields as NewScheduleEntry & { clientRef: string },
  );
  // No time was typed, so this is the start that the form proposes: 06:00 UTC is 09:00 at the
  // clinic, on the day after today.
  expect(first).toMatchObject({ subject: "Aya", startsAt: "2025-03-11T06:00:00.000Z" });
  // The repeat equals the first attempt in full, clientRef included. A new reference could make a
  // second entry of it.
  expect(second).toEqual(first);
});

test("the day shows what was saved without an answer, or while another view was open", async () => {
  await openScreen("Clinic");
  await press("+ Add");
  await page.getByLabelText("Room *").selectOptions("Room 1");
  // The server stores the entry but its answer is lost. The failed save makes the screen read
  // again, and so the row of 09:00 appears.
  addScheduleEntry.mockImplementationOnce(async () => {
    days[TODAY] = [entry("a", "06:00")];
    return noAnswer();
  });
  await press("Save");
  await rows().toEqual([expect.stringMatching(/^09:00/)]);
  // Drops the first form with its reference, so that what follows is a new entry and not a repeat.
  await press("Cancel");

  await press("+ Add");
  await page.getByLabelText("Room *").selectOptions("Room 1");
  const late = Promise.withResolvers<ScheduleEntry>();
  addScheduleEntry.mockReturnValueOnce(late.promise);
  await press("Save");
  // The view is left and opened again while the save is still running, so the answer reaches a
  // view that didn't send it.
  await page.getByRole("tab", { name: "Inventory" }).click();
  await page.getByRole("tab", { name: "Clinic" }).click();
  await rows().toHaveLength(1);
  const added = entry("b", "08:00");
  // The entry is stored before the answer is released, so the row may come from the answer or from
  // a fresh read.
  days[TODAY]?.push(added);
  late.resolve(added);
  await rows().toEqual([expect.stringMatching(/^09:00/), expect.stringMatching(/^11:00/)]);
});

test("a room that was removed after somebody chose it is no longer chosen", async () => {
  await openScreen("Clinic");
  await press("+ Add");
  await page.getByLabelText("Room *").selectOptions("Room 1");
  // A colleague has removed it.
  addScheduleEntry.mockImplementationOnce(async () => {
    // The refusal makes the screen read the rooms again, and the list is now empty.
    rooms = [];
    throw new Error("→ 404");
  });
  await press("Save");
  await expect.element(page.getByText("Room 1")).not.toBeInTheDocument();
  // The choice went with the room, so the form is stopped by its own check and no second request
  // is sent.
  await press("Save");
  await expect.element(page.getByText("Pick a room")).toBeVisible();
  expect(addScheduleEntry).toHaveBeenCalledOnce();
});

test("whoever comes back to a begun entry keeps what they chose, also before rooms and staff are known", async () => {
  const { unmount } = await openScreen("Clinic");
  await press("+ Add");
  await page.getByLabelText("Room *").selectOptions("Room 1");
  await page.getByLabelText("Staff member").selectOptions("Dr. Rand");
  // The screen goes but the begun entry stays as a draft, chosen room and staff member included.
  await unmount();
  const late = Promise.withResolvers<ClinicRoom[]>();
  addScheduleEntry.mockResolvedValue(entry("c", "06:00"));
  // The rooms are held back and the staff never arrive, so the form has to work with ids for which
  // it has no names yet.
  await openScreen("Clinic", { listClinicRooms: () => late.promise, getStaff: () => new Promise(() => {}) });
  await expect.element(page.getByLabelText("Room *")).toHaveValue("first");
  await press("Save");
  // Both ids are sent as they were chosen. Unknown lists must not be taken for lists that lack the
  // choice.
  expect(addScheduleEntry.mock.lastCall?.[0]).toMatchObject({ roomId: "first", staffId: "rand" });
  late.resolve(rooms);
});

test("an entry keeps the name of somebody who has left, whom nobody can choose any more", async () => {
  days[TODAY] = [entry("a", "06:00", { staffId: "hayder" })];
  const [rand, hayder] = ["rand", "hayder"].map((id) => ({ id, fullName: `Dr. ${id}` }) as StaffMember);
  await openScreen("Clinic", {
    // People who have left are in the answer just when they are asked for, so rows can name Dr.
    // hayder while the form gets a list without him.
    getStaff: async (withFormer) => [rand, withFormer ? hayder : []].flat() as StaffMember[],
  });
  await rows().toEqual([expect.stringContaining("Dr. hayder")]);
  await press("+ Add");
  await expect.element(page.getByLabelText("Staff member")).toMatchTextContent("UnassignedDr. rand");
});

test("a press doesn't confirm the report that has just slid under the pointer", async () => {
  const reportOf = (id: string) => ({ id, itemId: null, itemName: id, units: 1 }) as InventoryUsageEvent;
  const decideInventoryUsage = vi.fn(async () => ({ event: reportOf("gloves") }) as InventoryUsageDecision);
  const reports = [reportOf("gloves"), reportOf("cartridges")];
  // Each read gets its own copy. Otherwise taking a report out of the array would also change the
  // list that the screen already holds.
  await openScreen("Inventory", { decideInventoryUsage, listInventoryUsage: async () => [...reports] });
  await expect.element(page.getByText("(2)")).toBeVisible();
  // What comes late takes no press at first either.
  await expect.poll(() => document.getAnimations().length).toBe(0);
  const letGo = keepMovedRowsResting();
  // A colleague decides on the first one.
  reports.shift();
  reloadScreen();
  await expect.element(page.getByText("(1)")).toBeVisible();
  // Force skips the wait for a button that can take a click, so the press lands at once on the row
  // that has moved up.
  await page.getByRole("button", { name: "Confirm" }).click({ force: true });
  expect(decideInventoryUsage).not.toHaveBeenCalled();
  letGo();
  // Once the row has stopped resting, the same button works and decides on "cartridges", the
  // report that is left.
  await press("Confirm");
  expect(decideInventoryUsage).toHaveBeenCalledExactlyOnceWith("cartridges", "confirm", expect.any(String));
});

test("a half-typed end isn't taken for none", async () => {
  await openScreen("Clinic");
  await press("+ Add");
  await page.getByLabelText("Room *").selectOptions("Room 1");
  (page.getByLabelText("To", { exact: true }).element() as HTMLInputElement).focus();
  // Types the hour and no minutes. The input's value stays empty, so by its value alone the entry
  // would look like one without an end.
  await userEvent.keyboard("10");
  await press("Save");
  await expect.element(page.getByText("Invalid end time")).toBeVisible();
  expect(addScheduleEntry).not.toHaveBeenCalled();
});

test("a long note can be read without a mouse", async () => {
  const note = "Prepare the surgical motor and the sutures; the patient takes blood thinners";
  days[TODAY] = [entry("a", "06:00", { note })];
  await openScreen("Clinic");
  const text = page.getByText(note);
  await expect.element(text).toBeVisible();
  // Text that is cut off or runs past its box has a scrollWidth above its clientWidth. Equal
  // widths mean that the whole note is laid out inside.
  const { scrollWidth, clientWidth } = text.element();
  expect(scrollWidth).toBe(clientWidth);
});

test("names of patients that could not be read can be asked for again", async () => {
  days[TODAY] = [entry("a", "06:00", { patientId: "p" }), entry("b", "07:00", { patientId: "gone" })];
  // "gone" gets a 404, which is a final answer, while "p" gets a 502, which may work later and so
  // brings the alert with Retry.
  getPatient.mockImplementation(async (id) => {
    throw new Error(id === "gone" ? "→ 404" : "→ 502");
  });
  await openScreen("Clinic");
  await expect.element(page.getByText("Some names and choices could not be loaded")).toBeVisible();
  getPatient.mockImplementation(async (id) => ({ id, fullName: `Patient ${id}` }) as Patient);
  await press("Retry");
  // By now the mock would name "gone" too. That its row still has no name shows that Retry asks
  // again just for the name that had failed.
  await rows().toEqual([expect.stringContaining("Patient p"), expect.not.stringContaining("Patient")]);
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("a person's day has what names them and their appointments, by time", async () => {
  const booking = (id: string, time: string, fields: Partial<Reservation> = {}) =>
    ({
      ...{
        id,
        slotStart: `${TODAY}T${time}:00.000Z`,
        slotMinutes: 30,
        status: "booked",
        name: `Walk-in ${id}`,
        nameAr: "",
      },
      ...{ assignedClinicianId: "rand", patientId: null, chiefComplaint: "", ...fields },
    }) as Reservation;
  // The third entry names nobody and must stay out of the person's day, though it is in the same
  // room.
  days[TODAY] = [
    entry("a", "06:00", { staffId: "rand", endsAt: `${TODAY}T08:00:00.000Z` }),
    entry("b", "07:00", { kind: "assistant", staffId: "rand", patientId: "p" }),
    entry("c", "06:30"),
  ];
  // Given out of order on purpose of sorting: "asked" and "canceled" states must not appear, a
  // no-show stays, and "other" belongs to the person who is signed in.
  listReservations.mockResolvedValue([
    booking("late", "20:45", { status: "no_show" }),
    booking("first", "06:00", { chiefComplaint: "Filling" }),
    booking("asked", "06:00", { status: "requested" }),
    booking("gone", "06:00", { status: "canceled" }),
    booking("other", "06:00", { assignedClinicianId: "me", patientId: "s", fileName: "Sara" }),
  ]);
  await openScreen("My schedule");
  await rows().toEqual([expect.stringContaining("Walk-in otherFile of Sara")]);
  await page.getByLabelText("Person").selectOptions("Dr. Rand");
  // At 09:00 the room entry stands before the appointment. The last slot starts at 20:45 UTC and
  // lasts 30 minutes, so it ends at 00:15 on the next day but belongs to the day on which it
  // starts.
  await rows().toEqual([
    expect.stringMatching(/^09:00–11:00Surgery/),
    expect.stringMatching(/^09:00–09:30Filling.*Walk-in first/),
    expect.stringMatching(/^10:00Assisting.*Surgery.*Patient p/),
    expect.stringMatching(/^23:45–00:15Appointment/),
  ]);
  // The clinic's 10 March runs from 21:00 UTC on the 9th to 21:00 UTC on the 10th. One read serves
  // both people, so choosing another person filters what is already there.
  expect(listReservations.mock.calls).toEqual([
    [{ from: "2025-03-09T21:00:00.000Z", to: "2025-03-10T21:00:00.000Z" }],
  ]);
});

test("a day of which this device knows only a part isn't a person's free day", async () => {
  listReservations.mockImplementation(async ({ from = "", to = "" } = {}) => {
    // Marks the whole range that was asked for as not held on the device. The empty list that
    // follows then means "unknown" and not "no bookings".
    Object.assign(currentSignals(), { servedFromCache: true, missing: [{ from, to }] });
    return [];
  });
  await openScreen("My schedule");
  await expect.element(page.getByText("This list could not be loaded offline")).toBeVisible();
  await expect.element(page.getByText("Nothing on this day.")).not.toBeInTheDocument();
});

test("a person's day that lies open shows a visit that reception has just booked, and one that is canceled goes", async () => {
  // setTimeout is faked so that the repeated read can be reached by advancing the clock. It is
  // 11:00 at the clinic, and the visit is at 12:00.
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"], now: Date.parse(`${TODAY}T08:00:00Z`) });
  const visit = { id: "new", status: "booked", slotStart: `${TODAY}T09:00:00.000Z`, slotMinutes: 30 };
  const booking = {
    ...visit,
    assignedClinicianId: "me",
    chiefComplaint: "Filling",
    name: "Sara",
  } as Reservation;
  listReservations.mockResolvedValue([]);
  await openScreen("My schedule");
  await expect.element(page.getByText("Nothing on this day.")).toBeVisible();
  listReservations.mockResolvedValue([booking]);
  await vi.advanceTimersByTimeAsync(30_000);
  await rows().toEqual([expect.stringContaining("Filling")]);
  // The canceled visit is still in the answer, so the view has to leave it out by its status.
  listReservations.mockResolvedValue([{ ...booking, status: "canceled" }]);
  await vi.advanceTimersByTimeAsync(30_000);
  await expect.element(page.getByText("Nothing on this day.")).toBeVisible();
});
