/*
 * Draws DayList in a real browser and checks what staff see and press: the chips and buttons of a
 * booking's state, sizes and places in pixels, and where the list scrolls to. The clock stands at
 * NOW, and the bookings are plain data built by booking or many. Presses end in the mocks write
 * and open. As write changes no booking, a test that needs the result of a press draws the list
 * again with view.show and a changed booking. The mocks, the clock and the window are shared, so
 * beforeEach sets them anew.
 */
import { WHOLE } from "../../../kit/in-view-fixture.ts";
import "../../../shell/boot/global.css";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { NO_READ_SIGNALS } from "../../../data/offline/reads/read-signals.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { StaffMember } from "../../../data/records/session.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { keepMovedRowsResting } from "../../../kit/moved-rows-fixture.ts";
import type { AnyRead } from "../../workspace/reads/use-read.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { type Board, BoardProvider } from "../board.ts";
import { DayList } from "./DayList.tsx";

// A quarter past noon in Baghdad.
const NOW = Date.parse("2026-03-09T09:15:00.000Z");
const TODAY = "2026-03-09";
/**
 * 11:00 on the clinic's clocks, an hour and a quarter before NOW. AHEAD is the same time on the
 * next day.
 */
const PAST = "2026-03-09T08:00:00.000Z";
const AHEAD = "2026-03-10T08:00:00.000Z";

/**
 * What is given is spread last, so it wins over the defaults. The cast lets a test leave out the
 * fields it has no use for.
 */
const booking = (given: Partial<Reservation> = {}) =>
  ({
    ...{ id: "b", name: "Huda", nameAr: "هدى", patientId: "p", status: "booked", visitIntent: "follow_up" },
    ...{ slotStart: PAST, slotMinutes: 30, assignedClinicianId: null, chiefComplaint: "Filling" },
    ...given,
  }) as Reservation;

/**
 * A read that has succeeded and found nothing. Tests of other outcomes spread their own fields
 * over it.
 */
const done: AnyRead = {
  ...{ value: [], last: [], failure: undefined, isLoading: false, signals: NO_READ_SIGNALS },
  ...{ reload: async () => {}, retry: () => {} },
};

const NONE: ReadonlySet<string> = new Set();

const open = vi.fn();
/**
 * Answers true, but leaves the bookings as they were: after a press the row still has its old
 * status until a test draws the list again.
 */
const write = vi.fn(async () => true);
const board: Board = {
  ...{ zone: "Asia/Baghdad", staff: [], clinicians: [], open, close: () => {}, reveal: () => {} },
  ...{ write, relist: async () => {} },
};

/**
 * The listed day is always TODAY. Giving another today therefore doesn't change the list's day,
 * but makes it a day of the past.
 */
const list = (
  bookings: Reservation[],
  given: { read?: AnyRead; today?: string } = {},
  shared: Board = board,
) => (
  <BoardProvider value={shared}>
    <DayList
      {...{ bookings, changing: NONE, today: TODAY, read: done, ...given }}
      day={TODAY}
      now={NOW}
      revealedId={null}
      onRevealed={open}
    />
  </BoardProvider>
);
const show = (bookings: Reservation[], more?: Parameters<typeof list>[1], given?: Given) =>
  renderStaff(list(bookings, more), given);

/**
 * Joins the texts in document order, so one comparison checks the wording, the order and that
 * there is nothing further.
 */
const textsOf = (selector: string) =>
  [...document.querySelectorAll(selector)].map(({ textContent }) => textContent?.trim()).join(", ");

beforeEach(async () => {
  vi.clearAllMocks();
  // Only Date stands still. Timers and animation frames keep running, which the polling and the
  // scrolling in these tests need.
  vi.useFakeTimers({ toFake: ["Date"], now: NOW });
  await page.viewport(1280, 900);
});

afterEach(() => {
  vi.useRealTimers();
});

/**
 * Given as today, it turns the listed day into yesterday.
 */
const TOMORROW = "2026-03-10";
/**
 * Not reviewed yet. Whether the row still sends staff to the review depends on its time too: with
 * AHEAD it does, with PAST it offers the usual buttons.
 */
const website = { channel: "website", confirmedAt: null } as const;

