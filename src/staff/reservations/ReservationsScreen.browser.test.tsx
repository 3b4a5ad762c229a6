/*
 * Runs the whole appointment book in a browser against a small clinic held in `book`. Most tests
 * replace single calls of the data layer with mocks that read and change `book`. Those about lost
 * networks use the real data layer and script the server's answers instead. Promises that a test
 * resolves itself decide which answer comes first, and an extra booking such as Noor's often
 * serves as the sign that a new read has reached the screen. `beforeEach` resets the shared mock,
 * the page memory and the history state, because they outlast a test.
 */
import { WHOLE } from "../../kit/in-view-fixture.ts";
import "../../shell/boot/global.css";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { WantedBookings } from "../../data/api/clinic/bookings.ts";
import type { ClinicData } from "../../data/api/clinic-source.ts";
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import {
  cutNetwork,
  joinNetwork,
  openPage,
  refuse,
  restoreNetwork,
  server,
} from "../../data/offline/clinic-fixture.ts";
import { findLosses } from "../../data/page-losses.ts";
import { forgetPageMemory } from "../../data/page-memory.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import type { Patient } from "../../data/records/patients.ts";
import type { StaffMember } from "../../data/records/session.ts";
import type { UnarriveResult } from "../../data/records/unarrive-result.ts";
import { scriptFetch, status } from "../../data/requests/fetch-fixture.ts";
import { staffFailure } from "../../data/requests/request-errors.ts";
import { dayKeyInTz, spanOfDays, todayKeyInTz, wallTime } from "../../data/tables/clinic-days.ts";
import { addDays } from "../../data/tables/day-keys.ts";
import { reservationsWindow } from "../../data/tables/reservations-window.ts";
import { keepMovedRowsResting, keepRestingFromPress } from "../../kit/moved-rows-fixture.ts";
import { reportWaitingRequests, useWaitingRequests } from "../../shell/services/waiting-requests.ts";
import { reloadScreen } from "../workspace/reads/use-read.ts";
import { type Given, renderStaff, SESSION } from "../workspace/staff-fixture.tsx";
import { ReservationsScreen } from "./ReservationsScreen.tsx";

/**
 * Baghdad is three hours ahead of UTC all year, so 09:00Z in the bookings below is 12:00 on the
 * screen.
 */
const ZONE = "Asia/Baghdad";
const PATH = "/app/reservations";
/**
 * A function, so that the day is worked out when a test asks, also under a faked clock.
 */
const today = () => todayKeyInTz(ZONE);

/** At noon in Baghdad. */
const booking = (id: string, day = today(), given: Partial<Reservation> = {}) =>
  ({
    ...{ id, name: id, nameAr: "", mobilePhone: "9647005550101", patientId: `p-${id}`, status: "booked" },
    ...{ slotStart: `${day}T09:00:00.000Z`, slotMinutes: 30, assignedClinicianId: "d1", shared: false },
    ...{ chiefComplaint: "", confirmedAt: null, visitIntent: "follow_up" },
    ...given,
  }) as Reservation;

/** What the clinic has. */
let book: Reservation[];
/**
 * Shared by the tests, which swap its implementation while the screen is open to hold back or
 * change the next answers.
 */
const listReservations = vi.fn<(wanted?: WantedBookings) => Promise<Reservation[]>>();
/**
 * Compares ISO times as text. `from` belongs to the span and `to` doesn't. Without bounds, ""
 * sorts before and "~" after every such time, so a question with only a status searches all days.
 */
const inSpan = ({ from = "", to = "~", status: only }: WantedBookings = {}) =>
  book.filter(({ slotStart, status }) => from <= slotStart && slotStart < to && (!only || status === only));
/**
 * Makes a new array and a new row instead of changing the old ones. A test that has kept the
 * earlier `book` can therefore still answer with what the clinic knew before. The id must be in
 * the book, since the cast hides an undefined result.
 */
const save = (id: string, change: Partial<Reservation>) => {
  book = book.map((each) => (each.id === id ? { ...each, ...change } : each));
  return book.find((each) => each.id === id) as Reservation;
};

/**
 * What a test gives comes after the defaults and wins, call by call: `given.db` is merged into
 * these two, so replacing one call leaves the other in place.
 */
const open = (given: Given = {}) =>
  renderStaff(<ReservationsScreen />, {
    path: PATH,
    ...given,
    db: {
      listReservations,
      getStaff: async () => [{ ...SESSION.clinician, id: "d1", fullName: "Dr. Sam", fullNameAr: "" }],
      ...given.db,
    },
  });

/**
 * Matches by text anywhere in the row, so a row that only mentions this name matches too.
 */
const row = (id: string) => page.getByRole("article").filter({ hasText: id });
const button = (name: string | RegExp) => page.getByRole("button", { name });
const told = (text: string) => expect.element(page.getByText(text, { exact: false }).first()).toBeVisible();
/**
 * Without `exact`, the name would match the other side of the toggle too, since "Not arrived"
 * contains it.
 */
const arrivedSide = (id: string) => row(id).getByRole("button", { name: "Arrived", exact: true });
const hasArrived = (id: string) => expect.element(arrivedSide(id)).toHaveAttribute("aria-pressed", "true");
const isExpected = (id: string) => expect.element(arrivedSide(id)).toHaveAttribute("aria-pressed", "false");

// Runs before anything is rendered. Resetting the mock also drops one-time answers that an earlier
// test left unused. A test that wants other bookings or answers sets them after this, before it
// opens the screen.
beforeEach(async () => {
  forgetPageMemory();
  history.replaceState(null, "");
  await page.viewport(1280, 900);
  await openPage();
  server.answers["GET /booking-mode"] = () => Response.json({ mode: "instant" });
  book = [booking("Huda")];
  listReservations.mockReset().mockImplementation(async (span) => inSpan(span));
});

// The first window doesn't reach 100 days ahead, so a second read is needed.
test("a link to a day outside the window reads it first, and leaves the address", async () => {
  const day = addDays(today(), 100);
  book = [booking("Huda"), booking("Salam", day)];
  const far = Promise.withResolvers<void>();
  listReservations.mockImplementation(async (span) => {
    const rows = inSpan(span);
    // Holds back just the answer with the linked booking. All others come at once, which gives the
    // moment when the screen is ready but the wanted day isn't.
    if (rows.some(({ id }) => id === "Salam")) await far.promise;
    return rows;
  });
  const { history, navigate } = await open({ path: `${PATH}?date=${day}&res=Salam` });
  await expect.poll(() => listReservations.mock.calls.length).toBeGreaterThan(1);
  // As long as the day is being read, it must not be called empty.
  await expect.element(page.getByText("No reservations this day.")).not.toBeInTheDocument();
  // The parameters have left the address before the answer is there, so the screen has to remember
  // by itself what it was asked for.
  expect(history).toEqual([PATH]);
  far.resolve();
  await expect.element(row("Salam")).toHaveAttribute("data-res-focus", "1");

  // Another link comes while the book is open.
  navigate(`${PATH}?res=Huda`);
  await expect.element(row("Huda")).toHaveAttribute("data-res-focus", "1");
  expect(history?.at(-1)).toBe(PATH);
  navigate(`${PATH}?res=nobody`);
  await told("That booking could not be found");
});

// `edit=1` opens the form instead of only pointing at the row. The booking lies outside the first
// window, so the dialog has to wait for the second read.
test("whoever wants to move a visit that was booked far ahead is led to its form", async () => {
  const day = addDays(today(), 100);
  book = [booking("Huda"), booking("Salam", day)];
  const { history } = await open({ path: `${PATH}?date=${day}&res=Salam&edit=1` });
  await expect.element(page.getByRole("dialog")).toMatchTextContent("Salam");
  expect(history).toEqual([PATH]);
});

