/*
 * Renders four cards of the chart in Arabic, each with “10 ml” in a different field, and measures
 * where the two parts land on the screen. Each row pairs a card with the answers it needs, and the
 * body serves these answers as the clinic's data. Left to the order of a right-to-left line, the
 * number would stand to the right of its unit.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { leftOf } from "../../../kit/left-of-fixture.ts";
import { AdviceRxCard } from "./advice/AdviceRxCard.tsx";
import { NEW_REGIMEN } from "./advice/RegimenForm.tsx";
import { OPEN, renderInChart } from "./chart-fixture.tsx";
import { SummaryCard } from "./plan/SummaryCard.tsx";
import { ToothChart } from "./teeth/ToothChart.tsx";
import { VisitsCard } from "./visits/VisitsCard.tsx";

const DAY = "2025-03-08T22:30:00Z";
const tooth = {
  tooth: "16",
  status: "ok",
  condition: null,
  procedureStatus: null,
  surfaces: [],
  history: [],
};
const visit = { id: "v1", visitType: "follow_up", visitDate: DAY, chiefComplaint: "", invoiceNo: null };
const step = { id: "s1", stage: "current", title: "تقويم", archivedAt: null };

test.each([
  [
    "dose",
    <AdviceRxCard key="" {...OPEN} />,
    { getRegimens: [{ ...NEW_REGIMEN, id: "r1", doseQty: "10 ml" }] },
  ],
  ["duration", <VisitsCard key="" {...OPEN} />, { getVisits: [{ ...visit, duration: "10 ml" }] }],
  [
    "step's note",
    <SummaryCard key="" {...OPEN} onAdd={() => {}} />,
    { getPlanSteps: [{ ...step, notes: "10 ml" }] },
  ],
  ["tooth's note", <ToothChart key="" />, { getTeeth: [{ ...tooth, note: "10 ml" }] }],
])("after an Arabic word a %s such as “10 ml” keeps its order", async (what, card, answers) => {
  // Turns `{ getVisits: [...] }` into `{ getVisits: async () => [...] }`, the form in which the
  // cards call the clinic.
  const db = Object.fromEntries(Object.entries(answers).map(([call, answer]) => [call, async () => answer]));
  const session = { role: "receptionist" } as const; // reads the teeth
  await renderInChart(card, { lang: "ar", session, db: db as Partial<ClinicData> });
  if (what === "tooth's note") await page.getByRole("button", { name: "السن 16" }).click();
  const text = page.getByText("10 ml").last();
  await expect.element(text).toBeVisible();
  // A smaller left edge for “10” means that it's read before “ml”.
  expect(leftOf(text.element(), "10")).toBeLessThan(leftOf(text.element(), "ml"));
});
