// Patients can book people on the public site who are joined to a dentist's seat. No screen joins them: their name does.
import { foldName, foldText } from "../../../src/data/tables/search-text.ts";
import type { Platform } from "../../core/platform.ts";
import { IS_AT_WORK } from "../../identity/people.ts";

type Named = { id: string; name: string; nameAr: string };

/**
 * Call this when a dentist or somebody on the public site comes or gets another name, with the id of their seat or of their
 * place on the site: nobody else is joined, or patients of a dentist who has left would book a namesake. Without an id,
 * everybody is, as after a restore. Whoever has several namesakes stays alone.
 */
export function joinPublicDentists({ store }: Platform, clinicId: string, comingId?: string): void {
  const dentists = `select id from seats where clinicId = :clinicId and role = 'clinician' and ${IS_AT_WORK}`;
  const members = store.all<Named>(
    `select id, nameEn as name, nameAr from siteTeam
     where clinicId = :clinicId and not archived and (staffId is null or staffId not in (${dentists}))`,
    { clinicId },
  );
  const seats = store.all<Named>(
    `select id, fullName as name, fullNameAr as nameAr from seats
     where id in (${dentists}) and id not in (select staffId from siteTeam where staffId is not null and not archived)`,
    { clinicId },
  );
  for (const member of members) {
    const [seat, another] = seats.filter((one) => areNamesakes(one, member));
    if (!seat || another || members.some((other) => other !== member && areNamesakes(seat, other))) continue;
    if (comingId && ![seat.id, member.id].includes(comingId)) continue;
    store.update("siteTeam", member.id, { staffId: seat.id });
  }
}

/** Somebody on the public site who got another dentist's name is no longer booked with the one they were. */
export function leaveOtherDentist({ store }: Platform, clinicId: string, memberId: string): void {
  const member = store.get<Named & { staffId: string | null }>(
    "select id, nameEn as name, nameAr, staffId from siteTeam where id = ?",
    memberId,
  );
  const seats = store.all<Named>(
    "select id, fullName as name, fullNameAr as nameAr from seats where clinicId = ? and archivedAt is null",
    clinicId,
  );
  const namesakes = member ? seats.filter((seat) => areNamesakes(seat, member)) : [];
  if (!member?.staffId || namesakes.length === 0 || namesakes.some(({ id }) => id === member.staffId)) return;
  store.update("siteTeam", memberId, { staffId: null, serviceIds: null, availability: null });
}

const areNamesakes = (one: Named, other: Named): boolean =>
  namesOf(one).some((name) => name !== "" && namesOf(other).includes(name));

/** "Dr. Rand" is also written "Rand", and "د. رند" also "الدكتورة رند" or "د/رند". */
const namesOf = ({ name, nameAr }: Named): string[] =>
  [name, nameAr].map((written) =>
    foldName(
      foldText(written)
        .trim()
        .replace(/^(dr|د|(ال)?دكتوره?)[./ ]+/, ""),
    ),
  );
