/*
 * Runs the visits card in a real browser page, inside a chart whose reads and writes are functions
 * that the tests control. The clinic's state lives in module variables that are set again before
 * each test. A test changes them before it calls `open`, or halfway through to play a colleague,
 * and the next reading or request picks the change up. By default, booking, adding or updating
 * makes later readings of visits and bookings fail, so what the page shows after a save has to
 * come from the answer to that save. Schedule and invoice requests go through a scripted fetch
 * instead, and those keep answering.
 */
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { NewReservation } from "../../../../data/api/clinic/bookings.ts";
import type { NewVisit, VisitChanges } from "../../../../data/api/clinic/chart.ts";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { Reservation } from "../../../../data/records/bookings.ts";
import type { Visit } from "../../../../data/records/patients.ts";
import type { StaffMember } from "../../../../data/records/session.ts";
import { json, type Sent, scriptFetch, status } from "../../../../data/requests/fetch-fixture.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import { NO_TEXTS } from "../../../../data/tables/visit-texts.ts";
import { comeBack } from "../../../../kit/come-back-fixture.ts";
import { keepMovedRowsResting } from "../../../../kit/moved-rows-fixture.ts";
import { pressIfThere } from "../../../../kit/press-fixture.ts";
import { MxCard } from "../../../staff-kit/ledger/MxCard.tsx";
import { PatientBalanceBadge } from "../../../staff-kit/payments/PatientBalanceBadge.tsx";
import { slotGrid } from "../../../staff-kit/slot-grid/slot-grid-fixture.ts";
import { type Given, SESSION } from "../../../workspace/staff-fixture.tsx";
import { useChart } from "../chart-context.tsx";
import { OPEN, renderInChart } from "../chart-fixture.tsx";
import { VisitsCard } from "./VisitsCard.tsx";

// Half past eleven on Monday night in Baghdad; the device is in London.
const NOW = "2026-03-09T20:30:00.000Z";
/**
 * Nine in the morning of 2 March in Baghdad, which the card shows as 02/03/2026.
 */
const DAY = "2026-03-02T06:00:00.000Z";

/**
 * Given fields are spread last, so they replace the defaults: an empty follow-up of 2 March
 * without an invoice. The cast lets a test leave out the rest of a visit.
 */
const visit = (id: string, fields: Partial<Visit> = {}) =>
  ({
    ...{ id, ...NO_TEXTS, visitType: "follow_up", visitDate: DAY, invoiceNo: null },
    ...fields,
  }) as Visit;
/**
 * Has no texts, so the card gives it no page, and a list with this visit alone counts as having no
 * visits. It still takes a number: with it at the end of the list, the visit before it is "Visit
 * 2".
 */
const first = visit("1", { visitType: "new_category" });
const staff = [
  { id: "me", role: "clinician", fullName: "Dr. Zainab" },
  { id: "d2", role: "clinician", fullName: "Dr. Sam" },
] as StaffMember[];

/** What the clinic has. Reading it fails once `isDown`. */
let visits: Visit[];
/**
 * Answers both the patient's own bookings and the question of who overlaps a time, so a booking of
 * another patient belongs here as well.
 */
let bookings: Reservation[];
let invoices: object[];
/**
 * Stops `getVisits`, `listReservations` and `listOverlaps`, which go through `read`. The staff
 * list and the scripted requests are not affected.
 */
let isDown: boolean;
const addReservation = vi.fn<ClinicData["addReservation"]>();
const addVisit = vi.fn<ClinicData["addVisit"]>();
const updateVisit = vi.fn<ClinicData["updateVisit"]>();
const removeVisit = vi.fn<ClinicData["removeVisit"]>();

/**
 * Gives the schedule for the query of a request, or null for a 503. It is looked up at each
 * request, so a new function counts from the next request on.
 */
let answer: (query: URLSearchParams) => ReturnType<typeof slotGrid> | null;
/**
 * Requests in the order they were made. Tests note the length and look at what was added after it.
 */
let sent: Sent[];

