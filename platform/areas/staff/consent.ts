// Who has agreed to the terms, and to which version. With a new version, everybody is asked again.
import type { Area, Platform } from "../../core/platform.ts";
import { portalRoutes } from "../portal/patient-access.ts";
import { staffRoutes } from "./staff-access.ts";

const TEXT_VERSION = "2025-01";

/** Both tables name the account with which the person signs in. */
type Kind = "staffConsents" | "patientConsents";

export const consent: Area = {
  name: "consent",
  tables: `
    create table if not exists staffConsents (
      userId text not null, textVersion text not null, agreedAt text not null,
      primary key (userId, textVersion)
    ) without rowid;
    create table if not exists patientConsents (
      userId text not null, textVersion text not null, agreedAt text not null,
      primary key (userId, textVersion)
    ) without rowid;
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // The person agrees, not the seat: an operator may only borrow that.
    staff.get("/api/staff/consent", ({ who }) => answer(platform, "staffConsents", who.access.userId));
    staff.post("/api/staff/consent", ({ who }) => agree(platform, "staffConsents", who.access.userId));

    const portal = portalRoutes(app, platform);
    // Nobody agrees in a patient's name.
    portal.get("/api/portal/consent", ({ who }) =>
      who.isPreview ? { needed: false } : answer(platform, "patientConsents", who.user.id),
    );
    portal.post("/api/portal/consent", ({ who }) => agree(platform, "patientConsents", who.user.id));
  },
};

function answer({ store }: Platform, kind: Kind, userId: string): { needed: boolean } {
  const agreed = store.get(
    `select 1 from ${kind} where userId = ? and textVersion = ?`,
    userId,
    TEXT_VERSION,
  );
  return { needed: !agreed };
}

export function agree({ store, clock }: Platform, kind: Kind, userId: string): { ok: true } {
  store.run(`insert or ignore into ${kind} values (?, ?, ?)`, userId, TEXT_VERSION, clock.iso());
  return { ok: true };
}
