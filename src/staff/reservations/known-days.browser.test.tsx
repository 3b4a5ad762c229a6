// What the appointment book says of days whose bookings aren't known: never that they are free.
import "../../shell/boot/global.css";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { WantedBookings } from "../../data/api/clinic/bookings.ts";
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import { cutNetwork, openPage, server } from "../../data/offline/clinic-fixture.ts";
import { forgetPageMemory } from "../../data/page-memory.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import type { StaffMember } from "../../data/records/session.ts";
import { todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { addDays } from "../../data/tables/day-keys.ts";
import { reservationsWindow } from "../../data/tables/reservations-window.ts";
import { reloadScreen } from "../workspace/reads/use-read.ts";
import { renderStaff } from "../workspace/staff-fixture.tsx";
import { ReservationsScreen } from "./ReservationsScreen.tsx";

/**
 * Renders the whole appointment book in a browser and checks what it shows while some days are
 * read, refused, still on their way or out of reach. The first test reads through the real clinic
 * data against a pretend server and then cuts the network. The others hand the screen their own
 * `listReservations`, which tells the read of one day from the read of several weeks by the length
 * of the range. Promises that a test settles itself hold the long read back, so each state in
 * between can be looked at before the next one starts.
 */
const ZONE = "Asia/Baghdad";

/** At noon in Baghdad. */
const booking = (id: string, day: string, given: Partial<Reservation> = {}) =>
  ({
    ...{ id, name: id, nameAr: "", mobilePhone: "9647005550101", patientId: `p-${id}`, status: "booked" },
    ...{ slotStart: `${day}T09:00:00.000Z`, slotMinutes: 30, assignedClinicianId: null, shared: true },
    ...given,
  }) as Reservation;

/**
 * Works because `booking` uses the id as the name too. The text is matched as a part, so "Huda"
 * would find "Huda 0" as well as "Huda 1".
 */
const row = (id: string) => page.getByRole("article").filter({ hasText: id });
const arrived = (id: string) => row(id).getByRole("button", { name: "Arrived", exact: true });
/**
 * Without `exact` the label only has to be a part of the name: "Sat · 31 January" also finds the
 * cell called "Sat · 31 January · bookings not known". Whether a day is known has to be checked
 * with `toHaveAccessibleName`, which compares the whole name.
 */
const day = (label: string) => page.getByRole("gridcell", { name: label });
const button = (name: string) => page.getByRole("button", { name, exact: true });

beforeEach(async () => {
  forgetPageMemory();
  // All tests here run in one page, so a history state left by the one before would still be there
  // when the next screen is drawn.
  history.replaceState(null, "");
  await page.viewport(1280, 900);
  await openPage();
  // A function and not a ready response, because the body of a `Response` can be read only once.
  server.answers["GET /booking-mode"] = () => Response.json({ mode: "instant" });
});

// Otherwise the faked date of the first test would reach the later ones, which take today from the
// clock.
afterEach(() => vi.useRealTimers());

test("on the first of a month without a network, today's patients are there and can arrive, and days that the device doesn't know aren't free", async () => {
  // Only `Date` is faked. Timers go on for real, and the waiting assertions need them.
  vi.useFakeTimers({ now: new Date("2025-12-31T12:00:00"), toFake: ["Date"] });
  // Must be worked out while the clock still says 31 December: the device then holds the range of
  // the day before, not the one that starts from 1 January.
  const before = reservationsWindow(0, ZONE);
  server.answers[`GET /reservations?${new URLSearchParams(before)}`] = () =>
    Response.json([booking("Huda", "2026-01-01")]);
  const { listReservations, markArrived } = getClinicData();
  // What is read up to the cut is all that the device can know afterwards, so these reads have to
  // come before `cutNetwork`.
  await listReservations(before);
  await listReservations({ status: "requested" });
  // As after a booking: whether its time was taken. The day isn't known by that.
  await listReservations({ from: "2026-01-31T09:00:00.000Z", to: "2026-01-31T09:30:00.000Z" });
  vi.setSystemTime(new Date("2026-01-01T08:00:00"));
  cutNetwork();
  await renderStaff(<ReservationsScreen />, {
    db: { listReservations, markArrived, getStaff: async () => [] },
  });

  await arrived("Huda").click();
  await expect.element(arrived("Huda")).toHaveAttribute("aria-pressed", "true");
  // The whole name is compared, so nothing about unknown bookings may follow the date.
  await expect.element(day("Fri · 2 January")).toHaveAccessibleName("Fri · 2 January");
  await button("Month").click();
  const unknown = day("Sat · 31 January");
  await expect.element(unknown).toHaveAccessibleName("Sat · 31 January · bookings not known");
  await expect.element(page.getByText("The bookings of the days with “?” aren’t known.")).toBeVisible();
  await unknown.click();
  await expect.element(page.getByText("This list could not be loaded offline")).toBeVisible();
  await expect.element(unknown).toHaveAccessibleName("Sat · 31 January · bookings not known");
  // This holds at once if the text is merely not there yet, so it stands after the lines that wait
  // for the day to be opened.
  await expect.element(page.getByText("No reservations this day.")).not.toBeInTheDocument();
  // The counterpart: 2 January was within the range that was read, so here an empty list may be
  // called empty.
  await day("Fri · 2 January").click();
  await expect.element(page.getByText("No reservations this day.")).toBeVisible();
});

test("the chosen day can be used while the weeks are on their way, and these neither begin anew nor look free", async () => {
  const today = todayKeyInTz(ZONE);
  let book = [booking("Huda", today), booking("Salam", addDays(today, 7))];
  const weeks = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  // Counts only the long reads, so that a second one begun without need would be noticed.
  let asked = 0;
  const listReservations = vi.fn(async ({ from = "", to = "~", status }: WantedBookings = {}) => {
    // Taken before the wait: the answer shows the book as it was when asked for. `markArrived`
    // puts a new array in place and leaves this one as it is.
    const told = book;
    // 86,400,000 ms are 24 hours, so a read of exactly one day isn't held back. Without bounds
    // both dates parse to NaN, the comparison is false, and the answer comes at once.
    const isWeeks = Date.parse(to) - Date.parse(from) > 86_400_000;
    // The first long read waits for `weeks[0]`, the second and any later one for `weeks[1]`.
    if (isWeeks) await weeks[Math.min(asked++, 1)]?.promise;
    // ISO times in UTC sort as text, and "~" comes after every digit, so missing bounds let all
    // bookings through. A read with a status gets an empty list: there are no requests in this
    // test.
    return told.filter((each) => from <= each.slotStart && each.slotStart < to && status === undefined);
  });
  const markArrived = async (id: string) => {
    book = book.map((each) => (each.id === id ? { ...each, status: "arrived" } : each));
    // `map` keeps the order, so the first booking is still Huda, the only one marked here.
    return { reservation: book[0] as Reservation, patient: null, visit: null };
  };
  await renderStaff(<ReservationsScreen />, {
    db: { listReservations, markArrived, getStaff: async () => [] },
  });
  await arrived("Huda").click();
  await expect.element(arrived("Huda")).toHaveAttribute("aria-pressed", "true");
  const cells = () => [...document.querySelectorAll<HTMLElement>("[data-role=res-day-cell]")];
  // A cell without `data-unknown` counts as known. Each state is listed once and sorted, so the
  // number and order of the cells don't matter.
  const states = () => [...new Set(cells().map(({ dataset }) => dataset.unknown ?? "known"))].sort();
  // The chosen day is known, the others are coming, and the arrival has not started the weeks a
  // second time.
  expect([states(), asked]).toEqual([["coming", "known"], 1]);

  // The kind of error with which `fetch` reports a lost network.
  weeks[0]?.reject(new TypeError("Failed to fetch"));
  await expect.poll(states).toEqual(["known", "unknown"]);
  await expect.element(arrived("Huda")).toHaveAttribute("aria-pressed", "true");
  await button("Try again").click();
  await expect.poll(states).toEqual(["coming", "known"]);
  weeks[1]?.resolve();
  await expect.poll(states).toEqual(["known"]);
  // Today with Huda and the day a week later with Salam.
  expect(cells().filter(({ dataset }) => dataset.busy)).toHaveLength(2);
  await expect.element(arrived("Huda")).toHaveAttribute("aria-pressed", "true");
});

test("while no day and no dentist can be read, the requests show, and the book says what is missing", async () => {
  const today = todayKeyInTz(ZONE);
  const refused = async (): Promise<Reservation[]> => Promise.reject(new Error("/reservations → 500"));
  const told = async () => [booking("Huda", today)];
  // Looked up anew at each call, so putting another function here changes what the next reload
  // gets.
  let answer = refused;
  const getStaff = vi.fn<() => Promise<StaffMember[]>>().mockRejectedValue(new Error("/staff → 500"));
  const request = booking("Noor", addDays(today, 1), { status: "requested" });
  const listReservations = async ({ status }: WantedBookings = {}) => (status ? [request] : answer());
  await renderStaff(<ReservationsScreen />, { db: { listReservations, getStaff } });
  await expect.element(row("Noor")).toBeVisible();
  // `exact` keeps out the longer message that ends in "offline".
  await expect.element(page.getByText("This list could not be loaded", { exact: true })).toBeVisible();
  await expect.element(page.getByText("The dentists couldn’t be read")).toBeVisible();

  answer = told;
  reloadScreen();
  await expect.element(row("Huda")).toBeVisible();
  const old = page.getByText("This list could not be read again, and may have changed.");
  // Huda's row has been waited for above, so the successful read is already on the screen when
  // this is checked.
  await expect.element(old).not.toBeInTheDocument();
  answer = refused;
  reloadScreen();
  await expect.element(old).toBeVisible();
  await expect.element(row("Huda")).toBeVisible();
});

test("on a phone, website bookings that come with the weeks push the day's patients nowhere", async () => {
  await page.viewport(390, 700);
  const today = todayKeyInTz(ZONE);
  const book = [
    ...Array.from({ length: 9 }, (_, place) => booking(`Huda ${place}`, today)),
    booking("Noor", addDays(today, 7), { channel: "website" }),
  ];
  const weeks = Promise.withResolvers<void>();
  const listReservations = async ({ from = "", to = "~", status }: WantedBookings = {}) => {
    if (Date.parse(to) - Date.parse(from) > 86_400_000) await weeks.promise;
    return book.filter((each) => from <= each.slotStart && each.slotStart < to && status === undefined);
  };
  await renderStaff(<ReservationsScreen />, { db: { listReservations, getStaff: async () => [] } });
  await expect.element(row("Huda 0")).toBeVisible();
  scrollTo(0, 0);
  // Rounded, so that a fraction of a pixel doesn't count as a move.
  const place = () => Math.round(row("Huda 0").element().getBoundingClientRect().top);
  const before = place();
  weeks.resolve();
  // The lane has to be there first. Without this wait the next line would pass before anything
  // could have pushed the row.
  await expect.poll(() => document.querySelector("[data-role=res-pending]")).not.toBeNull();
  await expect.poll(place).toBe(before);
});
