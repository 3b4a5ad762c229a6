import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { StaffMember } from "../../../data/records/session.ts";
import { pressIfThere } from "../../../kit/press-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { clinicianOf, ReferForm } from "./ReferForm.tsx";

test("a booking isn't offered the shared pool alone because the dentists couldn't be read", async () => {
  const booking = { assignedClinicianId: "d1", shared: false } as Reservation;
  const getStaff = vi.fn<() => Promise<StaffMember[]>>().mockRejectedValue(new Error("/staff → 500"));
  const nothing = () => {};
  await renderStaff(
    <ReferForm
      {...{ booking, scope: "res", value: clinicianOf(booking), clinicians: [] }}
      {...{ onChange: nothing, onSubmit: nothing, onBack: nothing }}
    />,
    { db: { getStaff } },
  );
  const again = page.getByRole("button", { name: "Could not read the list of dentists — try again." });
  await expect.element(again).toBeVisible();
  getStaff.mockResolvedValue([{ id: "d1", role: "clinician", fullName: "Dr. Sam" } as StaffMember]);
  pressIfThere(again);
  await expect.element(page.getByRole("combobox")).toHaveDisplayValue("Dr. Sam");
});
