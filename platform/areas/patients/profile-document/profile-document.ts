// A patient's profile as a Word document, with the sections that staff choose.
import type { Area } from "../../../core/platform.ts";
import { Refusal } from "../../../core/refusal.ts";
import { staffRoutes } from "../../staff/staff-access.ts";

export const profileDocument: Area = {
  name: "profile-document",
  routes(app, platform) {
    staffRoutes(app, platform).post("/api/staff/patients/:id/profile-docx", () => {
      throw new Refusal(501, "not_built");
    });
  },
};
