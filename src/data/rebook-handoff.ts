// "Book again" hands a missed visit to the appointment book: a link that names it, and a record in this tab. The book reads
// the visit by the link, and takes the record where it can't. The record holds a name and a phone number, so it can be read
// only once, and never by whoever signs in next.
import { tabStorage } from "./device-storage.ts";
import type { AnalyticsReport } from "./records/analytics.ts";
import type { Id, Iso } from "./records/session.ts";

const PREFIX = "dc_rebook_";

type MissedVisit = AnalyticsReport["misses"][number];

export type RebookHandoff = Pick<
  MissedVisit,
  "patientId" | "name" | "nameAr" | "mobilePhone" | "chiefComplaint" | "assignedClinicianId" | "serviceId"
> & { rebookedFromId: Id; rebookedFromSlot: Iso };

/** The link to follow then. */
export function writeRebookHandoff(missed: MissedVisit): string {
  const { patientId, name, nameAr, mobilePhone, chiefComplaint, assignedClinicianId, serviceId } = missed;
  const handoff: RebookHandoff = {
    ...{ patientId, name, nameAr, mobilePhone, chiefComplaint, assignedClinicianId, serviceId },
    ...{ rebookedFromId: missed.id, rebookedFromSlot: missed.slotStart },
  };
  tabStorage.write(PREFIX + missed.id, JSON.stringify(handoff));
  return `/app/reservations?rebook=${encodeURIComponent(missed.id)}`;
}

/** Null when there is none that can be read. */
export function takeRebookHandoff(missedId: Id): Partial<RebookHandoff> | null {
  const stored = tabStorage.read(PREFIX + missedId);
  tabStorage.remove(PREFIX + missedId);
  try {
    const handoff: unknown = JSON.parse(stored ?? "");
    return handoff && typeof handoff === "object" ? handoff : null;
  } catch {
    return null;
  }
}

export const forgetRebookHandoffs = (): void => tabStorage.removeAll(PREFIX);