beforeEach(async () => {
  await page.viewport(1000, 800);
  // Only `Date` is faked. Real timers keep running, so the retries of `expect.element` and the
  // delays of the page still work.
  vi.useFakeTimers({ now: Date.parse(NOW), toFake: ["Date"] });
  [visits, bookings, isDown] = [[first], [], false];
  // The answer repeats what was sent, and readings fail from here on. A booking that shows up
  // afterwards was therefore taken from this answer.
  addReservation.mockReset().mockImplementation(async (booking: NewReservation) => {
    isDown = true;
    return { ...booking, id: "b1", status: "booked" } as Reservation;
  });
  addVisit.mockReset().mockImplementation(async (_id: string, fields: NewVisit) => {
    isDown = true;
    return visit("new", fields as Partial<Visit>);
  });
  updateVisit.mockReset().mockImplementation(async (id: string, changes: VisitChanges) => {
    isDown = true;
    // Puts the changes over the visit as the clinic has it and returns the result, but leaves
    // `visits` as it was.
    return { ...visits.find((known) => known.id === id), ...changes } as Visit;
  });
  // Neither takes the visit out of `visits` nor stops the readings. A test that deletes has to
  // change the list itself, or the next reading brings the visit back.
  removeVisit.mockReset().mockResolvedValue(undefined);
  // A star marks a time that is taken. Here 09:00 is, so the form proposes 09:15, the first free
  // one.
  answer = () => slotGrid("09:00* 09:15 09:30 12:00*");
  invoices = [];
  sent = scriptFetch(({ url }) => {
    if (url.endsWith("/invoices")) return json({ invoices });
    // The url is relative, so it needs the page's address as a base before its query can be read.
    // A request for anything else gives false here and ends as a 503, just like an `answer` of
    // null.
    const grid = url.startsWith("/api/staff/slots") && answer(new URL(url, location.href).searchParams);
    return grid ? json(grid) : status(503);
  });
});

afterEach(() => {
  vi.useRealTimers();
  // Also drops the `fetch` that a test has stubbed for itself, which would otherwise answer in the
  // next one.
  vi.unstubAllGlobals();
});

/**
 * Checks `isDown` when the reading starts, so one that is already under way still succeeds.
 */
async function read<Value>(value: Value): Promise<Value> {
  if (isDown) throw new Error("/api/staff → 503");
  return value;
}

/**
 * The card doesn't keep its own open state but takes it as a prop, so something has to hold it for
 * tests that begin with a folded section. `open` comes after `OPEN` and replaces its value.
 */
function FoldedCard() {
  const [isOpen, setOpen] = useState(false);
  return <VisitsCard {...OPEN} open={isOpen} onToggleSection={() => setOpen(!isOpen)} />;
}

/**
 * `given.db` is spread last, so a test can replace one reading and keep the others. The balance
 * badge is beside the card so that a test can see whether a deleted page's debt goes away.
 */
const open = (given: Given = {}, card = <VisitsCard {...OPEN} />) =>
  renderInChart(
    <>
      <PatientBalanceBadge patientId="p1" />
      {card}
    </>,
    {
      ...given,
      db: {
        getVisits: () => read(visits),
        listReservations: () => read(bookings),
        listOverlaps: () => read(bookings),
        getStaff: async () => staff,
        ...{ addReservation, addVisit, updateVisit, removeVisit },
        ...given.db,
      },
    },
  );

/**
 * A string has to be the whole name, otherwise "Save" would also match "Save visit page". For part
 * of a name, pass a regular expression.
 */
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: typeof name === "string" });
/**
 * A string matches part of a name here, unlike in `button`. A field whose name is contained in
 * another one's needs its own exact locator, as "Referred" has below.
 */
const field = (name: string | RegExp) => page.getByRole("textbox", { name });
/**
 * A locator looks for its element each time it is used, so it can be made before anything is
 * rendered and stays good when the form is replaced.
 */
const book = button("Book the visit");
const choose = (label: string, option: string) =>
  userEvent.selectOptions(page.getByRole("combobox", { name: label }), option);
/**
 * Retries until the text is visible, so it also serves as the wait for a save or a reading to
 * finish.
 */
const shown = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();

async function pickDay(name: string) {
  await page.getByRole("button", { name: "Date of visit" }).click();
  await page.getByRole("gridcell", { name }).click();
}

test("while there are no visits, the folded section is a button that shows the form, but not before that is known", async () => {
  const answer = Promise.withResolvers<Visit[]>();
  await open({ db: { getVisits: () => answer.promise } }, <FoldedCard />);
  const title = button("Repeated visits details");
  const add = button("+ Add a visit");
  await expect.element(title).toBeVisible();
  // The reading still hangs. The card doesn't yet know that there are no visits, so it must not
  // offer to add one.
  expect(add.elements()).toEqual([]);
  answer.resolve([first]);
  // Two clicks, 100 ms apart. The form has to stay open after the second, which lands on whatever
  // has taken the button's place.
  await add.dblClick({ delay: 100 });
  const form = page.getByRole("region", { name: "New follow-up" });
  await expect.element(form).toBeVisible();
  await button("Cancel").click();
  // Focus returns to the button that opened the form, so that Enter can open it again without the
  // mouse.
  await expect.element(add).toHaveFocus();
  expect(title.elements()).toEqual([]);
  await userEvent.keyboard("{Enter}");
  await expect.element(form).toBeVisible();
  await expect.element(button("+ Follow-up")).toHaveFocus();
});

