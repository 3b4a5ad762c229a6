/*
 * Runs the reservations screen in a real browser against a scripted clinic, and checks what staff
 * read, what the rows show and what is sent. A test usually puts bookings into `book`, opens the
 * screen with its own answers from the clinic, presses buttons by their names and then looks at
 * messages, rows or recorded calls. `book` is the clinic's side: reads return it as it stands at
 * that moment, and `save` changes it. Both are shared by the tests, so `beforeEach` sets them
 * back. Slow and broken lines are played by promises that a test holds back and by calls that
 * throw.
 */
import "../../shell/boot/global.css";
import { beforeEach, expect, test, vi } from "vitest";
import { type Locator, page, userEvent } from "vitest/browser";
import type { ReservationChanges } from "../../data/api/clinic/bookings.ts";
import { signIn } from "../../data/offline/device/device-fixture.ts";
import { forgetPageMemory } from "../../data/page-memory.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import type { StaffMember } from "../../data/records/session.ts";
import { unansweredWrites } from "../../data/requests/api-fetch.ts";
import { scriptFetch, status } from "../../data/requests/fetch-fixture.ts";
import { staffFailure } from "../../data/requests/request-errors.ts";
import { type Given, renderStaff } from "../workspace/staff-fixture.tsx";
import { ReservationsScreen } from "./ReservationsScreen.tsx";

/** What the clinic has. */
let book: Reservation[];

/**
 * The id is also the name, so one word finds the row and names the booking that is sent; after a
 * renaming the id stays as it was. `given` is spread last and wins over the defaults. The default
 * slot starts at 09:00Z, an hour before the clock of the tests, and lasts 30 minutes.
 */
const booking = (id: string, given: Partial<Reservation> = {}) =>
  ({
    ...{ id, name: id, nameAr: "", mobilePhone: "9647005550101", patientId: null, status: "booked" },
    ...{ slotStart: "2026-03-09T09:00:00.000Z", dayKey: "2026-03-09", slotMinutes: 30 },
    ...{ assignedClinicianId: "d1", shared: false, chiefComplaint: "", visitIntent: "follow_up" },
    ...given,
  }) as Reservation;

/**
 * Stands for the clinic's own write: it merges the changes into the row and answers with the row
 * as it is afterwards. Its recorded calls are what tests compare, so a mocked arrival or no-show
 * that goes through it is counted as well.
 */
const save = vi.fn(async (id: string, changes: object) => {
  // A new array and a new row are made, so a list that the screen has read before doesn't change
  // under it. The screen learns of the change from an answer or from another read.
  book = book.map((each) => (each.id === id ? { ...each, ...changes } : each));
  return book.find((each) => each.id === id) as Reservation;
});

// The setup runs before each test, and a test may then replace `book` or the size of the window
// before it opens the screen.
beforeEach(async () => {
  // Only `Date` is faked, and it stands still at 10:00Z. Real timers go on, which the waiting
  // assertions need, as do messages that leave by themselves.
  vi.useFakeTimers({ now: Date.parse("2026-03-09T10:00:00.000Z"), toFake: ["Date"] });
  forgetPageMemory();
  history.replaceState(null, "");
  // What isn't answered by the functions given to `open` meets a clinic that is out of service, so
  // a test that needs an answer has to give it.
  scriptFetch(() => status(503));
  // Some tests narrow the window to the size of a phone; this brings the wide one back for those
  // that follow.
  await page.viewport(1280, 900);
  // Forgets the calls but keeps the implementation, without which no change would reach `book`.
  save.mockClear();
  book = [booking("Huda")];
  // Vitest runs a function that `beforeEach` returns as the cleanup after the test, so the real
  // clock is back even when the test fails.
  return () => vi.useRealTimers();
});

/**
 * Opens the screen with a clinic that answers from `book`. What a test gives in `db` is spread
 * last and replaces a default of the same name. Without a `date` in the path, the tests find the
 * bookings of the faked today on the screen.
 */
const open = (db: Given["db"] = {}, path = "/app/reservations") =>
  renderStaff(<ReservationsScreen />, {
    path,
    db: {
      // Reads the variable at the time of the call, so it follows what `save` has put there. It
      // doesn't look at what is asked for: the days and the waiting requests get the same rows.
      listReservations: async () => book,
      listOverlaps: async () => [],
      getStaff: async () =>
        ["d1", "d2"].map((id) => ({ id, role: "clinician", fullName: `Dr. ${id}` }) as StaffMember),
      updateReservation: save,
      ...db,
    },
  });

