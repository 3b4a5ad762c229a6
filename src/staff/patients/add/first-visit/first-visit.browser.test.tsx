/*
 * Runs the first-visit section and its hook in a real browser, inside a small screen with a save
 * button and an output for the result. The schedule comes from a scripted `fetch` that asks
 * `answer` for each day; bookings, overlaps and staff come from mocks handed in as the database.
 * `beforeEach` resets these shared variables, and a test then changes `answer` or a mock before
 * the step that should meet the change. `begin` has to come first in the browser part of a test,
 * since it renders the screen and ticks the checkbox that opens the picker.
 */
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import "../../../../shell/boot/global.css";
import type { NewReservation } from "../../../../data/api/clinic/bookings.ts";
import { losingAnswer } from "../../../../data/api/lost-answer-fixture.ts";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import { markReachable, markUnreachable } from "../../../../data/offline/sync-status.ts";
import type { Reservation } from "../../../../data/records/bookings.ts";
import type { StaffMember } from "../../../../data/records/session.ts";
import { json, type Sent, scriptFetch, status } from "../../../../data/requests/fetch-fixture.ts";
import { pressIfThere } from "../../../../kit/press-fixture.ts";
import { slotGrid } from "../../../staff-kit/slot-grid/slot-grid-fixture.ts";
import { type Given, renderStaff } from "../../../workspace/staff-fixture.tsx";
import { FirstVisitSection } from "./FirstVisitSection.tsx";
import { useFirstVisit } from "./use-first-visit.ts";

// Half past eleven at night in Baghdad; the device is in London.
const NOW = "2026-03-09T20:30:00.000Z";

/**
 * Has no id, like a patient who isn't saved yet; `save` below adds "p1", which is where the
 * "first-visit:p1" in the expectations comes from.
 */
const noor = { fullName: "نور", mobilePhone: "0770", sex: "female" as const, chiefComplaint: "ألم" };

/** What the form calls once the patient is saved. */
let reset: () => void;

function Screen() {
  const visit = useFirstVisit();
  // Handed out on each render, so that a test can still call it after the screen is gone.
  reset = visit.reset;
  const [said, say] = useState("");
  // Both outcomes end in the output: the time as text, or the error as a string that begins with
  // its name. That is how a test can look for "UnclearBookingError".
  const save = () =>
    visit.book({ ...noor, id: "p1" }).then(
      ({ when }) => say(when),
      (error) => say(`${error}`),
    );
  return (
    <>
      <FirstVisitSection visit={visit} />
      <button type="button" disabled={visit.fault !== null} onClick={save}>
        Save
      </button>
      <button
        type="button"
        onClick={() => document.querySelector<HTMLElement>(visit.fault?.at ?? "")?.focus()}
      >
        What is missing
      </button>
      <output>{said}</output>
    </>
  );
}

/**
 * One of each kind: the receptionist must not be offered as a dentist, the clinician must.
 */
const staff = [
  { id: "desk", role: "receptionist", fullName: "Huda" },
  { id: "d1", role: "clinician", fullName: "Dr. Sam", fullNameAr: "" },
] as StaffMember[];

/** What the clinic answers for a day; "outside" is the schedule with the after-hours times. */
let answer: (query: URLSearchParams) => ReturnType<typeof slotGrid> | null;
/**
 * The slot requests are checked by their address here, mostly the last one.
 */
let sent: Sent[];
const addReservation = vi.fn<(booking: NewReservation) => Promise<Reservation>>();
const listOverlaps = vi.fn<ClinicData["listOverlaps"]>();

