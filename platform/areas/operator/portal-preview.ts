// The platform's operator looks at the portal as one of a clinic's patients sees it. They read only, and no longer than
// their switch to that patient lasts.
import type { Area } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { openSwitch } from "../../identity/operator.ts";
import { startPreview } from "../portal/patient-access.ts";
import { operator, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { patientSeats } from "./console.ts";

export const portalPreview: Area = {
  name: "portal-preview",
  routes(app, platform) {
    staffRoutes(app, platform).post("/api/staff/superadmin/enter-portal", enterPortal, { may: operator });
  },
};

function enterPortal({ platform, who, url }: Call<Staff>): Response {
  const open = openSwitch(platform, who.access.userId);
  if (!open?.portalUserId) throw new Refusal(409, "no_patient_switch");
  // The clinic may have suspended the account since.
  const active = patientSeats(platform, open.clinicId, "status = 'active'");
  if (!active.some(({ portalUserId }) => portalUserId === open.portalUserId)) {
    throw new Refusal(409, "no_seat");
  }
  const cookies = startPreview(platform, url, open.portalUserId, open);
  return Response.json({ ok: true }, { headers: cookies.map((cookie) => ["set-cookie", cookie]) });
}
