/*
 * Renders the time in Arabic and in English and checks that the hour, found by its exact text, has
 * the direction of its language.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { renderStaff } from "../staff-fixture.tsx";
import { NotificationTime } from "./NotificationTime.tsx";

test.each([
  ["ar", "9:05 ص", "rtl"],
  ["en", "9:05 AM", "ltr"],
] as const)("in %s, %s reads from its hour on", async (lang, hour, direction) => {
  await renderStaff(<NotificationTime iso="2025-03-09T09:05:00" />, { lang });
  await expect.element(page.getByText(hour, { exact: true })).toHaveStyle({ direction });
});
