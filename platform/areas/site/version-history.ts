// The earlier versions of the public site's content, and the way back to them.
import { changesOf } from "../../../src/data/is-same.ts";
import { REVISION_ENTITIES, type SiteRevision } from "../../../src/data/records/site.ts";
import { oneOf, readFields, text } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { journal } from "../staff/activity.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { bringBackBrand } from "./brand.ts";
import { itemOf, revise, storeItem } from "./content.ts";
import { siteEditor } from "./content-admins.ts";
import { contentKinds } from "./content-kinds.ts";
import type { Content } from "./content-records.ts";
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

function list({ platform, who, query }: Call<Staff>): { revisions: SiteRevision[] } {
  const { entity } = readFields(Object.fromEntries(query), { entity: oneOf(...REVISION_ENTITIES) });
  return {
    revisions: platform.store.all<SiteRevision>(
      `select id, name, nameAr, changedByName, changedByNameAr, createdAt, summary from siteRevisions
       where clinicId = ? and entity = ? order by createdAt desc, rowid desc`,
      who.clinicId,
      entity,
    ),
  };
}

function revert(call: Call<Staff>): { ok: true } {
  const { platform, who, body } = call;
  const { revisionId } = readFields(body, { revisionId: text(100) });
  const revision = platform.store.get<{ entity: string; recordId: string; standing: Standing }>(
    "select entity, recordId, standing from siteRevisions where id = ? and clinicId = ?",
    revisionId,
    who.clinicId,
  );
  if (!revision) throw notFound();
  const { recordId, standing } = revision;
  const kind = Object.values(contentKinds).find(({ entity }) => entity === revision.entity);
  if (!kind) {
    bringBackBrand(platform, who, standing);
    journal(platform, who.clinicId, who, {
      action: "site.brand_revert",
      entityType: "site_brand",
      entityId: recordId,
    });
    return { ok: true };
  }
  // The place in the list and the patient's consent never come from an older version.
  const { images, sortOrder: _place, consentConfirmed: _consent, ...fields } = standing;
  revise(call, kind, recordId, () => {
    const present = itemOf(platform, who.clinicId, kind.table, recordId);
    const back = { ...fields, ...(kind.entity === "result" && hidden(present as Case, fields)) };
    storeItem(platform, who.clinicId, kind, present, changesOf(present, back));
    if (images) bringBackGallery(platform, recordId, images as GalleryImage[]);
  });
  return { ok: true };
}

type Case = Content["siteResults"];

/**
 * Somebody looks at the photos again before visitors see them. The patient has agreed to today's photos: others need their
 * consent anew.
 */
function hidden(today: Case, { beforeMediaId, afterMediaId }: Partial<Case>): Partial<Case> {
  const hasOthers = [beforeMediaId, afterMediaId].some(
    (id) => id && ![today.beforeMediaId, today.afterMediaId].includes(id),
  );
  return { published: false, ...(hasOthers && { consentConfirmed: false }) };
}
