// The earlier versions of the public site's content, and the way back to them.
import { changesOf, isSame } from "../../../src/data/is-same.ts";
import { REVISION_ENTITIES, type SiteRevision } from "../../../src/data/records/site.ts";
import { oneOf, readFields, text } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { journal } from "../staff/activity.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { bringBackBrand } from "./brand.ts";
import { itemOf, revise, storeItem } from "./content.ts";
import { siteEditor } from "./content-admins.ts";
import { contentKinds, photosOf } from "./content-kinds.ts";
import { bringBackGallery, type GalleryImage } from "./galleries.ts";
import type { Standing } from "./revisions.ts";

const REVISIONS = "/api/staff/site-content/revisions";

export const versionHistory: Area = {
  name: "version-history",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get(REVISIONS, list, { may: siteEditor });
    staff.post(`${REVISIONS}/revert`, revert, { may: siteEditor });
  },
};

/** Who sees a record, where it stands, and what its patient has agreed to are never taken from an older version. */
const TODAYS = ["published", "archived", "siteVisible", "featured", "sortOrder", "consentConfirmed"];

/**
 * Used for comparing as well as for restoring, so versions that differ just in the fields above
 * count as the same content.
 */
const contentIn = (standing: Standing): Standing =>
  Object.fromEntries(Object.entries(standing).filter(([field]) => !TODAYS.includes(field)));

/**
 * A row as stored. `standing` holds the record's fields as they were in that version.
 */
type Revision = { entity: string; recordId: string; standing: Standing };

function list({ platform, who, query }: Call<Staff>): { revisions: SiteRevision[] } {
  const { entity } = readFields(Object.fromEntries(query), { entity: oneOf(...REVISION_ENTITIES) });
  // `rowid` settles the order of versions from the same moment. The loop below depends on newest
  // first.
  const all = platform.store.all<SiteRevision & Revision>(
    `select id, name, nameAr, changedByName, changedByNameAr, createdAt, summary, recordId, standing
     from siteRevisions where clinicId = ? and entity = ? order by createdAt desc, rowid desc`,
    who.clinicId,
    entity,
  );
  // By record, the content of its newest version, against which the older ones are compared.
  const present = new Map<string, Standing>();
  const revisions = all.map(({ recordId, standing, ...revision }) => {
    const content = contentIn(standing);
    // The newest version of a record comes first.
    if (!present.has(recordId)) present.set(recordId, content);
    // More than one version of a record can stand now. If its title went from A to B and back to
    // A, the first and the third are marked, and the second isn't. The record's id and its full
    // standing are kept out of the answer.
    return { ...revision, standsNow: isSame(content, present.get(recordId)) };
  });
  return { revisions };
}

function revert(call: Call<Staff>): { ok: true } {
  const { platform, who, body } = call;
  const { revisionId } = readFields(body, { revisionId: text(100) });
  // The clinic is part of the condition, so the id of another clinic's version is answered like
  // one that doesn't exist.
  const revision = platform.store.get<Revision>(
    "select entity, recordId, standing from siteRevisions where id = ? and clinicId = ?",
    revisionId,
    who.clinicId,
  );
  if (!revision) throw notFound();
  // Counts the versions of this one record. It is a function because it has to run before and
  // after the change.
  const count = () =>
    platform.store.get<{ count: number }>(
      "select count(*) as count from siteRevisions where recordId = ? and entity = ?",
      revision.recordId,
      revision.entity,
    )?.count;
  const before = count();
  bringBack(call, revision);
  // Every change adds a version.
  if (count() === before) throw new Refusal(409, "no_change", NO_CHANGE);
  return { ok: true };
}

const NO_CHANGE = {
  messageEn: "Nothing to restore: this is how it stands now.",
  messageAr: "لا شيء لاسترجاعه: هذه هي النسخة الحالية.",
};

/**
 * An entity without a kind of its own is taken to be the brand, which gets the whole standing and
 * its own line in the journal. The other records go through `revise` and leave out what is never
 * taken from an older version.
 */
function bringBack(call: Call<Staff>, { entity, recordId, standing }: Revision): void {
  const { platform, who } = call;
  const kind = Object.values(contentKinds).find((kind) => kind.entity === entity);
  if (!kind) {
    bringBackBrand(platform, who, standing);
    journal(platform, who.clinicId, who, {
      action: "site.brand_revert",
      entityType: "site_brand",
      entityId: recordId,
    });
    return;
  }
  // The images are kept apart from the columns and restored last, through the gallery. A version
  // that holds none leaves the gallery as it is, but an empty list is still passed on.
  const { images, ...fields } = contentIn(standing);
  revise(call, kind, recordId, () => {
    // Read inside the callback, because it serves three times: for the columns that exist, for
    // today's photos, and as the base from which `changesOf` works out what to store.
    const present = itemOf(platform, who.clinicId, kind.table, recordId);
    // The names become columns. A version out of an archive may have others than there are.
    const known = Object.fromEntries(
      Object.entries(fields).filter(([field]) => Object.hasOwn(present, field)),
    );
    // The patient has agreed to today's photos, and not to what may be added in their place.
    const hasOthers = !isSame(photosOf(fields), photosOf(present));
    // With the same photos the spread adds nothing, and today's consent stays. With others it is
    // withdrawn, and this comes after the older fields so that none of them can override it.
    const back = { ...known, ...(hasOthers && { consentConfirmed: false }) };
    storeItem(platform, who.clinicId, kind, present, changesOf(present, back));
    if (images) bringBackGallery(platform, recordId, images as GalleryImage[]);
  });
}
