// The patients' files: photos, videos, scans and reports.
import type { MediaItem } from "../../../src/data/records/media.ts";
import { flag, listOf, readFields, readGiven, text } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { badRequest, notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { findUpload, releaseFile, sendFile, storageUsage } from "../../core/uploads.ts";
import { patientRecords } from "../patients/patients.ts";
import { refuseSharing } from "../staff/sharing.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { makeFilmsSmaller } from "./film-queue.ts";
import {
  FILM_SECTIONS,
  fileAddress,
  fileKeysOf,
  filesOf,
  mediaRecords,
  type StoredMedia,
  sendMedia,
} from "./media-records.ts";
import { recordFile, signUpload } from "./media-uploads.ts";
import { changeOrder } from "./places.ts";

/**
 * Keeps one row for each file, whose bytes lie in uploads. Clients know a file by key, the server
 * finds its bytes by uploadKey, and the two can part ways when a film gets a smaller upload. The
 * work on films is started again every minute, and the index filmsToMake holds just the rows that
 * still wait for it.
 */
export const media: Area = {
  name: "media",
  tables: `
    create table if not exists media (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), type text not null, lane text, status text not null,
      bytes integer not null, key text not null unique, uploadKey text not null references uploads (key),
      posterKey text references uploads (key), contentType text,
      caption text not null default '', captionAr text not null default '',
      videoMode json, segments json, sharedToPatient boolean not null default false,
      sortOrder integer not null, createdAt text not null, archivedAt text,
      -- how often the platform has begun to make this film smaller, without the times when it was closed meanwhile
      timesBegun integer not null default 0
    );
    create index if not exists mediaOfPoster on media (posterKey);
    create index if not exists mediaOfPatient on media (patientId, sortOrder);
    create index if not exists mediaOfUpload on media (uploadKey);
    create index if not exists filmsToMake on media (createdAt) where status = 'processing';
    -- An earlier version kept the sections of films here. Because of these references, a clinic that went back to the version
    -- before it could delete no films, and so restore no archive.
    drop table if exists filmSections;
  `,
  everyMinute: makeFilmsSmaller,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/storage-usage", ({ who }) => storageUsage(platform, who.clinicId));
    staff.post("/api/staff/media/sign-upload", signUpload);
    // The file is recorded first and then read back by its id. When recordFile finds that the key
    // was recorded before, it answers the earlier id, and the client gets that record.
    staff.create("/api/staff/media", {
      kind: "patient's file",
      make: recordFile,
      read: (call, id) => asItem(mediaRecords.made(call, id)),
    });
    staff.get("/api/staff/media/:id", (call) => asItem(mediaRecords.own(call, call.path.id)));
    staff.patch("/api/staff/media/:id", changeFile);
    staff.delete("/api/staff/media/:id", removeFile);
    staff.get("/api/staff/media/:id/file", sendPart);
    staff.get("/api/staff/media/:id/poster", sendPoster);

    staff.get("/api/staff/patients/:id/media", (call) => {
      // This check must come first: filesOf looks at the patient's id alone and would list another
      // clinic's files.
      const { id } = patientRecords.own(call, call.path.id);
      return filesOf(platform, id).map(asItem);
    });
    staff.post("/api/staff/patients/:id/media", () => {
      // This would fetch a file from a foreign address, which the server never does.
      throw new Refusal(501, "not_supported");
    });
    staff.post("/api/staff/patients/:id/media/reorder", (call) => {
      const { id } = patientRecords.own(call, call.path.id);
      const { orderedIds } = readFields(call.body, { orderedIds: listOf(text()) });
      // Only this patient's files are handed over, so ids of other patients in the list move
      // nothing.
      return changeOrder(platform, "media", filesOf(platform, id), orderedIds);
    });
  },
};

/** The record as clients get it. A video's thumbnail is its poster. */
function asItem({ uploadKey: _, posterKey, ...file }: StoredMedia): MediaItem {
  // Without a poster this is null, and then a video has no thumbnail either. Other files use their
  // own address for it, documents included.
  const posterUrl = posterKey && `/api/staff/media/${file.id}/poster`;
  const thumbnailUrl = file.type === "video" ? posterUrl : fileAddress("staff", file.id);
  return { ...file, thumbnailUrl, posterUrl };
}

/** Of a film that was split, the section that the query names as its `part`, or the first. */
function sendPart(call: Call<Staff, "/api/staff/media/:id/file">): Response {
  const file = mediaRecords.own(call, call.path.id);
  // Without a part in the query this is 1, which also fits photos and films that were never split.
  const part = Number(call.query.get("part") ?? 1);
  if (part === 1) return sendMedia(call, file);
  const section = call.platform.store.get<{ uploadKey: string }>(
    `select uploadKey from ${FILM_SECTIONS} where mediaId = ? and part = ?`,
    ...[file.id, part],
  );
  if (!section) throw notFound();
  // The section's uploadKey replaces the film's own, while status, type and date stay those of the
  // film. So sendMedia still refuses a film that is not ready.
  return sendMedia(call, { ...file, ...section });
}

function changeFile(call: Call<Staff, "/api/staff/media/:id">): MediaItem {
  const file = mediaRecords.own(call, call.path.id);
  const changes = readGiven(call.body, { caption: text(), captionAr: text(), sharedToPatient: flag });
  // Runs before the check for videos, so staff who may not share get that refusal for a video too.
  // The new value is undefined when the request leaves it out, as with a change of caption.
  refuseSharing(call.who, file.sharedToPatient, changes.sharedToPatient);
  // Only turning sharing on is refused; a request that turns it off for a video passes this line.
  if (changes.sharedToPatient && file.type === "video") throw badRequest("videos are not shown to patients");
  return asItem(mediaRecords.change(call, file.id, changes));
}

function removeFile(call: Call<Staff, "/api/staff/media/:id">): { ok: true } {
  const { platform, who, path } = call;
  const file = mediaRecords.find(platform, who.clinicId, path.id);
  // For an unknown id nothing is released, and archive below decides the answer. A film with a
  // poster and three sections of its own gives five keys. A key can come up twice, since the only
  // part of an unsplit film is the film's own upload, so releasing must bear repeats.
  for (const key of file ? fileKeysOf(platform, file) : []) releaseFile(platform, key);
  return mediaRecords.archive(call, path.id);
}

function sendPoster(call: Call<Staff, "/api/staff/media/:id/poster">): Response {
  const { posterKey } = mediaRecords.own(call, call.path.id);
  // A file without a poster and a poster whose upload is gone both end in 404.
  const poster = posterKey && findUpload(call.platform, posterKey);
  if (!poster) throw notFound();
  // No file name is passed, unlike for documents, so the browser shows the poster instead of
  // saving it.
  return sendFile(call, poster);
}