test("whoever goes from a day to a patient's file and back finds the day again", async () => {
  const day = addDays(today(), 40);
  const left = await open({ path: `${PATH}?date=${day}` });
  const shown = () => document.querySelector<HTMLElement>("[data-day-selected]")?.dataset.dayKey;
  await expect.poll(shown).toBe(day);
  // The component goes, and with it all its state. The second `open` names no day, so the day must
  // come from something that outlives the component.
  await left.unmount();
  await open();
  await expect.poll(shown).toBe(day);
});

/**
 * Stands beside the screen and shows the number that other parts of the app would see.
 */
const Badge = () => <output data-testid="waiting">{useWaitingRequests()}</output>;

// An unread list looks like an empty one. If the screen reported its count too early, the 3 that
// was known before would turn into 0. Only after a successful read may it be replaced, here by 1.
test("nobody is told that no requests wait before the bookings have been read", async () => {
  reportWaitingRequests(3);
  listReservations.mockRejectedValue(new Error("/reservations → 500"));
  await renderStaff(
    <>
      <Badge />
      <ReservationsScreen />
    </>,
    { path: PATH, db: { listReservations, getStaff: async () => [] } },
  );
  // Matches a text that is a single digit and nothing else. The badge is rendered before the
  // screen, so its number is the first match on the page.
  const waiting = page.elementLocator(document.body).getByText(/^\d$/).first();
  await expect.element(button("Try again")).toBeVisible();
  await expect.element(waiting).toMatchTextContent("3");
  // Gives the same row whatever span or status is asked for, so each read of the screen agrees on
  // one request.
  listReservations.mockImplementation(async () => [booking("Huda", today(), { status: "requested" })]);
  await button("Try again").click();
  await expect.element(waiting).toMatchTextContent("1");
});

// Goes through three moments in turn: an arrival that is still unanswered, a request that is
// accepted, and a read from before that acceptance which answers last.
test("a request for next year counts and can be answered, and an older answer doesn't bring it back", async () => {
  book = [booking("Huda"), booking("Salam", addDays(today(), 300), { status: "requested" })];
  const arrival = Promise.withResolvers<void>();
  // The clinic's record changes only once the promise is resolved, so until then the arrival is
  // just the screen's own knowledge.
  const slowly = (id: string) => arrival.promise.then(() => markArrived(id));
  // The clinic's own number, as every screen shows it.
  reportWaitingRequests(1);
  const waiting = page.getByTestId("waiting");
  await renderStaff(
    <>
      <Badge />
      <ReservationsScreen />
    </>,
    { path: PATH, db: { listReservations, getStaff: async () => [], markArrived: slowly } },
  );
  await expect.element(row("Salam")).toBeVisible();
  await expect.element(waiting).toMatchTextContent("1");
  // The clinic has counted another one since, and an arrival tells nothing new about requests.
  reportWaitingRequests(2);
  await arrivedSide("Huda").click();
  await hasArrived("Huda");
  // The screen counts one request, but it must not report that again because of an arrival.
  // Otherwise the newer number 2 would go back to 1.
  await expect.element(waiting).toMatchTextContent("2");
  arrival.resolve();

  const old = Promise.withResolvers<void>();
  // Stays as it is when the request is approved, because `save` replaces the array. In it Salam is
  // still waiting.
  const before = book;
  listReservations.mockImplementation((wanted) =>
    old.promise.then(() => before.filter(({ status }) => !wanted?.status || status === wanted.status)),
  );
  // Reads that begin within this call get the held, outdated answer. The implementation is changed
  // right after it, so later reads see the current book.
  reloadScreen();
  listReservations.mockImplementation(async (wanted) => inSpan(wanted));
  server.answers["POST /reservations/Salam/approve"] = () =>
    Response.json(save("Salam", { status: "booked" }));
  await button("Accept").click();
  await told("Approved");
  await expect.element(row("Salam")).not.toBeInTheDocument();
  old.resolve();
  // Two frames give the outdated answer time to reach the page. The row is already gone, so
  // without this wait the check below would pass before the answer could bring it back.
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  await expect.element(row("Salam")).not.toBeInTheDocument();
  await expect.element(waiting).toMatchTextContent("0");
});

// In the first case every read is held back, in the second only the one that asks for a status.
// Either way the calendar has to wait, because requests stand above it and would push it down
// under somebody's finger.
test.each([
  ["with the bookings", () => true],
  ["after them", (wanted?: WantedBookings) => wanted?.status !== undefined],
])("requests that come late, %s, push no days down", async (_, isLate) => {
  const late = Promise.withResolvers<void>();
  book = [booking("Huda", addDays(today(), 100), { status: "requested" })];
  listReservations.mockImplementation(async (wanted) => {
    if (isLate(wanted)) await late.promise;
    return inSpan(wanted);
  });
  await open();
  await expect.element(page.getByRole("status", { name: "Loading…" })).toBeVisible();
  // Lets answers that aren't held back arrive first. Otherwise the grid might be missing simply
  // because nothing has been answered yet.
  await new Promise((resolve) => setTimeout(resolve));
  await expect.element(page.getByRole("grid")).not.toBeInTheDocument();
  late.resolve();
  await expect.element(page.getByRole("grid")).toBeVisible();
  await expect.element(button("Accept")).toBeVisible();
});

/** Notes every change of the row's toggle from now on. */
function watchToggle(id: string): string[] {
  // The present value isn't noted, only changes from here on. A list of just "true" therefore
  // means that the toggle was switched once and didn't flicker back in between, which a check at
  // the end couldn't tell.
  const seen: string[] = [];
  // The element itself is observed and not the locator, so the watch holds as long as the row
  // keeps this element.
  const side = arrivedSide(id).element();
  const note = () => seen.push(side.getAttribute("aria-pressed") ?? "");
  new MutationObserver(note).observe(side, { attributeFilter: ["aria-pressed"] });
  return seen;
}

/**
 * The clinic's answer to an arrival without a file: the row is changed at once, and neither
 * patient nor visit comes with it.
 */
const markArrived = async (id: string) => ({
  reservation: save(id, { status: "arrived" }),
  ...{ patient: null, visit: null },
});

// Two lists of staff matter here. The one with former members names who has seen a patient, the
// other decides who can still be expected to.
test("the open book shows whose dentist has left the clinic meanwhile, and whom the others have seen", async () => {
  // Only these clocks are faked, so the test can skip the wait for the next regular read. They are
  // given back when the test ends, also when it fails.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
  onTestFinished(() => void vi.useRealTimers());
  const everybody = ["d1", "d2"].map(
    (id) => ({ id, role: "clinician", fullName: `Dr. ${id}`, fullNameAr: "" }) as StaffMember,
  );
  let staff = everybody;
  book.push(booking("Salam", today(), { status: "completed" }));
  await open({ db: { getStaff: async (withFormer) => (withFormer ? everybody : staff) } });
  await expect.element(row("Huda")).toMatchTextContent("Dr. d1");
  // d1 leaves the clinic. Huda's visit is still to come and loses its dentist, while Salam's is
  // completed and keeps the name.
  staff = staff.slice(1);
  vi.advanceTimersByTime(30_000);
  await expect.element(row("Huda")).toMatchTextContent("Unassigned");
  await expect.element(row("Salam")).toMatchTextContent("Dr. d1");
});

