/*
 * Renders both lanes and the code search in a real browser and presses their buttons as the staff
 * do. Each test fills `book`, opens the lanes, then acts through a card or changes `book` as a
 * colleague would; such a change shows once the book is read again or an answer carries it.
 * Answers come from two places: functions given to `openLanes` replace methods of the data layer,
 * while `server.answers` replies by method and path. `Lanes` hands relist and reveal to module
 * variables, so `readAgain` and `leadTo` work only after it has rendered.
 */
import "../../../shell/boot/global.css";
import { useMemo } from "react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import {
  cutNetwork,
  openPage,
  refuse,
  restoreNetwork,
  server,
} from "../../../data/offline/clinic-fixture.ts";
import { findLosses } from "../../../data/page-losses.ts";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { StaffMember } from "../../../data/records/session.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { addDays } from "../../../data/tables/day-keys.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { type Board, BoardProvider } from "../board.ts";
import { CodeSearch } from "../mode/CodeSearch.tsx";
import { useBook } from "../use-book.ts";
import { BookingRequests } from "./BookingRequests.tsx";
import { WebsiteReviews } from "./WebsiteReviews.tsx";

const HOUR_MS = 3_600_000;

/**
 * By default a booking from the web site that nobody has reviewed: booked, with confirmedAt null.
 * The hours count from now and may be negative: -1 gives a visit that began an hour ago and ended
 * half an hour ago. Tests with a faked date have to set it before they call this. What is in
 * `more` comes last and wins.
 */
const booking = (id: string, hours: number, more: Partial<Reservation> = {}) =>
  ({
    ...{ id, name: id, nameAr: "", mobilePhone: "9647005550101", chiefComplaint: "Cleaning", patientId: "p" },
    ...{
      slotStart: new Date(Date.now() + hours * HOUR_MS).toISOString(),
      slotMinutes: 30,
      channel: "website",
    },
    ...{ status: "booked", confirmedAt: null, assignedClinicianId: null, shared: true },
    ...more,
  }) as Reservation;
/**
 * The status alone moves it from the lane of reviews to the lane of requests.
 */
const request = (id: string, hours: number) => booking(id, hours, { status: "requested" });

/** What the clinic has. */
let book: Reservation[];
/** Saves a change there, as the platform does. */
const save = (id: string, change: Partial<Reservation>) => {
  // Makes a new list and a new record instead of changing the old ones. What the page has already
  // read therefore stays as it was, which is how a test makes a card out of date. The id has to be
  // in the book: the cast below hides an undefined.
  book = book.map((each) => (each.id === id ? { ...each, ...change } : each));
  return book.find((each) => each.id === id) as Reservation;
};

/** As the book does every half minute. */
let readAgain: () => Promise<void>;
/** As a link does. */
let leadTo: Board["reveal"];

function Lanes() {
  const { rows, now, zone, relist, reveal, write, revealedId, noteRevealed } = useBook(false);
  readAgain = relist;
  leadTo = reveal;
  // Kept between renders so that the context's users don't all render again with each tick of the
  // clock. Dr. Rand is the only clinician, so any other assigned id belongs to nobody here.
  // Opening and closing do nothing, as no test needs them.
  const board = useMemo((): Board => {
    const clinicians = [{ id: "rand", fullName: "Dr. Rand", role: "clinician" } as StaffMember];
    const nothing = { open: () => {}, close: () => {} };
    return { zone, write, relist, reveal, staff: clinicians, clinicians, ...nothing };
  }, [zone, write, relist, reveal]);
  // Both lanes get the same rows, and each picks its own bookings from them.
  const lane = { rows, now, revealedId, onRevealed: noteRevealed };
  return (
    <BoardProvider value={board}>
      <BookingRequests {...lane} />
      <WebsiteReviews {...lane} />
      <CodeSearch rows={lane.rows} />
    </BoardProvider>
  );
}

/**
 * The reading is a function, so it gives whatever `book` is at that moment, also after a save has
 * replaced it. A test's own functions come later in the object and win.
 */
const show = (db: Partial<ClinicData> = {}) =>
  renderStaff(<Lanes />, { db: { listReservations: async () => book, ...db } });

const find = (selector: string) => document.querySelector(selector);

