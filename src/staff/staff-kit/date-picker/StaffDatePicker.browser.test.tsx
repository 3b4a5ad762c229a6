/*
 * Opens the date field in a real browser and works it by mouse and keyboard, then checks the
 * reported days, the focus and the computed styles. `Field` holds the value as a screen would, and
 * `onChange` records what is reported. The staff context is replaced by the object `staff`, which
 * `speak` changes in place, so a language has to be set before rendering. The clock stands still
 * at a moment when the clinic's date is ahead of UTC's.
 */
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { showContrastTheme } from "../../../shell/boot/contrast-theme-fixture.ts";
import { staffThemeTokens } from "../../../shell/boot/staff-themes.ts";
import { STAFF_THEME_IDS } from "../../../shell/boot/theme-mode.ts";
import { type Channels, contrastRatio, toHexColour } from "../../../site-theme/colours.ts";
import { StaffDatePicker, type StaffDatePickerProps } from "./StaffDatePicker.tsx";

/**
 * `vi.mock` is moved above the imports, and its factory needs this object, so it must be hoisted
 * as well.
 */
const staff = vi.hoisted(() => ({
  lang: "en",
  isAr: false,
  session: { clinic: { timezone: "Asia/Karachi" } },
}));
vi.mock("../../workspace/staff-context.tsx", () => ({ useStaff: () => staff }));

const speak = (lang: "en" | "ar") => Object.assign(staff, { lang, isAr: lang === "ar" });
const onChange = vi.fn();

// Only `Date` is faked: real timers keep running, which polling relies on. The window of 900
// pixels gives the popover unless a test makes it narrower.
beforeEach(async () => {
  speak("en");
  onChange.mockReset();
  // at the clinic it is already the 14th, in Baghdad not yet
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-13T20:30:00Z") });
  await page.viewport(900, 800);
});
afterEach(() => vi.useRealTimers());

/**
 * `value` is only the starting value here. Picked days live in the state, so rendering again with
 * another `value` changes nothing without a new `key`.
 */
function Field({ value: first = "", ...rest }: Partial<StaffDatePickerProps>) {
  const [value, setValue] = useState(first);
  const change = (day: string) => {
    onChange(day);
    setValue(day);
  };
  return <StaffDatePicker value={value} onChange={change} allowClear {...rest} />;
}

/**
 * Matches "Date" and "Date: Fri, 1 May 2026", but not "Clear date".
 */
const field = page.getByRole("button", { name: /^(Date|التاريخ)(:|$)/ });
/**
 * Fits any dialog, so a test with a second one around the field has to ask by name.
 */
const calendar = page.getByRole("dialog");
const focusedDay = () => (document.activeElement as HTMLElement).dataset.day;
/**
 * Finds a cell only while the calendar is open on a grid that has this day; otherwise it is null,
 * despite the cast.
 */
const day = (key: string) => document.querySelector<HTMLElement>(`[data-day="${key}"]`) as HTMLElement;

test("opens on the day that it is at the clinic, and reports the picked day", async () => {
  // the app was opened the day before
  vi.setSystemTime(new Date("2026-03-12T12:00:00Z"));
  await render(<Field />);
  // Rendered on the 12th and opened when it is 01:30 on the 14th in Karachi: today has to be read
  // on opening, not when the field first appears.
  vi.setSystemTime(new Date("2026-03-13T20:30:00Z"));
  await expect.element(field).toMatchTextContent("Pick a date");
  await field.click();
  await expect.poll(focusedDay).toBe("2026-03-14");
  expect(day("2026-03-14").dataset).toMatchObject({ today: "true", inMonth: "true" });
  const weekdays = [...document.querySelectorAll('[role="columnheader"]')].map((cell) => cell.textContent);
  expect(weekdays).toEqual(["Sat", "Sun", "Mon", "Tue", "Wed", "Thu", "Fri"]);

  await page.getByRole("button", { name: "Next month" }).click();
  await expect.element(page.getByRole("heading")).toMatchTextContent("April 2026");
  // the grid ends with days of the month after
  await userEvent.click(day("2026-05-01"));
  await expect.element(calendar).not.toBeInTheDocument();
  await expect.element(field).toHaveFocus();
  await expect.element(field).toMatchTextContent("Fri, 1 May 2026");
  await expect.element(field).toHaveAccessibleName("Date: Fri, 1 May 2026");
  expect(onChange.mock.calls).toEqual([["2026-05-01"]]);
});

// 28 January 2026 is a Wednesday in a week from Saturday the 24th to Friday the 30th, where Home
// and End lead. Left and right swap in Arabic. Three days on is the 31st, and a month after that
// ends on 28 February.
test.each([
  ["en", "{ArrowRight}", "2026-01-29"],
  ["en", "{ArrowLeft}", "2026-01-27"],
  ["ar", "{ArrowRight}", "2026-01-27"],
  ["ar", "{ArrowLeft}", "2026-01-29"],
  ["en", "{ArrowDown}", "2026-02-04"],
  ["en", "{ArrowUp}", "2026-01-21"],
  ["en", "{ArrowRight}{ArrowRight}{ArrowRight}{PageDown}", "2026-02-28"],
  ["en", "{PageUp}{PageUp}", "2025-11-28"],
  ["en", "{Home}", "2026-01-24"],
  ["ar", "{End}", "2026-01-30"],
] as const)("in %s %s leads from 28 January to %s", async (lang, keys, to) => {
  speak(lang);
  await render(<Field value="2026-01-28" />);
  await field.click();
  await userEvent.keyboard(keys);
  await expect.poll(focusedDay).toBe(to);
  await userEvent.keyboard("{Enter}");
  expect(onChange.mock.calls).toEqual([[to]]);
});

