// The clinic's sign, as iPhones put it on the home screen for patients who add the portal there. The portal's pages are the same
// for all clinics, so they name one address, and the host says whose icon it is, as it does for the manifest.
import { type Picture, smallPicture } from "../../core/documents/small-picture.ts";
import type { Platform } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { siteBrandOf } from "./brand-record.ts";
import { findSitePicture } from "./site-media.ts";

/** In pixels; the pages name it too. */
const SIDE = 180;

/** Browsers ask each time whether it is still the same, so that a new logo comes through. */
const KEEPING = { "cache-control": "no-cache" };

/** Without a logo it is the platform's own, which every page names too. */
export async function touchIcon({ platform, who, headers }: Call<{ clinicId: string }>): Promise<Response> {
  const mediaId = siteBrandOf(platform, who.clinicId).iconMedia?.i192;
  const icon = mediaId && (await drawn(platform, who.clinicId, mediaId));
  if (!icon)
    return new Response(null, { status: 302, headers: { ...KEEPING, location: "/apple-touch-icon.png" } });
  const about = { ...KEEPING, "content-type": "image/png", etag: `"${mediaId}"` };
  if (headers.get("if-none-match")?.includes(mediaId))
    return new Response(null, { status: 304, headers: about });
  return new Response(new Uint8Array(icon.bytes), { headers: about });
}

/** The newest of each clinic, because anybody may ask for it, however often. */
const known = new Map<string, { mediaId: string; icon: Promise<Picture | null> }>();

async function drawn(platform: Platform, clinicId: string, mediaId: string): Promise<Picture | null> {
  const { files } = platform;
  const newest = known.get(clinicId);
  if (newest?.mediaId === mediaId) return newest.icon;
  const isOwn = findSitePicture(platform, mediaId)?.clinicId === clinicId;
  if (!isOwn || files.size(mediaId) === null) return null;
  // Phones would paint black what is clear. On papers a logo stands on white too.
  const task = { picture: files.read(mediaId), longest: SIDE, type: "png", isOnWhite: true } as const;
  const icon = smallPicture(clinicId, task);
  known.set(clinicId, { mediaId, icon });
  // Perhaps it only took too long.
  if (!(await icon)) known.delete(clinicId);
  return icon;
}
