// What a restore leaves as it is today, because it belongs to people, or to this platform: names and photos of the staff that
// were changed since the archive, requests for a new password, which visits patients were reminded of, the site's address and its
// credit link, colours that the platform's operator has given the site since the archive, and whose photos the public site may
// show. Who gets in stands in `who-gets-in.ts`.
import { isSame } from "../../../src/data/is-same.ts";
import type { SiteTheme } from "../../../src/data/records/operator.ts";
import type { ActivityField } from "../../../src/data/tables/activity-words.ts";
import type { Platform } from "../../core/platform.ts";
import type { Stored } from "../../core/store.ts";
import { findUpload, releaseFile, type Upload } from "../../core/uploads.ts";
import type { Changes } from "../staff/activity.ts";
import { setPhoto } from "../staff/own-photo.ts";
import { journaledProfile } from "../staff/staff.ts";

type StoredRow = Record<string, Stored>;

/** What these `clientRef`s made stays as it is today. */
const STAYING_REFS = "kind in ('export', 'restore', 'password request', 'seat')";

/** Answers a function that puts it back. */
export function rememberWhatStays(platform: Platform, clinicId: string, exportedAt: string): () => void {
  const { store, clock } = platform;
  const refs = store.all<StoredRow>(
    `select * from clientRefs where clinicId = ? and ${STAYING_REFS}`,
    clinicId,
  );
  const site = store.get<{ host: string | null; korvaleUrl: string | null }>(
    "select host, korvaleUrl from siteBrands where clinicId = ?",
    clinicId,
  );
  const newColours = store.get<Pick<SiteTheme, "palette" | "brandGrade">>(
    `select palette, brandGrade from siteBrands where clinicId = :clinicId and exists
       (select 1 from operatorAudit where clinicId = :clinicId and action = 'brand_grade' and at >= :exportedAt)`,
    { clinicId, exportedAt },
  );
  const renamings = store.all<{ entityId: string; changes: Changes }>(
    `select entityId, changes from activity
     where clinicId = ? and at >= ? and entityType = 'staff_profile' and changes is not null order by at, rowid`,
    clinicId,
    exportedAt,
  );
  const photos = store.all<Upload & { seatId: string }>(
    "select seatId, uploads.* from staffPhotos join uploads on key = uploadKey where clinicId = ?",
    clinicId,
  );
  const removedPhotos = store.all<{ key: string }>(
    "select key from uploads where clinicId = ? and purpose = 'own photo' and releasedAt is not null",
    clinicId,
  );
  const requests = store.all<StoredRow & { id: string }>(
    "select * from alerts where clinicId = ? and type = 'password' and closedAt is null",
    clinicId,
  );
  const reminders = store.all<{ id: string; remindedAt: string }>(
    "select id, remindedAt from reservations where clinicId = ? and remindedAt >= ?",
    clinicId,
    exportedAt,
  );
  /** Cases of the public site by their photos. */
  const casesWhere = (condition: string) =>
    store.all<{ id: string }>(
      `select id, beforeMediaId, afterMediaId from siteResults where clinicId = ? and ${condition}`,
      clinicId,
    );
  const shownCases = casesWhere("published and consentConfirmed and not archived");
  return () => {
    // The patients may have taken their consent back since the archive.
    for (const back of casesWhere("true")) {
      if (shownCases.some((shown) => isSame(shown, back))) continue;
      store.update("siteResults", back.id, { published: false, consentConfirmed: false });
    }
    store.run(`delete from clientRefs where clinicId = ? and ${STAYING_REFS}`, clinicId);
    for (const ref of refs) store.insert("clientRefs", ref);
    if (site) {
      store.run(
        `insert into siteBrands (clinicId, host, korvaleUrl) values (?, ?, ?)
         on conflict do update set host = excluded.host, korvaleUrl = excluded.korvaleUrl`,
        ...[clinicId, site.host, site.korvaleUrl],
      );
    }
    if (newColours) {
      const { palette, brandGrade } = newColours;
      store.run(
        "update siteBrands set palette = ?, brandGrade = ? where clinicId = ?",
        ...[palette, brandGrade && JSON.stringify(brandGrade), clinicId],
      );
    }
    for (const { entityId, changes } of renamings) {
      for (const [field, column] of Object.entries(journaledProfile)) {
        const change = changes[field as ActivityField];
        if (change) store.update("seats", entityId, { [column]: change.after as string });
      }
    }
    for (const { key } of removedPhotos) {
      releaseFile(platform, key);
      store.run("delete from staffPhotos where uploadKey = ?", key);
    }
    for (const { seatId, ...upload } of photos) {
      if (!findUpload(platform, upload.key)) store.insert("uploads", upload);
      setPhoto(platform, seatId, upload.key);
    }
    for (const { id, remindedAt } of reminders) store.update("reservations", id, { remindedAt });
    for (const request of requests) {
      if (!store.get("select 1 from alerts where id = ?", request.id)) store.insert("alerts", request);
    }
    // Others were decided or withdrawn since.
    store.run(
      `update alerts set closedAt = ? where clinicId = ? and type = 'password' and closedAt is null
         and ref not in (select id from passwordRequests where status = 'pending' and archivedAt is null)`,
      clock.iso(),
      clinicId,
    );
  };
}