// The last two columns are the chips and the buttons that can be pressed. An arrived row has no
// status chip and no exception tag either, although its booking was moved, because the row leaves
// out BookingState as a whole. A canceled one that was moved says only that it is canceled.
test.each<[string, Partial<Reservation>, today: string, says: string, offers: string]>([
  ["booked", {}, TODAY, "Booked", "Arrived, Edit"],
  ["of yesterday", {}, TOMORROW, "Booked, Unrecorded", "Arrived, Edit"],
  ["moved", { prevSlotStart: PAST }, TODAY, "Booked, Rescheduled", "Arrived, Edit"],
  ["arrived", { status: "arrived", prevSlotStart: PAST }, TODAY, "", "Prescription, Not arrived, Edit"],
  ["finished", { status: "completed" }, TODAY, "Finished", "Prescription, Edit"],
  ["canceled", { status: "canceled", prevSlotStart: PAST }, TODAY, "Canceled", "Edit"],
  ["missed", { status: "no_show" }, TODAY, "No-show", "Take back no-show, Edit"],
  ["to review", { ...website, slotStart: AHEAD }, TODAY, "Booked, From website", "Awaiting review"],
  ["not reviewed in time", website, TODAY, "Booked, From website", "Arrived, Edit"],
  ["reviewed", { ...website, confirmedAt: PAST }, TODAY, "Booked, From website", "Arrived, Edit"],
  [
    "arrived without a file",
    { status: "arrived", patientId: null },
    TODAY,
    "",
    "Prescription, Not arrived, Edit, Choose or create the file",
  ],
])("a booking that is %s", async (_name, fields, today, says, offers) => {
  await show([booking(fields)], { today });
  const chips = ["res-status-chip", "home-exception-tag", "res-from-website"];
  expect(textsOf(chips.map((role) => `[data-role=${role}]`).join())).toBe(says);
  // Buttons that are shown but can't be used carry aria-disabled and are left out here, such as
  // “Not arrived” on a finished row.
  expect(textsOf("article button:not([aria-disabled=true])")).toBe(offers);
  // By the clinic's clocks. The device is in London.
  expect(textsOf("[data-res-row-when] bdi")).toBe("11:00 AM");
});

test("on a phone a press right above “Arrived” doesn’t let go of the patient’s file", async () => {
  await page.viewport(390, 800);
  await show([booking({ mobilePhone: "07700000001", foundFileAge: 74, foundFileSince: PAST })]);
  const placeOf = (name: string) =>
    page.getByRole("button", { name, exact: true }).element().getBoundingClientRect();
  // If “Arrived” stood above the other button the difference would be negative, so this checks
  // their order as well as the gap.
  expect(placeOf("Arrived").top - placeOf("Another person").bottom).toBeGreaterThan(12);
});

test("on a phone the name of somebody whose booking waits for review has the whole width of the row", async () => {
  await page.viewport(390, 800);
  const name = "Zainab Abdulhussein Kadhim Al-Rubaie";
  // The first row has the usual buttons and serves as the measure. The second is unreviewed and
  // still ahead, so it has the button that leads to the review instead.
  await show([booking({ name }), booking({ name, id: "new", ...website, slotStart: AHEAD })]);
  const widths = page
    .getByText(name)
    .elements()
    .map((each) => each.getBoundingClientRect().width);
  expect(widths[1]).toBe(widths[0]);
});

test("however often somebody clicks a row's button at once, it counts as one press", async () => {
  await show([booking()]);
  // The name has to match exactly, or “Not arrived”, which contains it, would be found as well.
  await page.getByRole("button", { name: "Arrived", exact: true }).tripleClick();
  await page.getByRole("button", { name: "Edit" }).tripleClick();
  expect(write).toHaveBeenCalledOnce();
  expect(open.mock.calls).toEqual([[{ what: "edit", id: "b" }]]);
});

