/*
 * Runs the owner's own password reset through the whole access card in a real browser, against a
 * fake clinic with one seat. The fake refuses a wrong password, then makes a new one but loses the
 * answer, and gives that same password only to a repeat with the same reference. So the steps
 * depend on their order: each press of Enter relies on what the call before it left behind. The
 * end checks that a reopened form is blank and that the link to the login page leaves its hint.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { Seat, SeatRoster } from "../../../data/records/administration.ts";
import { ApiNetworkError } from "../../../data/requests/api-fetch.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { isResetHinted } from "../../../shell/auth/reset-hint.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { AccessControlCard } from "./AccessControlCard.tsx";

const email = "sarmad@clinic.example";
const me: Seat = {
  ...{ id: "me", fullName: "Dr. Sarmad", fullNameAr: "", role: "clinician", isOwner: true },
  ...{ seatOrder: 1, linked: true, email },
};
const roster: SeatRoster = {
  ...{ isOwner: true, roster: [me], unlinked: 0 },
  own: { id: me.id, email, changesLeft: 1, nextEditableAt: null },
};

const isTold = (text: string) => expect.element(page.getByText(text)).toBeVisible();

test("owners prove who they are before they get a new password, and a lost answer comes again", async () => {
  // The passwords made so far, by the reference of the request that made them.
  const made = new Map<unknown, string>();
  const resetSeatPassword = vi.fn<ClinicData["resetSeatPassword"]>(async (_id, proof) => {
    const { clientRef, currentPassword } = proof ?? {};
    // Looked up before the password is checked, so a repeat gets the first result again.
    const known = made.get(clientRef);
    if (known) return { password: known };
    // The size check lets the right password work once. A retry under a new reference would be
    // refused, and the test would fail.
    const isRight = currentPassword === "Garden 12" && made.size === 0;
    if (!isRight) throw staffFailure("/seats/me", 400, { error: "password_incorrect" });
    made.set(clientRef, "abcd-ef23-ghjk");
    // The password has been made by now; only the answer is lost.
    throw new ApiNetworkError("/api/staff/seats", false, null);
  });
  await renderStaff(<AccessControlCard />, {
    session: { isSuperAdmin: true },
    db: { resetSeatPassword, getSeats: async () => roster, getPasswordRequests: async () => [] },
  });
  const open = page.getByRole("button", { name: "Reset password", exact: true });
  await open.click();
  const typed = page.getByLabelText("Current password");
  await expect.element(typed).toHaveFocus();
  // The first Enter meets an empty field and must send nothing. The second sends the wrong case,
  // "garden" for "Garden".
  await userEvent.keyboard("{Enter}garden 12{Enter}");
  await isTold("That password is not correct");
  await typed.fill("Garden 12");
  await userEvent.keyboard("{Enter}");
  await isTold("The old one may have stopped working");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText("abcd-ef23-ghjk")).toBeVisible();
  // One refusal, one lost answer and one repeat; the Enter on the empty field would have made it
  // four.
  expect(resetSeatPassword).toHaveBeenCalledTimes(3);

  await open.click();
  await expect.element(typed).toHaveValue("");
  // Checked before the press, so that the hint is shown to come from the link.
  expect(isResetHinted()).toBe(false);
  const forgot = page.getByRole("link", { name: "Forgot password" });
  await expect.element(forgot).toHaveAttribute("href", "/login");
  await forgot.click();
  expect(isResetHinted()).toBe(true);
});