// Counts the reads while the sheet is open. A minute passes without any, although half a minute is
// enough for one after the sheet has been closed.
test("the book rests while somebody fills in a booking, and is read again after that", async () => {
  scriptFetch(() => status(503));
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
  onTestFinished(() => void vi.useRealTimers());
  const noor = { id: "p1", fullName: "Noor", fullNameAr: "", mobilePhone: "0770", sex: "male" } as Patient;
  await open({ path: `${PATH}?patient=p1`, db: { getPatient: async () => noor } });
  const sheet = page.getByRole("dialog", { name: "New booking" });
  await expect.element(sheet).toMatchTextContent("Noor");
  await expect.element(row("Huda")).toBeInTheDocument();
  // Taken after the first rows are there, so that the reads of the opening don't count.
  const before = listReservations.mock.calls.length;
  // The async form also lets promises settle between the timers, so a read that a timer sets off
  // would be counted.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(listReservations).toHaveBeenCalledTimes(before);
  await userEvent.keyboard("{Escape}");
  await expect.element(sheet).not.toBeInTheDocument();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(listReservations.mock.calls.length).toBeGreaterThan(before);
});

// Switching to another month starts a read that is held back, and the arrival falls into that gap.
// The rows on the screen are the old ones, and they have to take the change and keep it when the
// new answer replaces them.
test("an arrival stays while the bookings of another month are being read", async () => {
  await open({ db: { markArrived } });
  await isExpected("Huda");
  const next = Promise.withResolvers<void>();
  listReservations.mockImplementation((span) => next.promise.then(() => inSpan(span)));
  await button("Month").click();
  await page.getByRole("button", { name: "Next month" }).click();
  const seen = watchToggle("Huda");
  await arrivedSide("Huda").click();
  await told("Arrival recorded");
  // Added after the arrival was recorded, so this row can come only from the answer that is
  // released next.
  book = [...book, booking("Noor")];
  next.resolve();
  await expect.element(row("Noor")).toBeVisible();
  expect(seen).toEqual(["true"]);
});

// The order of the answers decides this test. The first read began before the press and says that
// Huda is still expected. The one after it is held until the old answer has had its chance to do
// harm.
test("a read that began before an arrival doesn't undo it", async () => {
  await open({ db: { markArrived } });
  await isExpected("Huda");
  const old = Promise.withResolvers<Reservation[]>();
  const fresh = Promise.withResolvers<void>();
  // Serves a single call, the first one that `reloadScreen` causes.
  listReservations.mockReturnValueOnce(old.promise);
  reloadScreen();
  listReservations.mockImplementation((span) => fresh.promise.then(() => inSpan(span)));
  const seen = watchToggle("Huda");
  await arrivedSide("Huda").click();
  await told("Arrival recorded");
  old.resolve([booking("Huda"), booking("Salam")]);
  // The toggle already shows the arrival, so a wrong change could come only after the old answer
  // has been drawn. Two frames leave room for that.
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  book = [...book, booking("Noor")];
  fresh.resolve();
  await expect.element(row("Noor")).toBeVisible();
  expect(seen).toEqual(["true"]);
});

// Follows one arrival through everything that might undo it while it waits to be sent: a new read,
// the answer to another change, an attempt to take it back, and at last the sending itself.
test("an arrival that waits for the network stays, also when the day is read again", async () => {
  // The scripted server finds its answer by method and full address, so the query has to be the
  // very one that the screen sends for its window.
  const read = `GET /reservations?${new URLSearchParams(reservationsWindow(0, ZONE))}`;
  server.answers[read] = () => Response.json(book);
  // The real data layer, because keeping a write until the network returns is its work. The names
  // hide the mocks of the same name above.
  const { listReservations, markArrived, markUnarrived, updateReservation } = getClinicData();
  await open({ db: { listReservations, markArrived, markUnarrived, updateReservation } });
  await isExpected("Huda");
  const seen = watchToggle("Huda");
  cutNetwork();
  await arrivedSide("Huda").click();
  await told("Arrival recorded on this device");

  // The server answers reads again, but takes no writes yet.
  server.answers["POST /reservations/Huda/arrive"] = refuse(503);
  // The server's list still has Huda as booked. That Noor appears shows that this list was taken
  // in, and the toggle must have stayed through it.
  book = [...book, booking("Noor")];
  joinNetwork();
  reloadScreen();
  await expect.element(row("Noor")).toBeVisible();
  expect(seen).toEqual(["true"]);

  // The answer to another change doesn't know of it yet.
  server.answers["PATCH /reservations/Huda"] = ({ init }) =>
    Response.json(save("Huda", JSON.parse(String(init?.body))));
  const dialog = await edit("Huda");
  await dialog.getByRole("button", { name: "Edit details" }).click();
  await dialog.getByLabelText("Full name").fill("Huda Karim");
  await dialog.getByRole("button", { name: "Confirm" }).click();
  await button("Yes, only written differently").click();
  await told("Details updated");
  await userEvent.keyboard("{Escape}");
  await expect.element(row("Huda Karim")).toBeVisible();
  expect(seen).toEqual(["true"]);

  // Taken back now, it would reach the clinic afterwards.
  server.answers["POST /reservations/Huda/unarrive"] = () => Response.json({ status: "booked", noop: true });
  await row("Huda").getByRole("button", { name: "Not arrived" }).click();
  await button("Yes").click();
  await told("Reverting an arrival needs a connection");
  await hasArrived("Huda");
  // The attempt to take the arrival back may have moved the toggle and returned it. Those changes
  // are allowed, so the count starts again. The array is emptied and not replaced, because the
  // observer goes on writing to it.
  seen.length = 0;

  server.answers["POST /reservations/Huda/arrive"] = () =>
    Response.json({ reservation: save("Huda", { status: "arrived" }), patient: null, visit: null });
  // Sends what was waiting. From here until Salam's row has come, the toggle must not change at
  // all, since the clinic now says what the screen has said all along.
  expect(await restoreNetwork()).toBe(true);
  book = [...book, booking("Salam")];
  reloadScreen();
  await expect.element(row("Salam")).toBeVisible();
  expect(seen).toEqual([]);
});