test.each(["light", "dark"])("in %s colours only the side that is true is filled", async (theme) => {
  document.documentElement.dataset.theme = theme;
  await show([booking({ id: "expected" }), booking({ id: "here", status: "arrived" })]);
  // A side without a fill has a fully transparent background, which the browser reports as these
  // four zeros.
  const filled = [...document.querySelectorAll("[data-role=res-arrive-toggle] button")].filter(
    (side) => getComputedStyle(side).backgroundColor !== "rgba(0, 0, 0, 0)",
  );
  // One side for each row, in their order: the booked patient has not arrived, the other has.
  expect(filled.map(({ textContent }) => textContent?.trim())).toEqual(["Not arrived", "Arrived"]);
  // The attribute sits on the document, not in the drawn list, so it would stay for the tests that
  // follow.
  delete document.documentElement.dataset.theme;
});

test("on a finished row “Not arrived” looks as if it can’t be pressed", async () => {
  await show([
    booking(),
    booking({ id: "here", status: "arrived" }),
    booking({ id: "done", status: "completed" }),
  ]);
  const sides = [...document.querySelectorAll("[data-res-notarrived]")];
  expect(sides.map((side) => getComputedStyle(side).opacity)).toEqual(["1", "1", "0.55"]);
});

test("rows say who else has their time, in the language of the screen, and lead to the form that moves them", async () => {
  // Has the same start as the booking itself. On an Arabic screen the row has to take nameAr and
  // write the hour in Arabic too.
  const omar = { id: "o", name: "Omar", nameAr: "عمر", slotStart: PAST, slotMinutes: 30 };
  await show([booking({ clashes: [omar] })], {}, { lang: "ar" });
  expect(textsOf("[data-role=res-same-time] > span")).toBe("في الوقت نفسه: عمر (11:00 ص)");
  await page.getByRole("button", { name: "تغيير الموعد" }).click();
  // The “Edit” button opens the same form without isToMove.
  expect(open).toHaveBeenCalledExactlyOnceWith({ what: "edit", id: "b", isToMove: true });
});

test("of many at one time a row names the first three", async () => {
  const clashes = ["Ali", "Noor", "Omar", "Rand", "Salam"].map((name) => ({
    ...{ id: name, name, nameAr: "", slotStart: PAST, slotMinutes: 30 },
  }));
  await show([booking({ clashes })]);
  // Five share the time: three are named and 5 - 3 = 2 are counted.
  const named = "Ali (11:00 AM) · Noor (11:00 AM) · Omar (11:00 AM) · +2";
  expect(textsOf("[data-role=res-same-time] > span")).toBe(`At the same time: ${named}`);
});

test.each([1280, 390])(
  "on a window of %i px the button that notes an arrival stays where it is, also without a file",
  async (width) => {
    await page.viewport(width, 900);
    const view = await show([booking({ patientId: null })]);
    const arrived = page.getByRole("button", { name: "Arrived", exact: true });
    // Rounded, so that a fraction of a pixel doesn't pass for a move.
    const placeOf = () => {
      const { right, top } = arrived.element().getBoundingClientRect();
      return [Math.round(right), Math.round(top)];
    };
    const before = placeOf();
    // Stands in for the saved arrival. Without a file the row now loses its hint and gains the
    // offer of a file, and neither may push the button away.
    await view.show(list([booking({ status: "arrived", patientId: null })]));
    // Waits until the new status is drawn. Measured earlier, the place would be the old one and
    // the test would prove nothing.
    await expect.element(arrived).toHaveAttribute("aria-pressed", "true");
    expect(placeOf()).toEqual(before);
  },
);

test("a row keeps its height when the dentist's name comes, so that the rows below stay where they are", async () => {
  const bookings = [booking({ assignedClinicianId: "rand", chiefComplaint: "" })];
  const view = await show(bookings);
  const height = () => page.getByRole("article").element().getBoundingClientRect().height;
  const before = height();
  const staff = [{ id: "rand", fullName: "Dr. Rand" } as StaffMember];
  // The first board knows no staff, so the row can't name its dentist. This one brings the name,
  // as when the staff list comes later than the bookings.
  await view.show(list(bookings, {}, { ...board, staff }));
  await expect.element(page.getByText("Dr. Rand")).toBeVisible();
  // With 0 digits the heights may differ by less than half a pixel.
  expect(height()).toBeCloseTo(before, 0);
});

