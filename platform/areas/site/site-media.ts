// The pictures that editors upload for the public site, and the clinic's logo. Visitors can load one only while the site shows
// it, and never with what phones write into photos: places, times and devices.
import { SITE_IMAGE_MAX_BYTES, SITE_IMAGE_TYPES } from "../../../src/data/tables/upload-limits.ts";
import { cleanPicture, DAMAGED_PICTURE } from "../../core/clean-picture.ts";
import { hasTooManyPixels, pictureHead } from "../../core/documents/picture-size.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import { type Call, routesFor } from "../../core/route.ts";
import {
  askForUpload,
  findUpload,
  recordUpload,
  rewriteFile,
  sendFile,
  type Upload,
  type UploadRules,
} from "../../core/uploads.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { siteEditor } from "./content-admins.ts";
import { isPublicPicture } from "./public-content.ts";

export const pictureUpload: UploadRules = {
  purpose: "site picture",
  types: SITE_IMAGE_TYPES,
  maxBytes: SITE_IMAGE_MAX_BYTES,
};

/** Earlier versions stored logos with a purpose of their own. */
const PURPOSES = [pictureUpload.purpose, "clinic logo"];

const STAFF_MEDIA = "/api/staff/site-content/media";

export const siteMedia: Area = {
  name: "site-media",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.post(
      `${STAFF_MEDIA}/sign-upload`,
      (call) => {
        const { url, key, contentType } = askForUpload(call, pictureUpload);
        return { url, contentType, mediaId: key };
      },
      { may: siteEditor },
    );
    staff.get(`${STAFF_MEDIA}/:mediaId`, sendToEditor, { may: siteEditor });
    routesFor(app, platform, () => null).get("/api/site/media/:mediaId", sendToVisitor);
  },
};

/** A record names this picture from now on. Answers its id, and refuses one that hasn't arrived or is damaged. */
export function recordSitePicture(
  platform: Platform,
  clinicId: string,
  mediaId: unknown,
  check = (_upload: Upload) => {},
): string {
  const upload = recordUpload(platform, clinicId, PURPOSES, mediaId);
  check(upload);
  if (!clean(platform, upload, upload.awaitsRecord)) throw damaged();
  return upload.key;
}

const damaged = () => new Refusal(415, "unsupported_type", DAMAGED_PICTURE);

const TOO_MANY_PIXELS = {
  messageEn: "This logo is too large for invoices. Choose a smaller one, such as 2000 × 2000 pixels.",
  messageAr: "أبعاد هذا الشعار أكبر مما تتّسع له الفواتير. اختر صورة أصغر، مثل 2000 × 2000 بكسل.",
};

/** The same for the logo, which papers must be able to show too. */
export const recordLogo = (platform: Platform, clinicId: string, mediaId: unknown): string =>
  recordSitePicture(platform, clinicId, mediaId, ({ key }) => {
    if (platform.files.size(key) === null) throw damaged();
    const picture = Buffer.from(platform.files.read(key));
    if (hasTooManyPixels(picture)) throw new Refusal(413, "too_large", TOO_MANY_PIXELS);
    if (!pictureHead(picture)) throw damaged();
  });

/**
 * Cleans a picture once a record names it, not when it arrives: until then the same bytes may be sent again. Logos of earlier
 * versions and files that came back from an archive are cleaned when somebody first asks for them. Answers null for a file
 * that is no picture.
 */
function clean(platform: Platform, upload: Upload, mustBeWhole = false): Upload | null {
  if (upload.isClean) return upload;
  const { store, files } = platform;
  const bytes = files.size(upload.key) === null ? null : cleanPicture(files.read(upload.key), mustBeWhole);
  if (!bytes) return null;
  // In its place before the record is stored: if that fails, the file is clean all the same.
  rewriteFile(platform, upload.key, bytes);
  store.run("update uploads set isClean = true where key = ?", upload.key);
  return { ...upload, bytes: bytes.length, isClean: true };
}

/** Editors also see what isn't published yet. */
function sendToEditor(call: Call<Staff, `${string}/:mediaId`>): Response {
  return sendPicture(call, ({ clinicId }) => clinicId === call.who.clinicId);
}

function sendToVisitor(call: Call<null, `${string}/:mediaId`>): Response {
  const picture = sendPicture(call, ({ clinicId, key }) => isPublicPicture(call.platform, clinicId, key));
  // Everybody may keep it, but has to ask each time whether it is still public.
  picture.headers.set("cache-control", "no-cache");
  picture.headers.delete("vary");
  return picture;
}

/** A setting that came back from an archive may name anything. */
export function findSitePicture(platform: Platform, mediaId: string): Upload | undefined {
  const upload = findUpload(platform, mediaId);
  return upload?.arrivedAt && PURPOSES.includes(upload.purpose) ? upload : undefined;
}

function sendPicture(
  call: Call<unknown, `${string}/:mediaId`>,
  mayBeSeen: (upload: Upload) => boolean,
): Response {
  const upload = findSitePicture(call.platform, call.path.mediaId);
  if (!upload || !mayBeSeen(upload)) throw notFound();
  const picture = clean(call.platform, upload);
  if (!picture) throw notFound();
  const answer = sendFile(call, picture);
  // If somebody opens it as a page, nothing in it runs.
  answer.headers.set("content-security-policy", "default-src 'none'; style-src 'unsafe-inline'; sandbox");
  return answer;
}
