/*
 * Runs the reservations screen in a real browser, once in English and once in Arabic, with a fixed
 * date and a clinic far behind UTC. Each run is one long path: the three weeks, the contrast
 * theme, the month, then the keyboard into April. Every step starts from the day where the one
 * before it ended, so their order matters.
 */
import "../../../shell/boot/global.css";
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import { showContrastTheme } from "../../../shell/boot/contrast-theme-fixture.ts";
import { renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { ReservationsScreen } from "../ReservationsScreen.tsx";

afterEach(() => vi.useRealTimers());

const cells = () => [...document.querySelectorAll<HTMLElement>("[data-role=res-day-cell]")];
const days = () => cells().map(({ dataset }) => dataset.dayKey);
const tabStops = () => cells().filter(({ tabIndex }) => tabIndex === 0);

// The device's clock shows UTC. At the clinic it is still Sunday evening, the 8th.
test.each([
  ["en", "{ArrowRight}"],
  ["ar", "{ArrowLeft}"],
] as const)("in %s the calendar shows the clinic's days, in weeks from Saturday", async (lang, onward) => {
  // Only `Date` is faked. Timeouts still fire.
  vi.useFakeTimers({ now: Date.parse("2026-03-09T02:00:00.000Z"), toFake: ["Date"] });
  forgetPageMemory();
  history.replaceState(null, "");
  await page.viewport(1280, 900);
  const patient = { name: "Huda", nameAr: "", mobilePhone: "" };
  // 03:00 UTC on the 9th is 20:00 on the 8th at the clinic, so the booking counts for Sunday.
  const booking = { id: "b", ...patient, status: "arrived", slotStart: "2026-03-09T03:00:00.000Z" };
  await renderStaff(<ReservationsScreen />, {
    lang,
    session: { clinic: { ...SESSION.clinic, timezone: "America/Los_Angeles" } },
    db: { listReservations: async () => [booking as Reservation], getStaff: async () => [] },
  });
  // The 8th, followed by its count of 1.
  await expect.poll(() => document.querySelector("[data-day-selected]")?.textContent).toBe("81");
  expect([days().length, days()[0], days().at(-1)]).toEqual([21, "2026-03-07", "2026-03-27"]);

  // Today can be told from the other days.
  await showContrastTheme();
  const edges = cells().map((cell) => Number.parseFloat(getComputedStyle(cell).borderTopWidth));
  expect(edges.map((edge) => edge > 1)).toEqual(days().map((day) => day === "2026-03-08"));

  await page.getByRole("button", { name: lang === "ar" ? "الشهر" : "Month", exact: true }).click();
  await expect.poll(() => days().length).toBe(42);
  // 1 March 2026 is a Sunday, so the first of the six weeks begins on Saturday, 28 February.
  expect([days()[0], days().at(-1)]).toEqual(["2026-02-28", "2026-04-10"]);

  // One tab stop, from which the arrow keys lead on, also into the next month.
  tabStops()[0]?.focus();
  // One day onward from the 8th is the 9th, and a week down is the 16th. In Arabic the days run to
  // the left.
  await userEvent.keyboard(`${onward}{ArrowDown}`);
  await expect.poll(() => document.activeElement?.getAttribute("data-day-key")).toBe("2026-03-16");
  // Page Down leads to 16 April, and Enter presses the button that now has the focus.
  await userEvent.keyboard("{PageDown}{Enter}");
  await expect.poll(() => days()[0]).toBe("2026-03-28");
  expect(tabStops().map(({ dataset }) => dataset.dayKey)).toEqual(["2026-04-16"]);
  // The focus has followed into the new month and sits on the chosen day.
  expect(document.querySelector("[data-day-selected]")).toBe(document.activeElement);
  const list = page.getByRole("region", { name: lang === "ar" ? "خميس · 16 أبريل" : "Thu · 16 April" });
  await expect.element(list).toBeVisible();
});
