/*
 * Renders the list of missed visits with made-up bookings and checks what a row hands over, what
 * it shows, and how a long list behaves. The global styles are loaded because some checks compare
 * computed colours and positions. The width is set where the outcome depends on it, as a phone
 * leaves out the tally.
 */
import "../../../shell/boot/global.css";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import type { AnalyticsReport } from "../../../data/records/analytics.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { MissedVisits } from "./MissedVisits.tsx";

/**
 * `as const` keeps the status a literal, as the record's type asks. The count of 2 is the highest
 * that doesn't stand out yet.
 */
const missed = (given: Partial<AnalyticsReport["misses"][number]> = {}) => ({
  ...{ id: "b1", name: "Huda Karim", nameAr: "هدى كريم", mobilePhone: "+964 770 123 4567" },
  // Past midnight in Baghdad.
  ...{ slotStart: "2025-03-08T21:30:00.000Z", status: "no_show" as const, patientId: "p1", missCount: 2 },
  ...{ serviceId: null, assignedClinicianId: "d1", chiefComplaint: "Filling" },
  ...{ scamRisk: false, resolved: false },
  ...given,
});

/**
 * The marker at the end of a long list is hidden from assistive technology, so this role finds
 * real rows only.
 */
const row = (name: string) => page.getByRole("listitem").filter({ hasText: name });

test("a missed visit is handed over as it stands, also when its id needs encoding", async () => {
  // Slash, space and plus each change their meaning in a query string.
  const id = "b/1 + 2";
  const { history } = await renderStaff(
    <MissedVisits misses={[missed({ id, patientId: null, resolved: true })]} />,
  );
  await expect.element(row("Huda")).toMatchTextContent("Re-booked");
  await page.getByRole("button", { name: "Book again" }).click();
  // In the address the id is encoded ("/" as %2F, "+" as %2B), while the storage key below holds
  // it as it is. Both must lead to the same booking.
  expect(history.at(-1)).toBe("/app/reservations?rebook=b%2F1%20%2B%202");
  expect(sessionStorage.getItem(`dc_rebook_${id}`)).toBe(
    '{"patientId":null,"name":"Huda Karim","nameAr":"هدى كريم","mobilePhone":"+964 770 123 4567",' +
      '"chiefComplaint":"Filling","assignedClinicianId":"d1","serviceId":null,' +
      '"rebookedFromId":"b/1 + 2","rebookedFromSlot":"2025-03-08T21:30:00.000Z"}',
  );
  sessionStorage.clear();
});

test("staff see whom they can call, and who misses visits often", async () => {
  await page.viewport(1280, 900);
  // "12" is too short to call but is still displayed, and 3 misses are one more than expected.
  const often = { id: "b2", name: "Salam", mobilePhone: "12", missCount: 3, scamRisk: true };
  await renderStaff(<MissedVisits misses={[missed(), missed({ ...often, status: "canceled" })]} />);
  const call = (name: string) => row(name).getByRole("link", { name: "Call back" });
  const count = (name: string) => getComputedStyle(row(name).element().querySelector("b") as Element).color;

  await expect
    .element(row("Huda"))
    .toMatchTextContent("No-show+964 770 123 4567 · 09/03/2025 · Missed total: 2");
  await expect.element(call("Huda")).toHaveAttribute("href", "tel:+9647701234567");
  await expect.element(row("Salam")).toMatchTextContent("CanceledPossible scam risk12");
  await expect.element(call("Salam")).toBeDisabled();
  expect(count("Salam")).not.toBe(count("Huda"));
});

test("all of a long list can be reached on a phone, and the way back leads to the row that was left", async () => {
  await page.viewport(390, 844);
  // 60 is more than the 48 rows rendered at first, so the end is reached only if the list grows.
  const misses = Array.from({ length: 60 }, (_, index) =>
    missed({ id: `b${index}`, nameAr: `هدى ${index}` }),
  );
  const open = () => renderStaff(<MissedVisits misses={misses} />, { lang: "ar" });
  const { unmount } = await open();
  const rows = () => document.querySelectorAll("[data-anx-miss-row]");
  expect(rows()).toHaveLength(4);
  await page.getByRole("button", { name: "عرض الكل (٦٠)" }).click();
  // Scrolling is repeated inside the poll, because each batch of rows moves the end further down.
  await expect
    .poll(() => {
      rows()[rows().length - 1]?.scrollIntoView();
      return rows().length;
    })
    .toBe(60);

  // A locator is resolved anew at each use, so the same one finds the button in the second
  // rendering too.
  const bookAgain = row("هدى 59").getByRole("button");
  await bookAgain.click();
  // Removes the handed-over booking; the way back must work without it.
  sessionStorage.clear();
  await unmount();
  await open();
  // The row at index 59 is there without any scrolling, since the first window reaches past the
  // row that was left.
  await expect.element(bookAgain).toHaveFocus();
  await expect.element(bookAgain).toBeInViewport();
});