const button = (name: string | RegExp) => page.getByRole("button", { name });
/**
 * The name has to be exact, because names are otherwise matched in part and without regard to
 * case: "Not arrived" and "Yes, arrived" would be found too.
 */
const arrived = () => page.getByRole("button", { name: "Arrived", exact: true });

/**
 * Changes the name through the edit dialog. `answer` is the first word of the button that answers
 * whose name it is, as in "Yes, …". Without it nothing more is pressed, either because no question
 * is expected or because the test wants it left open.
 */
async function rename(name: string, answer?: "Yes" | "No"): Promise<void> {
  await button("Edit").click();
  const dialog = page.getByRole("dialog", { name: "Edit booking" });
  await dialog.getByRole("button", { name: "Edit details" }).click();
  await dialog.getByLabelText("Full name").fill(name);
  await dialog.getByRole("button", { name: "Confirm" }).click();
  if (answer) await button(new RegExp(`^${answer}, `)).click();
}

const told = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();

// `answer` is spread over a plain arrival without a file. With nothing added the message asks for
// a file to be chosen; with a patient it uses the name in the file. The queued answer carries the
// name "Sara", yet the row must still be Huda's at the end.
test.each([
  [{}, /^Arrival recorded — choose the patient’s file on the row of Huda/],
  // The device's copy may be older than the row.
  [{ queued: true, reservation: { name: "Sara", status: "arrived" } }, /^Arrival recorded on this device/],
  [{ patient: { fullName: "Huda Salim" } }, /^Huda Salim arrived/],
])("the message of an arrival says what became of it: %o", async (answer, text) => {
  const listReservations = vi.fn(async () => book);
  await open({
    listReservations,
    markArrived: async (id) =>
      ({
        reservation: await save(id, { status: "arrived" }),
        patient: null,
        visit: null,
        ...answer,
      }) as never,
  });
  await expect.element(arrived()).toBeVisible();
  // The book must have been read once before reading breaks, or there would be no row to press.
  // From here on the screen has only that list and the answer to the arrival to go by.
  listReservations.mockRejectedValue(new TypeError("Failed to fetch"));
  await arrived().click();
  await told(text);
  await expect.element(page.getByRole("article", { name: "Huda" })).toBeVisible();
});

test("without a network, too, whoever comes a day early leaves the list of that day at once", async () => {
  book = [booking("Huda", { slotStart: "2026-03-10T09:00:00.000Z", dayKey: "2026-03-10" })];
  const listReservations = vi.fn(async () => book);
  // The clinic moves an early arrival to the present day and hour. `book` itself is left alone, so
  // only this answer can take the row out of the next day's list.
  const now = { slotStart: "2026-03-09T10:00:00.000Z", dayKey: "2026-03-09", status: "arrived" };
  const markArrived = async () => ({ reservation: { ...book[0], ...now }, queued: true }) as never;
  await open({ listReservations, markArrived }, "/app/reservations?date=2026-03-10");
  await expect.element(arrived()).toBeVisible();
  listReservations.mockRejectedValue(new TypeError("Failed to fetch"));
  await arrived().click();
  await button("Yes, arrived").click();
  await told(/^Arrival recorded on this device/);
  await expect.element(page.getByRole("article", { name: "Huda" })).not.toBeInTheDocument();
});

test("a no-show that was pressed by mistake is taken back from its message", async () => {
  await open({
    markNoShow: async (id) => {
      await save(id, { status: "no_show" });
      return { ok: true };
    },
  });
  await button("Edit").click();
  await page.getByRole("dialog").getByRole("button", { name: "No-show" }).click();
  await told("Marked no-show");
  await expect.element(arrived()).not.toBeInTheDocument();
  await button("Undo").click();
  await told("No-show taken back");
  await expect.element(arrived()).toBeVisible();
  // The last call is compared, because `markNoShow` has gone through `save` before. Taking it back
  // is an ordinary update that sets the status to booked.
  expect(save.mock.lastCall).toEqual(["Huda", { status: "booked" }]);
});