// The pattern has nothing between the text and the name, so the dentist has to come directly after
// what is written on the page.
test("an opened visit says below its texts whose it is, and a closed one needs no line for it", async () => {
  visits = [visit("2", { notes: "Wire", clinicianId: "d2" }), first];
  await open();
  const page2 = page.getByRole("article");
  await expect.element(page2).toMatchTextContent(/WireDr. Sam/);
  await button("Hide").click();
  await expect.element(page2).not.toMatchTextContent(/Sam/);
});

test("a first visit has a page of its own only once it is known that the history doesn't say the same", async () => {
  visits = [{ ...first, chiefComplaint: "Pain" }];
  // While the history can't be read, nobody knows whether it already says "Pain". The card offers
  // another try instead of a page that may repeat it.
  const getBaseline = vi.fn<ClinicData["getBaseline"]>().mockRejectedValue(staffFailure("/baseline", 500));
  await open({ db: { getBaseline } });
  await expect.element(button("Try again")).toBeVisible();
  expect(page.getByRole("article").elements()).toEqual([]);
  // A history without a complaint. It doesn't say the same as the visit, so the visit gets its
  // page.
  getBaseline.mockResolvedValue({ patientId: "p1" });
  pressIfThere(button("Try again"));
  await expect.element(page.getByRole("article")).toMatchTextContent(/Pain/);
});

test("the second click of a double click can't book the time that the new form proposes", async () => {
  await open({}, <FoldedCard />);
  await expect.element(button("+ Add a visit")).toBeVisible();
  const letGo = keepMovedRowsResting();
  await button("+ Add a visit").click();
  await expect.element(book).toBeEnabled();
  // `force` clicks at once, without waiting for the button to be ready for it, as the second click
  // of a double click would. The button is enabled, so only the rest after the move can hold the
  // booking back.
  await book.click({ force: true });
  expect(addReservation).not.toHaveBeenCalled();
  // After the rest the same press books, which shows that the earlier one was ignored because of
  // its moment and not because of the form.
  await letGo();
  await book.click();
  await shown("Visit booked");
});

test("a press that was meant for the button does nothing when a colleague's first visit has taken its place", async () => {
  await open({}, <FoldedCard />);
  await expect.element(button("+ Add a visit")).toBeVisible();
  const letGo = keepMovedRowsResting();
  visits = [visit("2", { notes: "Wire" }), first];
  // Makes the chart read again, which brings in the colleague's visit and puts the title where the
  // add button was.
  comeBack();
  const title = button("Repeated visits details");
  await title.click({ force: true });
  // The name still says "Expand", so the forced press hasn't opened the section.
  await expect.element(button("Expand section: Repeated visits details")).toBeVisible();
  letGo();
  await title.click();
  await shown("Wire");
});

test("a follow-up is booked once and told as booked, although the next reading fails", async () => {
  await open();
  await button("+ Add a visit").click();
  await expect.element(button("09:15")).toHaveAttribute("aria-pressed", "true");
  await shown("Today · 09/03/2026 · 9:15 AM");
  await button("09:30").click();
  // The spaces around the text are not sent: the booking below has "Wire".
  await field("Reason for the visit").fill(" Wire ");
  await book.click();
  await shown("Visit booked");
  await expect.element(page.getByText("New follow-up")).not.toBeInTheDocument();
  await expect.element(button("+ Follow-up")).toHaveFocus();
  // Readings fail since the booking, so this line is built from the answer alone.
  await expect.element(page.getByRole("listitem")).toMatchTextContent("today09/03/2026 · 9:30 AM30 min");
  // 09:30 in Baghdad is three hours ahead of UTC, hence 06:30Z. The device's own zone must not
  // play a part in it.
  expect(addReservation).toHaveBeenCalledExactlyOnceWith({
    ...{ patientId: "p1", name: "Ali Hassan", nameAr: "علي حسن", mobilePhone: "0770 123 4567", sex: "male" },
    ...{ chiefComplaint: "Wire", duration: "30 min", slotStart: "2026-03-09T06:30:00.000Z", slotMinutes: 30 },
    ...{ assignedClinicianId: "me", shared: false, visitIntent: "follow_up" },
    clientRef: expect.any(String),
  });
});

// The receptionist's id is not in the staff list, yet her form also begins with Dr. Zainab. Only
// the dentist herself reads "on me" before the name.
test.each([
  ["a dentist", SESSION.clinician, "me", "on me — Dr. Zainab"],
  ["a receptionist", { ...SESSION.clinician, id: "desk", role: "receptionist" as const }, "me", "Dr. Zainab"],
])("%s books for whom the list of dentists shows", async (_, clinician, value, label) => {
  await open({ session: { clinician, role: clinician.role } });
  await button("+ Add a visit").click();
  const dentist = page.getByRole("combobox", { name: "Dentist" });
  await expect.element(dentist).toHaveValue(value);
  await expect.element(dentist).toHaveDisplayValue(label);
  // A colleague has taken the same time at the same moment.
  addReservation.mockImplementationOnce(async (booking) => {
    // The booking stands although its time clashes. The message has to say both, so that nobody
    // books a second time.
    const clashes = [{ id: "b2", name: "Noor", slotStart: booking.slotStart, slotMinutes: 30 }];
    return { ...booking, id: "b1", status: "booked", clashes } as object as Reservation;
  });
  await book.click();
  await shown("Visit booked, but this time is also taken by Noor (9:15 AM)");
  expect(addReservation).toHaveBeenCalledWith(
    expect.objectContaining({ assignedClinicianId: value, shared: false }),
  );
});

