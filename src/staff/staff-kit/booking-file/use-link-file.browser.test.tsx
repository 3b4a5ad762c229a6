/*
 * Presses a button that runs the function of `useLinkFile` against a fake `linkChart`, then reads
 * the toast's words and whether it waits to be closed. One test varies the chosen file and whether
 * the answer names a file that keeps the visit; the other makes the first request fail.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import type { Reservation } from "../../../data/records/bookings.ts";
import { useToast } from "../../workspace/staff-context.tsx";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { type FileChoice, useLinkFile } from "./use-link-file.ts";

/**
 * The name equals that of the patient whom `linkChart` returns, so a choice of only a sex counts
 * as a created file; with another name the toast would say linked. `patientId` equals
 * `visitStaysIn`, so the message can name Sara Ali.
 */
const booking = {
  id: "b1",
  name: "Huda Ali",
  nameAr: "",
  patientId: "sara",
  fileName: "Sara Ali",
  status: "arrived",
} as Reservation;

function LinkButton({ choice }: { choice: FileChoice }) {
  const linkFile = useLinkFile({ show: () => {}, reload: async () => {} });
  const toast = useToast();
  return (
    <>
      <button type="button" onClick={() => void linkFile(booking, choice, "sara")}>
        Link
      </button>
      <output>{toast?.action?.waits ? "until it is closed" : "for a moment"}</output>
    </>
  );
}

const STAYS = "What was written and billed in this visit stays in the file of Sara Ali.";
const LINKED = "Linked to the file of Huda Ali";
const CREATED = "File created and linked — the visit is on the dentist’s board";

test.each<[string, FileChoice, string | undefined, string]>([
  ["another file", { id: "huda", fullName: "Huda Ali", fullNameAr: "" }, "sara", `${LINKED}. ${STAYS}`],
  ["a new file", { sex: "female" }, "sara", `${CREATED}. ${STAYS}`],
  ["another file", { id: "huda", fullName: "Huda Ali", fullNameAr: "" }, undefined, LINKED],
])(
  "whoever gives the booking %s reads what stays in the first",
  async (_which, choice, visitStaysIn, says) => {
    const linkChart = async () => ({ patient: { id: "huda", fullName: "Huda Ali" }, visitStaysIn });
    const { history } = await renderStaff(<LinkButton choice={choice} />, { db: { linkChart } });
    await page.getByRole("button", { name: "Link" }).click();
    await expect.element(page.getByText(says, { exact: true })).toBeVisible();
    await expect.element(page.getByText(visitStaysIn ? "until it is closed" : "for a moment")).toBeVisible();
    // Only the message about a visit left behind has a button to press.
    if (!visitStaysIn) return;
    await page.getByRole("button", { name: "Open that file" }).click();
    expect(history.at(-1)).toBe("/app/profiles/sara");
  },
);

test("they read it also when the first answer was lost", async () => {
  const patient = { id: "huda", fullName: "Huda Ali" };
  const asked: unknown[] = [];
  const linkChart = async (_id: string, choice: unknown) => {
    asked.push(choice);
    if (asked.length === 1) throw new TypeError("Failed to fetch");
    return { patient, visitStaysIn: "sara" };
  };
  // The hook reads the booking after the failure: the id "huda" matches the choice, so the link
  // counts as made. With "sara" still there it would throw the error again, and no second request
  // would follow.
  const getReservation = async () => ({ ...booking, patientId: "huda", fileName: "Huda Ali" });
  const choice = { ...patient, fullNameAr: "" };
  await renderStaff(<LinkButton choice={choice} />, { db: { linkChart, getReservation } });
  await page.getByRole("button", { name: "Link" }).click();
  await expect.element(page.getByText(`${LINKED}. ${STAYS}`, { exact: true })).toBeVisible();
  expect(asked).toEqual([
    { patientId: "huda", instead: "sara" },
    { patientId: "huda", instead: "huda" },
  ]);
});
