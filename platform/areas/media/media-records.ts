// The records of the patients' files, and how a file is sent to people who may see it.
import type { MediaItem } from "../../../src/data/records/media.ts";
import { dayAndTime } from "../../core/clinic-time.ts";
import type { Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { findUpload, sendFile } from "../../core/uploads.ts";

/** Clients know the file by its `key`. Its bytes, and a video's poster, are stored as uploads. */
export type StoredMedia = Omit<MediaItem, "thumbnailUrl" | "posterUrl"> & {
  uploadKey: string;
  posterKey: string | null;
};

export const mediaRecords = new Records<StoredMedia>("media", {
  id: true,
  patientId: true,
  type: true,
  lane: true,
  status: true,
  bytes: true,
  key: true,
  uploadKey: true,
  posterKey: true,
  contentType: true,
  caption: true,
  captionAr: true,
  videoMode: true,
  segments: true,
  sharedToPatient: true,
  createdAt: true,
});

/** In the order that the staff chose, new ones last. */
export const filesOf = (platform: Platform, patientId: string): StoredMedia[] =>
  mediaRecords.list(platform, "where patientId = ? and archivedAt is null order by sortOrder", patientId);

/** On its own or in a progress series. */
export const isSeenByPatient = (platform: Platform, mediaId: string): boolean =>
  mediaRecords.list(
    platform,
    `where id = ? and archivedAt is null and (sharedToPatient or id in
      (select mediaId from progressImages where sharedToPatient and archivedAt is null))`,
    mediaId,
  ).length > 0;

/** Staff and patients have separate sessions, so they load files from separate addresses. */
export type Viewer = "staff" | "portal";

/** SQL: the files of films that were split. `segments` names them, and out of a forged archive also another clinic's. */
export const FILM_SECTIONS = `(
  select media.id as mediaId, section.value ->> 'part' as part, uploads.key as uploadKey
  from media cross join json_each(media.segments) as section cross join uploads
  where section.type = 'object' and uploads.key = substr(section.value ->> 'key', length('clinic/') + 1, 36)
    and uploads.clinicId = media.clinicId)`;

/** With a film's poster and all its sections. */
export const fileKeysOf = (
  { store }: Platform,
  { id, uploadKey, posterKey }: Pick<StoredMedia, "id" | "uploadKey" | "posterKey">,
): string[] => [
  uploadKey,
  ...(posterKey ? [posterKey] : []),
  ...store
    .all<{ uploadKey: string }>(`select uploadKey from ${FILM_SECTIONS} where mediaId = ?`, id)
    .map((section) => section.uploadKey),
];

/** The file behind an address never changes. A film that is still to become smaller has none there yet. */
export const fileAddress = (viewer: Viewer, mediaId: string) => `/api/${viewer}/media/${mediaId}/file`;

/** Browsers show pictures and videos, and save everything else as a document. */
export function sendMedia(call: Call<{ clinicId: string }>, file: StoredMedia): Response {
  const upload = file.status === "ready" && findUpload(call.platform, file.uploadKey);
  if (!upload) throw notFound();
  const isShown = file.type === "image" || file.type === "video";
  if (isShown) return sendFile(call, upload);
  const day = dayAndTime(call.platform, call.who.clinicId, file.createdAt).dateKey;
  return sendFile(call, upload, `file-${day}${file.key.slice(file.key.lastIndexOf("."))}`);
}