test("nothing can be booked on a closed day, unless somebody picks a time by hand", async () => {
  // Today has one free time and every other day is closed. With `outside` in the query the closed
  // day still lists 09:00 and a taken 09:15, which is why ":15" can't be pressed after 9:00 AM is
  // chosen.
  answer = (query) => {
    if (query.get("dayOffset") === "0") return slotGrid("09:15");
    return slotGrid(query.has("outside") ? "09:00+ 09:15+*" : "", "closed");
  };
  await open();
  await button("+ Add a visit").click();
  await expect.element(book).toBeEnabled();
  await pickDay("Tue, 10 Mar 2026");
  await shown(/^The clinic publishes no bookable time on this day/);
  await expect.element(book).toBeDisabled();
  await button("Pick a time manually").click();
  // Switching to picking by hand chooses nothing yet, so there is still no time to book.
  await expect.element(book).toBeDisabled();
  await choose("Hour", "9:00 AM");
  await expect.element(button(":15")).toBeDisabled();
  await button("Use the clinic schedule").click();
  await pickDay("Mon, 9 Mar 2026");
  await expect.element(book).toBeEnabled();

  await pickDay("Tue, 10 Mar 2026");
  await button("Pick a time manually").click();
  await choose("Hour", "10:00 AM");
  await button(":45").click();
  await book.click();
  await shown("Visit booked");
  // 10:45 on 10 March in Baghdad is 07:45Z. It was in no list that the schedule gave, so a free
  // quarter hour doesn't have to be listed to be booked.
  expect(addReservation.mock.calls[0]?.[0].slotStart).toBe("2026-03-10T07:45:00.000Z");
});

test("while the times of another day are read, nothing can be booked", async () => {
  await open();
  await button("+ Add a visit").click();
  await expect.element(book).toBeEnabled();
  const late = Promise.withResolvers<Response>();
  // Put in place once Monday has been read, so it is Tuesday's request that hangs. If the button
  // stayed enabled, Monday's 09:15 could be booked under the new day.
  vi.stubGlobal("fetch", () => late.promise);
  await pickDay("Tue, 10 Mar 2026");
  await expect.element(book).toBeDisabled();
  late.resolve(json(slotGrid("17:00")));
  await shown("Tomorrow · 10/03/2026 · 5:00 PM");
  await expect.element(book).toBeEnabled();
});

test.each([
  ["picked", "09:30", "09:15 09:30*"],
  ["proposed", "09:15", "09:15* 09:30"],
])("when a colleague gets the %s time, no other one takes its place", async (how, time, left) => {
  await open();
  await button("+ Add a visit").click();
  if (how === "picked") await button(time).click();
  await expect.element(button(time)).toHaveAttribute("aria-pressed", "true");
  // The page still shows the time as free. The change is found only because pressing the button
  // asks for the schedule again before it books.
  answer = () => slotGrid(left);
  bookings = [{ id: "b2", patientId: "p2", assignedClinicianId: "me" }] as Reservation[];
  await book.click();
  await expect
    .element(page.getByRole("alert"))
    .toMatchTextContent("That time is already taken — pick another.");
  await expect.element(button(time)).toBeDisabled();
  // Moving on to the next free time by itself would let a second press book a time that nobody
  // chose. The button waits until somebody picks one.
  await expect.element(book).toBeDisabled();
  expect(addReservation).not.toHaveBeenCalled();
  await button(time === "09:30" ? "09:15" : "09:30").click();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  await expect.element(book).toBeEnabled();
});

// 10 March is within the published schedule, which fails at first. 6 April is 28 days ahead and
// beyond it, so there the bookings themselves have to tell.
test.each([
  ["the clinic's schedule, which could not be read before,", "Tue, 10 Mar 2026", "2026-03-10"],
  ["the appointment book, four weeks ahead,", "Mon, 6 Apr 2026", "2026-04-06"],
])(
  "a time that is picked by hand is not booked when %s shows a colleague's booking",
  async (_, name, day) => {
    answer = () => null;
    bookings = [
      {
        ...{ id: "b2", patientId: "p2", status: "booked", assignedClinicianId: "me", chiefComplaint: "" },
        ...{ slotStart: `${day}T12:30:00.000Z`, slotMinutes: 45 },
      },
    ] as Reservation[];
    await open();
    await button("+ Add a visit").click();
    await pickDay(name);
    await choose("Hour", "4:00 PM");
    // The clash isn't known yet. It comes out when the button is pressed.
    await expect.element(book).toBeEnabled();
    answer = (query) => slotGrid(query.has("outside") ? "21:00+" : "16:00*");
    await book.click();
    await expect
      .element(page.getByRole("alert"))
      .toMatchTextContent("That time is already taken — pick another.");
    expect(addReservation).not.toHaveBeenCalled();
  },
);

