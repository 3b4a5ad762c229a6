// Time and day by the clinic's own clock, on screens that stay open. `useToday` goes by this device's, which may be wrong.
import { useState } from "react";
import type { DayKey } from "../../data/records/session.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { dayKeyInTz } from "../../data/tables/clinic-days.ts";
import { useVisibleInterval } from "../../kit/use-visible-interval.ts";
import { useClinicZone } from "./use-clinic-zone.ts";

const MINUTE_MS = 60_000;

/** Whoever calls this is drawn again every so many milliseconds, or every minute. */
export function useClinicNow(everyMs = MINUTE_MS): number {
  const [, noteNow] = useState(0);
  useVisibleInterval(() => noteNow(clinicNow()), everyMs);
  return clinicNow();
}

/** Today, also after midnight. */
export const useClinicDay = (): DayKey => dayKeyInTz(useClinicNow(), useClinicZone());