// Changes to one booking must reach the clinic in the order of the presses, even when the page was
// left in between. Were the new arrival sent at once, `book` would turn to arrived first, and the
// held "not arrived" would then overwrite it with booked.
test("an arrival that is taken back on a slow line, and pressed again after a look at another page, stands", async () => {
  book = [booking("Huda", { status: "arrived" })];
  const line = Promise.withResolvers<void>();
  const db: Given["db"] = {
    markUnarrived: async (id) => {
      await line.promise;
      await save(id, { status: "booked" });
      return { ok: true, status: "booked", noop: false, archivedVisits: 0 };
    },
    markArrived: async (id) =>
      ({ reservation: await save(id, { status: "arrived" }), patient: null, visit: null }) as never,
  };
  const { unmount } = await open(db);
  await button("Not arrived").click();
  await button("Yes").click();
  // The first write is still held here. The page memory isn't cleared between the two openings,
  // unlike in the test of a new sign-in.
  await unmount();
  await open(db);
  await arrived().click();
  line.resolve();
  // Two calls mean that both writes have landed; checking `book` earlier could find the state
  // between them.
  await vi.waitFor(() => expect(save).toHaveBeenCalledTimes(2));
  expect(book).toMatchObject([{ status: "arrived" }]);
});

test("a patient who was missed comes late after all: two presses in their row, also on a slow line", async () => {
  book = [booking("Huda", { status: "no_show" })];
  const slow = Promise.withResolvers<void>();
  // The first press hangs on `slow` while the second has a quick answer, so only waiting in turn
  // can give the order that is checked at the end.
  await open({
    updateReservation: (...change) => slow.promise.then(() => save(...change)),
    markArrived: async (id) => ({
      ...{ patient: null, visit: null },
      reservation: await save(id, { status: "arrived" }),
    }),
  });
  await button("Take back no-show").click();
  // The focus must go on to a button of the same row, so that whoever uses the keyboard doesn't
  // lose their place.
  await expect.element(button("Edit")).toHaveFocus();
  await arrived().click();
  // Nothing has been saved yet at this point: the row shows the arrival before the clinic has
  // answered either press.
  await expect.element(arrived()).toHaveAttribute("aria-pressed", "true");
  slow.resolve();
  await told(/^Arrival recorded/);
  expect(save.mock.calls).toEqual([
    ["Huda", { status: "booked" }],
    ["Huda", { status: "arrived" }],
  ]);
});

// The slot began at 09:58Z and the clock says 10:00Z, so the booking is two minutes past due. It
// stands both in the day's list and in the card, and one press must be enough in either place.
test.each([
  ["the day's list", "[data-role=res-day-list]"],
  ["their card", "[data-role=res-pending]"],
])(
  "whoever booked online and comes two minutes late has arrived by one press in %s, though nobody has reviewed it",
  async (_where, place) => {
    book = [
      booking("Huda", { channel: "website", confirmedAt: null, slotStart: "2026-03-09T09:58:00.000Z" }),
    ];
    await open({
      markArrived: async (id) => ({
        ...{ patient: null, visit: null },
        reservation: await save(id, { status: "arrived", confirmedAt: "2026-03-09T10:00:00.000Z" }),
      }),
    });
    await button(/^Website bookings/).click();
    await button(/^Past due/).click();
    await expect.element(button("Reviewed")).toBeVisible();
    // The same button is in both places, so the search is limited to the one that is tested.
    await page
      .elementLocator(document.querySelector(place) as Element)
      .getByRole("button", { name: "Arrived", exact: true })
      .click();
    await told(/^Arrival recorded/);
    await expect.element(button("Reviewed")).not.toBeInTheDocument();
    await expect.element(arrived()).toHaveAttribute("aria-pressed", "true");
  },
);

