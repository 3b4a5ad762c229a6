// Patients can book people on the public site who are joined to a dentist's seat. No screen joins them: their name does.
import { withoutTitle } from "../../../src/data/tables/names-agree.ts";
import { foldName } from "../../../src/data/tables/search-text.ts";
import type { Platform } from "../../core/platform.ts";
import { IS_AT_WORK } from "../../identity/people.ts";

type Named = { id: string; name: string; nameAr: string };
type Member = Named & { staffId: string | null };
type Seat = Named & { role: string; isAtWork: number };

/**
 * Call this when a dentist or somebody on the public site comes, goes or gets another name, with the id of their seat or of
 * their place on the site: nobody else is joined, or patients of a dentist who has left would book a namesake. Without an
 * id, everybody is, as after a restore. Whoever has several namesakes stays alone.
 */
export function joinPublicDentists({ store }: Platform, clinicId: string, changedId?: string): void {
  const place = store.get<Pick<Member, "staffId">>(
    "select staffId from siteTeam where id = ?",
    changedId ?? null,
  );
  /** Also the dentist whose page is taken off the site: another page of theirs may be there. */
  const changed = [changedId, place?.staffId];
  const members = store.all<Member>(
    `select id, nameEn as name, nameAr, staffId from siteTeam
     where clinicId = ? and published and not archived`,
    clinicId,
  );
  const seats = store.all<Seat>(
    `select id, fullName as name, fullNameAr as nameAr, role, ${IS_AT_WORK} as isAtWork from seats where clinicId = ?`,
    clinicId,
  );
  const dentists = seats.filter(({ role, isAtWork }) => role === "clinician" && isAtWork);
  const isFree = ({ staffId }: Member) => !dentists.some(({ id }) => id === staffId);

  // Whoever got another name is no longer booked with the dentist they were, nor at that dentist's hours, once a colleague
  // has the new name or somebody else on the site the old one.
  for (const member of members) {
    const joined = seats.find(({ id }) => id === member.staffId);
    if (!joined || areNamesakes(joined, member)) continue;
    const isColleaguesName = seats.some((seat) => seat.isAtWork && areNamesakes(seat, member));
    if (!isColleaguesName && !members.some((other) => isFree(other) && areNamesakes(other, joined))) continue;
    store.update("siteTeam", member.id, { staffId: null, serviceIds: null, availability: null });
    member.staffId = null;
  }

  const free = members.filter(isFree);
  const unjoined = dentists.filter(({ id }) => !members.some(({ staffId }) => staffId === id));
  for (const member of free) {
    const [seat, another] = unjoined.filter((one) => areNamesakes(one, member));
    if (!seat || another || free.some((other) => other !== member && areNamesakes(seat, other))) continue;
    if (changedId && !changed.includes(seat.id) && !changed.includes(member.id)) continue;
    store.update("siteTeam", member.id, { staffId: seat.id });
  }
}

const areNamesakes = (one: Named, other: Named): boolean =>
  namesOf(one).some((name) => name !== "" && namesOf(other).includes(name));

const namesOf = ({ name, nameAr }: Named): string[] =>
  [name, nameAr].map((written) => foldName(withoutTitle(written)));
