// The photo that staff members choose for themselves.
import { PICTURE_TYPES, STAFF_PHOTO_MAX_BYTES } from "../../../src/data/tables/upload-limits.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import {
  askForUpload,
  findUpload,
  recordUpload,
  replaceFile,
  sendFile,
  type UploadRules,
} from "../../core/uploads.ts";
import { type Staff, staffRoutes } from "./staff-access.ts";

/**
 * The purpose is used twice: askForUpload gets it with the limits when an upload begins, and
 * recordPhoto hands it to recordUpload when the key comes back. Both must name the same one.
 */
const photo: UploadRules = {
  purpose: "own photo",
  types: PICTURE_TYPES,
  maxBytes: STAFF_PHOTO_MAX_BYTES,
};

export const ownPhoto: Area = {
  name: "own-photo",
  tables: `
    create table if not exists staffPhotos (
      seatId text primary key references seats (id), uploadKey text not null references uploads (key)
    );
    create index if not exists photosOfUpload on staffPhotos (uploadKey);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/avatar", (call) => ({ url: photoUrl(call) }));
    staff.post("/api/staff/avatar", (call) => askForUpload(call, photo));
    staff.put("/api/staff/avatar", recordPhoto);
    staff.delete("/api/staff/avatar", removePhoto);
    staff.get("/api/staff/avatar/:key", (call) => {
      const upload = findUpload(platform, call.path.key);
      // The key in the path has to be the one in the caller's own row. A colleague's key, or the
      // caller's former one, gets the same answer as a key that doesn't exist.
      if (!upload || upload.key !== photoKey(call)) throw notFound();
      return sendFile(call, upload);
    });
  },
};

const photoKey = ({ platform, who }: Call<Staff>): string | null => photoOf(platform, who.seatId);

const photoOf = ({ store }: Platform, seatId: string): string | null =>
  store.get<{ uploadKey: string }>("select uploadKey from staffPhotos where seatId = ?", seatId)?.uploadKey ??
  null;

/** Takes the place of the one that the person had. */
export function setPhoto(platform: Platform, seatId: string, key: string): void {
  // This has to come before the insert: photoOf reads the former key from the very row that the
  // next statement overwrites.
  replaceFile(platform, photoOf(platform, seatId), key);
  // seatId is the primary key, so a second photo replaces the row instead of adding one.
  platform.store.run("insert or replace into staffPhotos values (?, ?)", seatId, key);
}

function photoUrl(call: Call<Staff>): string | null {
  const key = photoKey(call);
  return key ? `/api/staff/avatar/${key}` : null;
}

function recordPhoto(call: Call<Staff>): { url: string | null } {
  const { platform, who, body } = call;
  // A repeated call records nothing again and answers with the address of the photo that is stored
  // now.
  if (call.isRepeated) return { url: photoUrl(call) };
  const upload = recordUpload(platform, who.clinicId, photo.purpose, body.key);
  setPhoto(platform, who.seatId, upload.key);
  return { url: photoUrl(call) };
}

function removePhoto(call: Call<Staff>): { ok: true } {
  const { platform, who, isRepeated } = call;
  if (isRepeated) return { ok: true };
  // The key is read while the row still exists. Null means that no new file follows.
  replaceFile(platform, photoKey(call), null);
  platform.store.run("delete from staffPhotos where seatId = ?", who.seatId);
  return { ok: true };
}
