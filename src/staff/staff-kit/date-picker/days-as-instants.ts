// The days of a date picker as the instants that records store, and back.
import type { DayKey, Iso } from "../../../data/records/session.ts";
import { localInputToISO, toDateTimeInputInTz } from "../../../data/tables/clinic-days.ts";

/** Nine in the morning in the clinic; empty without a day. */
export const instantOf = (day: DayKey | "", zone: string): Iso | "" =>
  localInputToISO(`${day}T09:00`, zone) ?? "";

export const dayOf = (time: Iso | "", zone: string): DayKey | "" =>
  toDateTimeInputInTz(time, zone).slice(0, 10);