beforeEach(() => {
  // Only `Date` is faked. The timers stay real, or the waiting in `expect.element` and in the code
  // under test would stand still.
  vi.useFakeTimers({ now: Date.parse(NOW), toFake: ["Date"] });
  // Gives the booking back as it came. Tests for a failing or lost answer replace this, and the
  // reset keeps their answers from reaching the next test.
  addReservation.mockReset().mockImplementation(async (booking) => booking as Reservation);
  listOverlaps.mockReset().mockResolvedValue([]);
  // A bare time is free and "*" makes it taken, so 10:15 can't be pressed. "?" brings the legend
  // about the dot, and "+" stands on the after-hours times used further down.
  answer = () => slotGrid("10:00 10:15* 10:30? 11:00");
  // Anything but the slots gets a 503, and so does a day for which `answer` gives null: that is
  // how a test makes a schedule unreadable, as opposed to empty.
  sent = scriptFetch(({ url }) => {
    if (!url.startsWith("/api/staff/slots")) return status(503);
    const grid = answer(new URL(url, location.href).searchParams);
    return grid ? json(grid) : status(503);
  });
});

afterEach(() => {
  // The connection state lives outside the screen, so the offline test would leave it unreachable
  // for the tests after it.
  markReachable();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * `given.db` is spread last, so a test can replace a single method and keep the other defaults.
 */
async function begin(given: Given = {}) {
  const view = await renderStaff(<Screen />, {
    ...given,
    db: {
      ...{ addReservation, listOverlaps, listReservations: async () => [], getStaff: async () => staff },
      ...given.db,
    },
  });
  await page.getByRole("checkbox").click();
  return view;
}

const start = (time: string) => page.getByRole("button", { name: time });
const saveButton = page.getByRole("button", { name: "Save" });
const note = (text: string | RegExp) => expect.element(page.getByText(text));
const choose = (label: string, option: string) =>
  userEvent.selectOptions(page.getByRole("combobox", { name: label }), option);

test("the visit is booked at the picked time in the clinic's zone, for the pool or a chosen dentist", async () => {
  await begin();
  await choose("Day", "Tomorrow");
  await note("Pick a time from the schedule to book the visit.").toBeVisible();
  await expect.element(saveButton).toBeDisabled();
  await expect.element(start("10:15")).toBeDisabled();
  await start("10:00").click();
  await expect.element(start("10:00")).toHaveAttribute("aria-pressed", "true");
  await saveButton.click();
  await note("10 Mar, 10:00").toBeVisible();
  // The file's `fullName` is called `name` in a booking, and fills `nameAr` as well.
  const { fullName: name, ...typed } = noor;
  // 10:00 tomorrow in Baghdad, three hours ahead of UTC, is 07:00 UTC on 10 March. With the
  // device's London clock it would be 10:00 UTC.
  expect(addReservation).toHaveBeenCalledExactlyOnceWith({
    ...{ ...typed, patientId: "p1", name, nameAr: name, duration: "30 min", slotMinutes: 30 },
    ...{ slotStart: "2026-03-10T07:00:00.000Z", assignedClinicianId: null, shared: true },
    ...{ visitIntent: "new_patient", clientRef: "first-visit:p1" },
  });

  await expect.element(page.getByRole("option", { name: "Huda" })).not.toBeInTheDocument();
  await choose("Assign to · optional", "Dr. Sam");
  // Another dentist means another schedule. The picked 10:00 is in that one too, so it is kept and
  // the button comes back without a new pick.
  await expect.element(saveButton).toBeEnabled();
  await saveButton.click();
  await vi.waitFor(() =>
    expect(addReservation).toHaveBeenLastCalledWith(
      expect.objectContaining({ assignedClinicianId: "d1", shared: false }),
    ),
  );
  expect(sent.at(-1)?.url).toBe("/api/staff/slots?dayOffset=1&minutes=30&clinician=d1");
});

test("dentists that couldn't be read aren't missing: the list says so, and tries again", async () => {
  const getStaff = vi.fn<() => Promise<StaffMember[]>>().mockRejectedValue(new Error("/staff → 500"));
  await begin({ db: { getStaff } });
  const again = page.getByRole("button", { name: "Could not read the list of dentists — try again." });
  await expect.element(again).toBeVisible();
  // The first call was rejected, so Dr. Sam can only appear if the list is asked for again.
  getStaff.mockResolvedValue(staff);
  pressIfThere(again);
  await expect.element(page.getByRole("option", { name: "Dr. Sam" })).toBeInTheDocument();
  await choose("Assign to · optional", "Dr. Sam");
  await expect.element(again).not.toBeInTheDocument();
});

test("midnight doesn't move a chosen day", async () => {
  await begin();
  await choose("Day", "Tomorrow");
  await start("11:00").click();
  // Ten past midnight on 10 March in Baghdad. The chosen day was offset 1 from 9 March and is now
  // offset 0, which the last line of the test checks.
  vi.setSystemTime("2026-03-09T21:10:00.000Z");
  // The pointer's first movement brings the new day, and the times are read for it.
  await saveButton.hover();
  await saveButton.click();
  await note("10 Mar, 11:00").toBeVisible();
  await expect.element(page.getByRole("combobox", { name: "Day" })).toHaveValue("0");
});

test("Back brings the picked time again, as long as it is free", async () => {
  const { show } = await begin();
  // Leaves and comes back as the browser does: a new history entry, the screen unmounted, Back,
  // and the screen mounted anew. The wait for `popstate` is needed because `history.back()`
  // returns before the entry has changed.
  const returns = async () => {
    history.pushState(null, "");
    await show(null);
    history.back();
    await new Promise((resolve) => addEventListener("popstate", resolve, { once: true }));
    await show(<Screen />);
  };
  await start("10:00").click();
  await returns();
  await expect.element(start("10:00")).toHaveAttribute("aria-pressed", "true");
  await expect.element(saveButton).toBeEnabled();
  // 10:00 is now taken, so the remembered pick must not survive the second return.
  answer = () => slotGrid("10:00* 11:00");
  await returns();
  await note("Pick a time from the schedule to book the visit.").toBeVisible();
});

test("the visit of a patient who was saved after somebody had left isn't there for the next one", async () => {
  const { show } = await begin();
  await start("10:00").click();
  history.pushState(null, "");
  await show(null);
  // Called while the screen is unmounted, as when a save ends after its user has moved on. The
  // choice kept for Back has to be cleared all the same.
  reset();
  history.back();
  await new Promise((resolve) => addEventListener("popstate", resolve, { once: true }));
  await show(<Screen />);
  await expect.element(page.getByRole("checkbox")).not.toBeChecked();
});

test("a day chosen after midnight is the one that the list showed", async () => {
  await begin();
  await expect.element(start("11:00")).toBeVisible();
  vi.setSystemTime("2026-03-09T21:10:00.000Z");
  // The list was drawn on Monday 9 March, where Wednesday is offset 2. Counted from the new day,
  // the same offset would be Thursday 12 March, so the date has to win over the number.
  await choose("Day", "Wed 11/3");
  await start("11:00").click();
  await saveButton.click();
  await note("11 Mar, 11:00").toBeVisible();
});

test("the time of the visit is shown with the month names of the appointment book", async () => {
  await begin({ lang: "ar" });
  await start("10:00").click();
  await saveButton.click();
  await note("9 مارس، 10:00 ص").toBeVisible();
});

test.each([
  ["the schedule", "10:00 11:00", false],
  ["the after-hours times", "21:00+ 21:15+", true],
])(
  "a time of %s that somebody else took before the save is not booked twice",
  async (_, starts, isOutside) => {
    // Only the list under test offers the time; the other one has just 12:00. A pick can therefore
    // not come from the wrong list.
    answer = (query) => slotGrid(query.has("outside") === isOutside ? starts : "12:00");
    await begin();
    if (isOutside) await page.getByRole("button", { name: "Outside working hours" }).click();
    const time = starts.slice(0, 5);
    await start(time).click();
    // Set after the pick, so the grid still shows the time as free and only the look for overlaps
    // before the booking can notice the other one.
    listOverlaps.mockResolvedValue([{ id: "b2", assignedClinicianId: null } as Reservation]);
    await saveButton.click();
    await note(/somebody else has got the time/).toBeVisible();
    expect(addReservation).not.toHaveBeenCalled();
  },
);

test("a picked time is dropped when its own schedule, the clinic's or the after-hours one, no longer offers it", async () => {
  // For 30 minutes the schedule has 10:00 and 11:00, and the after-hours list 21:00 and 21:15. For
  // an hour only 11:00 and 21:00 are left free, so 10:00 and 21:15 must be dropped and 21:00 kept.
  answer = (query) => {
    if (query.get("minutes") === "60") return slotGrid(query.has("outside") ? "21:00+ 21:30+*" : "11:00");
    return slotGrid(query.has("outside") ? "10:00 21:00+ 21:15+?" : "10:00 11:00");
  };
  await begin();
  await start("10:00").click();
  await expect.element(saveButton).toBeEnabled();
  await choose("Slot", "1 hr");
  await expect.element(start("10:00")).not.toBeInTheDocument();
  await expect.element(saveButton).toBeDisabled();

  await choose("Slot", "30 min");
  await page.getByRole("button", { name: "Outside working hours" }).click();
  await start("21:00").click();
  // The after-hours pick has replaced the one from the schedule, since there is only one pick for
  // both.
  await expect.element(start("10:00")).toHaveAttribute("aria-pressed", "false");
  await note("After-hours time: 21:00").toBeVisible();
  await note(/^A dot marks/).toBeVisible();
  // the picked time is still checked while the panel is closed
  await page.getByRole("button", { name: "Outside working hours" }).click();
  // The only requested time, 21:15, is in the after-hours list, so the legend goes when the panel
  // closes.
  await note(/^A dot marks/).not.toBeInTheDocument();
  await choose("Slot", "1 hr");
  await expect.element(start("10:00")).not.toBeInTheDocument();
  // 21:00 is still offered for an hour, though 10:00 no longer is: the pick is checked against its
  // own list.
  await expect.element(saveButton).toBeEnabled();
  await choose("Slot", "30 min");
  await page.getByRole("button", { name: "Outside working hours" }).click();
  await start("21:15").click();
  await choose("Slot", "1 hr");
  await expect.element(saveButton).toBeDisabled();
  await note("Pick a time from the schedule to book the visit.").toBeVisible();
});

const CLOSED = /^The clinic publishes no bookable time on this day/;
test.each([
  ["the weekday is open next week", "10:00", "published", "No more available times left today"],
  ["the weekday is closed next week too", "", "closed", CLOSED],
  ["next week is unknown", null, "", CLOSED],
])("no time today, when %s", async (_, starts, source, text) => {
  // Day 7 is the same weekday a week later. It tells a day whose times have run out from one that
  // is closed every week; if it can't be read, the text for a closed day is shown.
  answer = (query) => {
    if (query.get("dayOffset") !== "7") return slotGrid("", "closed");
    return starts === null ? null : slotGrid(starts, source);
  };
  await begin();
  // The second request follows the empty answer for today, so the texts are checked only once it
  // has been sent.
  await vi.waitFor(() => expect(sent.at(-1)?.url).toContain("dayOffset=7"));
  await note(text).toBeVisible();
  await note(/^No start fits this duration/).toBeVisible();
  await expect.element(saveButton).toBeDisabled();
  // without the visit the patient can always be saved
  await page.getByRole("checkbox").click();
  await expect.element(saveButton).toBeEnabled();
});

test.each([
  ["no time is picked", "10:00* 10:15", "button", "10:15"],
  ["there are no times", "", "combobox", "Day"],
  ["the times could not be read", null, "button", /^Could not read the clinic schedule/],
] as const)("when %s, the focus goes to where that can be changed", async (_, starts, role, name) => {
  // An empty string makes a closed day and null a failed read. In the first row 10:00 is taken, so
  // the focus must skip it and land on 10:15.
  answer = () => (starts === null ? null : slotGrid(starts, starts ? "published" : "closed"));
  await begin();
  // The answer decides which of the three cases it is, so the button is pressed only after
  // loading.
  await expect.element(page.getByText("Loading the schedule…")).not.toBeInTheDocument();
  await page.getByRole("button", { name: "What is missing" }).click();
  await expect.element(page.getByRole(role, { name })).toHaveFocus();
});

test("a schedule that could not be read can be read again", async () => {
  answer = () => null;
  await begin();
  const again = page.getByRole("button", { name: "Could not read the clinic schedule — try again." });
  await expect.element(again).toBeVisible();
  // A failed read says nothing about the times, so the note that no start fits must stay away.
  await note(/^No start fits/).not.toBeInTheDocument();
  answer = () => slotGrid("10:00");
  await again.click();
  await expect.element(start("10:00")).toBeEnabled();
  await expect.element(again).not.toBeInTheDocument();
});

test("a booking whose answer is lost is told as made", async () => {
  const book = vi.fn((booking: NewReservation) => ({ ...booking, id: "b1", status: "booked" }));
  // `book` runs and its answer is then lost, so the booking exists although the caller saw a
  // failure. The single call checked at the end shows that it was not made twice.
  addReservation.mockImplementation(losingAnswer("addReservation", book));
  await begin();
  await start("10:00").click();
  await saveButton.click();
  await note("9 Mar, 10:00").toBeVisible();
  expect(book.mock.calls).toMatchObject([[{ clientRef: "first-visit:p1" }]]);
});

test("a refused booking is not sent again", async () => {
  // Only the first call is refused. A second one would succeed with the default mock, so a
  // repeated try would show up both in the text and in the count.
  addReservation.mockRejectedValueOnce(new Error("/api/staff/reservations → 409"));
  await begin();
  await start("10:00").click();
  await saveButton.click();
  await note(/→ 409/).toBeVisible();
  expect(addReservation).toHaveBeenCalledOnce();
});

test.each([
  ["is in the clinic's book", [{ patientId: "p2" }, { patientId: "p1" }], "9 Mar, 10:00"],
  ["isn't there yet", [{ patientId: "p2" }], "UnclearBookingError"],
  ["can't be looked for", null, "UnclearBookingError"],
])("when no attempt was answered and the booking %s", async (_, there, text) => {
  addReservation.mockRejectedValue(new Error("/api/staff/reservations → 502"));
  // Gives each booking the start that was asked for, so only `patientId` can tell them apart. In
  // the first row p2 stands before p1, so taking the first booking found would not do.
  const listReservations = vi.fn(async ({ from = "" } = {}) => {
    if (!there) throw new TypeError("network");
    return there.map((booking) => ({ ...booking, slotStart: from }) as Reservation);
  });
  await begin({ db: { listReservations } });
  await start("10:00").click();
  await saveButton.click();
  await note(text).toBeVisible();
  // A 502 leaves open whether the booking was made. The book is looked at instead of sending it
  // again.
  expect(addReservation).toHaveBeenCalledOnce();
});

test("offline only the patient can be saved, and nothing is booked", async () => {
  await begin();
  await start("10:00").click();
  // Comes after the pick, so there is a complete visit that must not be booked.
  markUnreachable();
  await note("Booking needs a connection — the patient alone will be saved.").toBeVisible();
  await expect.element(start("10:00")).not.toBeInTheDocument();
  // The button works offline because the patient can be saved without the visit; `book` itself
  // then rejects with the text below.
  await saveButton.click();
  await note(/needs a connection and/).toBeVisible();
  expect(addReservation).not.toHaveBeenCalled();
});

test("people who may change the booking hours can open them, and then see the new times", async () => {
  await begin({ session: { isContentAdmin: true } });
  await expect.element(start("10:00")).toBeVisible();
  // Changed before the dialog opens, but seen only when the schedule is read again. Escape closes
  // the dialog without saving, so it is the closing that leads to the new read.
  answer = () => slotGrid("08:00");
  await page.getByRole("button", { name: "Hours — edit booking times" }).click();
  await expect.element(page.getByRole("dialog")).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(start("08:00")).toBeVisible();
});

test("for others the button for the booking hours is disabled", async () => {
  // The default session has no right to edit the hours, unlike the content admin above.
  await begin();
  const door = page.getByRole("button", { name: "Hours — edit booking times" });
  await expect.element(door).toBeDisabled();
});