test("a change of one booking draws no other row", async () => {
  const drawn: string[] = [];
  // Drawing a row reads the name of its booking, so a getter in place of the name records which
  // rows were drawn.
  const watched = (id: string, given: Partial<Reservation> = {}) =>
    Object.defineProperty(booking({ id, ...given }), "name", {
      get() {
        drawn.push(id);
        return id;
      },
    });
  const clashes = [{ id: "Huda", name: "Huda", nameAr: "", slotStart: PAST, slotMinutes: 30 }];
  // These two stand in a family group and share their time with the first booking, so the test
  // also covers rows that are tied to the one that changes.
  const others = ["Noor", "Salam"].map((id) => watched(id, { groupId: "family", clashes }));
  const view = await show([watched("Huda"), ...others]);
  // Forgets the first drawing, in which all rows take part.
  drawn.length = 0;
  // The array is new, so the list itself is drawn and grouped again, but the other two bookings
  // are the same objects as before.
  await view.show(list([watched("Huda", { status: "arrived" }), ...others]));
  await expect.element(page.getByRole("button", { name: "Prescription" })).toBeVisible();
  expect(new Set(drawn)).toEqual(new Set(["Huda"]));
});

/**
 * No value has come, unlike in done, where the value is an empty list.
 */
const unread = { ...done, value: undefined };

test.each<[string, Partial<AnyRead>, string]>([
  ["is being read", { ...unread, last: [], isLoading: true }, "Loading…"],
  ["was refused", { ...unread, failure: staffFailure("", 500) }, "The list is unknown, not empty."],
  [
    "couldn't be reached",
    { signals: { ...NO_READ_SIGNALS, transportFailed: true } },
    "could not be loaded offline",
  ],
  ["was read", {}, "No reservations this day."],
])("a day without bookings, when the book %s", async (_name, read, words) => {
  // A new mock for each case, put over the one in read, so that its presses are counted alone.
  const retry = vi.fn();
  await show([], { read: { ...done, ...read, retry } });
  const state = page.getByRole("region");
  await expect.element(state).toMatchTextContent(words);
  // Only the words of the last case begin this way. In the other three the day must not be called
  // empty.
  const isKnown = words.startsWith("No ");
  expect(state.element().textContent?.includes("No reservations")).toBe(isKnown);
  const again = page.getByRole("button", { name: "Try again" });
  if (again.query()) await again.click();
  // The button is there, and was pressed once, in the two cases that failed. While the day is
  // being read or once it was read there is nothing to try again.
  expect(retry).toHaveBeenCalledTimes(words.includes("could not") || words.includes("unknown") ? 1 : 0);
});

test("on a phone in Arabic the main button is as wide as a thumb needs, and the name can be read", async () => {
  await page.viewport(390, 844);
  await show([booking({ nameAr: "عبد الكريم جاسم محمد", patientId: null })], {}, { lang: "ar" });
  const arrived = page.getByRole("button", { name: "وصل" }).element().getBoundingClientRect();
  expect(arrived.width).toBeGreaterThan(100);
  expect(arrived.height).toBeGreaterThanOrEqual(44);
  const name = page.getByText("عبد الكريم جاسم محمد").element();
  // Text that was cut off would be higher than its box. One pixel is left for rounding.
  expect(name.scrollHeight).toBeLessThanOrEqual(name.clientHeight + 1);
  // As wide as the window, so nothing makes the page scroll sideways.
  expect(document.documentElement.scrollWidth).toBe(390);
});

const half = 30 * 60_000;
/**
 * Bookings half an hour apart with the ids b0, b1 and so on. many(14, NOW - 13 * half) puts b13 at
 * NOW and b0 six and a half hours earlier, at 5:45 in the morning.
 */
const many = (count: number, first: number) =>
  Array.from({ length: count }, (_, place) =>
    booking({
      id: `b${place}`,
      name: `Patient ${place}`,
      slotStart: new Date(first + place * half).toISOString(),
    }),
  );
const row = (place: number) => document.querySelector(`[data-res-id=b${place}]`) as Element;
/**
 * Measured from the top of the window, so it changes when the list scrolls.
 */
const topOf = (place: number) => row(place).getBoundingClientRect().top;
const shown = (place: number) => expect.element(page.elementLocator(row(place)));
const arrive = (place: number) =>
  page.elementLocator(row(place)).getByRole("button", { name: "Arrived", exact: true }).click();

