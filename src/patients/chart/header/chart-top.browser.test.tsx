/*
 * Walks through one patient's profile in a real browser, starting from an empty chart. The steps
 * form a single path: the plan opened at the start is what the return to the patient looks for at
 * the end, so their order matters.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import { renderStaff } from "../../../workspace/staff-fixture.tsx";
import { EMPTY_CHART } from "../chart-fixture.tsx";
import { PatientProfile } from "../PatientProfile.tsx";

test("what stands above the tabs leads to the rest of the chart", async () => {
  await page.viewport(1000, 800);
  // Clears the page's memory and the device's storage, so that no earlier choice decides whether
  // the plan starts open.
  forgetPageMemory();
  localStorage.clear();
  const { show } = await renderStaff(<PatientProfile patientId="p1" />, { db: EMPTY_CHART });
  const plan = page.getByRole("button", { name: "Treatment plan" });
  await page.getByRole("button", { name: "Add a plan step" }).click();
  await expect.element(plan).toHaveAttribute("aria-expanded", "true");
  // Opening the plan by adding a step must not be stored as the person's own choice.
  expect(localStorage.getItem("dc_planopen")).toBeNull();

  const pinned = page.getByRole("region", { name: "Featured" });
  await pinned.getByRole("button", { name: /^Mx/ }).click();
  const care = page.getByRole("tab", { name: "Treatment & follow-up" });
  await expect.element(care).toHaveAttribute("aria-selected", "true");

  await pinned.getByRole("button", { name: "Move below the sections" }).click();
  await expect.element(pinned.getByRole("button", { name: "Move above the sections" })).toHaveFocus();

  // Who comes back finds the plan as they left it; another patient's stays closed.
  await show(<p>elsewhere</p>);
  await show(<PatientProfile key="p1" patientId="p1" />);
  await expect.element(plan).toHaveAttribute("aria-expanded", "true");
  // The new key makes React mount the profile afresh, so the second patient can't inherit the
  // first one's component state.
  await show(<PatientProfile key="p2" patientId="p2" />);
  await expect.element(plan).toHaveAttribute("aria-expanded", "false");
});