test("a follow-up whose answer was lost is sent again as it was before anybody asks who has its time", async () => {
  // Such an error doesn't tell whether the booking arrived. The form can neither say that it
  // failed nor send a new one, which might book twice.
  addReservation.mockRejectedValue(new TypeError("Failed to fetch"));
  await open();
  await button("+ Add a visit").click();
  await book.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent(/^The clinic hasn’t confirmed this/);
  // The fields are locked, because what is sent again has to be the same booking.
  expect(button("09:30").element().closest("[inert]")).not.toBeNull();
  // It is in the book, and a colleague has corrected it since. Its time would read as somebody else's.
  answer = () => slotGrid("09:15* 09:30");
  const asked = sent.length;
  addReservation.mockImplementation(
    async (booking) => ({ ...booking, id: "b1", status: "booked" }) as Reservation,
  );
  await book.click();
  await shown("Visit booked");
  // No schedule was asked for on the second press. It would have shown 09:15 as taken, by this
  // very booking, and refused it.
  expect(sent.slice(asked).filter(({ url }) => url.startsWith("/api/staff/slots"))).toEqual([]);
  const refs = addReservation.mock.calls.map(([{ clientRef }]) => clientRef);
  // Both attempts carry the same reference, by which they can be recognised as one booking.
  expect(new Set(refs).size).toBe(1);
});

test("a day without a schedule yet takes only a time that is picked by hand, and a day in the past none", async () => {
  await open();
  await button("+ Add a visit").click();
  await expect.element(book).toBeEnabled();
  // 14 days after the 9th. Today counts as the first of the published days, so the 22nd is the
  // last and this one is just outside.
  await pickDay("Mon, 23 Mar 2026");
  await shown(/^The clinic schedule is published 14 days ahead/);
  await expect.element(book).toBeDisabled();
  await choose("Hour", "4:00 PM");
  await expect.element(book).toBeEnabled();
  const asked = sent.length;
  await pickDay("Sun, 8 Mar 2026");
  await shown("A booking needs a day from today onward.");
  await expect.element(book).toBeDisabled();
  // A day in the past is refused without asking for its schedule.
  expect(sent).toHaveLength(asked);
});

test("where a time is picked by hand, the form says on which weekdays the chosen dentist has no booking hours", async () => {
  const closed = page.getByText("The booking hours are closed on this weekday.");
  answer = (query) => {
    // Only Dr. Sam comes on Fridays. Next week's is in 11 days.
    const isClosed = query.get("dayOffset") === "11" && query.get("clinician") !== "d2";
    return isClosed ? slotGrid("", "closed") : slotGrid("09:15");
  };
  await open();
  await button("+ Add a visit").click();
  // 18 days ahead and not published. The form goes by the same weekday a week earlier, the 20th,
  // which is day 11.
  await pickDay("Fri, 27 Mar 2026");
  await expect.element(closed).toBeVisible();
  await choose("Hour", "4:00 PM");
  await expect.element(book).toBeEnabled();
  await choose("Dentist", "Dr. Sam");
  await expect.element(closed).not.toBeInTheDocument();
  await choose("Dentist", "Shared pool");
  await expect.element(closed).toBeVisible();
  // The time that was picked by hand stays for a nearer day.
  await pickDay("Sat, 14 Mar 2026");
  await expect.element(closed).not.toBeInTheDocument();
  // Day 4, for which `answer` gives an open schedule. The notice still appears, so it rests on the
  // Friday of day 11 here too.
  await pickDay("Fri, 13 Mar 2026");
  await expect.element(closed).toBeVisible();
  await expect.element(book).toBeEnabled();
});

// It is 23:30 in the clinic and 20:30 in London. By the device's clock 10:00 PM would still be
// ahead, so the notice has to go by the clinic's. It warns but doesn't stop the booking.
test("a time of the clinic's today that was picked by hand and has passed says so", async () => {
  const passed = page.getByText("This time has already passed.");
  await open();
  await button("+ Add a visit").click();
  await button("Pick a time manually").click();
  await choose("Hour", "10:00 PM");
  await expect.element(passed).toBeVisible();
  await expect.element(book).toBeEnabled();
  await pickDay("Tue, 10 Mar 2026");
  await expect.element(passed).not.toBeInTheDocument();
});

