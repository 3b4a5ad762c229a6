/*
 * Drives the quick-add sheet in a real browser, as reception would: a small page opens it, the
 * tests type and press, then check the visible text and what was sent to the clinic. Slot times
 * come through a scripted fetch, while bookings, overlaps and staff come from mocked data
 * functions. These mocks, the slot answer and both clocks are shared by the module, so the hooks
 * set them anew around each test. A test changes an answer before the step that reads it, and
 * changes it again midway to play a colleague, a lost connection or time going by.
 */
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type Locator, page, userEvent } from "vitest/browser";
import { WHOLE } from "../../../kit/in-view-fixture.ts";
import { keepMovedRowsResting } from "../../../kit/moved-rows-fixture.ts";
import { pressIfThere } from "../../../kit/press-fixture.ts";
import "../../../shell/boot/global.css";
import type { NewReservation } from "../../../data/api/clinic/bookings.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { markReachable, markUnreachable } from "../../../data/offline/sync-status.ts";
import { findLosses } from "../../../data/page-losses.ts";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { StaffMember } from "../../../data/records/session.ts";
import { unansweredWrites } from "../../../data/requests/api-fetch.ts";
import { noteClinicTime } from "../../../data/requests/clinic-clock.ts";
import { json, scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { slotGrid } from "../../staff-kit/slot-grid/slot-grid-fixture.ts";
import { type Given, renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import type { QuickAddPrefill } from "./prefill.ts";
import { QuickAddSheet } from "./QuickAddSheet.tsx";

// Nine in the morning in Baghdad; the device is in London.
const NOW = "2026-03-09T06:00:00.000Z";

/**
 * Her number is the one that `fillIn` types by default, there in Arabic digits. Only the fields
 * that the search and the form need are here, hence the cast to `Patient` further down.
 */
const sara = {
  id: "p1",
  fullName: "Sara Ali",
  fullNameAr: "سارة علي",
  mobilePhone: "07701234567",
  sex: "female",
};
/**
 * The order matters: where nobody chooses a dentist, the tests expect the form to settle on d1,
 * the first of the list.
 */
const staff = ["d1", "d2"].map((id) => ({ id, role: "clinician", fullName: `Dr. ${id}` }) as StaffMember);
/**
 * Somebody else's booking with d1. 07:00 UTC is 10:00 in Baghdad, so it collides with whoever
 * picks the 10:00 button.
 */
const other = { id: "b9", name: "Noor", slotStart: "2026-03-09T07:00:00.000Z", assignedClinicianId: "d1" };

/**
 * What the clinic says about its times, asked anew at each request. Assigning another function in
 * the middle of a test therefore changes the next reading, not the times already on screen. Null
 * stands for a schedule that can't be read.
 */
let answer: (query: URLSearchParams) => ReturnType<typeof slotGrid> | null;
const addReservation = vi.fn<(booking: NewReservation) => Promise<Reservation>>();
const listOverlaps = vi.fn<ClinicData["listOverlaps"]>();
/**
 * Answers with `patientId: null`, as for a booking that has been taken out of a patient's file.
 */
const updateReservation = vi.fn(async (id: string) => ({ id, patientId: null }) as Reservation);
const onBooked = vi.fn();

beforeEach(() => {
  // Only `Date` is faked. Timers go on for real, because the retrying expectations and the sheet's
  // own waiting need them. The time of day stands still until a test moves it with
  // `setSystemTime`.
  vi.useFakeTimers({ now: Date.parse(NOW), toFake: ["Date"] });
  onBooked.mockReset();
  // Nobody else has the time unless a test says so, so one press on Book is enough by default.
  listOverlaps.mockReset().mockResolvedValue([]);
  // The reset also drops one-time answers that a test left unused. The default answer echoes the
  // booking, so that what the sheet shows afterwards stems from what it has sent.
  addReservation
    .mockReset()
    .mockImplementation(async (booking) => ({ ...booking, id: "b1", status: "booked" }) as Reservation);
  // In these strings, a star marks a time that somebody already has, and a plus one outside
  // working hours. Here 09:30 is the first free time, and 10:15 is taken.
  answer = () => slotGrid("09:30 10:00 10:15* 12:00");
  // Only the slots address gets a real answer. Any other request, and a slots request for which
  // `answer` gives null, ends in a 503. The query is handed on because some tests answer by
  // dentist, by day or by hours.
  scriptFetch(({ url }) => {
    const grid = url.startsWith("/api/staff/slots") && answer(new URL(url, location.href).searchParams);
    return grid ? json(grid) : status(503);
  });
});

afterEach(() => {
  // One test sets the clinic's clock six minutes ahead of the device's. Giving it the device's own
  // time again keeps that lead from the next test.
  setClinicClock(Date.now());
  markReachable();
  // Half-typed bookings outlive the sheet by design, so without this a test could open on what the
  // one before had typed.
  forgetPageMemory();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * The clinic's time is learned from the `date` header of an answer. That format has whole seconds
 * only, so milliseconds are lost.
 */
const setClinicClock = (now: string | number) =>
  noteClinicTime(new Response(null, { headers: { date: new Date(now).toUTCString() } }));

/**
 * `missed` is what the Book again button hands to the sheet; Quick add opens it without any
 * prefill.
 */
type DeskProps = { missed?: QuickAddPrefill; day?: string };

/** `day` is the one that the book shows. */
function Desk({ missed, day = "2026-03-09" }: DeskProps) {
  // Null means closed, and an empty object means open without a prefill. Closing unmounts the
  // sheet, so whatever a test finds after opening it again was kept outside the component.
  const [opened, open] = useState<{ prefill?: QuickAddPrefill } | null>(null);
  return (
    <>
      <button type="button" onClick={() => open({})}>
        Quick add
      </button>
      <button type="button" onClick={() => open({ prefill: missed })}>
        Book again
      </button>
      {opened && <QuickAddSheet {...opened} day={day} onBooked={onBooked} onClose={() => open(null)} />}
    </>
  );
}

/**
 * Opens the sheet with Quick add even if `missed` is given. A test about a missed visit therefore
 * presses Escape first and then Book again. `given` is spread last and replaces `db` or `session`
 * as a whole, so a test with its own `db` must name each function that it needs.
 */
async function begin(missed?: QuickAddPrefill, given: Given = {}, day?: string) {
  const db = {
    ...{ addReservation, updateReservation, listOverlaps, getStaff: async () => staff },
    // Finds Sara whatever is typed into the search.
    listPatients: async () => [sara as Patient],
  };
  const view = await renderStaff(<Desk {...{ missed, day }} />, {
    session: { role: "receptionist" },
    db,
    ...given,
  });
  await open("Quick add");
  return view;
}

/**
 * A locator looks for its element each time it is used, so it can be made before anything is
 * rendered and still holds after the sheet has been closed and opened again.
 */
const button = (name: string | RegExp) => page.getByRole("button", { name });
const open = (name: string) => button(name).click();
/**
 * Retries until the text is there, which makes it the usual way to wait for an answer before the
 * next step.
 */
const shown = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();
const field = (name: string | RegExp) => page.getByRole("textbox", { name });
const choose = (label: string, option: string) =>
  userEvent.selectOptions(page.getByRole("combobox", { name: label }), option);
const book = button("Book reservation");

/**
 * The default number is 0770 123 4567, so nearly every booking here also tries Arabic digits and
 * spaces.
 */
async function fillIn(name = "Ali", phone = "٠٧٧٠ ١٢٣ ٤٥٦٧") {
  await field(/^Full name/).fill(name);
  await field(/^Mobile phone/).fill(phone);
}

test("staff may book over others after a warning, which belongs to this start and length", async () => {
  await begin();
  await page.getByRole("combobox", { name: /^Returning patient/ }).fill("sara");
  await expect.element(page.getByRole("option", { name: /Sara Ali/ })).toBeVisible();
  await userEvent.keyboard("{Enter}{Tab}{Tab}");
  await expect.element(field("Chief complaint")).toHaveFocus();
  await choose("Dentist", "Dr. d1");
  // Picked while the grid still shows ten as free; the taken grid set below is meant for a later
  // reading.
  await button("10:00").click();
  // The clinic answers who has this dentist's time.
  listOverlaps.mockImplementation(async (_start, _minutes, wish) =>
    wish?.clinicianId === "d1" ? ([other] as Reservation[]) : [],
  );
  answer = () => slotGrid("09:30 10:00* 10:15* 12:00");

  // Whoever goes on tapping hasn't read the warning. A finger's taps count 1, 2, 3, 1.
  const letGo = keepMovedRowsResting();
  // The first press brings up the warning. The second one of the same double click must not count
  // as a yes to it.
  await book.dblClick();
  const warning = page.getByRole("alert");
  await expect
    .element(warning)
    .toMatchTextContent("This time is already taken10:00 AM · NoorPress Book again");
  // `force` presses without waiting for the button to be ready, as a finger does that goes on
  // tapping.
  await book.click({ force: true });
  await letGo();
  // The warning was about a shorter visit. With another length the answer may differ, so the
  // warning goes, and the next press has to ask the clinic again.
  await choose("Slot", "1 hr");
  await expect.element(warning).not.toBeInTheDocument();
  // The clinic now counts ten as taken, so the same time is picked by hand instead of from the
  // grid.
  await button("Pick a time manually").click();
  await page.getByRole("combobox", { name: "Hour" }).selectOptions("10:00 AM");
  await book.click();
  await expect.element(warning).toBeVisible();
  // Four presses so far and nothing sent: the double click, the forced one, and the first after
  // the change of length.
  expect(addReservation).not.toHaveBeenCalled();
  await book.click();
  await shown("Reservation booked");
  // Comparing the whole list of calls also proves that there was just one. 10:00 in Baghdad is
  // sent as 07:00 UTC, and choosing a patient on file makes the visit a follow-up.
  expect(addReservation.mock.calls).toMatchObject([
    [
      {
        ...{ patientId: "p1", name: "Sara Ali", visitIntent: "follow_up", slotMinutes: 60, duration: "1 hr" },
        ...{ slotStart: "2026-03-09T07:00:00.000Z", assignedClinicianId: "d1", shared: false },
      },
    ],
  ]);
  expect(onBooked).toHaveBeenCalledOnce();
  await expect.element(book).not.toBeInTheDocument();
});

test("whoever types a known patient's name and phone reads whose file the clinic has found, and can say that it is a namesake's", async () => {
  // The clinic adds these fields to its answer although the form sent no patient id. The name in
  // the booking stays as it was typed, with two spaces, and `fileName` is the one that the message
  // shows.
  const foundFileSince = "2025-03-09T08:00:00.000Z";
  const found = { id: "b1", patientId: "p1", fileName: "Ali Omar", foundFileAge: 74, foundFileSince };
  addReservation.mockImplementationOnce(
    async (booking) => ({ ...booking, status: "booked", ...found }) as Reservation,
  );
  await begin();
  await fillIn("ali  omar");
  await book.click();
  await shown("Reservation booked in the file of Ali Omar · Age 74");
  await button("Another person").click();
  await shown("The booking is out of that file");
  // The correction goes to the booking that already exists, with the typed name, instead of making
  // a second one.
  expect(updateReservation.mock.calls).toEqual([["b1", { name: "ali  omar", isSamePatient: false }]]);
  // The page is told a second time so that it can show the changed booking. The false says that
  // the sheet was closed by then.
  expect(onBooked.mock.lastCall).toEqual([{ id: "b1", patientId: null }, false]);
});

test("what is missing is said, and a phone number may have Arabic digits", async () => {
  await begin();
  await book.click();
  await shown("Name is required");
  // Six digits, 0770-12, are too few for a phone number and are treated like none at all.
  await fillIn("Ali", "٠٧٧٠-١٢");
  await book.click();
  await shown("Phone number is required");
  await expect.element(field(/^Mobile phone/)).toHaveFocus();
  await fillIn();
  await book.click();
  await shown("Reservation booked");
  // Nobody was chosen from the files, so the booking carries no patient id.
  expect(addReservation.mock.calls[0]?.[0]).toMatchObject({ patientId: null });
});

// A booking has either a dentist's id or `shared: true`, not both. In the first row nobody touches
// the field, and the dentist whom it already shows must be the one who is sent.
test.each([
  [null, "Dr. d1", { assignedClinicianId: "d1", shared: false }],
  ["Shared pool", "Shared pool", { assignedClinicianId: null, shared: true }],
])(
  "with %j chosen as the dentist, a booking goes to whom the form shows: %s",
  async (chosen, name, goesTo) => {
    await begin();
    await fillIn();
    if (chosen) await choose("Dentist", chosen);
    await expect.element(page.getByRole("combobox", { name: "Dentist" })).toHaveDisplayValue(name);
    await book.click();
    await shown("Reservation booked");
    expect(addReservation.mock.calls[0]?.[0]).toMatchObject(goesTo);
  },
);

test("no time can be picked before it is known whose times they are", async () => {
  // Held back by hand, so that the sheet can be watched while it doesn't know the dentists yet.
  const late = Promise.withResolvers<StaffMember[]>();
  // The first dentist has somebody at ten, another one is free then.
  answer = (query) => slotGrid(query.has("clinician") ? "09:30 10:00* 12:00" : "09:30 10:00 12:00");
  // The person signed in is a receptionist with an id that isn't among the dentists, so the sheet
  // can't take the dentist from the session and has to wait for the list.
  await begin(undefined, {
    session: { role: "receptionist", clinician: { ...SESSION.clinician, id: "desk", role: "receptionist" } },
    db: { addReservation, listOverlaps, getStaff: () => late.promise },
  });
  await fillIn();
  await book.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Loading the schedule…");
  // Without a dentist, ten would look free, since the general grid has it so. Offering it now
  // would let somebody pick a time that d1 doesn't have.
  await expect.element(button("10:00")).not.toBeInTheDocument();
  late.resolve(staff);
  await expect.element(button("10:00")).toBeDisabled();
  await button("12:00").click();
  await book.click();
  await shown("Reservation booked");
  expect(addReservation.mock.calls).toMatchObject([
    [{ slotStart: "2026-03-09T09:00:00.000Z", assignedClinicianId: "d1", shared: false }],
  ]);
});

test("whoever has pressed Book too early reads what is missing once the schedule is there", async () => {
  const late = Promise.withResolvers<StaffMember[]>();
  // Every time is taken, so once the dentists are known there is none that the sheet could
  // propose.
  answer = () => slotGrid("09:30* 10:00*");
  await begin(undefined, {
    session: { role: "receptionist", clinician: { ...SESSION.clinician, id: "desk", role: "receptionist" } },
    db: { addReservation, listOverlaps, getStaff: () => late.promise },
  });
  await fillIn();
  await book.click();
  const fault = page.getByRole("alert");
  await expect.element(fault).toMatchTextContent("Loading the schedule…");
  late.resolve(staff);
  // Book isn't pressed again: the same alert changes by itself from the reason to wait to what is
  // really missing.
  await expect.element(fault).toMatchTextContent("Pick a time for the booking");
});

test.each([
  ["are read at the second attempt", "Dr. d2", { assignedClinicianId: "d2", shared: false }],
  ["can't be read", "Shared pool", { assignedClinicianId: null, shared: true }],
])("when the dentists %s, a booking waits until somebody has chosen: %s", async (_, name, goesTo) => {
  // Fails on every attempt until the test gives it another answer, so a retry by the sheet itself
  // changes nothing.
  const getStaff = vi.fn<() => Promise<StaffMember[]>>().mockRejectedValue(new Error("/staff → 500"));
  await begin(undefined, {
    session: { role: "receptionist", clinician: { ...SESSION.clinician, id: "desk", role: "receptionist" } },
    db: { addReservation, listOverlaps, getStaff },
  });
  const again = button("Could not read the list of dentists — try again.");
  await expect.element(again).toBeVisible();
  await expect
    .element(page.getByRole("combobox", { name: "Dentist" }))
    .toHaveDisplayValue("Choose a dentist");
  await fillIn();
  // With a time set by hand, only the dentist is missing, and the alert must name that.
  await button("Pick a time manually").click();
  await book.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Choose a dentist for the booking");
  await button("Use the clinic schedule").click();
  // In the first row the list is read after all and d2 can be chosen. In the other it stays
  // unread, and the shared pool is the choice that remains.
  if (!goesTo.shared) {
    getStaff.mockResolvedValue(staff);
    pressIfThere(again);
    await expect.element(again).not.toBeInTheDocument();
  }
  await choose("Dentist", name);
  await button("12:00").click();
  await book.click();
  await shown("Reservation booked");
  expect(addReservation.mock.calls).toMatchObject([[goesTo]]);
});

test("a booking that is refused because its dentist has just left can go to another at once", async () => {
  const getStaff = vi.fn(async () => staff);
  await begin(undefined, { db: { addReservation, listOverlaps, getStaff } });
  await fillIn();
  await choose("Dentist", "Dr. d1");
  // From here on d1 is gone from the list, but the open form still has him chosen. The refusal has
  // to make the sheet read the dentists again.
  getStaff.mockResolvedValue(staff.slice(1));
  addReservation.mockRejectedValueOnce(new Error("/reservations → 400"));
  await book.click();
  await shown("Couldn’t book — try again");
  // Waits for the new list; choosing before it has come could still meet the old one.
  await expect.element(page.getByRole("option", { name: "Dr. d1" })).not.toBeInTheDocument();
  await choose("Dentist", "Dr. d2");
  await book.click();
  await shown("Reservation booked");
  expect(addReservation.mock.lastCall?.[0]).toMatchObject({ assignedClinicianId: "d2" });
});

test("only a booking that failed is told as one, and a lost answer never makes two", async () => {
  // A failed question about overlaps must not hold up a booking: it is sent without a warning.
  listOverlaps.mockRejectedValue(new Error("/reservations → 500"));
  addReservation.mockRejectedValueOnce(new Error("/reservations → 400"));
  await begin();
  await fillIn();
  await book.click();
  await shown("Couldn’t book — try again");

  // A status such as 400 is a refusal, so nothing was booked. This error means that no answer
  // came, and the booking may well exist, so the sheet has to say something else.
  const lost = new TypeError("Failed to fetch");
  // Clears the recorded calls but keeps the echoing answer, so the count of references at the end
  // leaves out the refused attempt.
  addReservation.mockClear().mockRejectedValueOnce(lost);
  await book.click();
  await shown(/^The clinic hasn’t confirmed this/);
  // The booking is in the book, where a colleague has corrected its phone. It is no reason for a warning.
  listOverlaps.mockResolvedValue([
    { ...other, patientId: null, mobilePhone: "07705555555" },
  ] as Reservation[]);
  answer = () => slotGrid("09:30 12:00*");
  await userEvent.keyboard("{Escape}");
  await open("Quick add");
  // Another name or time typed over it would not be in that booking.
  await shown(/^The clinic hasn’t confirmed this/);
  // An inert ancestor keeps the fields from being focused or typed into. Book stands in the foot
  // of the sheet, outside that part, and can still be pressed to send the booking again.
  expect(
    field(/^Full name/)
      .element()
      .closest("[inert]"),
  ).not.toBeNull();
  await book.click();
  await shown("Reservation booked");
  // The lost attempt and the repeated one carry the same reference, by which the clinic can tell
  // that they are one booking.
  expect(clientRefs().size).toBe(1);
});

test("whose time it is too, and no question before has told, the clinic's answer tells, with a way to move the booking", async () => {
  listOverlaps.mockRejectedValue(new Error("/reservations → 500"));
  // Two clashes: the message gives the first with name and time and counts the rest, hence Noor
  // and 1 more.
  const clashes = [other, { ...other, id: "b8", name: "Omar" }].map((clash) => ({
    ...clash,
    slotMinutes: 30,
  }));
  addReservation.mockImplementation(
    async (booking) => ({ ...booking, id: "b1", status: "booked", clashes }) as object as Reservation,
  );
  const { history } = await begin();
  await fillIn();
  await button("10:00").click();
  await book.click();
  await shown("Reservation booked, but this time is also taken by Noor (10:00 AM) and 1 more");
  await button("Reschedule").click();
  expect(history?.at(-1)).toBe("/app/reservations?date=2026-03-09&res=b1&edit=1");
});

test("a booking counts as unsent from the press on, while the clinic is still asked who has that time", async () => {
  const late = Promise.withResolvers<Reservation[]>();
  listOverlaps.mockReturnValue(late.promise);
  await begin();
  await fillIn();
  await book.click();
  // Waits until the press has got as far as the question. Without this, the counts below could be
  // read too early.
  await expect.poll(() => listOverlaps.mock.calls.length).toBe(1);
  // One write is unanswered although `addReservation` hasn't been called yet, so somebody who
  // leaves at this moment can still be warned.
  expect([unansweredWrites().length, addReservation.mock.calls.length]).toEqual([1, 0]);
  late.resolve([]);
  await shown("Reservation booked");
  expect(unansweredWrites()).toEqual([]);
});

test("a booking without an answer is sent again as it was, also when the schedule can't be read any more", async () => {
  const lost = new TypeError("Failed to fetch");
  addReservation.mockRejectedValueOnce(lost);
  await begin();
  await fillIn();
  await button("10:00").click();
  await book.click();
  await shown(/^The clinic hasn’t confirmed this/);
  await userEvent.keyboard("{Escape}");
  // Set while the sheet is closed, so the reopened one never gets a grid and has to take 10:00
  // from what it kept.
  answer = () => null;
  await open("Quick add");
  await shown(/^Could not read the clinic schedule/);
  await shown("Today · 09/03/2026 · 10:00 AM");
  await book.click();
  await shown("Reservation booked");
  const [first, ...others] = addReservation.mock.calls;
  // Equal as a whole, with reference and time, and sent exactly twice.
  expect(others).toEqual([first]);
});

test("a picked time stays when the schedule can't be read again", async () => {
  await begin();
  await button("10:00").click();
  // Must come before `comeBack`, which makes the sheet read the schedule again.
  answer = () => null;
  comeBack();
  await shown(/^Could not read the clinic schedule/);
  await expect.element(button("10:00")).toHaveAttribute("aria-pressed", "true");
});

/**
 * The distinct references among the recorded bookings: one if the same booking was sent
 * repeatedly, two if there were two different ones.
 */
const clientRefs = () => new Set(addReservation.mock.calls.map(([{ clientRef }]) => clientRef));

test("after a lost answer somebody can begin another booking", async () => {
  const lost = new TypeError("Failed to fetch");
  addReservation.mockRejectedValueOnce(lost);
  await begin();
  await fillIn();
  await book.click();
  await button("Start over").click();
  await fillIn("Noor", "0780 999 9999");
  await book.click();
  await shown("Reservation booked");
  expect(addReservation.mock.lastCall?.[0].name).toBe("Noor");
  // Starting over takes a new reference. With the old one, Noor's booking could pass for a
  // repetition of Ali's.
  expect(clientRefs().size).toBe(2);
});

test("a booking that a colleague canceled after its answer was lost is made anew", async () => {
  // Holds for the first call only; the next gets the usual answer with the status booked.
  addReservation.mockImplementationOnce(
    async (booking) => ({ ...booking, id: "b1", status: "canceled" }) as Reservation,
  );
  await begin();
  await fillIn();
  await book.click();
  await shown("Reservation booked");
  expect(onBooked.mock.lastCall?.[0]).toMatchObject({ status: "booked" });
  // A single press sent two bookings. The old reference leads to the canceled one, so the second
  // needs its own.
  expect(clientRefs().size).toBe(2);
});

test("a closed day offers no time that could be booked unseen, and leads on", async () => {
  // Only the day after today has a time. On the others the grid is empty and closed.
  answer = (query) => (query.get("dayOffset") === "1" ? slotGrid("17:00") : slotGrid("", "closed"));
  await begin();
  await fillIn();
  await shown(/^The clinic publishes no bookable time on this day/);
  await book.click();
  await shown("Pick a time for the booking");
  await button("Show the next day").click();
  await shown("Tomorrow · 10/03/2026 · 5:00 PM");
  await book.click();
  await shown("Reservation booked");
  // 5:00 PM in Baghdad on the 10th is 14:00 UTC.
  expect(addReservation.mock.calls[0]?.[0].slotStart).toBe("2026-03-10T14:00:00.000Z");
});

test("a time that was picked by hand isn't taken to a closed weekday without a word", async () => {
  const closed = page.getByText("The booking hours are closed on this weekday.");
  // Friday, and the one after it.
  answer = (query) =>
    ["4", "11"].includes(query.get("dayOffset") ?? "") ? slotGrid("", "closed") : slotGrid("10:00");
  await begin();
  await fillIn();
  await button("Pick a time manually").click();
  await choose("Hour", "5:00 PM");
  await choose("Day", "Fri 13/3");
  await expect.element(closed).toBeVisible();
  await choose("Day", "Sat 14/3");
  await expect.element(closed).not.toBeInTheDocument();
  await choose("Day", "Fri 13/3");
  await expect.element(closed).toBeVisible();
  // The note informs but doesn't forbid: the booking goes through for Friday at 17:00, which is
  // 14:00 UTC.
  await book.click();
  await shown("Reservation booked");
  expect(addReservation.mock.lastCall?.[0].slotStart).toBe("2026-03-13T14:00:00.000Z");
});

test("a time of today that was picked by hand and has passed says so, also if it passes while the sheet is open", async () => {
  const passed = page.getByText("This time has already passed.");
  await begin();
  await button("Pick a time manually").click();
  // It is nine o'clock, so seven has passed today but not tomorrow.
  await choose("Hour", "7:00 AM");
  await expect.element(passed).toBeVisible();
  await choose("Day", "Tomorrow");
  await expect.element(passed).not.toBeInTheDocument();
  await choose("Day", "Today");
  await expect.element(passed).toBeVisible();
  // Whoever is here already gets the quarter of an hour that has begun.
  await choose("Hour", "9:00 AM");
  await expect.element(passed).not.toBeInTheDocument();
  // The device's clock is slow.
  vi.setSystemTime("2026-03-09T09:10:00+03:00");
  // By the device, at 09:10, the quarter that began at nine still runs. By the clinic, at 09:16,
  // it is over, and the clinic's clock decides.
  setClinicClock("2026-03-09T09:16:00+03:00");
  // Nothing was typed or pressed, so this event is what makes the sheet look at the clock again.
  document.dispatchEvent(new Event("visibilitychange"));
  await expect.element(passed).toBeVisible();
});

test.each([true, false])(
  "a time that was picked before midnight has to be picked anew after it, and never becomes tonight's; by hand: %s",
  async (isByHand) => {
    /** The button says ":45", or "23:45" in the schedule. */
    const pick = async (hour: string, quarter: string) => {
      if (isByHand) await choose("Hour", hour);
      await button(quarter).click();
    };
    // Each minute occurs once, so ":45" and ":00" each match a single button of the schedule.
    answer = () => slotGrid("12:00 23:45");
    vi.setSystemTime("2026-03-08T23:40:00+03:00");
    await begin(undefined, {}, "2026-03-08");
    if (isByHand) await button("Pick a time manually").click();
    await pick("11:00 PM", ":45");
    await shown("Today · 08/03/2026 · 11:45 PM");
    // The trap is a day kept as "today": 23:45 would silently move from the 8th to the 9th, almost
    // a day later than agreed.
    vi.setSystemTime("2026-03-09T00:05:00+03:00");
    await fillIn();
    await book.click();
    await shown("Pick a time for the booking");
    await pick("12:00 PM", ":00");
    await book.click();
    await shown("Reservation booked");
    const sent = addReservation.mock.calls.map(([{ slotStart }]) => slotStart);
    // One booking only, at noon of the new day, 09:00 UTC. The press with the outdated time has
    // sent nothing.
    expect(sent).toEqual(["2026-03-09T09:00:00.000Z"]);
  },
);

test("at night somebody can be booked for now, from the times after hours and by hand", async () => {
  vi.setSystemTime("2026-03-09T01:20:00+03:00");
  // The same after-hours times are answered for every day, so it is the sheet that leaves 01:30
  // out for tomorrow.
  answer = (query) => slotGrid(query.get("outside") ? "01:30+ 06:00+" : "20:00");
  await begin();
  await button("Outside working hours").click();
  await button("01:30").click();
  await shown("Today · 09/03/2026 · 1:30 AM");
  await choose("Day", "Tomorrow");
  await expect.element(button("06:00")).toBeVisible();
  await expect.element(button("01:30")).not.toBeInTheDocument();
  await shown("Tomorrow · 10/03/2026 · 8:00 PM");
  await button("Pick a time manually").click();
  const hours = () => [...page.getByRole("combobox", { name: "Hour" }).element().children];
  // The second option, since the first isn't an hour. It is 6:00 AM for tomorrow, but 1:00 AM for
  // today, because at 01:20 that hour is still running.
  const first = () => hours()[1]?.textContent;
  expect(first()).toBe("6:00 AM");
  await choose("Day", "Today");
  await expect.poll(first).toBe("1:00 AM");
});

test("on a phone, the times after hours open in view", async () => {
  await page.viewport(390, 700);
  const day = "09:00 10:00 11:00 12:00 13:00 14:00 15:00 16:00 17:00";
  answer = (query) => slotGrid(query.get("outside") ? "20:00+ 21:00+ 22:00+ 23:00+" : day);
  await begin();
  await button("Outside working hours").click();
  // Checked before the press, because a click would scroll the button into view by itself.
  await expect.element(button("23:00")).toBeInViewport(WHOLE);
  await button("23:00").click();
  await shown("Today · 09/03/2026 · 11:00 PM");
});

test("on a phone, times that come late move no button", async () => {
  await page.viewport(390, 844);
  const late = Promise.withResolvers<void>();
  // Twelve times from 09:00 to 20:00, enough rows to push the button down if no room were kept for
  // them.
  const day = Array.from({ length: 12 }, (_, hour) => `${hour + 9}:00`.padStart(5, "0")).join(" ");
  scriptFetch(() => late.promise.then(() => json(slotGrid(day))));
  await begin();
  const topOf = (part: Locator) => part.element().getBoundingClientRect().top;
  // Below another field, because the sheet may still be sliding in.
  const placeOfManual = () => topOf(button("Pick a time manually")) - topOf(field(/^Full name/));
  const place = placeOfManual();
  late.resolve();
  await expect.element(button("20:00")).toBeEnabled();
  // With a precision of -1 the two places may differ by less than 5 pixels.
  expect(placeOfManual()).toBeCloseTo(place, -1);
});

test("who presses Book before the times are there is told to wait, until they are", async () => {
  const late = Promise.withResolvers<void>();
  scriptFetch(() => late.promise.then(() => json(slotGrid("12:00"))));
  await begin();
  await fillIn();
  await book.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Loading the schedule…");
  late.resolve();
  await shown("Today · 09/03/2026 · 12:00 PM");
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("a half-typed booking is there again, apart from that of a missed visit", async () => {
  // The draft is kept by `rebookedFromId`, here b5, while the empty sheet has a name without an
  // id. So Ali and Noor don't overwrite each other.
  const missed = { name: "Noor", mobilePhone: "07809999999", rebookedFromId: "b5", rebookedFromSlot: NOW };
  await begin(missed);
  await fillIn("Ali");
  await button("09:30").click();
  await userEvent.keyboard("{Escape}");
  await open("Book again");
  await expect.element(field(/^Full name/)).toHaveValue("Noor");
  await shown("Noor · Mon · 9 March · 9:00 AM");
  await field(/^Full name/).fill("Noor Hadi");
  // Whoever signs out reads for which of the missed visits.
  expect(findLosses()).toContainEqual({ what: "text", where: expect.stringContaining("Noor") });
  await userEvent.keyboard("{Escape}");
  // The time that was picked has passed meanwhile.
  answer = () => slotGrid("12:00 12:30");
  await open("Quick add");
  await expect.element(field(/^Full name/)).toHaveValue("Ali");
  // Waits for the new grid, so that Book is judged by it and not by the old times.
  await expect.element(button("12:30")).toBeEnabled();
  await book.click();
  // 09:30 is no longer offered. The sheet asks for a new time instead of quietly moving Ali to
  // 12:00.
  await shown("Pick a time for the booking");
  await button("Start over").click();
  await expect.element(field(/^Full name/)).toHaveValue("");
  await expect.element(button("Start over")).not.toBeInTheDocument();
});

test("a missed visit is booked again with the same dentist, also before the staff are read", async () => {
  const missed = {
    name: "Noor",
    mobilePhone: "07809999999",
    rebookedFromId: "b5",
    assignedClinicianId: "d2",
  };
  // Never settles, so the dentist can only come from the missed visit itself.
  const db = { addReservation, listOverlaps, getStaff: () => new Promise<StaffMember[]>(() => {}) };
  await begin(missed, { db });
  await userEvent.keyboard("{Escape}");
  await open("Book again");
  await shown("Today · 09/03/2026 · 12:00 PM");
  const confirm = button("Confirm the new booking");
  listOverlaps.mockResolvedValue([{ ...other, assignedClinicianId: "d2" } as Reservation]);
  answer = () => slotGrid("12:00*");
  await confirm.click();
  await shown(/Press “Confirm the new booking” again/);
  await confirm.click();
  await shown("Re-booked");
  expect(addReservation.mock.calls[0]?.[0]).toMatchObject({ assignedClinicianId: "d2", shared: false });
});

test.each<[Lang, string]>([
  ["en", "A 50 min duration is not on the list — adjusted to 45 min."],
  ["ar", "المدة المطلوبة 50 دقيقة غير متاحة — عُدِّلت إلى 45 د."],
])("whoever books a missed visit again reads in %s that it can't have its old length", async (lang, said) => {
  // The language reaches the sheet only; the two buttons of `Desk` are English in both rows, so
  // `open` works unchanged.
  await begin({ name: "Noor", rebookedFromId: "b5", slotMinutes: 50 }, { lang });
  await userEvent.keyboard("{Escape}");
  await open("Book again");
  await shown(said);
});

test("without a connection, or for a file that the clinic doesn't have yet, nothing is booked, and that is said", async () => {
  // An id like this belongs to a file that was made on the device and hasn't reached the clinic,
  // so a booking can't refer to it.
  const here = { ...sara, id: "pending:1" } as Patient;
  const db = { addReservation, listOverlaps, getStaff: async () => staff, listPatients: async () => [here] };
  await begin(undefined, { db });
  await page.getByRole("combobox", { name: /^Returning patient/ }).fill("sara");
  await page.getByRole("option", { name: /Sara Ali/ }).click();
  await expect.element(page.getByRole("alert")).toMatchTextContent(/still on this device only/);
  await button("Not this person").click();
  // Letting go of the file keeps the typed name, so the visit can be booked as somebody new. What
  // stops it next is the connection alone.
  await expect.element(field(/^Full name/)).toHaveValue("Sara Ali");
  markUnreachable();
  await book.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent(/^Booking needs a connection/);
  expect(addReservation).not.toHaveBeenCalled();
});

const LATER_DAY =
  "Only the next two weeks can be chosen here. For a later day, press “Follow-up” in the patient’s file.";

// The list holds 14 days, counted from 0 on 9 March. The 22nd is number 13, the last one. The 23rd
// would be 14 and falls back to today with a hint, while a day in the past falls back without one.
test.each([
  ["2026-03-22", "13", ""],
  ["2026-03-01", "0", ""],
  ["2026-03-23", "0", LATER_DAY],
])(
  "a new booking begins on %s if that day can be booked, and today otherwise; for a later day, it says where to book",
  async (day, offset, said) => {
    await begin(undefined, {}, day);
    const list = page.getByRole("combobox", { name: "Day" });
    await expect.element(list).toHaveValue(offset);
    await expect.element(list).toHaveAccessibleDescription(said);
  },
);
