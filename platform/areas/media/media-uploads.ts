// How the staff add a file to a patient: ask for an address, send the bytes there, record the file.
import {
  MEDIA_LANES,
  type MediaItem,
  type UploadTarget,
  VIDEO_QUALITIES,
} from "../../../src/data/records/media.ts";
import {
  canonicalExtForContentType,
  extAgreesWithContentType,
  kindForContentType,
  MAX_MEDIA_BYTES,
  MEDIA_FORMATS,
  maxBytesForKind,
} from "../../../src/data/tables/media-formats.ts";
import { sniffMediaFormat } from "../../../src/data/tables/sniff-media.ts";
import { isTooLargeToShow } from "../../core/documents/picture-size.ts";
import {
  anyObject,
  flag,
  oneOf,
  optional,
  orNull,
  type Reader,
  readFields,
  text,
} from "../../core/fields.ts";
import { findFileType, MEBIBYTE } from "../../core/file-kinds.ts";
import type { Call } from "../../core/route.ts";
import { askForUpload, keepFile, recordUpload } from "../../core/uploads.ts";
import { patientRecords } from "../patients/patients.ts";
import type { Staff } from "../staff/staff-access.ts";
import { makeFilmsSmaller } from "./film-queue.ts";
import { mediaRecords } from "./media-records.ts";
import { nextPlace } from "./places.ts";

/** An address works for one patient only, so that no scan ends up with another patient. */
const purposeFor = (patientId: string) => `file of patient ${patientId}`;

const lane = orNull(oneOf(...MEDIA_LANES));

export function signUpload(call: Call<Staff>): UploadTarget {
  const { id } = patientRecords.own(call, call.body.patientId);
  const asked = readFields(call.body, { contentType: text(), ext: optional(text(), ""), lane });
  const kind = kindForContentType(findFileType(asked.contentType)?.type ?? null);
  const { url, key, contentType } = askForUpload(call, {
    purpose: purposeFor(id),
    types: MEDIA_FORMATS.map(({ contentTypes }) => contentTypes[0]),
    maxBytes: kind ? maxBytesForKind(kind) : MAX_MEDIA_BYTES,
  });
  return { url, key: clientKey(key, contentType, asked.ext), lane: asked.lane, contentType, live: true };
}

/** Ends in the file's own extension where that fits: for raw data, nothing else tells the format. */
function clientKey(uploadKey: string, contentType: string, ext: string): string {
  const isFitting = extAgreesWithContentType(contentType, ext);
  return `clinic/${uploadKey}.${isFitting ? ext.trim().toLowerCase() : canonicalExtForContentType(contentType)}`;
}

/** Answers the id of the file's record. A file that was recorded before keeps its first record. */
export function recordFile(call: Call<Staff>): string {
  const { platform, who, body } = call;
  const patientId = patientRecords.own(call, body.patientId).id;
  const { key } = readFields(body, { key: optional(text(), "") });
  const [, uploadKey, ext = ""] = /^clinic\/([^/.]+)\.(\w+)$/.exec(key) ?? [];
  // A film that has become smaller has another upload and may have another extension by now.
  const recorded = platform.store.get<{ id: string }>(
    "select id from media where patientId = ? and instr(key, ?) = 1",
    ...[patientId, `clinic/${uploadKey}.`],
  );
  if (recorded) return recorded.id;
  const upload = recordUpload(platform, who.clinicId, purposeFor(patientId), uploadKey);

  const given = readFields(body, { lane, videoMode: orNull(videoMode) });
  const type = kindForContentType(upload.contentType) ?? "attachment";
  const isVideo = type === "video";
  const poster = isVideo ? readPoster(body.posterUrl) : null;
  const isToShrink = isVideo && given.videoMode?.mode === "optimize";
  if (isToShrink) makeFilmsSmaller(platform);
  return mediaRecords.add(call, {
    patientId,
    type,
    lane: type === "image" ? given.lane : null,
    status: isToShrink ? "processing" : "ready",
    bytes: upload.bytes,
    key: clientKey(upload.key, upload.contentType, ext),
    uploadKey: upload.key,
    posterKey:
      poster &&
      keepFile(
        platform,
        { clinicId: who.clinicId, purpose: "poster", contentType: poster.contentType },
        poster.bytes,
      ),
    contentType: upload.contentType,
    videoMode: isVideo ? given.videoMode : null,
    sortOrder: nextPlace(platform, "media", "patientId", patientId),
    createdAt: platform.clock.iso(),
  });
}

const videoMode: Reader<MediaItem["videoMode"]> = (value) => {
  const given = anyObject(value);
  if (given.mode !== "optimize") return { mode: oneOf("full")(given.mode) };
  return { mode: "optimize", ...readFields(given, { quality: oneOf(...VIDEO_QUALITIES), split: flag }) };
};

/** Reads the poster from a `data:` address. With anything but a photo, the video is kept without a poster. */
function readPoster(address: unknown): { contentType: string; bytes: Uint8Array } | null {
  if (typeof address !== "string" || address.length > MEBIBYTE) return null;
  const [, contentType = "", base64 = ""] = /^data:(image\/(?:webp|jpeg));base64,(.*)$/.exec(address) ?? [];
  const bytes = Buffer.from(base64, "base64");
  const isPhoto = sniffMediaFormat(bytes)?.contentTypes[0] === contentType && !isTooLargeToShow(bytes);
  return isPhoto ? { contentType, bytes } : null;
}