/** With their cards. */
async function openLanes(db?: Partial<ClinicData>) {
  const view = await show(db);
  // The lanes appear only after the book has been read, so a click before that would find nothing
  // to open.
  await expect.poll(() => find("h3 [aria-expanded]")).not.toBeNull();
  // Opens what is folded at this moment. The past visits inside a lane stay folded, and tests that
  // need them press "Past due" themselves.
  for (const folded of document.querySelectorAll<HTMLElement>("h3 [aria-expanded=false]")) folded.click();
  return view;
}

/**
 * Looks for the text and not for data-res-id. That works because a booking is named after its id
 * unless a test says otherwise, and "Huda" still finds the card once the name is "Huda Karim".
 */
const card = (id: string) => page.getByRole("article").filter({ hasText: id });
const press = (id: string, name: string) => card(id).getByRole("button", { name }).click();
/**
 * Takes the first match, because the same words may stand on the page more than once.
 */
const told = (text: string) => expect.element(page.getByText(text, { exact: false }).first()).toBeVisible();

beforeEach(async () => {
  // Which lanes are open outlives an unmounted page, so without this one test would decide what
  // the next one finds unfolded.
  forgetPageMemory();
  // The width of a phone. A review card then has one Edit button with a menu behind it, which is
  // why tests press "Edit" before "Reschedule" or "Reassign".
  await page.viewport(390, 844);
  await openPage();
});

test("a long name without a blank stays in its card", async () => {
  // 90 letters with no place for a line break.
  const name = "AbdulrahmanMohammedAbdulkareem".repeat(3);
  const more = { name, chiefComplaint: name };
  book = [{ ...request("Huda", 2), ...more }, booking("Omar", 3, more)];
  await openLanes();
  const cards = [...document.querySelectorAll("article")];
  // Without this the loop below would also pass for a page with no cards. A card whose content
  // sticks out has a scrollWidth above its clientWidth.
  expect(cards).toHaveLength(2);
  for (const { scrollWidth, clientWidth } of cards) expect(scrollWidth).toBe(clientWidth);
});

test("on a phone a lane opens at a press, stays open for whoever comes back, and opens for a booking they are led to", async () => {
  book = [request("Huda", 2), booking("Omar", 3)];
  const first = await show();
  const requests = page.getByRole("button", { name: "Booking requests 1" });
  await expect.element(requests).toBeVisible();
  await expect.element(card("Huda")).not.toBeInTheDocument();
  await requests.click();
  await expect.element(card("Huda")).toBeVisible();
  // The page memory isn't cleared between the two pages, so the second one finds the lane of
  // requests open. The other lane was never pressed and stays folded, until leadTo opens it for
  // Omar.
  await first.unmount();
  await show();
  await expect.element(card("Huda")).toBeVisible();
  await expect.element(card("Omar")).not.toBeInTheDocument();
  leadTo("Omar", todayKeyInTz("Asia/Baghdad"));
  await expect.element(card("Omar")).toBeInViewport();
  await requests.click();
  await expect.element(card("Huda")).not.toBeInTheDocument();
});

// Covers both kinds of opener: Decline leaves the page while its form is open and has to be
// focused when it returns, the others stay where they are.
test.each([
  ["Huda", "Edit details", "Back"],
  ["Huda", "Decline", "Keep"],
  ["Omar", "Reassign", "Back"],
  ["Omar", "Decline", "Keep"],
])("on the card of %s, %s has the focus again when its form is closed", async (id, opener, back) => {
  // Wide enough for Reassign to have its own button. On a phone it would be in the menu, and Back
  // would lead there.
  await page.viewport(1280, 900);
  book = [request("Huda", 2), booking("Omar", 3)];
  await openLanes();
  await press(id, opener);
  await press(id, back);
  await expect.element(card(id).getByRole("button", { name: opener })).toHaveFocus();
});