// Without a refusal the booking moves and is merely expected again; with one it stays arrived on
// its first day, and the message names what holds it there.
test.each([
  ["is expected on that day", null, "Booking moved"],
  [
    "stays if their visit holds something",
    { reason: "visit_has_data", blockedBy: "payments" },
    "Huda: Cannot move to another day — this visit already has recorded data (payments)",
  ],
])("who has arrived and is sent home with a later day %s", async (_what, refusal, text) => {
  // They came on another day than booked, at this very time.
  const slotStart = "2026-03-09T09:02:37.123Z";
  book = [booking("Huda", { status: "arrived", slotStart })];
  const listReservations = vi.fn(async () => book);
  const updateReservation = vi.fn(async (id: string, changes: object) => {
    if (refusal) throw staffFailure("", 409, refusal);
    // The line breaks before the book is read again.
    listReservations.mockRejectedValue(new TypeError("Failed to fetch"));
    // The clinic's answer brings the new day and the status booked, neither of which the screen
    // has sent.
    return save(id, { ...changes, dayKey: "2026-03-10", status: "booked" });
  });
  await open({ listReservations, updateReservation });
  await button("Edit").click();
  const dialog = page.getByRole("dialog");
  await dialog.getByRole("button", { name: "Reschedule" }).click();
  await dialog.getByLabelText("Day").selectOptions("2026-03-10");
  await dialog.getByRole("button", { name: "Confirm" }).click();
  await told(text);
  // The time of arrival, 09:02:37.123Z, isn't carried over: the next day is asked for at
  // 09:00:00.000Z, a time that a booking can start at.
  expect(updateReservation.mock.lastCall).toEqual(["Huda", { slotStart: "2026-03-10T09:00:00.000Z" }]);
  await userEvent.keyboard("{Escape}");
  // A moved booking has to be looked for on its new day; a refused one is still on the day that is
  // open.
  if (!refusal)
    await page.elementLocator(document.querySelector("[data-day-key='2026-03-10']") as Element).click();
  // Pressed is "true" after a refusal and "false" after the move.
  await expect.element(arrived()).toHaveAttribute("aria-pressed", `${refusal !== null}`);
});

test("whoever refers a booking to a busy dentist is told who has that time, and led to where they can move it", async () => {
  // Noor has the other dentist from 09:15Z to 09:45Z, and Huda's slot runs from 09:00Z to 09:30Z.
  // They overlap only in time until Huda is referred to that dentist.
  const noor = booking("Noor", { assignedClinicianId: "d2", slotStart: "2026-03-09T09:15:00.000Z" });
  book = [...book, noor];
  const updateReservation = vi.fn(async (id: string, changes: object) =>
    save(id, { ...changes, clashes: [noor] }),
  );
  await open({ updateReservation }, "/app/reservations?date=2026-03-09&res=Huda&edit=1");
  const dialog = page.getByRole("dialog");
  await dialog.getByRole("button", { name: "Refer" }).click();
  await dialog.getByRole("combobox").selectOptions("Dr. d2");
  await dialog.getByRole("button", { name: "Confirm" }).click();
  // 09:15Z is told as 12:15 PM, the time at the clinic.
  await told("Referred, but this time is also taken by Noor (12:15 PM)");
  await button("Reschedule").last().click();
  // The button of the message leads to the booking that was referred, not to the one that it
  // clashes with.
  await expect.element(page.getByRole("dialog")).toMatchTextContent("Huda");
});

/**
 * What the clinic has at this moment, for when the screen looks up a single booking: after an
 * answer was lost, or before a visit is handed over.
 */
const getReservation = async (id: string) => book.find((each) => each.id === id) ?? null;

/**
 * Needs the booking's dialog to be open already, which the tests do with `edit=1` in the path;
 * `rename`, by contrast, opens it itself.
 */
async function refer(to: string): Promise<void> {
  const dialog = page.getByRole("dialog");
  await dialog.getByRole("button", { name: "Refer" }).click();
  await dialog.getByRole("combobox").selectOptions(to);
  await dialog.getByRole("button", { name: "Confirm" }).click();
}