test("when the schedule can't be read, a time is picked by hand, or the schedule is read again", async () => {
  // Each schedule request gets a 503. The form then goes straight to the choice of an hour,
  // without anybody asking for it.
  answer = () => null;
  await open();
  await button("+ Add a visit").click();
  await expect.element(page.getByRole("combobox", { name: "Hour" })).toBeVisible();
  await expect.element(book).toBeDisabled();
  answer = () => slotGrid("09:15");
  await button(/^Could not read the clinic schedule/).click();
  await expect.element(button("09:15")).toHaveAttribute("aria-pressed", "true");
  await expect.element(book).toBeEnabled();
});

test("another kind of visit keeps what was typed, and its page is told as added although the next reading fails", async () => {
  visits = [visit("2"), first];
  await open();
  await button("+ Follow-up").click();
  await field("Reason for the visit").fill("Pain");
  await pickDay("Tue, 10 Mar 2026");
  await button("Cancel").click();
  await button("Undo").click();
  await button("+ New category").click();
  await expect.element(field("Chief complaint")).toHaveValue("Pain");
  // A complaint of spaces alone counts as empty, so saving is refused.
  await field("Chief complaint").fill(" ");
  await button("Save visit page").click();
  await shown("Chief complaint required");
  await field("Chief complaint").fill("Pain, upper left");
  await field("Notes").fill("26");
  await page.getByRole("textbox", { name: "Referred", exact: true }).fill("Dr. Omar");
  await button("Save visit page").click();
  await shown("Visit page added");
  await expect
    .element(page.getByRole("article", { name: "Visit 3" }))
    .toMatchTextContent(/Pain, upper left26/);
  // All texts go with a new page, the empty ones too. The date is today at 09:00 in Baghdad and
  // not the 10th, which was picked for the follow-up.
  expect(addVisit).toHaveBeenCalledExactlyOnceWith("p1", {
    ...{ ...NO_TEXTS, chiefComplaint: "Pain, upper left", notes: "26", referral: "Dr. Omar" },
    visitType: "new_category",
    ...{ visitDate: "2026-03-09T06:00:00.000Z", clinicianId: "me", clientRef: expect.any(String) },
  });
});

test("the first page of a patient needs a text, because without one it is an invoice alone", async () => {
  visits = [];
  await open();
  await button("+ Add a visit").click();
  // Without the tick the form writes a page at once instead of booking a time.
  await page.getByRole("checkbox", { name: "Schedule this visit" }).click();
  await button("Save visit page").click();
  await shown("Chief complaint required");
  // Notes alone are enough. The complaint that the message asks for may stay empty.
  await field("Notes").fill("26");
  await button("Save visit page").click();
  await expect.element(page.getByRole("article", { name: "Visit 1" })).toMatchTextContent(/26/);
  expect(addVisit).toHaveBeenCalledOnce();
});

test("what somebody types while a new page is being saved goes on as a change of that page", async () => {
  const answered = Promise.withResolvers<void>();
  addVisit.mockImplementation(async (_id, fields) => {
    // Holds the answer back until the test has typed on. `isDown` is set after it, so the page
    // that follows comes from the answer.
    await answered.promise;
    isDown = true;
    return visit("2", fields as Partial<Visit>);
  });
  await open();
  await button("+ Add a visit").click();
  await page.getByRole("checkbox", { name: "Schedule this visit" }).click();
  await field("Notes").fill("26");
  await button("Save visit page").click();
  await field("Notes").fill("26, rinsed");
  answered.resolve();
  await shown("Visit page added");
  await expect.element(field("Notes")).toHaveValue("26, rinsed");
  await button("Save").click();
  await shown("Visit updated");
  // The change goes to the id from the answer, and `seen` has the notes as they were first saved.
  // Without that switch, the longer text would be saved as a second page or be lost.
  expect(updateVisit).toHaveBeenCalledExactlyOnceWith("2", { notes: "26, rinsed", seen: { notes: ["26"] } });
  expect(addVisit).toHaveBeenCalledOnce();
});

test("a follow-up that is begun while the page is being saved stays, without the page's texts", async () => {
  const answered = Promise.withResolvers<void>();
  addVisit.mockImplementation(async (_id, fields) => {
    await answered.promise;
    return visit("2", fields as Partial<Visit>);
  });
  await open();
  await button("+ Add a visit").click();
  await page.getByRole("checkbox", { name: "Schedule this visit" }).click();
  await field("Chief complaint").fill("Pain");
  await field("Notes").fill("26 opened");
  await button("Save visit page").click();
  await button("+ Follow-up").click();
  await field("Reason for the visit").fill("Root filling");
  answered.resolve();
  await shown("Visit page added");
  await expect.element(field("Reason for the visit")).toHaveValue("Root filling");
  // The notes field appears once the tick is removed. It has to be empty, since "26 opened"
  // belongs to the page that was just saved.
  await page.getByRole("checkbox", { name: "Schedule this visit" }).click();
  await expect.element(field("Notes")).toHaveValue("");
});