test.each([1280, 390])(
  "on a window of %i px ten arrivals are marked at one place: the list moves on by itself",
  async (width) => {
    await page.viewport(width, 800);
    // Rows that name others are higher.
    const clashes = ["Ali", "Noor", "Omar"].map((name) => ({
      ...{ id: name, name, nameAr: "", slotStart: PAST, slotMinutes: 30 },
    }));
    await show(many(20, NOW).map((one, place) => (place % 3 === 2 ? { ...one, clashes } : one)));
    const topOfButton = (place: number) =>
      row(place).querySelector("[data-res-arrive]")?.getBoundingClientRect().top ?? 0;
    // The first has no room above it.
    const top = topOfButton(1);
    // Ten presses, on b1 to b10. After each, the button of the next row has to come to where b1's
    // was, whatever the heights of the rows between.
    for (let place = 1; place < 11; place++) {
      await arrive(place);
      await expect.poll(() => Math.abs(topOfButton(place + 1) - top)).toBeLessThan(8);
      // Otherwise each press would wait for a second.
      for (const rest of row(place + 1).getAnimations()) rest.finish();
    }
  },
);

test("whoever has just come under the pointer takes presses after a rest, and by keyboard at once", async () => {
  await page.viewport(390, 800);
  await show(many(20, NOW));
  // The first argument of write is the id of the booking. The cast is needed because the mock is
  // declared without parameters.
  const marked = () => (write.mock.calls as unknown[][]).map(([id]) => id);
  const arrived = row(1).querySelector("[data-res-arrive]") as HTMLElement;
  const isResting = () => getComputedStyle(arrived).pointerEvents === "none";
  // Holds the rest until letGo is called, so the presses below surely fall within it.
  const letGo = keepMovedRowsResting();
  await arrive(0);
  await expect.poll(isResting).toBe(true);
  // A resting button takes no pointer events, so an ordinary click would wait for it. Forced, it
  // is carried out at that place and must mark nobody.
  await page.elementLocator(arrived).click({ force: true });
  expect(marked()).toEqual(["b0"]);
  // Keyboard presses don't depend on pointer events, so the rest doesn't hold them up.
  arrived.focus();
  await userEvent.keyboard("{Enter}");
  expect(marked()).toEqual(["b0", "b1"]);
  await letGo();
  await expect.poll(isResting).toBe(false);
  // A press that began too early goes to what is around the row, and browsers take the next one for a further click of the burst.
  row(1).parentElement?.dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 2 }));
  // The third click of the burst is the first to reach this button and counts. The fourth is a
  // repeat and doesn't. b1 is there twice because Enter has marked it before and write left it
  // booked.
  for (const detail of [3, 4]) {
    arrived.dispatchEvent(new MouseEvent("click", { bubbles: true, detail }));
    expect(marked()).toEqual(["b0", "b1", "b1"]);
  }
});

// The limit is one second after the arrival was drawn: at 999 ms a press still moves the list on,
// at 1000 ms it no longer does.
test.each([
  ["moves on if a colleague was faster by a moment", 999, true],
  ["stays if the patient has been marked for longer", 1000, false],
])("the list %s", async (_what, passed, isToMove) => {
  await page.viewport(390, 800);
  const [first, ...others] = many(20, NOW);
  const view = await show([first as Reservation, ...others]);
  await view.show(list([{ ...first, status: "arrived" } as Reservation, ...others]));
  // Taken before the press. If the list moves on, b1 ends where b0 was; if not, it stays at next.
  const [top, next] = [topOf(0), topOf(1)];
  // The arrival was drawn while the clock stood at NOW, so exactly this many milliseconds have
  // passed since.
  vi.setSystemTime(NOW + passed);
  row(0).querySelector<HTMLElement>("[data-res-arrive]")?.click();
  // The list scrolls in an animation frame requested by the press. The second frame comes after
  // that one, so the scrolling has been done or won't come.
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  expect(Math.abs(topOf(1) - (isToMove ? top : next))).toBeLessThan(8);
  // The patient is already marked, so the press has nothing to save.
  expect(write).not.toHaveBeenCalled();
});

