// Puts the platform's operator into a clinic. In their console they could choose neither the person nor the time.
import { seats } from "../platform/seed/people.ts";
import type { Clinic, Person } from "./clinic.ts";

const VISIT_MS = 24 * 60 * 60_000;

/** From now on the operator works in this person's seat, also in windows that show another one. */
export function sitDown({ platform }: Clinic, person: Person = "dentist"): void {
  const { operator, [person]: seat } = seats;
  platform.store.run("delete from operatorSwitches where id = 'visit'");
  platform.store.insert("operatorSwitches", {
    ...{ id: "visit", userId: operator.userId, clinicId: seat.clinicId, role: "clinician", seatId: seat.id },
    ...{ seatName: seat.fullName, seatNameAr: seat.fullNameAr, startedAt: platform.clock.iso() },
    expiresAt: new Date(platform.clock.now() + VISIT_MS).toISOString(),
  });
}