test("whoever refers a patient whose visit has a bill reads after the clash that it stays, and hands it over by one press", async () => {
  book = [booking("Huda", { status: "arrived" }), booking("Noor", { assignedClinicianId: "d2" })];
  const stays = "Huda: Referred. What is written and billed in this visit stays with the first dentist.";
  const isLost = vi.fn(() => false);
  const updateReservation = vi.fn(async (id: string, changes: ReservationChanges) => {
    // `withVisit` is an instruction and no part of the booking, so it is kept out of the row that
    // is saved.
    const { withVisit, ...saved } = changes;
    const isBack = changes.assignedClinicianId === "d1";
    const answer = {
      clashes: isBack ? [] : book.slice(1),
      visitStaysWith: isBack || withVisit ? undefined : "d1",
    };
    const row = await save(id, saved);
    // Throws after saving: the clinic has made the change and only its answer is lost.
    if (isLost()) throw new TypeError("Failed to fetch");
    return { ...row, ...answer };
  });
  await open({ updateReservation, getReservation }, "/app/reservations?date=2026-03-09&res=Huda&edit=1");
  const hide = () => button("Hide message").click();
  await refer("Dr. d2");
  // Two things are to be told, and the clash comes first; the message about the visit shows once
  // that is hidden.
  await told(/^Referred, but this time is also taken by Noor/);
  await hide();
  await told(stays);
  // It was a mistake, so there is nothing to hand over any more.
  await refer("Dr. d1");
  await told("Referred");
  await expect.element(page.getByText(stays)).not.toBeInTheDocument();

  // This time the answer that names the first dentist never arrives, yet the visit must still be
  // offered for handing over.
  isLost.mockReturnValueOnce(true);
  await refer("Dr. d2");
  await hide();
  // The row says d2 whether or not the visit went along, so looking it up can't prove the
  // hand-over. The offer has to remain, and a second press sends it again.
  isLost.mockReturnValueOnce(true);
  await button("Hand it over too").click();
  await told(/^Huda: /);
  await hide();
  await button("Hand it over too").click();
  await told("Huda: the visit was handed over too");
  expect(updateReservation.mock.lastCall).toEqual([
    "Huda",
    { assignedClinicianId: "d2", shared: false, withVisit: true },
  ]);
  await expect.element(page.getByText(stays)).not.toBeInTheDocument();
});

// The offer was made for one patient, one dentist and an arrival. Each case changes one of these
// at the clinic behind the screen's back, and each must stop the hand-over.
test.each([
  ["found out that somebody else came", { patientId: "p-noor" }],
  ["referred the patient on", { assignedClinicianId: "d3" }],
  ["taken the arrival back", { status: "booked" }],
])(
  "a visit isn't handed over, and nobody reads that it was, when a colleague has %s since",
  async (_, since) => {
    // The row doesn't know the file yet.
    book = [booking("Huda", { status: "arrived" })];
    // The answer to the referral is the first to name the file, p-huda. In the first case the
    // clinic then has p-noor, which must count as another patient.
    const updateReservation = vi.fn(async (id: string, changes: ReservationChanges) => ({
      ...(await save(id, { ...changes, patientId: "p-huda" })),
      visitStaysWith: "d1",
    }));
    const asked = async (id: string) => {
      const now = await getReservation(id);
      // Whoever leaves the page meanwhile is asked first.
      expect(unansweredWrites()).toHaveLength(1);
      return now;
    };
    await open(
      { updateReservation, getReservation: asked },
      "/app/reservations?date=2026-03-09&res=Huda&edit=1",
    );
    await refer("Dr. d2");
    await told(/stays with the first dentist/);
    // Goes straight to `book`, so the screen can learn of it only by asking for the booking.
    await save("Huda", since);
    await button("Hand it over too").click();
    await told("Huda: the visit was not handed over — the booking has changed in the meantime");
    // The one call is the referral; the hand-over itself was never sent.
    expect(updateReservation).toHaveBeenCalledOnce();
    await button("Hide message").click();
    await expect.element(page.getByText(/stays with the first dentist/)).not.toBeInTheDocument();
  },
);

test("the message about a visit that stays leaves the next question free", async () => {
  await page.viewport(390, 844);
  book = [booking("Huda", { status: "arrived" })];
  const updateReservation = async (id: string, changes: ReservationChanges) => ({
    ...(await save(id, changes)),
    visitStaysWith: "d1",
  });
  await open({ updateReservation }, "/app/reservations?date=2026-03-09&res=Huda&edit=1");
  await refer("Dr. d2");
  await told(/stays with the first dentist/);
  await userEvent.keyboard("{Escape}");
  await button("Not arrived").click();
  const boxOf = (part: Locator) => part.element().getBoundingClientRect();
  const message = page.getByText(/stays with the first dentist/);
  const title = page.getByRole("heading", { name: "Revert arrival" });
  // The message must end above the title of the question. If it ended at 120 and the title began
  // at 300, the difference would be -180; above 0 they would overlap. It is measured again until
  // it fits, as the layout may still be moving.
  await expect.poll(() => boxOf(message).bottom - boxOf(title).top).toBeLessThanOrEqual(0);
});

