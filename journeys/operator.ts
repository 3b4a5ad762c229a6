// How the platform's operator comes to a clinic. The console in which they choose a seat there isn't built yet.
import { seats } from "../platform/seed/people.ts";
import type { Clinic, Person } from "./clinic.ts";

const VISIT_MS = 24 * 60 * 60_000;
export const PREVIEW_MS = 60 * 60_000;

/** From now on the operator works in this person's seat, also in windows that show another one. */
export function sitDown({ platform }: Clinic, person: Person = "dentist"): void {
  const { operator, [person]: seat } = seats;
  const until = new Date(platform.clock.now() + VISIT_MS).toISOString();
  platform.store.run(
    "insert or replace into operatorSwitches values ('visit', ?, ?, 'clinician', ?, ?, ?, ?, null)",
    ...[operator.userId, seat.clinicId, seat.id, seat.fullNameAr, platform.clock.iso(), until],
  );
}

/** For an hour from now the operator may look at a patient's portal. */
export function lookAtPatient({ platform }: Clinic): void {
  const now = platform.clock.now();
  platform.store.insert("operatorSwitches", {
    id: "look",
    userId: seats.operator.userId,
    clinicId: seats.dentist.clinicId,
    role: "patient",
    seatId: null,
    seatName: "",
    startedAt: new Date(now).toISOString(),
    expiresAt: new Date(now + PREVIEW_MS).toISOString(),
  });
}
