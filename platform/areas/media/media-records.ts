// What is stored of the patients' files, and how a file is sent to those who may see it.
import type { MediaItem } from "../../../src/data/records/media.ts";
import { dayAndTime } from "../../core/clinic-time.ts";
import type { Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { findUpload, sendFile } from "../../core/uploads.ts";

/** Clients know the file by its `key`; its bytes, and a video's poster, are uploads. */
export type StoredMedia = Omit<MediaItem, "thumbnailUrl" | "posterUrl"> & {
  uploadKey: string;
  posterKey: string | null;
};

export const mediaRecords = new Records<StoredMedia>("media", [
  "id",
  "patientId",
  "type",
  "lane",
  "status",
  "bytes",
  "key",
  "uploadKey",
  "posterKey",
  "contentType",
  "caption",
  "captionAr",
  "videoMode",
  "segments",
  "sharedToPatient",
  "createdAt",
]);

/** In the order that the staff gave them, new ones last. */
export const filesOf = (platform: Platform, patientId: string): StoredMedia[] =>
  mediaRecords.list(platform, "where patientId = ? and archivedAt is null order by sortOrder", patientId);

/** Staff and patients each have their own session, and so their own addresses. */
export type Viewer = "staff" | "portal";

/** The file under an id never changes. */
export const fileAddress = (viewer: Viewer, mediaId: string) => `/api/${viewer}/media/${mediaId}/file`;

/** Pictures and videos are there to be shown, everything else is a document to keep. */
export function sendMedia(call: Call<{ clinicId: string }>, file: StoredMedia): Response {
  const upload = findUpload(call.platform, file.uploadKey);
  if (!upload) throw notFound();
  const isShown = file.type === "image" || file.type === "video";
  if (isShown) return sendFile(call, upload);
  const day = dayAndTime(call.platform, call.who.clinicId, file.createdAt).dateKey;
  return sendFile(call, upload, `file-${day}${file.key.slice(file.key.lastIndexOf("."))}`);
}