test.each<[string, () => Promise<void>]>([
  [
    "has another patient's file",
    async () => {
      // "No" says that the name belongs to somebody else, so the visit that was offered is no
      // longer this booking's.
      await rename("Noor", "No");
      await told(/^Details updated/);
      await button("Hide message").click();
    },
  ],
  [
    "is canceled",
    async () => {
      await button("Edit").click();
      await button("Cancel booking").click();
      await button("Confirm cancel").click();
      const message = page.getByText("Booking canceled");
      await expect.element(message).toBeVisible();
      // Waits until this message has left by itself, so that it can't be what hides the older one
      // in the last check.
      await expect.element(message).not.toBeInTheDocument();
    },
  ],
])("nobody is asked any more to hand a visit over when its booking %s", async (_, change) => {
  book = [booking("Huda", { patientId: "p-huda", status: "arrived" })];
  const updateReservation = async (id: string, changes: ReservationChanges) => ({
    ...(await save(id, changes)),
    ...(changes.assignedClinicianId && { visitStaysWith: "d1" }),
    ...(changes.name && { visitStaysIn: "p-huda" }),
  });
  await open({ updateReservation }, "/app/reservations?date=2026-03-09&res=Huda&edit=1");
  await refer("Dr. d2");
  await told(/stays with the first dentist/);
  await userEvent.keyboard("{Escape}");
  await change();
  await expect.element(page.getByText(/stays with the first dentist/)).not.toBeInTheDocument();
});

/** So that a colleague's correction of the file stays. */
const seen = { name: ["Sara Ali", "سارة علي"] };

// `sent` is what must go along with the name. The third name differs from the file's Arabic one
// only in a letter that is often written either way, so it counts as the file's own and nobody is
// asked. Without a file there is nobody to compare with, and the name goes alone.
test.each([
  ["a name that is only written differently", {}, "Sara Hasan", "Yes", { isSamePatient: true, seen }],
  ["another person's name", {}, "Mazin", "No", { isSamePatient: false }],
  [
    "the file's own name",
    { name: "Mazin", fileName: "Sara Ali", fileNameAr: "سارة علي" },
    "ساره علي",
    undefined,
    { seen: { name: ["Mazin", "سارة علي"] } },
  ],
  ["a name without a file", { patientId: null }, "Mazin", undefined, {}],
] as const)(
  "%s is saved with the answer to whose it is, where that is asked",
  async (_what, given, name, answer, sent) => {
    book = [booking("Huda", { name: "Sara Ali", nameAr: "سارة علي", patientId: "p-sara", ...given })];
    await open();
    await rename(name, answer);
    await told("Details updated");
    expect(save.mock.calls).toEqual([["Huda", { name, ...sent }]]);
  },
);

test("whoever closes the question goes on typing, and nothing that they press in haste answers it", async () => {
  book = [booking("Huda", { patientId: "p-huda", name: "Huda Ali" })];
  await open();
  await rename("Noor");
  const question = page.getByRole("dialog", { name: "Is it still the same patient?" });
  await expect.element(question.getByRole("button", { name: /^Yes/ })).toMatchTextContent("File of Huda Ali");
  // Enter right after the question has opened closes it without an answer, so a key pressed in
  // haste can't decide whose file it is.
  await userEvent.keyboard("{Enter}");
  await expect.element(question).not.toBeInTheDocument();
  const field = page.getByLabelText("Full name");
  await field.fill("Noor Ali");
  await userEvent.keyboard("{Enter}");
  await expect.element(question).toMatchTextContent("Noor Ali");
  await userEvent.keyboard("{Escape}");
  await expect.element(question).not.toBeInTheDocument();
  // Escape closes the question alone; the form behind it keeps what was typed.
  await expect.element(field).toHaveValue("Noor Ali");
  expect(save).not.toHaveBeenCalled();
});

// The clinic takes the booking out of the file in both cases. Only `visitStaysIn` in its answer
// decides whether there is a button that leads to that file.
test.each([
  ["stays there, and a message leads to it", { visitStaysIn: "p-huda" }],
  ["was nothing, and no message speaks of it", {}],
])("another person came: what was written in the first patient’s file %s", async (_what, more) => {
  book = [booking("Huda", { patientId: "p-huda", status: "arrived" })];
  const { history } = await open({
    listPatients: async () => [],
    updateReservation: async (id, changes) => ({
      ...(await save(id, { ...changes, patientId: null })),
      ...more,
    }),
  });
  await rename("Noor", "No");
  await told(/^Details updated/);
  await expect
    .element(page.getByRole("article", { name: "Noor" }))
    .toMatchTextContent("No patient file linked");
  const link = button("Open that file");
  if ("visitStaysIn" in more) await link.click();
  else await expect.element(link).not.toBeInTheDocument();
  expect(history.at(-1)).toBe("visitStaysIn" in more ? "/app/profiles/p-huda" : "/app/reservations");
});

