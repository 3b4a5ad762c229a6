// Former colleagues who come back have their old seat again, with all that is theirs. Only the owner can say whether it is the
// same person: a namesake may be somebody else, and an address like reception@ passes from one colleague to the next.
import type { FormerColleague } from "../../../src/data/records/administration.ts";
import { namesAgree, withoutTitle } from "../../../src/data/tables/names-agree.ts";
import type { Platform } from "../../core/platform.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import { emailKey } from "../../identity/accounts.ts";

type NewColleague = {
  email: string;
  fullName: string;
  /** The id of the former colleague who they are, "none", or "ask" to be told who it might be. */
  former: string;
};

export function findReturning(
  platform: Platform,
  clinicId: string,
  given: NewColleague,
): FormerColleague | undefined {
  if (given.former === "none") return undefined;
  const former = formerColleagues(platform, clinicId, given);
  if (given.former === "ask") {
    if (former.length > 0) throw new Refusal(409, "former_colleague", { former });
    return undefined;
  }
  const returning = former.find(({ id }) => id === given.former);
  // They were given their seat back on another page meanwhile.
  if (!returning) throw notFound();
  return returning;
}

/** Those with this name or e-mail, who left last first. */
const formerColleagues = (
  { store }: Platform,
  clinicId: string,
  { email, fullName }: NewColleague,
): FormerColleague[] =>
  store
    .all<FormerColleague & { lastEmail: string | null }>(
      `select id, fullName, fullNameAr, role, archivedAt as leftAt, lastEmail from seats
       where clinicId = ? and archivedAt is not null order by archivedAt desc`,
      clinicId,
    )
    .filter((seat) => isCalled(seat, fullName) || emailKey(seat.lastEmail ?? "") === emailKey(email))
    .map(({ lastEmail, ...seat }) => seat);

const isCalled = ({ fullName, fullNameAr }: FormerColleague, name: string): boolean =>
  namesAgree([fullName, fullNameAr].map(withoutTitle), [withoutTitle(name)]);

/** What changes in their seat besides what every new colleague gets. A former owner comes back as a colleague. */
export const asReturned = (former: FormerColleague, fullName: string) => ({
  ...{ isOwner: false, isStudioContentAdmin: false, archivedAt: null, lastEmail: null },
  ...(!isCalled(former, fullName) && { fullName, fullNameAr: "" }),
});
