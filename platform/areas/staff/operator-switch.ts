// The operator's switch into a clinic: every staff page asks for it here, and it ends here. Both routes answer
// everybody who is signed in, even without a seat, because people must be able to close a switch that has expired.
import type { Clinic } from "../../../src/data/records/session.ts";
import { inLanguage } from "../../../src/data/tables/in-language.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { type Call, routesFor } from "../../core/route.ts";
import type { Access } from "../../identity/access.ts";
import { closeSwitches, openSwitch } from "../../identity/people.ts";
import { endPreview } from "../portal/preview.ts";
import { signedIn } from "./staff-access.ts";

export const operatorSwitch: Area = {
  name: "operator-switch",
  routes(app, platform) {
    routesFor(app, platform, (request) => signedIn(platform, request)).get(
      "/api/staff/superadmin/status",
      readStatus,
    );
    // Every sign-out sends this, even before the second factor.
    routesFor(app, platform, (request) => signedIn(platform, request, { firstFactorIsEnough: true })).post(
      "/api/staff/superadmin/exit",
      ({ who, url, headers }) => {
        const cookies = endPreview(platform, url, headers);
        return Response.json(
          { ok: true, closed: closeSwitches(platform, who.userId) },
          { headers: cookies.map((cookie) => ["set-cookie", cookie]) },
        );
      },
    );
  },
};

function readStatus({ platform, who }: Call<Access>) {
  const open = openSwitch(platform, who.userId);
  if (!open) return { ok: true, active: false };
  const { seatName, role, expiresAt, clinicId } = open;
  return { ok: true, active: true, seatName, role, clinicName: clinicName(platform, clinicId), expiresAt };
}

function clinicName({ store }: Platform, id: string): string {
  const clinic = store.get<Pick<Clinic, "name" | "nameAr">>(
    "select name, nameAr from clinics where id = ?",
    id,
  );
  return inLanguage(clinic?.name, clinic?.nameAr, false);
}
