/*
 * Renders the discount cap card in a browser against a small fake clinic and checks what the owner
 * sees after reading, typing, saving and failing. The fake read and the fake write share one
 * stored record, so a read after a save gives the new cap. A test replaces just the calls it wants
 * to fail, and otherwise goes through the real card and its hooks. Failures come in two kinds,
 * those with a status from the server and those without an answer, because the card treats them
 * differently.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { losingAnswer } from "../../../data/api/lost-answer-fixture.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { BillingSettings } from "../../../data/records/billing.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { DiscountCapCard } from "./DiscountCapCard.tsx";

const button = (name: string) => page.getByRole("button", { name, exact: true });
const field = () => page.getByRole("textbox");
const refused = (status: number) => staffFailure("/billing-settings", status);

/** The owner's card. The clinic stores a cap and answers, unless told otherwise. */
async function open(calls: Partial<ClinicData> = {}) {
  // Returned to the test as an object whose `stored` is replaced, so that a test's own write can
  // change what later reads give.
  const clinic = { stored: { discountCapPct: 10, isDefault: true } as BillingSettings };
  const setDiscountCap = vi.fn(async (discountCapPct: number) => {
    clinic.stored = { discountCapPct, isDefault: false };
    return clinic.stored;
  });
  // Each read hands out a new object. `useDiscountCap` ties a refusal to the object that was read,
  // so reading again can end it. `calls` comes last to win over the defaults.
  const db = { getBillingSettings: async () => ({ ...clinic.stored }), setDiscountCap, ...calls };
  await renderStaff(<DiscountCapCard />, { session: { isSuperAdmin: true }, db });
  return { clinic, setDiscountCap };
}

async function enter(text: string): Promise<void> {
  await button("Change").click();
  await field().fill(text);
  await userEvent.keyboard("{Enter}");
}

test("the owner sets a cap in Arabic digits", async () => {
  const { setDiscountCap } = await open();
  await expect.element(page.getByText("10%")).toBeVisible();
  await expect.element(page.getByText("Default")).toBeVisible();
  // The field turns this into "12.5", which is read as 12.5.
  await enter("١٢٫٥");
  await expect.element(page.getByText("12.5%")).toBeVisible();
  await expect.element(page.getByText("Custom")).toBeVisible();
  await expect.element(button("Change")).toHaveFocus();
  // An empty field counts as 0, so this saves a cap of zero instead of being refused.
  await enter("");
  // Must be exact, since "10%" contains "0%" too.
  await expect.element(page.getByText("0%", { exact: true })).toBeVisible();
  expect(setDiscountCap.mock.calls).toEqual([[12.5], [0]]);
});

test("what is no percentage isn't sent and stays in the field, and nothing is left of it beside the saved one", async () => {
  const { setDiscountCap } = await open();
  // Just above the upper limit, so `submit` stops before anything is sent.
  await enter("100.01");
  const refusal = page.getByText("Enter a percentage between 0 and 100.");
  await expect.element(refusal).toBeVisible();
  await expect.element(field()).toHaveValue("100.01");
  expect(setDiscountCap).not.toHaveBeenCalled();
  await field().fill("100");
  await button("Save").click();
  await expect.element(page.getByText("100%")).toBeVisible();
  // The old refusal has to go soon after the save, not merely at some later time.
  await expect.element(refusal, { timeout: 1500 }).not.toBeInTheDocument();
});

test("closing a changed form says that nothing was saved", async () => {
  await open();
  await button("Change").click();
  await field().fill("20");
  // "20" differs from the saved "10", so this button tells about it. Cancel closes without a word.
  await button("Close: Discount cap").click();
  await expect.element(page.getByText("Change not saved")).toBeVisible();
  await expect.element(page.getByText("10%")).toBeVisible();
});

test("a cap whose answer got lost is saved, and one that never arrived is not", async () => {
  // The queued rejection is used up by the first save, before anything is stored. The second save
  // reaches the callback, which stores 20 although its answer gets lost.
  const setDiscountCap = vi
    .fn(
      losingAnswer("setDiscountCap", (discountCapPct) => {
        // `clinic` is declared further down, which works because this runs only after `open` has
        // returned.
        clinic.stored = { discountCapPct, isDefault: false };
        return clinic.stored;
      }),
    )
    .mockRejectedValueOnce(new Error("no answer"));
  const { clinic } = await open({ setDiscountCap });
  await enter("20");
  await expect.element(page.getByText("Could not save the discount cap.")).toBeVisible();
  await expect.element(field()).toHaveValue("20");
  await button("Save").click();
  await expect.element(page.getByText("20%")).toBeVisible();
});

test("somebody who reads again by keyboard keeps their place", async () => {
  // Only the first read fails, so the one that Retry starts succeeds.
  const getBillingSettings = vi
    .fn(async () => ({ discountCapPct: 10, isDefault: true }))
    .mockRejectedValueOnce(refused(500));
  await open({ getBillingSettings });
  await expect.element(page.getByRole("alert")).toBeVisible();
  await userEvent.tab();
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText("10%")).toBeVisible();
  // The pressed Retry button is gone by now. Without the focusable wrapper in the card, the focus
  // would fall to the body.
  expect(document.activeElement).not.toBe(document.body);
});

test("after a save that the server fails to take, Retry brings back what was typed", async () => {
  await open({ setDiscountCap: () => Promise.reject(refused(500)) });
  await enter("20");
  // A 500 hides the form, but the typed text stays in the card's state, which is why it returns
  // after Retry.
  await expect.element(page.getByText("Discount cap settings are not available yet.")).toBeVisible();
  await button("Retry").click();
  await expect.element(field()).toHaveValue("20");
});

// The last row gives "15" as text. `Number.isFinite` doesn't convert it, so the settings count as
// unreadable although the request succeeded.
test.each<[string, string, ClinicData["getBillingSettings"]]>([
  ["a refusal", "Only the clinic owner can change this.", () => Promise.reject(refused(403))],
  ["a failure", "Discount cap settings are not available yet.", () => Promise.reject(refused(500))],
  [
    "a text in place of the number",
    "Discount cap settings are not available yet.",
    async () => ({ discountCapPct: "15", isDefault: false }) as unknown as BillingSettings,
  ],
])("%s is told", async (_, words, getBillingSettings) => {
  await open({ getBillingSettings });
  await expect.element(page.getByText(words)).toBeVisible();
  await expect.element(button("Change")).not.toBeInTheDocument();
});

test("nobody else sees the card or asks for the cap", async () => {
  const getBillingSettings = vi.fn();
  const { container } = await renderStaff(<DiscountCapCard />, { db: { getBillingSettings } });
  expect(container.querySelector("[data-role=discount-cap-card]")).toBeNull();
  // The card's hooks run even when it renders nothing, so the read itself has to be held back for
  // others.
  expect(getBillingSettings).not.toHaveBeenCalled();
});