// The age is shown where the clinic knows it, otherwise the day since when the file exists, with
// the day before the month. Where both are null there is no such remark and no button to let go of
// the file.
test.each<[string, Partial<Reservation>, string | null]>([
  ["how old its patient is", { foundFileAge: 74, foundFileSince: "2025-03-09T08:00:00.000Z" }, "Age 74"],
  [
    "since when it exists",
    { foundFileAge: null, foundFileSince: "2025-03-09T08:00:00.000Z" },
    "File since 09/03/2025",
  ],
  ["nothing new where staff chose it", { foundFileAge: null, foundFileSince: null }, null],
])(
  "of a file that the clinic has found by itself a row says %s, and can let go of it and take that back",
  async (_what, given, says) => {
    book = [booking("Ali", { name: "Ali Husain", nameAr: "علي حسين", patientId: "grandfather", ...given })];
    const linkChart = vi.fn(async (id: string, choice?: object) => {
      await save(id, { ...choice });
      return { patient: { id: "grandfather", fullName: "Ali Husain" } };
    });
    await open({ linkChart });
    const row = page.getByRole("article");
    await expect.element(row).toBeVisible();
    const other = row.getByRole("button", { name: "Another person" });
    if (!says) return expect.element(other).not.toBeInTheDocument();
    await expect.element(row.getByText(says)).toBeVisible();
    // Replaces `save` for a single call: the first press is lost, and the row must go on showing
    // the file.
    save.mockImplementationOnce(async (id) => {
      throw Object.assign(new TypeError("Failed to fetch"), { id });
    });
    await other.click();
    await expect.element(page.getByRole("alert")).toBeVisible();
    await expect.element(row.getByText(says)).toBeVisible();
    // The usual `save` would only merge the name and the answer and leave `patientId` in place, so
    // this call plays the clinic that empties the file's fields.
    save.mockImplementationOnce(async () => {
      book = [{ ...(book[0] as Reservation), patientId: null, foundFileAge: null, foundFileSince: null }];
      return book[0] as Reservation;
    });
    await other.click();
    await told("The booking is out of that file");
    await expect.element(row).toMatchTextContent("No patient file linked");
    await expect.element(button("Edit")).toHaveFocus();
    // Letting go of a file is sent as the same name with the answer that it is another patient.
    // This has to be checked before "Undo", because `linkChart` calls `save` too.
    expect(save.mock.lastCall).toEqual(["Ali", { name: "Ali Husain", isSamePatient: false }]);
    await button("Undo").click();
    await told("Linked to the file of Ali Husain");
    await expect.element(row).not.toMatchTextContent("No patient file linked");
    expect(linkChart.mock.calls).toEqual([["Ali", { patientId: "grandfather", instead: null }]]);
  },
);

test("a misspelled name is corrected, and only the answer is lost: the patient keeps their file and arrives", async () => {
  book = [booking("Hdua", { patientId: "p-huda" })];
  await open({
    updateReservation: async (...change) => {
      // The change is kept and then the answer fails. `getReservation` finds the new name in the
      // row, so staff read that it was saved. The row is looked for as "Huda" although its id is
      // still "Hdua".
      await save(...change);
      throw new TypeError("Failed to fetch");
    },
    getReservation: async () => book[0] as Reservation,
  });
  await rename("Huda", "Yes");
  await told("Details updated");
  await expect.element(page.getByRole("article", { name: "Huda" })).not.toMatchTextContent("No patient file");
});

