// Who of the staff agreed to the terms, and to which version of their text. A new version asks everybody again.
import type { Area, Platform } from "../core/platform.ts";
import { demoSeats, seats } from "../seed/people.ts";
import { staffRoutes } from "./staff-access.ts";

const TEXT_VERSION = "2025-01";

export const consent: Area = {
  name: "consent",
  tables: `
    create table if not exists staffConsents (
      userId text not null, textVersion text not null, agreedAt text not null,
      primary key (userId, textVersion)
    ) without rowid;
  `,
  // The demonstration clinic has long been at work; the owner of the second one is new.
  seed(platform) {
    for (const seat of demoSeats) if (seat !== seats.secondOwner) agree(platform, seat.userId);
  },
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // It is the person who agrees, not the seat that an operator borrows.
    staff.get("/api/staff/consent", ({ who }) => ({ needed: !hasAgreed(platform, who.access.userId) }));
    staff.post("/api/staff/consent", ({ who }) => {
      agree(platform, who.access.userId);
      return { ok: true };
    });
  },
};

function hasAgreed({ store }: Platform, userId: string): boolean {
  return Boolean(
    store.get("select 1 from staffConsents where userId = ? and textVersion = ?", userId, TEXT_VERSION),
  );
}

function agree({ store, clock }: Platform, userId: string): void {
  store.run("insert or ignore into staffConsents values (?, ?, ?)", userId, TEXT_VERSION, clock.iso());
}
