// A patient's age is typed as a number and read as one in many places. So that it stays right, the store notes beside it since
// which of the clinic's days it holds, and the number grows once it has held for a full year.
import { MAX_AGE, type Patient } from "../../../src/data/records/patients.ts";
import { toDateTimeInputInTz } from "../../../src/data/tables/clinic-days.ts";
import { clinicToday, clinicZone } from "../../core/clinic-time.ts";
import type { Platform } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { hasSeen } from "../../core/seen-texts.ts";
import type { Staff } from "../staff/staff-access.ts";

/**
 * Whoever changes only the age leaves a day that is wrong now, so it is deleted, and `noteDays` finds the right one. The trigger
 * is kept in the store, so it also serves a clinic that goes back to an earlier version for some days.
 */
export const ageTrigger = `
  create trigger if not exists ageChanged after update of age on patients
  when new.age is not old.age and new.ageSince is old.ageSince begin
    update patients set ageSince = null where id = new.id;
  end;
`;

/** SQL: the full years since then. Null if the column holds no day. */
const YEARS = `((cast(strftime('%Y%m%d', :today) as integer) - cast(strftime('%Y%m%d', ageSince) as integer)) / 10000)`;

/** By all full years at once: the platform may have been off for long. */
export function raiseAges(platform: Platform, clinicId: string): void {
  noteDays(platform, clinicId);
  platform.store.run(
    `update patients set age = min(age + ${YEARS}, ${MAX_AGE}), ageSince = date(ageSince, ${YEARS} || ' years')
     where clinicId = :clinicId and age < ${MAX_AGE} and ${YEARS} > 0`,
    { clinicId, today: clinicToday(platform, clinicId) },
  );
}

/** An age whose day isn't known holds since somebody last changed it to this number, or else since the file was made. */
function noteDays({ store }: Platform, clinicId: string): void {
  const isUnknown = "clinicId = :clinicId and age is not null and ageSince is null";
  const unknown = store.all<{ id: string; at: string }>(
    `with typed as materialized (
       select entityId, changes ->> '$.age.after' as number, max(at) as at from activity
       where clinicId = :clinicId and action = 'patient.edit'
         and entityId in (select id from patients where ${isUnknown})
       group by entityId, number)
     select id, coalesce(at, createdAt) as at from patients
     left join typed on entityId = id and number = age where ${isUnknown}`,
    { clinicId },
  );
  const zone = clinicZone({ store }, clinicId);
  for (const { id, at } of unknown) {
    // Unlike `dayKeyInTz`, this doesn't fail for a text that is no time. An archive may have brought one in.
    store.update("patients", id, { ageSince: toDateTimeInputInTz(at, zone).slice(0, 10) });
  }
}

/**
 * The age that the writer of a change has seen, if it has only grown since and no colleague has changed it. Otherwise the present
 * one.
 */
export function ageAsSeen({ platform, who, body }: Call<Staff>, { id, age }: Patient): number | null {
  if (age === null || hasSeen(body, "age", age)) return age;
  const typed = platform.store.get<{ number: number | null }>(
    `select changes ->> '$.age.after' as number from activity
     where clinicId = ? and action = 'patient.edit' and entityId = ? and changes -> '$.age' is not null
     order by at desc, rowid desc limit 1`,
    ...[who.clinicId, id],
  );
  // An archive may have brought in any numbers, also below 0.
  for (let earlier = Math.max(typed?.number ?? 0, 0); earlier < Math.min(age, MAX_AGE); earlier++) {
    if (hasSeen(body, "age", earlier)) return earlier;
  }
  return age;
}
