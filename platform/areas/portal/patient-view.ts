// What a patient sees in the portal, for staff, together with what is hidden from the patient.
import type { Area } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import { staffRoutes } from "../staff/staff-access.ts";

export const patientView: Area = {
  name: "patient-view",
  routes(app, platform) {
    staffRoutes(app, platform).get("/api/staff/patients/:id/patient-view", () => {
      throw new Refusal(501, "not_built");
    });
  },
};
