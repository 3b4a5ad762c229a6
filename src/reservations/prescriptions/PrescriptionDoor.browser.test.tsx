/*
 * Takes the door through a refusal and then a success, with only the database call and the board
 * replaced. The first try fails and must leave the sheet usable, the second is held open to look
 * at the busy state and then answered, and the new patient's prescription must follow.
 */
import "../../shell/boot/global.css";
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { staffFailure } from "../../data/requests/request-errors.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { type Board, BoardProvider } from "../board.ts";
import { PrescriptionDoor } from "./PrescriptionDoor.tsx";

test("without a file the door makes one, and then opens its prescription", async () => {
  const target = {
    ...{ reservationId: "b", patientId: null, hasArrived: false },
    ...{ name: "Huda", slotStart: "2026-03-09T09:00:00.000Z" },
  };
  // Only the first call is refused; the second gets its own answer further down.
  const linkChart = vi.fn().mockRejectedValueOnce(staffFailure("", 409, { reason: "no_phone" }));
  const board = { relist: async () => {} } as Board;
  await renderStaff(
    <BoardProvider value={board}>
      <PrescriptionDoor target={target} onClose={() => {}} />
    </BoardProvider>,
    { db: { linkChart } },
  );
  const link = page.getByRole("button", { name: "Create the file from this booking and link it" });
  // The booking's patient hasn't arrived, so the hint for arrived patients must not appear.
  await expect.element(page.getByRole("dialog")).not.toHaveTextContent("arrival");
  await link.click();
  await expect.element(page.getByText("This booking has no phone number", { exact: false })).toBeVisible();

  // The answer is held back until resolve is called. With an immediate one the busy label could be
  // gone before it is looked at.
  const { promise, resolve } = Promise.withResolvers<object>();
  linkChart.mockReturnValueOnce(promise);
  await link.dblClick();
  await expect.element(page.getByRole("button", { name: "Creating…" })).toBeDisabled();
  resolve({ patient: { id: "new", fullName: "Huda Salim" } });
  await expect.element(page.getByRole("dialog", { name: "Prescription" })).toHaveTextContent("Huda Salim");
  // Two calls in all: one from the refused try and one from the double click, whose second press
  // must not send again.
  expect(linkChart.mock.calls).toEqual([["b"], ["b"]]);
});