test("a missed visit is not upcoming", async () => {
  // The first was yesterday. The second was at 09:00 today, hours before now, but it stays in the
  // list because the day counts and not the time.
  bookings = ["2026-03-08T12:00:00.000Z", "2026-03-09T06:00:00.000Z"].map((slotStart) => ({
    ...{ id: slotStart, patientId: "p1", status: "booked", assignedClinicianId: null, chiefComplaint: "" },
    ...{ slotStart, slotMinutes: 30 },
  })) as Reservation[];
  await open();
  await expect.element(page.getByRole("listitem")).toMatchTextContent(/^today09\/03\/2026/);
});

test("of a page only the changed text and date are sent, and another page's half-typed text stays", async () => {
  visits = [visit("3", { notes: "Wire .014" }), visit("2", { notes: "Wire .012" }), first];
  await open();
  const latest = page.getByRole("article", { name: "Visit 3" });
  const earlier = page.getByRole("article", { name: "Visit 2" });
  await earlier.getByRole("button", { name: "Edit", exact: true }).click();
  await field("Notes").fill("Wire .012, new");
  // Opening this editor closes the one of Visit 2, so there is a single "Notes" field again. The
  // half-typed text is kept and comes back when that page is edited again.
  await latest.getByRole("button", { name: "Edit", exact: true }).click();
  await field("Notes").fill("Wire .016");
  await button("Save").click();
  await shown("Visit updated");
  expect(updateVisit).toHaveBeenLastCalledWith("3", { notes: "Wire .016", seen: { notes: ["Wire .014"] } });
  await expect.element(latest).toMatchTextContent("Wire .016");
  await earlier.getByRole("button", { name: "Edit", exact: true }).click();
  await expect.element(field("Notes")).toHaveValue("Wire .012, new");

  await latest.getByRole("button", { name: "02/03/2026" }).click();
  await button("Clear date").click();
  await latest.getByRole("button", { name: "Save" }).click();
  await shown("Date updated");
  // An empty string stands for a cleared date. The notes were saved before and don't go along
  // again.
  expect(updateVisit).toHaveBeenLastCalledWith("3", { visitDate: "" });
  await expect.element(latest).toMatchTextContent("No date");
});

test("a colleague's newer complaint is shown before the next save replaces it, and their other changes stay", async () => {
  visits = [visit("2", { chiefComplaint: "Pain", duration: "2 days" }), first];
  await open();
  await button("Edit").click();
  await field(/^Chief complaint/).fill("Swelling");
  // What the clinic has by now. The refusal carries it, so the colleague's text can be shown
  // without another reading.
  const present = visit("2", { chiefComplaint: "Pain, lower left", duration: "3 days" });
  updateVisit.mockRejectedValueOnce(staffFailure("/visits/2", 409, { error: "changed_meanwhile", present }));
  await button("Save").click();
  await shown(/^Not saved yet. A colleague has written meanwhile: “Pain, lower left”/);
  await expect.element(field(/^Chief complaint/)).toHaveValue("Swelling");
  await button("Save").click();
  await shown("Visit updated");
  // `seen` now names the complaint that was just shown, so the second save replaces it knowingly.
  // The duration was not edited and isn't sent, which leaves the colleague's "3 days" alone.
  expect(updateVisit).toHaveBeenLastCalledWith("2", {
    chiefComplaint: "Swelling",
    seen: { chiefComplaint: ["Pain, lower left"] },
  });
});

test("only a colleague's complaint has to be read first: their notes stay beside what was typed, also meanwhile", async () => {
  visits = [visit("2", { chiefComplaint: "Pain", notes: "Wire" }), first];
  await open();
  await button("Edit").click();
  await field(/^Chief complaint/).fill("Swelling");
  await field(/^Notes/).fill("New wire");
  const refusal = Promise.withResolvers<never>();
  updateVisit.mockReturnValueOnce(refusal.promise);
  await button("Save").click();
  // Typed while the first save is still waiting. The refusal must not put the field back to what
  // was sent.
  await field(/^Notes/).fill("New wire above");
  const present = visit("2", { chiefComplaint: "Bleeding", notes: "Allergic to nickel" });
  refusal.reject(staffFailure("/visits/2", 409, { error: "changed_meanwhile", present }));
  await shown(/^Not saved yet. A colleague has written meanwhile: “Bleeding”/);
  await expect.element(field(/^Notes/)).toHaveValue("New wire above");
  await button("Save").click();
  await shown("Visit updated");
  // Only the complaint's `seen` moves on to the colleague's text, because only that one was shown.
  // For the notes it still names "Wire", from which the typing began, so the colleague's note
  // isn't passed off as read.
  expect(updateVisit).toHaveBeenLastCalledWith("2", {
    chiefComplaint: "Swelling",
    notes: "New wire above",
    seen: { chiefComplaint: ["Bleeding"], notes: ["Wire"] },
  });
});