test("without a network, the patient of a request arrives too, also after it was accepted", async () => {
  // An hour before the visit.
  vi.useFakeTimers({ now: Date.parse(`${today()}T08:00:00Z`), toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  book = [booking("Huda", today(), { status: "requested", channel: "website" })];
  const day = spanOfDays(today(), addDays(today(), 1), ZONE);
  // The same request is in the answers to three questions: one day, the whole window, and the
  // requests of any day. Each needs its own address, and the query is turned back into an object
  // to pick the rows.
  for (const wanted of [day, reservationsWindow(0, ZONE), { status: "requested" }]) {
    const query = new URLSearchParams(wanted);
    server.answers[`GET /reservations?${query}`] = () => Response.json(inSpan(Object.fromEntries(query)));
  }
  const { listReservations, markArrived } = getClinicData();
  const db = { listReservations, markArrived };
  const first = await open({ db });
  await expect.element(row("Huda")).toBeVisible();
  cutNetwork();
  // Both steps are taken offline, and the second makes sense only if the first has been counted.
  // The row must offer an arrival although the clinic still has a request.
  await row("Huda").getByRole("button", { name: "Accept" }).click();
  await expect.element(row("Huda")).toMatchTextContent("Waiting to sync");
  await row("Huda").getByRole("button", { name: "Arrived" }).click();
  await told("Arrival recorded on this device");
  // Opening the screen anew shows that both steps were kept outside the component.
  await first.unmount();
  await open({ db });
  await hasArrived("Huda");

  // Notes the order in which the writes reach the server. The approval must come first, because
  // the arrival belongs to a booking and not to a request.
  const sent: string[] = [];
  const take = (step: string, status: Reservation["status"]) => {
    server.answers[`POST /reservations/Huda/${step}`] = () => {
      sent.push(step);
      return Response.json({ reservation: save("Huda", { status }), patient: null, visit: null });
    };
  };
  take("approve", "booked");
  take("arrive", "arrived");
  expect(await restoreNetwork()).toBe(true);
  reloadScreen();
  await hasArrived("Huda");
  expect(sent).toEqual(["approve", "arrive"]);
});

test("no file is offered for an arrival that waits on this device: the clinic may find it by itself", async () => {
  // Without a patientId, an arrived patient would normally be asked for a file.
  book = [{ ...booking("Huda"), patientId: null }];
  const read = `GET /reservations?${new URLSearchParams(reservationsWindow(0, ZONE))}`;
  server.answers[read] = () => Response.json(book);
  const { listReservations, markArrived } = getClinicData();
  await open({ db: { listReservations, markArrived, listPatients: async () => [] } });
  await isExpected("Huda");
  cutNetwork();
  await arrivedSide("Huda").click();
  await told("Arrival recorded on this device");

  // Reads work again but the arrival is refused, so it keeps waiting. Noor's row then proves that
  // the missing button isn't just an old picture.
  server.answers["POST /reservations/Huda/arrive"] = refuse(503);
  book = [...book, booking("Noor")];
  joinNetwork();
  reloadScreen();
  await expect.element(row("Noor")).toBeVisible();
  const chooseFile = row("Huda").getByRole("button", { name: "Choose or create the file" });
  await expect.element(chooseFile).not.toBeInTheDocument();

  // The clinic has answered and found no file, as the row still has no patientId. Now the choice
  // is up to the staff, and the button appears.
  server.answers["POST /reservations/Huda/arrive"] = () =>
    Response.json({ reservation: save("Huda", { status: "arrived" }), patient: null, visit: null });
  expect(await restoreNetwork()).toBe(true);
  await expect.element(chooseFile).toBeVisible();
});

// The device keeps the answers to two overlapping spans, and Huda's booking is in both. A change
// of person has to reach each copy, or the old patientId would come back from the one that was
// forgotten.
test("without a network, a booking that got another person's name doesn't lead back to the first one's file", async () => {
  const window = reservationsWindow(0, ZONE);
  // The billing desk has read its days before, which go further back.
  const earlier = {
    from: `${addDays(today(), -60)}T00:00:00.000Z`,
    to: `${addDays(today(), 1)}T00:00:00.000Z`,
  };
  for (const span of [window, earlier]) {
    server.answers[`GET /reservations?${new URLSearchParams(span)}`] = () => Response.json(inSpan(span));
  }
  const { listReservations, markArrived, updateReservation } = getClinicData();
  // Read while the network is there, so that the device has this answer to fall back on later.
  await listReservations(earlier);
  // The server lets go of the file when the name becomes another person's.
  server.answers["PATCH /reservations/Huda"] = ({ init }) =>
    Response.json(save("Huda", { ...JSON.parse(String(init?.body)), patientId: null }));
  await open({ db: { listReservations, markArrived, updateReservation } });
  const dialog = await edit("Huda");
  await dialog.getByRole("button", { name: "Edit details" }).click();
  await dialog.getByLabelText("Full name").fill("Noor");
  await dialog.getByRole("button", { name: "Confirm" }).click();
  await button("No, another person").click();
  await told("Details updated");
  await userEvent.keyboard("{Escape}");

  cutNetwork();
  await arrivedSide("Noor").click();
  await told("Arrival recorded on this device");
  await expect.element(row("Noor")).toMatchTextContent("No patient file linked");
  // Asked offline, so the answer comes from the device. It has to contain the new name, the lost
  // file and the arrival, though this span was read before all of them.
  expect(await listReservations(earlier)).toMatchObject([
    { name: "Noor", patientId: null, status: "arrived" },
  ]);
});

test("people read that a colleague has changed the booking meanwhile", async () => {
  const { markArrived, updateReservation } = getClinicData();
  await open({ db: { markArrived, updateReservation } });
  await isExpected("Huda");
  // Builds a refusal with status 409, where the code in the body tells what has happened to the
  // booking.
  const refuseFor = (error: string) => () => Response.json({ error }, { status: 409 });
  server.answers["PATCH /reservations/Huda"] = refuseFor("booking_is_completed");
  const dialog = await edit("Huda");
  await dialog.getByRole("button", { name: "Refer to" }).click();
  await dialog.getByRole("combobox").selectOptions("Shared pool");
  await dialog.getByRole("button", { name: "Confirm" }).click();
  await told("this visit has ended in the meantime");
  await userEvent.keyboard("{Escape}");

  server.answers["POST /reservations/Huda/arrive"] = refuseFor("not_booked");
  // The booking changes at the clinic without a reload by the test. The refused arrival itself
  // must lead the screen to the present state, so the row ends as "Canceled" and not as expected.
  save("Huda", { status: "canceled" });
  await arrivedSide("Huda").click();
  await told("Huda: Not saved — this booking has been changed in the meantime");
  await expect.element(row("Huda")).toMatchTextContent("Canceled");
});

// The arrival is held on its way while staff take it back. The screen shows the final state at
// once, but the two writes must still go out in the order of the presses.
test("an arrival that is taken back at once reaches the clinic first", async () => {
  const late = Promise.withResolvers<void>();
  await open({
    db: {
      markArrived: (id) => late.promise.then(() => markArrived(id)),
      markUnarrived: async (id) => {
        // True if the arrival hasn't reached the clinic yet. Sent too early, taking it back would
        // change nothing, and the arrival would then be saved last and stay.
        const noop = book.some((each) => each.id === id && each.status === "booked");
        save(id, { status: "booked" });
        return { ok: true, status: "booked", noop, archivedVisits: 0 };
      },
    },
  });
  await arrivedSide("Huda").click();
  await row("Huda").getByRole("button", { name: "Not arrived" }).click();
  await button("Yes").click();
  await isExpected("Huda");
  late.resolve();
  await told("Reverted to");
  // The clinic's own record, and not just the screen, has to end as booked.
  expect(book).toMatchObject([{ status: "booked" }]);
  await isExpected("Huda");
});

// Once the first of two cards is answered, the second moves into its place. A double press would
// then answer somebody whom nobody has looked at.
test("a press where an answered request has been doesn't answer the next one, which has just moved there", async () => {
  // Each website booking gets a group of its own, so Ali and Sara stand on separate cards and
  // aren't reviewed together.
  const family = (groupId: string) => ({ channel: "website", groupId }) as const;
  const tomorrow = addDays(today(), 1);
  book = [
    ...["Noor", "Omar"].map((id) => booking(id, tomorrow, { status: "requested" })),
    ...["Ali", "Sara"].map((id) => booking(id, tomorrow, family(id))),
  ];
  const answered: string[] = [];
  const confirm = (id: string) => {
    answered.push(id);
    return save(id, { status: "booked", confirmedAt: new Date().toISOString() });
  };
  for (const id of ["Noor", "Omar"]) {
    server.answers[`POST /reservations/${id}/approve`] = () => Response.json(confirm(id));
  }
  await open({ db: { reviewBooking: async (id) => confirm(id) } });
  // Presses the first of two equal buttons, waits until one is left, and presses again in the same
  // place. The rest after a press is held on until `letGo`, so that a slow run doesn't let it end
  // too soon.
  const pressTwice = async (name: string) => {
    const letGo = keepRestingFromPress();
    const first = button(name).first();
    const place = first.element().getBoundingClientRect();
    await first.click();
    await expect.poll(() => button(name).elements().length).toBe(1);
    // Proves that the remaining button really has moved to where the first one was. Otherwise the
    // second press would test nothing.
    expect(button(name).element().getBoundingClientRect().top).toBeCloseTo(place.top);
    // Forced, because an ordinary click would wait until the button can be pressed, and here it is
    // meant to be resting.
    await button(name).click({ force: true });
    letGo();
  };
  await pressTwice("Accept");
  await page.getByRole("button", { name: /^Website bookings/ }).click();
  await pressTwice("Review all");
  // Two presses in each list, but only the first of each was taken as an answer.
  expect(answered).toEqual(["Noor", "Ali"]);
});

// The list of the picker is reordered while it is open. Whoever aims at Ali would suddenly hit
// Noor, so a row that has just moved takes no press for a while.
test("a patient who has just moved up among those to print for isn't opened by the press for another", async () => {
  book = [booking("Ali"), booking("Noor")];
  await open();
  await button(/^Prescription/).click();
  const patient = (id: string) => page.getByRole("dialog").getByRole("button", { name: id });
  await expect.element(patient("Noor")).toBeVisible();
  const letGo = keepMovedRowsResting();
  // Those who are here stand first.
  save("Noor", { status: "arrived" });
  reloadScreen();
  await expect.element(page.getByRole("dialog").getByRole("listitem").first()).toMatchTextContent("Noor");
  // This press has no effect: the picker is still there with both names. After `letGo` the same
  // press opens Noor's prescription, and Ali's button goes with the picker.
  await patient("Noor").click({ force: true });
  await expect.element(patient("Ali")).toBeVisible();
  letGo();
  await patient("Noor").click();
  await expect.element(patient("Ali")).not.toBeInTheDocument();
});

// Canceled bookings stay in the day's list but aren't people to print for, so the picker says that
// the day is empty. Its title writes the day first: 2026-03-09 becomes 09/03/2026.
test("for a day with nothing but canceled bookings there is nobody to print for", async () => {
  book = [booking("Huda", "2026-03-09", { status: "canceled" })];
  await open({ path: `${PATH}?date=2026-03-09` });
  await expect.element(row("Huda")).toBeVisible();
  await button(/^Prescription/).click();
  const textOf = (role: string) => document.querySelector(`[data-role=${role}]`)?.textContent;
  await expect.poll(() => textOf("res-rx-empty")).toBe("No bookings on this day.");
  expect(textOf("res-rx-picker-title")).toBe("Patients on 09/03/2026");
});

// Tomorrow's patient is here today. Staff are asked first, and "No" must leave both the toggle and
// the clinic untouched.
test("an arrival on another day than the booking's is recorded only after a question", async () => {
  const tomorrow = addDays(today(), 1);
  book = [booking("Huda", tomorrow)];
  const arrive = vi.fn(markArrived);
  await open({ path: `${PATH}?date=${tomorrow}`, db: { markArrived: arrive } });
  await arrivedSide("Huda").click();
  // Anchored at both ends, because the text "no" is also in the names of other buttons, such as
  // "Not arrived".
  await button(/^No$/).click();
  await isExpected("Huda");
  expect(arrive).not.toHaveBeenCalled();
  await arrivedSide("Huda").click();
  // Nobody can have come on a day that is still ahead, so that answer is missing here.
  await expect.element(button("They came that day")).not.toBeInTheDocument();
  await button("Yes, arrived").click();
  await hasArrived("Huda");
});

test("whoever tidies up the bookings of an earlier day can say that the patient came then", async () => {
  const yesterday = addDays(today(), -1);
  book = [booking("Huda", yesterday), booking("Noor", yesterday)];
  // The clinic moves the visit to the time of the arrival. Without `pressedAt` that is now, and
  // the row leaves its old day.
  const arrive = vi.fn<ClinicData["markArrived"]>(async (id, { pressedAt } = {}) => {
    const slotStart = pressedAt ?? new Date().toISOString();
    const reservation = save(id, { status: "arrived", slotStart, dayKey: dayKeyInTz(slotStart, ZONE) });
    return { reservation, patient: null, visit: null };
  });
  await open({ path: `${PATH}?date=${yesterday}`, db: { markArrived: arrive } });
  await arrivedSide("Huda").click();
  // Huda's arrival is sent with the booking's own time and stays on yesterday's list. Noor's is
  // sent without a time, becomes a visit of today, and the screen follows it there.
  await button("They came that day").click();
  await hasArrived("Huda");
  await arrivedSide("Noor").click();
  await button("Yes, arrived").click();
  // Today's list shows the row on which staff choose the file.
  await expect.element(row("Noor")).toHaveAttribute("data-res-focus", "1");
  await expect.element(row("Huda")).not.toBeInTheDocument();
  const ownTime = `${yesterday}T09:00:00.000Z`;
  expect(arrive.mock.calls.map(([, request]) => request?.pressedAt)).toEqual([ownTime, undefined]);
});

// A clash is noted on both bookings. Moving one has to clear the note on the other as well, which
// was not edited itself.
test("after a booking was moved away, nobody is said to be at its old time any more", async () => {
  const clash = (id: string) => ({
    ...{ id, name: id, nameAr: "", slotStart: `${today()}T09:00:00.000Z`, slotMinutes: 30 },
  });
  book = [
    booking("Huda", today(), { clashes: [clash("Omar")] }),
    booking("Omar", today(), { clashes: [clash("Huda")] }),
  ];
  const updateReservation = vi.fn(async (id: string, change: object) => {
    // The clinic works the clashes out anew, and after the move neither booking has any.
    book = book.map(({ clashes, ...each }) => each);
    return save(id, change);
  });
  await open({ db: { updateReservation, listOverlaps: async () => [] } });
  // The text "Omar" is in both rows. The first is Huda's, where he is named as the clash, with
  // 09:00Z shown as 12:00 PM.
  await expect.element(row("Omar").first()).toMatchTextContent("At the same time: Omar (12:00 PM)");
  // Found by the article's name here, because the text alone would match Huda's row too.
  await page.getByRole("article", { name: "Omar" }).getByRole("button", { name: "Reschedule" }).click();
  const dialog = page.getByRole("dialog", { name: "Edit booking" });
  await dialog.getByRole("combobox", { name: "Hour" }).selectOptions("13");
  await dialog.getByRole("button", { name: "Confirm" }).click();
  await expect.element(page.getByText("At the same time", { exact: false })).not.toBeInTheDocument();
});

// The last row stands for a call that gave no answer at all. A reason that the screen has no word
// for, such as "moon", is shown as it came instead of being left out.
test.each([
  [{ ok: false, reason: "visit_has_data", blockedBy: "payments" }, "already has recorded data (payments)"],
  [{ ok: false, reason: "visit_has_data", blockedBy: "moon" }, "already has recorded data (moon)"],
  [{ ok: false, reason: "not_arrived" }, "this booking is no longer arrived"],
  [null, "Could not save — reverted"],
])("an arrival that can't be taken back stays, and people read why: %o", async (answer, words) => {
  book = [booking("Huda", today(), { status: "arrived" })];
  await open({ db: { markUnarrived: async () => answer as UnarriveResult | null } });
  await row("Huda").getByRole("button", { name: "Not arrived" }).click();
  await button("Yes").click();
  await told(words);
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  // After every refusal the question has closed and the toggle is back on arrived.
  await hasArrived("Huda");
});

/**
 * Opens a booking's dialog from its row and returns the dialog's locator. It reads the page again
 * at each use, so it remains valid when the dialog is redrawn.
 */
const edit = async (id: string) => {
  await row(id).getByRole("button", { name: "Edit" }).click();
  return page.getByRole("dialog", { name: "Edit booking" });
};

// The warning belongs to one time. Whoever picks another hour after it has to be warned again, if
// that hour is taken as well.
test("another time shows first the present one; one that others have is taken only after a warning for it", async () => {
  const updateReservation = vi.fn(async (id: string, change: object) => save(id, change));
  // By hour in Baghdad: Salam has 13:00 and Noor has 14:00.
  const others: Record<string, Reservation[]> = { "13": [booking("Salam")], "14": [booking("Noor")] };
  // The booking itself is in every answer, as it may overlap with its own new time.
  const listOverlaps = async (start: string) => [
    booking("Huda"),
    ...(others[wallTime(start, ZONE).slice(0, 2)] ?? []),
  ];
  await open({ db: { updateReservation, listOverlaps } });
  const dialog = await edit("Huda");
  await dialog.getByRole("button", { name: "Reschedule" }).click();
  const confirm = dialog.getByRole("button", { name: "Confirm" });
  const hour = dialog.getByRole("combobox", { name: "Hour" });
  await expect.element(hour).toHaveValue("12");
  // The form opens with the present time, and as long as that is unchanged there is nothing to
  // confirm.
  await expect.element(confirm).toBeDisabled();

  await hour.selectOptions("13");
  await confirm.click();
  await expect.element(dialog.getByRole("alert")).toMatchTextContent("Salam");
  await hour.selectOptions("14");
  await expect.element(dialog.getByRole("alert")).not.toBeInTheDocument();
  // The press at 13:00 doesn't count for 14:00, so this one warns about Noor. The next one saves.
  await confirm.click();
  await expect.element(dialog.getByRole("alert")).toMatchTextContent("Noor");
  expect(updateReservation).not.toHaveBeenCalled();
  await confirm.click();
  await told("Booking moved");
  // One write in all, for 14:00 in Baghdad, which is 11:00Z.
  expect(updateReservation.mock.calls).toEqual([["Huda", { slotStart: `${today()}T11:00:00.000Z` }]]);
  await expect.element(hour).not.toBeInTheDocument();
});

// The time stays the same and only the dentist changes. Salam is with d2, so the first referral
// meets somebody and the second, to nobody in particular, doesn't, although the list of overlaps
// is the same for both.
test("a dentist who has somebody else then gets the booking only after a warning; whoever is free gets it at once", async () => {
  const updateReservation = vi.fn(async (id: string, change: object) => save(id, change));
  const listOverlaps = async () => [
    booking("Huda"),
    booking("Salam", today(), { assignedClinicianId: "d2" }),
  ];
  const getStaff = async () =>
    ["d1", "d2"].map(
      (id) => ({ id, role: "clinician", fullName: `Dr. ${id}`, fullNameAr: "" }) as StaffMember,
    );
  await open({ db: { updateReservation, listOverlaps, getStaff } });
  const dialog = await edit("Huda");
  const refer = async (to: string) => {
    await dialog.getByRole("button", { name: "Refer to" }).click();
    await dialog.getByRole("combobox").selectOptions(to);
    await dialog.getByRole("button", { name: "Confirm" }).click();
  };
  await refer("Dr. d2");
  await expect.element(dialog.getByRole("alert")).toMatchTextContent("Salam");
  expect(updateReservation).not.toHaveBeenCalled();
  await dialog.getByRole("button", { name: "Confirm" }).click();
  await told("Referred");
  await refer("Shared pool");
  await expect.element(dialog.getByRole("combobox")).not.toBeInTheDocument();
  const sent = updateReservation.mock.calls.map(([, change]) => change);
  // The two fields go together: a named dentist means not shared, and the shared pool means no
  // dentist.
  expect(sent).toEqual([
    { assignedClinicianId: "d2", shared: false },
    { assignedClinicianId: null, shared: true },
  ]);
});

// What had the focus disappears in both cases. Without a new place, people who work by keyboard
// would start again at the top of the page.
test("after a booking has left the day, or the last request is answered, the focus is at the day's list", async () => {
  server.answers["POST /reservations/Noor/approve"] = () => Response.json(save("Noor", { status: "booked" }));
  const updateReservation = vi.fn(async (id: string, change: object) => save(id, change));
  await open({ db: { updateReservation, listOverlaps: async () => [] } });
  const dialog = await edit("Huda");
  const reschedule = dialog.getByRole("button", { name: "Reschedule" });
  await reschedule.click();
  await dialog.getByRole("combobox", { name: "Day" }).selectOptions(addDays(today(), 1));
  await dialog.getByRole("button", { name: "Confirm" }).click();
  // The dialog is still open after the move, so the focus first returns to the button that opened
  // the step. Only closing the dialog brings it to the day, because the row it came from has left.
  await expect.element(reschedule).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  const day = page.getByRole("region").getByRole("heading", { level: 2 }).last();
  await expect.element(day).toHaveFocus();

  book = [booking("Noor", addDays(today(), 2), { status: "requested" })];
  reloadScreen();
  await button("Accept").click();
  await expect.element(button("Accept")).not.toBeInTheDocument();
  await expect.element(day).toHaveFocus();
});

// Covers two things that can happen to a half-filled form: the dialog is closed by mistake, or the
// booking changes underneath it.
test("what was typed is there again after a slip, and steps go when the booking's state changes", async () => {
  const updateReservation = vi.fn(async (id: string, change: object) => save(id, change));
  await open({ db: { updateReservation } });
  let dialog = await edit("Huda");
  await dialog.getByRole("button", { name: "Edit details" }).click();
  // Arabic digits for 07701234567. They stay as typed in the field and are sent as 9647701234567,
  // with the country code in place of the leading zero.
  await dialog.getByLabelText("Mobile phone").fill("٠٧٧٠١٢٣٤٥٦٧");
  await userEvent.keyboard("{Escape}");
  await expect.element(dialog).not.toBeInTheDocument();

  dialog = await edit("Huda");
  await expect.element(dialog.getByLabelText("Mobile phone")).toHaveValue("٠٧٧٠١٢٣٤٥٦٧");
  // A colleague cancels the booking meanwhile.
  save("Huda", { status: "canceled" });
  reloadScreen();
  // A canceled booking can't be canceled again, so that step goes. The form for the details still
  // makes sense and keeps what was typed.
  await expect.element(dialog.getByRole("button", { name: "Cancel booking" })).not.toBeInTheDocument();
  await dialog.getByRole("button", { name: "Confirm" }).click();
  await told("Details updated");
  // The name was left alone: a colleague may have corrected it meanwhile.
  expect(updateReservation.mock.calls).toEqual([["Huda", { mobilePhone: "9647701234567" }]]);
});

// Accepting removes the request's card with its open form. A correction is still worth something
// for the booking, so it moves to the dialog. A reason to decline has lost its purpose with the
// acceptance.
test("what was corrected but not saved when a request was accepted is in its dialog, and a reason to decline it counts as nothing", async () => {
  book = ["Noor", "Salam"].map((id) => booking(id, today(), { status: "requested" }));
  for (const { id } of book)
    server.answers[`POST /reservations/${id}/approve`] = () => Response.json(save(id, { status: "booked" }));
  await open();
  for (const [id, form] of [
    ["Noor", "Edit details"],
    ["Salam", "Decline"],
  ] as const) {
    await row(id).getByRole("button", { name: form }).click();
    // The same text goes into the last field of either form, which is the phone number for Noor
    // and the reason for Salam.
    await row(id).getByRole("textbox").last().fill("07701234567");
    await row(id).getByRole("button", { name: "Accept" }).click();
    await expect.element(row(id).getByRole("button", { name: "Accept" })).not.toBeInTheDocument();
  }
  // Whoever signs out reads where it is.
  expect(findLosses()).toEqual([{ what: "text", where: expect.stringContaining("Noor") }]);
  const dialog = await edit("Noor");
  await expect.element(dialog.getByLabelText("Mobile phone")).toHaveValue("07701234567");
});

// In Arabic the form shows the Arabic name where there is one. Saving a new phone number must send
// that number alone, without either name.
test("in Arabic a booking’s Arabic name is there to be corrected, and is left alone by a new phone number", async () => {
  const updateReservation = vi.fn(async (id: string, change: object) => save(id, change));
  book = [booking("Huda", today(), { nameAr: "هدى كريم" })];
  await open({ lang: "ar", db: { updateReservation } });
  await row("هدى كريم").getByRole("button", { name: "تعديل" }).click();
  await button("تعديل البيانات").click();
  await expect.element(page.getByLabelText("الاسم الكامل")).toHaveValue("هدى كريم");
  await page.getByLabelText("رقم الهاتف").fill("07701234567");
  await button("تأكيد").click();
  await expect.poll(() => updateReservation.mock.calls).toEqual([["Huda", { mobilePhone: "9647701234567" }]]);
});

// The change of name is held at the server while its dialog is closed and opened again for a
// different step. When the answer comes, it may finish its own form but not the one that is open
// now.
test("a late answer closes only what it answers", async () => {
  const late = Promise.withResolvers<void>();
  const updateReservation = vi.fn(async (id: string, change: object) => {
    await late.promise;
    return save(id, change);
  });
  await open({ db: { updateReservation, markArrived } });
  let dialog = await edit("Huda");
  await dialog.getByRole("button", { name: "Edit details" }).click();
  await dialog.getByLabelText("Full name").fill("Huda Karim");
  await dialog.getByRole("button", { name: "Confirm" }).click();
  await button("Yes, only written differently").click();
  await userEvent.keyboard("{Escape}");
  // An arrival doesn't wait for it.
  await arrivedSide("Huda").click();
  await told("Arrival recorded");
  dialog = await edit("Huda");
  await dialog.getByRole("button", { name: "Cancel booking" }).click();
  // What is being saved is not lost.
  await expect.element(page.getByText("Change not saved")).not.toBeInTheDocument();
  await dialog.getByRole("textbox").fill("The dentist is away");
  late.resolve();
  await told("Details updated");
  // Had the answer closed whichever step is open, this field and the typed reason would be gone.
  await expect.element(dialog.getByRole("textbox")).toHaveValue("The dentist is away");
});

test("on a phone with its keyboard open, the button that cancels is in view below the reason", async () => {
  // A low window stands in for a phone whose keyboard covers the lower part of the screen. The
  // button has to be visible as a whole, not just its edge.
  await page.viewport(360, 430);
  await open();
  const dialog = await edit("Huda");
  await dialog.getByRole("button", { name: "Cancel booking" }).click();
  await expect.element(dialog.getByRole("button", { name: "Confirm cancel" })).toBeInViewport(WHOLE);
});

test("a reason that was typed for a refused cancellation stays", async () => {
  // The form the data layer gives a refusal: status 409, with the reason and what blocks it beside
  // it. The message names the payments from there.
  const refusal = staffFailure("", 409, { reason: "visit_has_data", blockedBy: "payments" });
  book = [booking("Huda", today(), { status: "arrived" })];
  await open({ db: { updateReservation: () => Promise.reject(refusal) } });
  let dialog = await edit("Huda");
  await dialog.getByRole("button", { name: "Cancel booking" }).click();
  await dialog.getByRole("textbox").fill("The dentist is away");
  await dialog.getByRole("button", { name: "Confirm cancel" }).click();
  await told("Cannot cancel — this visit already has recorded data (payments)");
  // The refused change is undone on the row. The reason comes back when the dialog is opened
  // again, so it needn't be typed twice.
  await hasArrived("Huda");
  dialog = await edit("Huda");
  await expect.element(dialog.getByRole("textbox")).toHaveValue("The dentist is away");
});

/**
 * The slash, the spaces and the plus would be misread in an address, so links carry it encoded. An
 * unencoded plus, for example, is read as a space. The key in the session storage holds it as it
 * is.
 */
const MISSED = "missed/1 + 2";
/**
 * What the screen with the missed visits leaves in the session storage: a name, a phone number and
 * which booking is meant.
 */
const STORED = { name: "Huda Karim", mobilePhone: "9647701234567", rebookedFromId: MISSED };

// Two sources fill the sheet: what was left in the storage, and the missed booking read from the
// clinic. The cases combine them, there or not, and tell "not found" apart from "couldn't be
// read".
test.each([
  ["what the other screen has left", STORED, async () => null, "Huda Karim"],
  [
    "only a part",
    STORED,
    () => Promise.reject(new Error("→ 500")),
    "Part of the missed booking couldn’t be read",
  ],
  ["the missed booking", null, async (id: string) => booking(id, "2020-03-09", { name: "Salam" }), "Salam"],
  ["nothing", null, async () => null, "That booking could not be found"],
  ["no answer", null, () => Promise.reject(new Error("→ 500")), "The booking could not be read"],
] as const)(
  "a link to book a missed visit again is followed once: %s",
  async (_what, stored, getReservation, shown) => {
    const place = `dc_rebook_${MISSED}`;
    scriptFetch(() => status(503));
    if (stored) sessionStorage.setItem(place, JSON.stringify(stored));
    const { history } = await open({
      path: `${PATH}?rebook=${encodeURIComponent(MISSED)}`,
      db: { getReservation, getPatient: async () => ({}) as Patient },
    });
    await told(shown);
    expect(history).toEqual([PATH]);
    // Taken out of the storage as well as out of the address, so that opening the screen again
    // doesn't repeat the booking.
    expect(sessionStorage.getItem(place)).toBeNull();
  },
);

// The storage knows only name and phone. Sex, length and dentist must be filled in from the
// clinic's record, which is why this read is needed even when something was stored.
test("a missed visit is booked again for whom, for how long and with whom it was, which the link's screen doesn't know", async () => {
  scriptFetch(() => status(503));
  sessionStorage.setItem(`dc_rebook_${MISSED}`, JSON.stringify(STORED));
  const missed = {
    sex: "male",
    slotMinutes: 60,
    assignedClinicianId: null,
    shared: true,
    patientId: null,
  } as const;
  await open({
    path: `${PATH}?rebook=${encodeURIComponent(MISSED)}`,
    db: { getReservation: async (id) => booking(id, "2020-03-09", missed) },
  });
  await expect
    .element(page.getByRole("button", { name: "Male", exact: true }))
    .toHaveAttribute("aria-pressed", "true");
  await expect.element(page.getByRole("combobox", { name: "Slot" })).toHaveValue("60");
  await expect.element(page.getByRole("combobox", { name: "Dentist" })).toHaveDisplayValue("Shared pool");
});

// A certain file is named, while a mere possibility is worded as one and shown with the patient's
// note. The second text has no space in the middle because the contents of two elements are
// joined.
test.each<[string, Partial<Reservation>]>([
  ["File of Ahmed Ali", { patientId: "p1", fileName: "Ahmed Ali" }],
  ["May be for somebody elseFor my son", { patientId: null, perhapsOf: "p1", note: "For my son" }],
])("whoever books a missed visit again reads for whom it was: %s", async (says, missed) => {
  scriptFetch(() => status(503));
  await open({
    path: `${PATH}?rebook=${encodeURIComponent(MISSED)}`,
    db: { getReservation: async (id) => booking(id, "2020-03-09", { name: "Mazin", ...missed }) },
  });
  await expect.element(page.getByRole("dialog")).toMatchTextContent(says);
});

test("a link to book a patient for today does so, whichever day the book showed", async () => {
  scriptFetch(() => status(503));
  const noor = { id: "p1", fullName: "Noor", fullNameAr: "", mobilePhone: "0770", sex: "male" } as Patient;
  const { history, navigate } = await open({ db: { getPatient: async () => noor } });
  await expect.element(row("Huda")).toBeVisible();
  // Moves the book to tomorrow first. Without this step the sheet would show today anyway, and the
  // test would prove nothing.
  navigate(`${PATH}?date=${addDays(today(), 1)}`);
  await expect.element(row("Huda")).not.toBeInTheDocument();
  navigate(`${PATH}?patient=p1`);
  const sheet = page.getByRole("dialog", { name: "New booking" });
  await expect.element(sheet).toMatchTextContent("Noor");
  await expect.element(sheet.getByRole("combobox", { name: "Day" })).toHaveDisplayValue("Today");
  expect(history.at(-1)).toBe(PATH);
});

// Makes two bookings. The first is waited for, and the screen leads to its row. During the second
// the sheet is closed before the answer, and then the day on the screen must stay.
test("somebody who books is led to the new booking, unless they have turned to something else meanwhile", async () => {
  await page.viewport(390, 844);
  // Nine rows fill more than the phone's height, so that Noor's later booking is out of view until
  // the screen scrolls to it.
  book = Array.from({ length: 9 }, (_, index) => booking(`Huda ${index}`));
  const late = Promise.withResolvers<void>();
  const tomorrow = addDays(today(), 1);
  const made = [
    booking("Noor", today(), { slotStart: `${today()}T15:00:00.000Z` }),
    booking("Salam", tomorrow),
  ];
  const addReservation = vi.fn(async () => {
    // One booking left means that this is the second call, whose answer is held back.
    if (made.length === 1) await late.promise;
    const next = made.shift() as Reservation;
    book = [...book, next];
    return next;
  });
  const startBooking = async () => {
    // The mock ignores the chosen hour and returns its prepared bookings. The choice is there
    // because the form needs a time.
    await page.getByRole("combobox", { name: "Hour" }).selectOptions("11:00 PM");
    await button("Confirm the new booking").click();
  };
  scriptFetch(() => status(503));
  const link = `${PATH}?rebook=missed`;
  sessionStorage.setItem("dc_rebook_missed", JSON.stringify(STORED));
  const { navigate } = await open({ path: link, db: { addReservation, listOverlaps: async () => [] } });
  await startBooking();
  await expect.element(row("Noor")).toBeInViewport();
  await expect.element(row("Noor")).toHaveAttribute("data-res-focus", "1");

  // Following the link the first time has emptied the storage, so it is filled again.
  sessionStorage.setItem("dc_rebook_missed", JSON.stringify(STORED));
  navigate(link);
  await startBooking();
  await expect.poll(() => addReservation.mock.calls.length).toBe(2);
  await page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();
  late.resolve();
  // The calendar counts one booking for tomorrow, so the answer has been taken in. Only now does
  // it mean something that today's rows are still there.
  await expect
    .poll(() => document.querySelector(`[data-day-key="${tomorrow}"] > :last-child`)?.textContent)
    .toBe("1");
  await expect.element(row("Huda 0")).toBeInTheDocument();
});

test("on a phone, the day's list leads to a website booking that must be reviewed first", async () => {
  await page.viewport(390, 844);
  // Later today: once its time is over, the row itself can say that the patient has come.
  book = [booking("Huda", today(), { channel: "website", slotStart: `${today()}T20:55:00.000Z` })];
  await open();
  await button("Awaiting review").click();
  await expect.element(button("Edit")).toBeInViewport();
});

// The switch is at the end of the page, where something that floats above the page on a phone
// could cover it.
test("on a phone, bookings from the web site can be switched to Instant and back, at the very end of the page", async () => {
  await page.viewport(390, 844);
  book = ["Huda", "Noor", "Omar", "Rand", "Salam"].map((id) => booking(id));
  let mode = "request";
  server.answers["GET /booking-mode"] = () => Response.json({ mode });
  server.answers["PATCH /booking-mode"] = ({ init }) => {
    // The parentheses are needed, as a statement that begins with a brace would be read as a
    // block.
    ({ mode } = JSON.parse(String(init?.body)));
    return Response.json({ mode });
  };
  await open({ session: { isContentAdmin: true } });
  await expect.element(row("Salam")).toBeVisible();
  for (const name of ["Instant", "Needs approval"]) {
    const choice = page.getByRole("radio", { name });
    scrollTo(0, document.documentElement.scrollHeight);
    const { x, y, width, height } = choice.element().getBoundingClientRect();
    // A thumb may land anywhere on it.
    for (const part of [0.1, 0.9]) {
      // Asks the browser what lies on top at two opposite corners, a tenth in from the edges. If
      // anything else covers the choice there, it isn't inside the same label.
      const under = document.elementFromPoint(x + part * width, y + part * height);
      expect(under?.closest("label")).toBe(choice.element().closest("label"));
    }
    await choice.click();
    await told(`Website bookings: ${name}`);
  }
});

// The three widths stand for different arrangements of the page. The hint needs more than 250
// pixels on the two wider ones, and each choice has to stay within the card and be 44 pixels high.
test.each([1280, 920, 390])(
  "at %i px, the card for bookings from the web site has lines that can be read",
  async (width) => {
    await page.viewport(width, 844);
    await open();
    const hint = page.getByText("A booking on the website takes its time at once");
    const card = page.getByRole("region", { name: "Website bookings" });
    await expect.element(card.getByRole("radio", { name: "Instant" })).toBeChecked();
    if (width > 390) expect(hint.element().getBoundingClientRect().width).toBeGreaterThan(250);
    const widest = card.element().getBoundingClientRect();
    for (const choice of card.getByRole("radio").elements()) {
      const { left, right, height } = choice.getBoundingClientRect();
      expect([left >= widest.left, right <= widest.right, height]).toEqual([true, true, 44]);
    }
  },
);

// The search by code shares its place with the website bookings to review. When the last of those
// is done, that place changes, and the code typed before must still be there for "Go".
test.each([1280, 390])(
  "at %i px, a booking is found by its code, also when nothing waits for a review",
  async (width) => {
    await page.viewport(width, 844);
    const fromSite = booking("Huda", today(), { channel: "website" });
    // Three days ahead, so finding it also means moving to another day. The code is typed in small
    // letters below and still has to match.
    book = [fromSite, booking("Salam", addDays(today(), 3), { bookingRef: "BK-7NM4QX" })];
    await open();
    await page.getByRole("searchbox", { name: "Search by booking code" }).fill("bk-7nm4qx");
    // A colleague reviews the last one meanwhile.
    save("Huda", { confirmedAt: "2026-03-09T06:00:00.000Z" });
    reloadScreen();
    await expect.element(button(/to review/)).not.toBeInTheDocument();
    await button("Go").click();
    await expect.element(row("Salam")).toHaveAttribute("data-res-focus", "1");
  },
);
