/*
 * Shows the panel to staff while the seats can't be read, expects the warning, then lets the read
 * succeed and expects the unlinked colleague's name in its place.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { Seat, SeatRoster } from "../../../data/records/administration.ts";
import { pressIfThere } from "../../../kit/press-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { SignInsPanel } from "./SignInsPanel.tsx";

test("after a restore nobody takes colleagues who couldn't be read for able to sign in", async () => {
  // The panel names a seat only if `linked` is exactly false and `isOwner` is falsy, as here where
  // it's left out.
  const noor = { fullName: "Noor Adel", linked: false } as Seat;
  const answer = { isOwner: true, unlinked: 1, roster: [noor] } as SeatRoster;
  const getSeats = vi.fn<() => Promise<SeatRoster>>().mockRejectedValue(new Error("/seats → 500"));
  await renderStaff(<SignInsPanel />, { db: { getSeats } });
  await expect.element(page.getByRole("alert")).toMatchTextContent("Some may be unable to sign in.");
  // This must come before the press, or the new read would fail like the first.
  getSeats.mockResolvedValue(answer);
  pressIfThere(page.getByRole("button", { name: "Retry" }));
  await expect.element(page.getByText("Noor Adel")).toBeVisible();
});