test.each([
  [1, true],
  [24, false],
])(
  "%d hours after its time a booking is said to be canceled so that its patient knows: %s",
  async (hours, isToKnow) => {
    // Noon in Baghdad. One hour before is 11:00 on the same day, 24 hours before is noon of the
    // day before. Only Date is faked: with faked timers the polling below would stand still.
    vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2025-03-09T09:00:00Z") });
    onTestFinished(() => void vi.useRealTimers());
    book = [request("Huda", -hours), booking("Omar", -hours)];
    await openLanes();
    const pastDue = page.getByRole("button", { name: "Past due" });
    // One in each lane, so both have to be there before they are pressed.
    await expect.poll(() => pastDue.elements()).toHaveLength(2);
    for (const folded of pastDue.elements()) (folded as HTMLElement).click();
    await expect.element(card("Omar")).toBeVisible();
    await expect.element(card("Huda")).toBeVisible();
    // elements() reads the page once and doesn't wait. The two checks before it make sure that
    // both cards are there, otherwise the expected 0 would prove nothing.
    expect(page.getByText(/so the patient/).elements()).toHaveLength(isToKnow ? 2 : 0);
  },
);

/** The platform approves it. */
const approve = (id: string) => () =>
  Response.json(save(id, { status: "booked", confirmedAt: new Date().toISOString() }));

// The last column is the obstacle that stays on the card. With null the refusal is only told, and
// the card keeps its usual buttons.
test.each([
  ["taken meanwhile", refuse(409, { reason: "slot_taken" }), "This slot was booked in the meantime", "taken"],
  ["past by now", refuse(410, { reason: "past" }), "This time has already passed", "past"],
  ["declined before", refuse(409, { reason: "already_declined" }), "This request was already declined", null],
  ["taken back", refuse(422, { reason: "taken_back" }), "The patient has already canceled this", null],
  ["gone", refuse(404), "This request is no longer open", null],
  ["not theirs to decide", refuse(403), "Only the owner or reception can change this", null],
])(
  "an approval of a request that is %s says so, and can be tried again",
  async (_what, answer, words, stays) => {
    book = [request("Huda", 2)];
    server.answers["POST /reservations/Huda/approve"] = answer;
    await openLanes();
    await press("Huda", "Accept");
    await told(words);
    // A function, so that it reads the page when it is called. Without an alert it gives
    // undefined, which is what the null rows expect.
    const obstacle = () => find("[data-role^=res-slot]")?.getAttribute("data-role");
    expect(obstacle()).toBe(stays ? `res-slot-${stays}` : undefined);
    // The slot is two hours ahead on this device, so even after the refusal "past" the card isn't
    // past due and still offers Accept.
    server.answers["POST /reservations/Huda/approve"] = approve("Huda");
    await press("Huda", "Accept");
    await expect.element(card("Huda").getByText("Awaiting approval")).not.toBeInTheDocument();
  },
);

test("an approval waits on the device, also for a page that is opened later, and frees the request when it is refused", async () => {
  book = [request("Huda", 2)];
  // A locator searches anew at each use, so this one serves the first page and the one that is
  // opened later.
  const accept = card("Huda").getByRole("button", { name: "Accept" });
  const first = await openLanes();
  await expect.element(accept).toBeEnabled();
  cutNetwork();
  await accept.click();
  await expect.element(card("Huda")).toMatchTextContent("Waiting to sync");
  await expect.element(accept).toBeDisabled();
  // The second page starts with the network still cut, so it can know of the approval only from
  // the device.
  await first.unmount();
  await openLanes();
  await expect.element(card("Huda")).toMatchTextContent("Waiting to sync");

  // Has to be set before the network is back, because that is when the waiting approval is sent.
  // Its refusal must unlock Accept again.
  server.answers["POST /reservations/Huda/approve"] = refuse(409, { reason: "slot_taken" });
  await restoreNetwork();
  await expect.element(accept).toBeEnabled();
  await expect.element(card("Huda")).not.toMatchTextContent("Waiting to sync");
});

/**
 * In the order of the page. The trim takes away the blank between an icon and its label.
 */
const buttonsOf = (id: string) =>
  card(id)
    .getByRole("button")
    .elements()
    .map(({ textContent }) => textContent?.trim());