test("what somebody types about a visit stays when a colleague deletes it, and saving says that it is gone", async () => {
  visits = [visit("3", { notes: "Wire" }), visit("2", { notes: "Wire" }), first];
  await open();
  await page
    .getByRole("article", { name: "Visit 3" })
    .getByRole("button", { name: "Edit", exact: true })
    .click();
  await field("Notes").fill("New wire");
  visits = visits.slice(1);
  comeBack();
  // Visit 2 and the deleted Visit 3, which keeps its page while somebody is writing on it. The
  // empty first visit has none.
  await expect.element(page.getByRole("article")).toHaveLength(2);
  await expect.element(field("Notes")).toHaveValue("New wire");
  await expect.element(field("Notes")).toHaveFocus();
  updateVisit.mockRejectedValueOnce(staffFailure("/visits/3", 404));
  await button("Save").click();
  await shown("Not saved — this is no longer there.");
  await expect.element(field("Notes")).toHaveValue("New wire");
  await button("Cancel").click();
  await expect.element(page.getByRole("article")).toHaveLength(1);
});

/**
 * Both cards work on the records of one chart, so a deletion in one can reach the other.
 */
function LedgerAndVisits() {
  const { patientId, records } = useChart();
  return (
    <>
      <MxCard {...OPEN} ledger={{ patientId, ...records }} />
      <VisitsCard {...OPEN} />
    </>
  );
}

test("a visit that somebody deletes in one card is gone in the other, too, although they were writing in it", async () => {
  visits = [visit("3"), visit("2"), first];
  // Really takes the visit out, so that later readings agree with the deletion.
  removeVisit.mockImplementation(async (id) => {
    visits = visits.filter((known) => known.id !== id);
  });
  await open({}, <LedgerAndVisits />);
  const pageOf = (name: string) => page.getByRole("article", { name });
  // The ledger comes first on the page, so its "Edit" is the first one. The procedure is typed
  // there while the visit is deleted in the other card.
  await button("Edit").first().click();
  await button(/Add procedure/)
    .first()
    .click();
  await field("Procedure").fill("Scaling");
  await pageOf("Visit 3").getByRole("button", { name: "Delete" }).click();
  await button("Yes, delete").click();
  await shown("Visit deleted");
  // Unlike a text whose visit a colleague has deleted, this one goes: the person confirmed the
  // deletion in this chart.
  await expect.element(field("Procedure")).not.toBeInTheDocument();

  await pageOf("Visit 2").getByRole("button", { name: "Edit" }).click();
  await field("Notes").fill("Wire");
  // The same the other way round: the ledger deletes while the visits card has a half-written
  // note.
  await button("Delete invoice: V2").click();
  await button("Yes, delete").click();
  await shown("Invoice deleted");
  await expect.element(field("Notes")).not.toBeInTheDocument();
});

test("before a page is deleted, the question says what goes with it, and its debt is gone too", async () => {
  visits = [visit("2", { notes: "Wire", invoiceNo: 12 }), first];
  invoices = [{ visitId: "2", totalIqd: 75_000, paidIqd: 0, payments: [] }];
  await open({ db: { getMx: async () => ({ 2: { procedures: [{}, {}], drugs: [{}] } }) as never } });
  await shown("75,000");
  await button("Delete").click();
  // Two procedures and one drug make the three items, and invoice 12 is written with six digits.
  await shown(
    "Deleted with it: what is written on it, 3 invoice items, and invoice 000012 with its payments.",
  );
  // Set before the confirmation, because `removeVisit` changes nothing here. The reading after it
  // has to find the page and its debt gone.
  [visits, invoices] = [[first], []];
  await button("Yes, delete").click();
  await shown("Visit deleted");
  await expect.element(page.getByText("75,000")).not.toBeInTheDocument();
  expect(removeVisit).toHaveBeenCalledExactlyOnceWith("2");
  await expect.element(button("+ Add a visit")).toBeVisible();
});

test("on a phone only the newest page is open at first", async () => {
  // Has to come before `open`, since the width decides which pages begin open.
  await page.viewport(390, 800);
  visits = [visit("3", { notes: "New wire" }), visit("2", { notes: "Old wire" }), first];
  await open();
  await shown("New wire");
  await expect.element(page.getByText("Old wire")).not.toBeInTheDocument();
  await page.getByRole("article", { name: "Visit 2" }).getByRole("button", { name: "Open" }).click();
  await shown("Old wire");
  // Opening an older page by hand doesn't close the newest.
  await shown("New wire");
  await button("Collapse all").click();
  await expect.element(page.getByText(/wire$/)).not.toBeInTheDocument();
});
