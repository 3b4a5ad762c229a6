// For tests: the operator enters a clinic, as they do from their console.
import type { SwitchMinutes, SwitchRole } from "../../../src/data/records/operator.ts";
import type { Ask } from "../../clinic-fixture.ts";
import { clinics } from "../../seed/people.ts";

export const EXIT = "/api/staff/superadmin/exit";

export const enter = (
  operator: Ask,
  role: SwitchRole,
  { clinicId = clinics.nakhla.id, minutes = 60 }: { clinicId?: string; minutes?: SwitchMinutes } = {},
) => operator("POST", "/api/staff/superadmin/switch", { clinicId, role, minutes });
