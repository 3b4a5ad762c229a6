// The platform's operator looks at the portal as one of a clinic's patients sees it. They read only, and no longer than
// their switch to that patient lasts.
import { serialize } from "hono/utils/cookie";
import type { Area, Platform } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { openSwitch } from "../../identity/operator.ts";
import { endPortalSession, isPreviewSession, startPortalSession } from "../portal/patient-access.ts";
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
  const seconds = Math.ceil((Date.parse(open.expiresAt) - platform.clock.now()) / 1000);
  return Response.json(
    { ok: true },
    {
      headers: [
        ["set-cookie", startPortalSession(platform, url, open.portalUserId, open)],
        ["set-cookie", markForPages("1", seconds)],
      ],
    },
  );
}

/** Answers the cookies that end a preview in this browser. A patient's own session there stays. */
export function endPreview(platform: Platform, url: URL, headers: Headers): string[] {
  return isPreviewSession(platform, headers)
    ? [endPortalSession(platform, url, headers), markForPages("", 0)]
    : [];
}

/** The portal's pages read it, to show that this is a preview. */
const markForPages = (value: string, maxAge: number) =>
  serialize("pp-impersonating", value, { path: "/", sameSite: "Lax", maxAge });
