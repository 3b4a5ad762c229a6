// Treatment rooms and the day schedule of rooms, assistants and equipment.
import type { Id, Iso } from "./session.ts";

export type ClinicRoom = { id: Id; name: string; nameAr: string | null; archivedAt: Iso | null };

/** What an entry of the day schedule is about. */
export const SCHEDULE_KINDS = ["room", "assistant", "equipment"] as const;

export type ScheduleEntry = {
  id: Id;
  kind: (typeof SCHEDULE_KINDS)[number];
  roomId: Id | null;
  staffId: Id | null;
  itemId: Id | null;
  subject: string | null;
  patientId: Id | null;
  startsAt: Iso;
  /** Null: open-ended. */
  endsAt: Iso | null;
  units: number | null;
  note: string | null;
  archivedAt: Iso | null;
};
