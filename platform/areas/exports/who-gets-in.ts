// Who gets in after a restore of the whole clinic. Whoever works here today still does, and patients sign in with today's phone
// numbers: a wrong one that was corrected since the archive may be somebody else's.
//
// Where an older copy of the data folder has been put back, the archive is the newer of the two. Whoever was dismissed or
// suspended when it was made is so here too, and patients with another number than here stay out until staff renew their access.
// No archive lets anybody in who is shut out here.
import { phoneKey } from "../../../src/data/tables/phones.ts";
import type { Platform } from "../../core/platform.ts";
import { liveSeats } from "../../identity/people.ts";
import { closePortal } from "../portal/accounts.ts";
import { dismiss } from "../staff/seats.ts";
import type { Staff } from "../staff/staff-access.ts";
import type { ArchivedRecord } from "./archive.ts";

/**
 * The log has one of these entries for every archive that was made here, or has been restored here. All others are newer. So
 * these entries must never be tidied away.
 */
const KNOWN_BY = ["export.create", "import.restore"];

/** An archive of some days doesn't bring them: it changes nobody's access. */
export const tellsOfArchive = ({ table, row }: ArchivedRecord): boolean =>
  table === "activity" && KNOWN_BY.includes(String(row.action));

const isNewer = ({ store }: Platform, clinicId: string, jobId: string): boolean =>
  !store.get(
    `select 1 from activity where clinicId = ? and entityId = ? and action in (select value from json_each(?))`,
    clinicId,
    jobId,
    JSON.stringify(KNOWN_BY),
  );

/** Answers a function that takes the archive's seats and portal accounts, once all its records are back. */
export function rememberWhoGetsIn(
  platform: Platform,
  who: Staff,
  jobId: string,
): (people: ArchivedRecord[]) => void {
  const { store } = platform;
  const numbers = store.all<{ id: string; mobilePhone: string; phoneKey: string | null }>(
    `select patients.id, mobilePhone, phoneKey from patients join portalUsers on patientId = patients.id
     where patients.clinicId = ?`,
    who.clinicId,
  );
  if (isNewer(platform, who.clinicId, jobId)) {
    return (people) => {
      closeAsThere(platform, who, people);
      for (const { id, mobilePhone } of numbers) {
        const now = store.get<{ mobilePhone: string }>("select mobilePhone from patients where id = ?", id);
        if (now && phoneKey(now.mobilePhone) !== phoneKey(mobilePhone))
          closePortal({ platform, who }, id, true);
      }
    };
  }
  return () => {
    for (const number of numbers) {
      store.run(
        `update patients set mobilePhone = :mobilePhone, phoneKey = :phoneKey
         where id = :id and mobilePhone <> :mobilePhone`,
        number,
      );
    }
  };
}

function closeAsThere(platform: Platform, who: Staff, people: ArchivedRecord[]): void {
  // An operator restores in the owner's seat, but isn't that owner.
  const restorer = who.operatorEmail === null ? who.seatId : null;
  const atWork = liveSeats(platform, who.clinicId).map(({ id }) => id);
  for (const { table, row } of people) {
    const id = String(row.id);
    if (table === "seats" && row.archivedAt && id !== restorer && atWork.includes(id))
      dismiss({ platform, who }, id);
    if (table === "portalUsers" && row.status === "suspended")
      closePortal({ platform, who }, String(row.patientId));
  }
}