test("a second press by keyboard on the same patient leaves the list where the first one has brought it", async () => {
  await page.viewport(390, 800);
  const [first, ...others] = many(20, NOW);
  const view = await show([first as Reservation, ...others]);
  const press = async () => {
    row(0).querySelector<HTMLElement>("[data-res-arrive]")?.click();
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  };
  await press();
  // The first press now shows as an arrival, so the second one falls on a patient who is already
  // marked, within the same second.
  await view.show(list([{ ...first, status: "arrived" } as Reservation, ...others]));
  const top = topOf(1);
  await press();
  expect(topOf(1)).toBe(top);
});

test("whoever marks an arrival and goes on to another page at once finds that one where it opened", async () => {
  await page.viewport(390, 800);
  const left = await show(many(20, NOW));
  const later: FrameRequestCallback[] = [];
  // Keeps the callbacks instead of running them, so that the test can let the frame come after the
  // list is gone. push returns the new length, which serves as the handle.
  const frames = vi.spyOn(window, "requestAnimationFrame").mockImplementation((run) => later.push(run));
  row(0).querySelector<HTMLElement>("[data-res-arrive]")?.click();
  frames.mockRestore();
  expect(later).toHaveLength(1);
  await left.unmount();
  // Makes the page high enough to be scrolled, as the next page might be.
  document.body.style.height = "3000px";
  onTestFinished(() => document.body.removeAttribute("style"));
  scrollTo(0, 500);
  // The late frame must notice that its list is gone and leave the window at 500.
  for (const run of later) run(0);
  expect(scrollY).toBe(500);
});

test("after the last patient, the first of those who are late comes into view", async () => {
  await page.viewport(1280, 800);
  // b13 is expected at NOW and the thirteen before it are late. With nobody after b13, the search
  // begins again from the top and finds b0.
  await show(many(14, NOW - 13 * half));
  await arrive(13);
  await shown(0).toBeInViewport(WHOLE);
});

test.each([1280, 390])(
  "on a window of %i px a long day opens at who is expected now, and those who are late are above",
  async (width) => {
    await page.viewport(width, 800);
    // b11 is expected at NOW and b0 was five and a half hours earlier. Part of b10 stays in view,
    // which shows that there are rows above.
    await show(many(14, NOW - 11 * half));
    await shown(11).toBeInViewport(WHOLE);
    await shown(10).toBeInViewport();
    await shown(0).not.toBeInViewport();
  },
);

/** Each is much higher than most rows are. */
const highRows = (isHere: (place: number) => boolean) => {
  const clashes = ["Ali", "Noor", "Omar"].map((name) => ({
    ...{ id: name, name: `${name} Abdul Karim Jasim`, nameAr: "", slotStart: PAST, slotMinutes: 30 },
  }));
  return many(60, NOW - 41 * half).map((each, place) =>
    booking({ ...each, clashes, status: isHere(place) ? "arrived" : "booked" }),
  );
};

test.each([1280, 390])(
  "on a window of %i px a day of high rows opens there too, and from its last patient leads to who is late",
  async (width) => {
    await page.viewport(width, 800);
    // Only b5, b40, b41 and b59 are still booked. The day opens at b41, and after b59 the list
    // goes to b5, the first who is late, not to b40, which is nearer.
    await show(highRows((place) => (place < 40 && place !== 5) || (place > 41 && place < 59)));
    await shown(41).toBeInViewport(WHOLE);
    await arrive(59);
    await shown(5).toBeInViewport(WHOLE);
  },
);

test("a list that was opened stays where somebody has scrolled it, and another day begins at its top", async () => {
  await page.viewport(1280, 800);
  const day = many(14, NOW - 11 * half);
  const view = await show(day);
  const box = page.getByRole("region").element();
  // Close to the top, away from b11, where such a day opens. Neither a changed booking nor a new
  // today may bring the list back there.
  box.scrollTop = 10;
  await view.show(list([...day.slice(0, 13), booking({ id: "b13", status: "arrived" })]));
  expect(box.scrollTop).toBe(10);
  await view.show(list(day, { today: TOMORROW }));
  expect(box.scrollTop).toBe(10);
});