test("the keys reach a day outside the bounds, which can't be picked", async () => {
  await render(<Field value="2026-03-10" min="2026-03-09" max="2026-03-13" />);
  await field.click();
  await expect.element(page.getByRole("button", { name: "Today" })).toBeDisabled();
  await userEvent.keyboard("{ArrowLeft}{ArrowLeft} ");
  await expect.poll(focusedDay).toBe("2026-03-08");
  // The DOM's own `click()` reaches the cell although it is marked as disabled, and doesn't move
  // the focus. So the arrow key below still starts from the 8th and leads to the 9th, the first
  // day allowed.
  day("2026-03-14").click();
  await expect.element(calendar).toBeVisible();
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.keyboard("{ArrowRight}{Enter}");
  expect(onChange.mock.calls).toEqual([["2026-03-09"]]);
});

test("Escape closes the calendar and not the dialog around it", async () => {
  const onClose = vi.fn();
  await render(
    <Layer kind="dialog" aria-label="Visit" onClose={onClose}>
      <Field />
    </Layer>,
  );
  await field.click();
  await expect.element(page.getByRole("dialog", { name: "Date" })).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("dialog", { name: "Date" })).not.toBeInTheDocument();
  await expect.element(field).toHaveFocus();
  expect(onClose).not.toHaveBeenCalled();
});

test("a press on the field opens the calendar anew, one elsewhere closes it", async () => {
  await render(
    <>
      <Field />
      <button type="button">Save</button>
    </>,
  );
  await field.click();
  await page.getByRole("button", { name: "Previous month" }).click();
  // The second press counts `opening` up, and the new `key` mounts a fresh calendar: March again,
  // not the February that was turned to.
  await field.click();
  await expect.element(page.getByRole("heading")).toMatchTextContent("March 2026");
  await expect.poll(focusedDay).toBe("2026-03-14");
  const save = page.getByRole("button", { name: "Save" });
  // A bare event doesn't move the focus as a real press would, so the calendar has to close on
  // `pointerdown` alone.
  (save.element() as HTMLElement).dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  await expect.element(calendar).not.toBeInTheDocument();
  expect(save.element().matches(":focus")).toBe(false);
});

// The two widths lie on either side of the limit in `useMinWidth(521)`.
test.each([
  [520, "true", 44],
  [521, null, 40],
])(
  "in a window %i pixels wide its modal mark is %s and its days are %i pixels high",
  async (width, modal, height) => {
    await page.viewport(width, 800);
    await render(<Field value="2026-03-10" />);
    await field.click();
    expect(calendar.element().getAttribute("aria-modal")).toBe(modal);
    expect(day("2026-03-10").offsetHeight).toBe(height);
  },
);

test("clearing reports an empty text once and opens nothing", async () => {
  const { rerender } = await render(<Field value="2026-03-10" />);
  const clear = page.getByRole("button", { name: "Clear date" });
  await clear.click();
  expect(onChange.mock.calls).toEqual([[""]]);
  await expect.element(clear).not.toBeInTheDocument();
  await expect.element(calendar).not.toBeInTheDocument();

  // The new `key` drops the cleared state. Without it the value would still be empty, and the
  // clear button would be missing for that reason instead of `disabled`.
  await rerender(<Field key="disabled" value="2026-03-10" disabled />);
  await expect.element(clear).not.toBeInTheDocument();
  // `force` skips the wait for a button that is marked as disabled to become enabled.
  await field.click({ force: true });
  await expect.element(calendar).not.toBeInTheDocument();
});

test("today can be told from other days with a contrast theme too", async () => {
  await showContrastTheme();
  await render(<Field value="2026-03-10" />);
  await field.click();
  // The 13th and 14th are both unselected, as the value is the 10th, so only being today can set
  // their borders apart.
  const edge = (key: string) => getComputedStyle(day(key)).borderStyle;
  expect(edge("2026-03-14")).not.toBe(edge("2026-03-13"));
});

const channelsOf = (colour: string) => (colour.match(/[\d.]+/g) ?? []).slice(0, 3).map(Number) as Channels;

test.each(STAFF_THEME_IDS)(
  "in %s, days of the month after can be read and told from this month's",
  async (theme) => {
    await render(
      <div data-app-root="" style={staffThemeTokens(theme)}>
        <Field value="2026-03-10" />
      </div>,
    );
    await field.click();
    const { color, opacity, fontSize } = getComputedStyle(day("2026-04-01"));
    const card = channelsOf(getComputedStyle(calendar.element().children[0] as Element).backgroundColor);
    // A computed `color` leaves out `opacity`, so the text is mixed with the card by hand: a
    // channel of 0 at opacity 0.6 over 255 is seen as 102.
    const text = channelsOf(color).map((channel, i) => channel * +opacity + (card[i] ?? 0) * (1 - +opacity));
    expect(contrastRatio(toHexColour(text as Channels), toHexColour(card))).toBeGreaterThanOrEqual(4.5);
    // One difference is enough, in colour or in font size.
    expect(getComputedStyle(day("2026-03-31"))).not.toMatchObject({ color, fontSize });
  },
);