// `sent` holds the order in which the clinic heard of things. An arrival that overtook the name
// would be recorded while the booking still had the first patient's file; one whose name was lost
// must not be sent at all.
test.each([
  ["opens nobody's file once it is saved", true, /^Arrival recorded — choose/],
  ["isn't recorded when it is lost", false, /Arrival not recorded/],
] as const)("an arrival waits for another person's name, and %s", async (_what, isSaved, text) => {
  book = [booking("Huda", { patientId: "p-huda" })];
  const sent: string[] = [];
  const answer = Promise.withResolvers<void>();
  await open({
    updateReservation: async (id, changes) => {
      await answer.promise;
      if (!isSaved) throw new TypeError("Failed to fetch");
      sent.push("name");
      return save(id, { ...changes, patientId: null });
    },
    markArrived: async (id) => {
      sent.push("arrival");
      return { patient: null, visit: null, reservation: await save(id, { status: "arrived" }) };
    },
  });
  await rename("Noor", "No");
  // Exact, since "Cancel booking" would match as well.
  await page.getByRole("dialog").getByRole("button", { name: "Cancel", exact: true }).click();
  const row = page.getByRole("article", { name: "Noor" });
  await expect.element(row).toMatchTextContent("No patient file linked");
  await arrived().click();
  await expect.element(arrived()).toHaveAttribute("aria-pressed", "true");
  answer.resolve();
  await told(text);
  expect(sent).toEqual(isSaved ? ["name", "arrival"] : []);
});

test("a booking whose change lost its session can be changed again after a new sign-in", async () => {
  book = [booking("Huda", { patientId: "p-huda" })];
  // This change is never answered, so anything that waited for it would wait for good. Clearing
  // the page memory and signing in again must free the booking.
  const { unmount } = await open({ updateReservation: () => new Promise(() => {}) });
  await rename("Noor", "No");
  await unmount();
  forgetPageMemory();
  signIn("sara");
  await open({
    markArrived: async (id) => ({
      ...{ patient: null, visit: null },
      reservation: await save(id, { status: "arrived" }),
    }),
    markUnarrived: async (id) => {
      await save(id, { status: "booked" });
      return { ok: true, status: "booked", noop: false, archivedVisits: 0 };
    },
  });
  await arrived().click();
  await told(/^Arrival recorded/);
  await button("Not arrived").click();
  await button("Yes").click();
  await vi.waitFor(() => expect(book).toMatchObject([{ status: "booked" }]));
});

test("no message lies over the question whether it is the same patient", async () => {
  book = [booking("Huda", { patientId: "p1" })];
  await open({
    markArrived: async (id) =>
      ({ reservation: await save(id, { status: "arrived" }), patient: { fullName: "Huda" } }) as never,
  });
  await arrived().click();
  await told(/^Huda arrived/);
  await rename("Zainab");
  const question = page.getByRole("dialog", { name: "Is it still the same patient?" });
  await expect.element(question).toBeVisible();
  // It would go by itself some seconds later.
  await expect.element(page.getByText(/^Huda arrived/), { timeout: 1000 }).not.toBeInTheDocument();
});

test("a message that comes while that is asked leaves the answers free", async () => {
  await page.viewport(360, 640);
  book = [booking("Huda", { patientId: "p1" })];
  const late = Promise.withResolvers<void>();
  await open({
    markArrived: async (id) => {
      await late.promise;
      return { reservation: await save(id, { status: "arrived" }), patient: { fullName: "Huda" } } as never;
    },
  });
  await arrived().click();
  await rename("Zainab");
  const answer = button(/^Yes, /);
  await expect.element(answer).toBeVisible();
  // Only now is the arrival answered, so that its message comes while the question is already
  // open.
  late.resolve();
  await told(/^Huda arrived/);
  const bottomOf = () =>
    page
      .getByText(/^Huda arrived/)
      .element()
      .getBoundingClientRect().bottom;
  // The message has to end above the first answer, so the difference between its lower edge and
  // the button's upper one may be 0 at most.
  await expect.poll(() => bottomOf() - answer.element().getBoundingClientRect().top).toBeLessThanOrEqual(0);
});

test.each([
  ["portal", true],
  [null, false],
] as const)(
  "a reason that goes to %s is sent with what its writer was told: %s",
  async (reasonGoesTo, said) => {
    // The slot is two hours ahead of the clock, so this booking is canceled before its time.
    // `reasonGoesTo` decides what the writer is told, and the request repeats it: true for the
    // portal, false for null.
    book = [booking("Huda", { slotStart: "2026-03-09T12:00:00.000Z", reasonGoesTo })];
    await open();
    await button("Edit").click();
    await button("Cancel booking").click();
    await page.getByRole("dialog").getByRole("textbox").fill("Away");
    await button("Confirm cancel").click();
    const sent = { status: "canceled", canceledReason: "Away", reasonIsForPatient: said };
    await vi.waitFor(() => expect(save).toHaveBeenCalledWith("Huda", sent));
  },
);
