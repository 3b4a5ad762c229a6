// The platform's operator looks at the portal as one of a clinic's patients sees it. They read only, and no longer than
// their switch to that patient and their own session last.
import type { Area } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { openSwitch } from "../../identity/operator.ts";
import { answerWithCookies, startPreview } from "../portal/patient-access.ts";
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
  const { id: switchId, portalUserId, expiresAt } = open;
  const look = { portalUserId, expiresAt, switchId, operatorSession: who.access.sessionId };
  return answerWithCookies({ ok: true }, startPreview(platform, url, look));
}
