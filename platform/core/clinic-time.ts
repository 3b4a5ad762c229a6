// A clinic's days and times are those of its own zone, whatever the server's.
import { DEFAULT_CLINIC_TZ, dayKeyInTz } from "../../src/data/tables/clinic-days.ts";
import type { Platform } from "./platform.ts";

export function clinicZone({ store }: Platform, clinicId: string): string {
  const clinic = store.get<{ timezone: string | null }>(
    "select timezone from clinics where id = ?",
    clinicId,
  );
  return clinic?.timezone || DEFAULT_CLINIC_TZ;
}

export const clinicToday = (platform: Platform, clinicId: string): string =>
  dayKeyInTz(platform.clock.iso(), clinicZone(platform, clinicId));
