// The platform's operator looks at the portal as one of a clinic's patients sees it. They read only, and no longer than
// their switch to that patient lasts.
import { serialize } from "hono/utils/cookie";
import type { Area, Platform } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import { type Call, routesFor } from "../../core/route.ts";
import type { Access } from "../../identity/access.ts";
import { openSwitch } from "../../identity/people.ts";
import { signedIn } from "../staff/staff-access.ts";
import { endPortalSession, isPreviewSession, startPortalSession } from "./patient-access.ts";

export const portalPreview: Area = {
  name: "portal-preview",
  routes(app, platform) {
    routesFor(app, platform, (request) => signedIn(platform, request)).post(
      "/api/staff/superadmin/enter-portal",
      enterPortal,
    );
  },
};

function enterPortal({ platform, who, url }: Call<Access>): Response {
  const open = openSwitch(platform, who.userId);
  if (!who.operator || open?.seatId) throw new Refusal(403, "forbidden");
  if (open?.role !== "patient") throw new Refusal(409, "no_patient_switch");
  const patient = platform.store.get<{ id: string }>(
    `select portalUsers.id from portalUsers join patients on patients.id = patientId
     where portalUsers.clinicId = ? and status = 'active'
       and portalUsers.archivedAt is null and patients.archivedAt is null
     order by portalUsers.createdAt, portalUsers.rowid`,
    open.clinicId,
  );
  if (!patient) throw new Refusal(409, "no_seat");
  const seconds = Math.ceil((Date.parse(open.expiresAt) - platform.clock.now()) / 1000);
  return Response.json(
    { ok: true },
    {
      headers: [
        ["set-cookie", startPortalSession(platform, url, patient.id, open)],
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