test("a past request can't be accepted any more, unless its patient is here on its day", async () => {
  // Noon at the clinic.
  vi.useFakeTimers({ now: Date.parse("2035-03-09T09:00:00Z"), toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  // At noon these are 14:00 today, 10:00 today and noon yesterday. So Huda can be accepted or
  // marked as arrived, Omar only marked as arrived, and Noor neither; all three can be corrected
  // or declined.
  book = [request("Huda", 2), request("Omar", -2), request("Noor", -24)];
  const markArrived = vi.fn(async (id: string) => ({
    reservation: save(id, { status: "arrived" }),
    patient: null,
    visit: null,
  }));
  await openLanes({ markArrived });
  // Past requests are in a folded part, so Omar's card isn't on the page yet.
  await expect.element(card("Omar")).not.toBeInTheDocument();
  await page.getByRole("button", { name: "Past due" }).click();
  await expect
    .poll(() => ["Huda", "Omar", "Noor"].map(buttonsOf))
    .toEqual([
      ["Accept", "Arrived", "Edit details", "Decline"],
      ["Arrived", "Edit details", "Decline"],
      ["Edit details", "Decline"],
    ]);
  await press("Omar", "Arrived");
  await expect.element(card("Omar")).not.toBeInTheDocument();
  // save keeps the order of the list, so the one in the middle is Omar and the others are
  // untouched.
  await expect.poll(() => book.map(({ status }) => status)).toEqual(["requested", "arrived", "requested"]);
});

test("a book that stayed open overnight marks the patients of today's requests as arrived", async () => {
  const noon = Date.parse("2035-03-09T09:00:00Z");
  vi.useFakeTimers({ now: noon, toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  // Noon of the next day, so at first there is no Arrived button.
  book = [request("Huda", 24)];
  await openLanes();
  await expect.poll(() => buttonsOf("Huda")).toEqual(["Accept", "Edit details", "Decline"]);
  // 08:00 at the clinic on the day of the request. The date jumps but no timer runs sooner for it,
  // so the event below makes the page look at the clock again.
  vi.setSystemTime(noon + 20 * HOUR_MS);
  document.dispatchEvent(new Event("visibilitychange"));
  await expect.poll(() => buttonsOf("Huda")).toContain("Arrived");
});

test("a request for a time when the dentist isn't at work is accepted by a second press, also by keyboard", async () => {
  book = [request("Huda", 2)];
  const sent: unknown[] = [];
  server.answers["POST /reservations/Huda/approve"] = (request) => {
    sent.push(JSON.parse(String(request.init?.body)));
    // The first press is refused, the next one approved. refuse gives a function that answers a
    // request, hence the second pair of brackets.
    return sent.length === 1 ? refuse(422, { reason: "not_at_work" })(request) : approve("Huda")();
  };
  await openLanes();
  await press("Huda", "Accept");
  await told("the dentist isn’t at work then");
  // The focus has to stay on Accept, otherwise Enter would reach another button or none.
  await expect.element(card("Huda").getByRole("button", { name: "Accept" })).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  await told("Approved");
  // The permission to book at any hour goes out only after the refusal has been shown. The first
  // press sends an empty object.
  expect(sent).toEqual([{}, { atAnyHour: true }]);
});

test("a confirmed visit that its patient has moved says from when, and isn't declined but canceled", async () => {
  // 09:00 UTC is 12:00 PM in Baghdad, the earlier time that the card has to show. Omar has no
  // earlier time and keeps the usual wording.
  book = [booking("Huda", 2, { prevSlotStart: "2035-03-09T09:00:00.000Z" }), booking("Omar", 3)];
  await openLanes({ declineBooking: async (id) => save(id, { status: "canceled" }) });
  await expect
    .element(card("Huda"))
    .toMatchTextContent("The patient moved this visit. It was: Fri · 9 March · 12:00 PM");
  // Decline is the last of the actions, so at(-1) finds it under either name.
  expect(["Huda", "Omar"].map((id) => buttonsOf(id).at(-1))).toEqual(["Cancel booking", "Decline"]);
  await press("Huda", "Cancel booking");
  await expect.element(card("Huda")).toMatchTextContent("This cancels the whole visit");
  await press("Huda", "Confirm cancel");
  await told("Booking canceled");
});

test("nobody reads that they declined what the patient has canceled", async () => {
  book = [booking("Huda", 2)];
  await openLanes({
    declineBooking: async (id) => save(id, { status: "canceled", canceledByPatient: true }),
  });
  // Declared further down, which is fine here: the body of a test runs after the whole file has
  // been loaded.
  await confirmDecline();
  // The words follow canceledByPatient in the answer, not the button that was pressed.
  await told("The patient has already canceled this");
});

test("what was typed as the reason stays until the request is declined", async () => {
  book = [request("Huda", 2)];
  const reasons: unknown[] = [];
  server.answers["POST /reservations/Huda/decline"] = (sent) => {
    reasons.push(JSON.parse(String(sent.init?.body)).reason);
    // The refusal leaves the form open with its text, so the second press sends the same reason
    // without anybody typing again.
    return reasons.length === 1 ? refuse(403)(sent) : Response.json(save("Huda", { status: "canceled" }));
  };
  await openLanes();
  await press("Huda", "Decline");
  await page.getByRole("textbox").fill(" The dentist is away ");
  await press("Huda", "Confirm decline");
  await told("Only the owner or reception can change this");
  await press("Huda", "Confirm decline");
  await expect.element(card("Huda")).not.toBeInTheDocument();
  // Typed with a blank at each end, sent without them, both times.
  expect(reasons).toEqual(["The dentist is away", "The dentist is away"]);
});

test("a reason to decline a booking counts as nothing once it is reviewed", async () => {
  book = [booking("Omar", 3)];
  await openLanes({ reviewBooking: async (id) => save(id, { confirmedAt: new Date().toISOString() }) });
  await press("Omar", "Decline");
  await page.getByRole("textbox").fill("The dentist is away");
  await press("Omar", "Reviewed");
  await expect.element(card("Omar")).not.toBeInTheDocument();
  // Reviewed closes the decline form first, so the text that was in it isn't listed as something
  // people would lose.
  expect(findLosses()).toEqual([]);
});

test("a booking whose time has changed meanwhile isn't reviewed: its card shows the new time, and people are told", async () => {
  book = [booking("Huda", 2)];
  // Kept now, because save replaces the record and the last check needs the time that the page
  // showed first.
  const seen = book[0]?.slotStart;
  const reviewBooking = vi.fn(async (id: string, { slotStart }: Pick<Reservation, "slotStart">) => {
    const present = book[0] as Reservation;
    // Plays the platform's check: a review counts only for the time that the page has seen.
    // Otherwise the refusal brings the present record, from which the card gets its new time.
    if (slotStart === present.slotStart) return save(id, { confirmedAt: new Date().toISOString() });
    throw staffFailure("/reservations/Huda/accept", 409, { error: "changed_meanwhile", present });
  });
  // The book can't be read again: what the refusal says is enough.
  const listReservations = vi.fn(async () => book).mockRejectedValue(new TypeError("Failed to fetch"));
  // An answer for one call goes before the lasting one, so the first reading works and each later
  // one fails.
  listReservations.mockResolvedValueOnce(book);
  await openLanes({ reviewBooking, listReservations });
  // Changes only what the clinic has. The card still shows the old time when Reviewed is pressed.
  const { slotStart } = save("Huda", { slotStart: "2035-03-09T09:00:00.000Z", dayKey: "2035-03-09" });
  await press("Huda", "Reviewed");
  await told("Huda has been moved to Fri · 9 March · 12:00 PM in the meantime");
  await expect.element(card("Huda").getByRole("time")).toMatchTextContent("Fri · 9 March · 12:00 PM");
  await press("Huda", "Reviewed");
  await expect.element(card("Huda")).not.toBeInTheDocument();
  // The first press sent the old time and was refused, the second sent the time from the refusal
  // and went through.
  expect(reviewBooking.mock.calls).toEqual([seen, slotStart].map((slotStart) => ["Huda", { slotStart }]));
});

test("a family is reviewed together, and the member that failed stays", async () => {
  const family = (seat: number) => ({ groupId: "f", groupSeq: seat });
  // The shared groupId makes them a family, which is what brings the button "Review all". They are
  // listed out of the order of their seats.
  book = [booking("Noor", 3, family(2)), booking("Huda", 2, family(1)), booking("Ali", 4, family(3))];
  await openLanes({
    reviewBooking: async (id) => {
      if (id === "Noor") throw staffFailure("/reservations/Noor/accept", 500);
      return save(id, { confirmedAt: new Date().toISOString() });
    },
  });
  await page.getByRole("button", { name: "Review all" }).click();
  // Huda and Ali succeed and leave. The failure of Noor doesn't undo them, and only Noor's card
  // comes back.
  await told("Accepted 2 of 3 — the rest reverted");
  expect(
    page
      .getByRole("article")
      .elements()
      .map((each) => each.getAttribute("data-res-id")),
  ).toEqual(["Noor"]);
});

test("the reason goes with the refusal of a booking, because the patient is told at once", async () => {
  book = [booking("Huda", 2)];
  await openLanes({
    // Stores the reason that comes with the call itself, so the last check fails if it is sent in
    // a later step.
    declineBooking: async (id, why) => save(id, { status: "canceled", canceledReason: why?.reason }),
  });
  await press("Huda", "Decline");
  await page.getByRole("textbox").fill("Closed that day");
  await press("Huda", "Confirm decline");
  await told("Request declined");
  expect(book[0]?.canceledReason).toBe("Closed that day");
});

test("a booking is declined although its reason was lost, and people are told", async () => {
  book = [booking("Huda", 2)];
  await openLanes({
    // The answer comes back without the reason, and saving it separately fails too. The booking
    // stays canceled all the same, and the message has to say both.
    declineBooking: async (id) => save(id, { status: "canceled" }),
    updateReservation: async () => {
      throw staffFailure("/reservations/Huda", 500);
    },
  });
  await press("Huda", "Decline");
  await page.getByRole("textbox").fill("Closed that day");
  await press("Huda", "Confirm decline");
  await told("Request declined — the reason could not be saved");
  await expect.element(card("Huda")).not.toBeInTheDocument();
});

const search = async (code: string) => {
  await page.getByRole("searchbox").fill(code);
  await page.getByRole("button", { name: "Go" }).click();
};

test("a code leads to its booking, also in a folded part, and a failed search isn't taken for no booking", async () => {
  // Omar's visit began an hour ago, so it is in the folded part for past ones and has to be
  // unfolded to be shown.
  book = [booking("Huda", 2), booking("Omar", -1, { bookingRef: "BK-7NM4QX" })];
  const findByBookingRef = vi.fn(async (): Promise<Reservation[]> => []);
  await openLanes({ findByBookingRef });
  // Small letters, a blank and the missing "BK-" make no difference: it finds BK-7NM4QX.
  await search("7nm 4qx");
  await expect.element(card("Omar")).toHaveAttribute("data-res-focus", "1");
  await search("BK-000000");
  await told("No booking with code BK-000000");
  // The same code as before, but now the search itself fails. People must not read this as proof
  // that there is no booking.
  findByBookingRef.mockRejectedValue(new TypeError("Failed to fetch"));
  await search("BK-000000");
  await told("Could not search");
});

test("a code leads to a booking months ahead, which has to be read first", async () => {
  // 100 days ahead, beyond what the book reads at first.
  const far = booking("Omar", 24 * 100, { bookingRef: "BK-7NM4QX" });
  book = [booking("Huda", 2), far];
  await openLanes({
    // Gives only what starts within the span that is asked for, with `from` included and `to` not.
    // The times are ISO text in UTC, so comparing them as text puts them in order. Without this
    // filter Omar would be there from the start.
    listReservations: async ({ from = "", to = "" } = {}) =>
      book.filter(({ slotStart }) => from <= slotStart && slotStart < to),
    findByBookingRef: async () => [far],
  });
  await expect.element(card("Omar")).not.toBeInTheDocument();
  await search("BK-7NM4QX");
  await expect.element(card("Omar")).toHaveAttribute("data-res-focus", "1");
});

test("a time that is taken is told, and what was chosen is still there", async () => {
  book = [booking("Huda", 2)];
  await openLanes({
    rescheduleBooking: async () => {
      throw staffFailure("/reservations/Huda/reschedule", 409);
    },
  });
  await press("Huda", "Edit");
  await press("Huda", "Reschedule");
  await card("Huda").getByRole("combobox", { name: "Day" }).selectOptions("Tomorrow");
  await card("Huda").getByRole("combobox", { name: "Hour" }).selectOptions("6:00 PM");
  await press("Huda", "Confirm");
  // A refusal must not close the form: the chosen day is still selected, and only the hour has to
  // be picked again.
  await told("That time is already booked — pick another");
  await expect.element(card("Huda").getByRole("combobox", { name: "Day" })).toHaveDisplayValue("Tomorrow");
});

/**
 * Chooses the day by its key and leaves the hour alone. The table of tests below names this
 * function and confirmDecline, and it is built while the file loads, so both have to be declared
 * above it.
 */
const toAnotherDay = async () => {
  await press("Huda", "Edit");
  await press("Huda", "Reschedule");
  await card("Huda")
    .getByRole("combobox", { name: "Day" })
    .selectOptions(addDays(todayKeyInTz("Asia/Baghdad"), 2));
  await press("Huda", "Confirm");
};
/**
 * Confirms without a text, as a reason isn't required.
 */
const confirmDecline = async () => {
  await press("Huda", "Decline");
  await press("Huda", "Confirm decline");
};

// Each row gives what the colleague did, what is tried here, how it is tried, and the words that
// must follow.
test.each([
  ["canceled", "reviewed", () => press("Huda", "Reviewed"), "has been canceled in the meantime"],
  ["canceled", "moved", toAnotherDay, "has been canceled in the meantime"],
  ["reviewed", "declined", confirmDecline, "a colleague has reviewed this booking in the meantime"],
] as const)("a booking that a colleague has %s meanwhile isn't %s", async (done, _what, act, words) => {
  book = [booking("Huda", 2)];
  const isCanceled = done === "canceled";
  const error = isCanceled ? "booking_is_canceled" : "already_approved";
  const refuseIt = async () => {
    throw staffFailure("/reservations/Huda", 409, { error });
  };
  await openLanes({ reviewBooking: refuseIt, rescheduleBooking: refuseIt, declineBooking: refuseIt });
  await expect.element(card("Huda")).toBeVisible();
  // Comes after the card is shown and before the press, so the page acts on what it read earlier.
  // Either change takes the booking out of the unreviewed ones, and the card has to go once the
  // refusal is in.
  save("Huda", { status: isCanceled ? "canceled" : "booked", confirmedAt: new Date().toISOString() });
  await act();
  await told(words);
  await expect.element(card("Huda")).not.toBeInTheDocument();
});

test("people learn that a colleague has answered the request for which they type", async () => {
  book = [request("Huda", 2), request("Omar", 3)];
  await openLanes();
  await press("Huda", "Decline");
  await page.getByRole("textbox").fill("The dentist is away");
  // Nothing has changed yet: a mere reading must leave the typed text alone. Only the next one
  // brings the colleague's answer.
  await readAgain();
  await expect.element(page.getByRole("textbox")).toHaveValue("The dentist is away");
  save("Huda", { status: "booked", confirmedAt: new Date().toISOString() });
  await readAgain();
  await told("The booking of Huda has been dealt with or canceled in the meantime");
});

test("whoever declines a request themselves isn't told of a colleague, also when the press leaves the focus in the field", async () => {
  book = [request("Huda", 2)];
  server.answers["POST /reservations/Huda/decline"] = () =>
    Response.json(save("Huda", { status: "canceled" }));
  await openLanes();
  await press("Huda", "Decline");
  await page.getByRole("textbox").fill("The dentist is away");
  // A dispatched click doesn't move the focus as a real press does, so the text field still has it
  // when the card goes. It has to bubble, because React listens at the root of the page.
  find("[data-res-decline-confirm]")?.dispatchEvent(new MouseEvent("click", { bubbles: true }));
  await expect.element(card("Huda")).not.toBeInTheDocument();
  await told("Request declined");
});

test("a corrected phone doesn't undo the name that a colleague corrects meanwhile", async () => {
  book = [booking("Huda", 2)];
  // Saves whatever fields it is given. If the form also sent the name it was opened with, "Huda
  // Karim" would be overwritten.
  const editBookingContact = vi.fn(async (id: string, contact: Partial<Reservation>) => save(id, contact));
  await openLanes({ editBookingContact });
  await press("Huda", "Edit");
  await press("Huda", "Edit details");
  await page.getByRole("textbox", { name: "Mobile" }).fill("07005550199");
  save("Huda", { name: "Huda Karim" });
  await readAgain();
  await expect.element(card("Huda Karim")).toBeVisible();
  await press("Huda", "Confirm");
  await told("Details updated");
  // The name is the colleague's and the phone is the corrected one, with the leading 0 of
  // 07005550199 turned into 964.
  expect(book[0]).toMatchObject({ name: "Huda Karim", mobilePhone: "9647005550199" });
});

test("whoever gives a booking from the web site another name says whose it is", async () => {
  book = [{ ...booking("Huda", 2), patientId: "p-huda" }];
  const editBookingContact = vi.fn(async (id: string, contact: Partial<Reservation>) =>
    save(id, { ...contact, fileName: "Noor" }),
  );
  await openLanes({ editBookingContact });
  await press("Huda", "Edit");
  await press("Huda", "Edit details");
  await page.getByRole("textbox", { name: "Full name" }).fill("Huda Karim");
  // Doesn't save yet: with another name the form first asks whether this is still the same
  // patient.
  await press("Huda", "Confirm");
  // The answer would count for another file than the one that was asked about.
  const same = page.getByRole("button", { name: /^Yes, only written differently/ });
  await expect.element(same).toMatchTextContent("File of Huda");
  // Now the booking belongs to another file, so the open question goes away and a new Confirm asks
  // about Noor.
  save("Huda", { patientId: "p-noor", fileName: "Noor" });
  await readAgain();
  await expect.element(same).not.toBeInTheDocument();
  await press("Huda", "Confirm");
  await expect.element(same).toMatchTextContent("File of Noor");
  await same.click();
  await told("Details updated");
  // Only the name is sent, with the answer to the question and the names in both languages that
  // were there before the change. The phone wasn't touched and is left out.
  expect(editBookingContact).toHaveBeenCalledWith("Huda", {
    ...{ name: "Huda Karim", isSamePatient: true, seen: { name: ["Huda", ""] } },
  });
  await expect.element(card("Huda Karim")).toMatchTextContent("File of Noor");
});

test("times and dentists that were left alone follow what a colleague changes meanwhile, and aren't sent", async () => {
  book = [booking("Huda", 2)];
  await openLanes();
  const confirm = card("Huda").getByRole("button", { name: "Confirm" });
  await press("Huda", "Edit");
  await press("Huda", "Reschedule");
  // Nothing has been chosen, so there is nothing to confirm.
  await expect.element(confirm).toBeDisabled();
  save("Huda", { slotStart: "2035-03-09T09:00:00.000Z" });
  await readAgain();
  // The untouched field follows the colleague's new time. That doesn't count as a choice made
  // here, so Confirm stays disabled.
  await expect.element(card("Huda").getByRole("combobox", { name: "Hour" })).toHaveDisplayValue("12:00 PM");
  await expect.element(confirm).toBeDisabled();
  await press("Huda", "Back");

  await press("Huda", "Reassign");
  // The same rule for the dentist: the field turns to Dr. Rand by itself and there is still
  // nothing to send.
  save("Huda", { assignedClinicianId: "rand", shared: false });
  await readAgain();
  await expect.element(card("Huda").getByRole("combobox")).toHaveDisplayValue("Dr. Rand");
  await expect.element(confirm).toBeDisabled();
});

test("a booking whose dentist has left the clinic gets the dentist that is chosen", async () => {
  // No clinician in Lanes has this id. The card says "Unassigned" and the field asks for a choice
  // instead of showing a dentist that nobody picked.
  book = [booking("Huda", 2, { assignedClinicianId: "former", shared: false })];
  const reassignBooking = vi.fn(async (id: string, to: Partial<Reservation>) => save(id, to));
  await openLanes({ reassignBooking });
  await expect.element(card("Huda")).toMatchTextContent("Unassigned");
  await press("Huda", "Edit");
  await press("Huda", "Reassign");
  const dentist = card("Huda").getByRole("combobox");
  await expect.element(dentist).toHaveDisplayValue("Choose a clinician");
  await expect.element(card("Huda").getByRole("button", { name: "Confirm" })).toBeDisabled();
  await dentist.selectOptions("Dr. Rand");
  await press("Huda", "Confirm");
  await told("Booking reassigned");
  // The chosen dentist goes out together with shared: false, so the booking is no longer one for
  // everybody.
  expect(reassignBooking).toHaveBeenCalledWith("Huda", { assignedClinicianId: "rand", shared: false });
});
