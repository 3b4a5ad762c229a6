// Files come in three steps: the client asks for an address (`askForUpload`), sends the bytes there, and names the key
// when it records the file (`recordUpload`). The address needs no session: it is itself the permission to send one
// file of the declared size and type, for a short time.
import type { Hono } from "hono";
import type { StorageUsage } from "../../src/data/records/media.ts";
import { kindForContentType, MAX_MEDIA_BYTES } from "../../src/data/tables/media-formats.ts";
import { DAMAGED_PICTURE } from "./clean-picture.ts";
import { isTooLargeToShow } from "./documents/picture-size.ts";
import { readFields, text, wholeNumber } from "./fields.ts";
import { findFileType, MEBIBYTE } from "./file-kinds.ts";
import { digest } from "./files.ts";
import { neighbourOrigin } from "./origins.ts";
import type { Area, Platform } from "./platform.ts";
import { badRequest, notFound, Refusal } from "./refusal.ts";
import type { ReceivedFile } from "./request-body.ts";
import { type Call, routesFor } from "./route.ts";

export type Upload = {
  key: string;
  clinicId: string;
  /** What the address was asked for, so that nobody records a video as a logo. */
  purpose: string;
  contentType: string;
  /** The declared size until the bytes have arrived, then that of the file. */
  bytes: number;
  /** Of the bytes as they came here. Null for files of earlier versions, and for those that an archive brought back. */
  sha256: string | null;
  /** Of the file, where it isn't what came here, or nobody noted what came: see `storedDigest`. */
  fileSha256: string | null;
  expiresAt: string;
  arrivedAt: string | null;
  /** No record names it: none has yet, or another file has taken its place for good. */
  awaitsRecord: boolean;
  isClean: boolean;
};

export type UploadRules = {
  purpose: string;
  /** The stored names of the types that this purpose takes. */
  types: string[];
  maxBytes: number;
};

/**
 * Most proxies hand over a file only once they have all of it. On a slow line that takes a film more than half an hour.
 */
const ADDRESS_LIVES_MS = 60 * 60 * 1000;
/** Counted from then on. Whoever records a file later is told to send it again. */
const UNRECORDED_LIVES_MS = 24 * 60 * 60 * 1000;

export const uploads: Area = {
  name: "uploads",
  tables: `
    create table if not exists uploads (
      key text primary key, clinicId text not null, purpose text not null, contentType text not null,
      bytes integer not null, expiresAt text not null, arrivedAt text, releasedAt text,
      sha256 text, fileSha256 text,
      -- false for files of earlier versions, of which nobody noted whether a record names them
      awaitsRecord boolean not null default false,
      -- for pictures that visitors may see: nothing is left in the file of what phones write into photos
      isClean boolean not null default false
    );
    create index if not exists uploadsOfClinic on uploads (clinicId);
    create index if not exists uploadsWithoutRecord on uploads (expiresAt) where awaitsRecord;
  `,
  recordedFiles: "select key from uploads where arrivedAt is not null",
  tidyUp: removeUnrecorded,
  routes(app: Hono, platform: Platform): void {
    const holder = routesFor(app, platform, (request) => ({ upload: openUpload(platform, request) }));
    const rules = {
      // A file that has arrived is only compared with what is sent again. It may have become smaller since.
      fileBytes: ({ upload }: Holder) => (upload.arrivedAt ? MAX_MEDIA_BYTES : upload.bytes),
      hasFile: ({ upload }: Holder) => upload.arrivedAt !== null,
      checkStart,
    };
    holder.put("/uploads/:key", takeFile, rules);
    holder.put("/api/uploads/:key", takeFile, rules);
  },
};

/** Answers a body `{contentType, bytes}` with the address for the file and its key. */
export function askForUpload(
  call: Call<{ clinicId: string }>,
  rules: UploadRules,
): { url: string; key: string; contentType: string } {
  const { settings, store, files, clock } = call.platform;
  if (!settings.fileStorage) throw new Refusal(501, "no_file_storage");
  const wanted = readFields(call.body, { contentType: text(), bytes: wholeNumber(1) });
  const { bytes } = wanted;
  const contentType = findFileType(wanted.contentType)?.type;
  if (!contentType || !rules.types.includes(contentType)) throw new Refusal(415, "unsupported_type");
  if (bytes > rules.maxBytes) throw new Refusal(413, "too_large", { maxBytes: rules.maxBytes });
  files.refuseWhenFull(bytes);
  refuseWhenFull(call.platform, call.who.clinicId, bytes);
  const key = crypto.randomUUID();
  store.insert("uploads", {
    key,
    clinicId: call.who.clinicId,
    purpose: rules.purpose,
    contentType,
    bytes,
    expiresAt: new Date(clock.now() + ADDRESS_LIVES_MS).toISOString(),
    awaitsRecord: true,
  });
  return { url: `${startOfAddresses(call)}/uploads/${key}`, key, contentType };
}

/**
 * A page whose own origin isn't that of the request is behind a proxy or in an installed app. Another name of this machine
 * would lead it elsewhere.
 */
function startOfAddresses({ platform: { settings }, url, headers }: Call<unknown>): string {
  const isPageHere = [null, url.origin].includes(headers.get("origin"));
  return (settings.uploadAddresses === "absolute" && isPageHere && neighbourOrigin(url)) || "/api";
}

/** Files that arrived, and addresses that nobody used. */
function removeUnrecorded({ store, files, clock }: Platform): void {
  const removed = store.all<{ key: string }>(
    "delete from uploads where awaitsRecord and expiresAt <= ? returning key",
    new Date(clock.now() - UNRECORDED_LIVES_MS).toISOString(),
  );
  store.afterwards(() => {
    for (const { key } of removed) files.remove(key);
  });
}

const TOO_MANY_PIXELS = {
  messageEn:
    "This picture has more than 100 megapixels. Choose a smaller one, or take it again at your camera’s normal resolution.",
  messageAr:
    "تتجاوز أبعاد هذه الصورة 100 ميغابكسل. اختر صورة أصغر، أو التقطها من جديد بالدقة العادية للكاميرا.",
};

/**
 * The file with this key, which a record names from now on. Refuses one that hasn't arrived, or that was asked for by
 * another clinic or for other purposes, and a picture that not every device could show.
 */
export function recordUpload(
  platform: Platform,
  clinicId: string,
  purpose: string | string[],
  key: unknown,
): Upload {
  const upload = typeof key === "string" ? findOwnUpload(platform, clinicId, key) : undefined;
  if (!upload?.arrivedAt || ![purpose].flat().includes(upload.purpose)) {
    throw new Refusal(400, "unknown_upload");
  }
  const isNewPicture = upload.awaitsRecord && kindForContentType(upload.contentType) === "image";
  if (isNewPicture && platform.files.size(upload.key) !== null) {
    const picture = Buffer.from(platform.files.read(upload.key));
    if (isTooLargeToShow(picture)) throw new Refusal(413, "too_large", TOO_MANY_PIXELS);
  }
  platform.store.run("update uploads set awaitsRecord = false where key = ?", upload.key);
  return upload;
}

export function findUpload({ store }: Pick<Platform, "store">, key: string): Upload | undefined {
  return store.get<Upload>("select * from uploads where key = ?", key);
}

/** For keys out of settings: an archive that somebody made up may have brought in that of another clinic's file. */
export function findOwnUpload(platform: Platform, clinicId: string, key: string): Upload | undefined {
  const upload = findUpload(platform, key);
  return upload?.clinicId === clinicId ? upload : undefined;
}

/**
 * What the file's digest must be, or the file is damaged. Null where that isn't known: an earlier version noted nothing, or
 * only what came before the picture was cleaned.
 */
export const storedDigest = ({ sha256, fileSha256, isClean }: Upload): string | null =>
  fileSha256 ?? (isClean ? null : sha256);

/** Earlier versions noted none, so whoever reads their files first does it. */
export function noteDigests({ store }: Pick<Platform, "store">, digests: Map<string, string>): void {
  store.transaction(() => {
    for (const [key, sha256] of digests) {
      store.run("update uploads set fileSha256 = ? where key = ? and fileSha256 is null", sha256, key);
    }
  });
}

/**
 * An archive had the file like this. Where nobody noted how it was stored, another archive may still replace it: it may have
 * been damaged when this one was made.
 */
export function noteReturned(
  { store }: Platform,
  { key, bytes, sha256 }: Pick<Upload, "key" | "bytes"> & { sha256: string },
): void {
  const upload = findUpload({ store }, key);
  const stored = upload && storedDigest(upload);
  if (!upload || stored === sha256) return;
  const isDamaged = upload.sha256 && stored && upload.sha256 !== sha256;
  store.run(
    "update uploads set bytes = ?, fileSha256 = ?, isClean = false where key = ?",
    ...[bytes, isDamaged ? stored : sha256, key],
  );
}

/** Puts other bytes in the place of a file, such as the same picture without what phones write into it. */
export function rewriteFile({ store, files }: Platform, key: string, bytes: Uint8Array): void {
  const waitingKey = crypto.randomUUID();
  files.writeSmall(waitingKey, bytes);
  files.finish(waitingKey, key);
  // With the digest of before, the new file would count as damaged.
  store.storeInAnyCase(() =>
    store.run("update uploads set bytes = ?, fileSha256 = ? where key = ?", bytes.length, digest(bytes), key),
  );
}

type KeptFile = Pick<Upload, "clinicId" | "purpose" | "contentType">;

/** Stores a small file that came inside another request, and answers its key. */
export function keepFile(platform: Platform, about: KeptFile, bytes: Uint8Array): string {
  const key = crypto.randomUUID();
  platform.files.writeSmall(key, bytes);
  return keepReceived(platform, about, { key, bytes: bytes.length, sha256: digest(bytes) });
}

/** The same for a file that was the body of the request. */
export function keepReceived({ store, files, clock }: Platform, about: KeptFile, file: ReceivedFile): string {
  const now = clock.iso();
  store.insert("uploads", { ...about, ...file, expiresAt: now, arrivedAt: now });
  store.afterwards(() => files.finish(file.key));
  return file.key;
}

/** A removed file stays for history, but no longer takes up the clinic's room. */
export function releaseFile({ store, clock }: Platform, key: string): void {
  store.run("update uploads set releasedAt = ? where key = ?", clock.iso(), key);
}

/** Other files have taken the place of this one for good. From now on it counts as one that nobody has recorded. */
export function giveUpFile({ store, clock }: Platform, key: string): void {
  store.run(
    "update uploads set awaitsRecord = true, releasedAt = :now, expiresAt = max(expiresAt, :now) where key = :key",
    { key, now: clock.iso() },
  );
}

/** For one that came with an archive, and that no record here names. */
export function removeUpload({ store, files }: Platform, key: string): void {
  store.run("delete from uploads where key = ?", key);
  store.afterwards(() => files.remove(key));
}

/** For a file that takes the place of another, as a new logo does. There may have been none, and there may be none now. */
export function replaceFile(platform: Platform, before: string | null, after: string | null): void {
  if (before) releaseFile(platform, before);
  // It may be one that was replaced before.
  if (after) platform.store.run("update uploads set releasedAt = null where key = ?", after);
}

/** The same for a record with several files. */
export function replaceFiles(platform: Platform, before: string[], after: string[]): void {
  for (const key of before) if (!after.includes(key)) releaseFile(platform, key);
  for (const key of after) if (!before.includes(key)) replaceFile(platform, null, key);
}

/** How much room the clinic's files take, and how much they may: never more than the disk has. */
export function storageUsage({ store, files, settings }: Platform, clinicId: string): StorageUsage {
  const sum = store.get<{ used: number }>(
    `select coalesce(sum(bytes), 0) as used from uploads
     where clinicId = ? and arrivedAt is not null and releasedAt is null`,
    clinicId,
  );
  const usedBytes = sum?.used ?? 0;
  // In whole megabytes: answers that have this in them would otherwise change, and be sent anew, with every record.
  const room = MEBIBYTE * Math.max(0, Math.floor(files.roomForFiles() / MEBIBYTE));
  return { usedBytes, quotaBytes: Math.min(settings.storageQuotaBytes, usedBytes + room) };
}

/** Sends the file, or the part that the `range` header asks for. With `fileName` the browser offers to save it. */
export function sendFile(
  call: Call<unknown>,
  upload: Pick<Upload, "key" | "contentType" | "bytes">,
  fileName?: string,
): Response {
  const headers = new Headers({
    "content-type": upload.contentType,
    "x-content-type-options": "nosniff",
    "accept-ranges": "bytes",
    // Browsers may keep the file, but have to ask here each time: the next person at the device must not see it.
    "cache-control": "private, no-cache",
    // A copy that was fetched with a token is only for requests with the same one.
    vary: "authorization",
    etag: `"${upload.key}"`,
  });
  if (call.headers.get("if-none-match")?.includes(upload.key)) {
    return new Response(null, { status: 304, headers });
  }
  // Restores bring a record back also when its file is lost.
  if (call.platform.files.size(upload.key) === null) throw notFound();
  if (fileName !== undefined) headers.set("content-disposition", attachment(fileName));
  const range = readRange(call.headers.get("range"), upload.bytes);
  if (range === "outside") {
    headers.set("content-range", `bytes */${upload.bytes}`);
    return new Response(null, { status: 416, headers });
  }
  const [start, end] = range ?? [0, upload.bytes];
  if (range) headers.set("content-range", `bytes ${start}-${end - 1}/${upload.bytes}`);
  headers.set("content-length", String(end - start));
  return new Response(call.platform.files.stream(upload.key, start, end), {
    status: range ? 206 : 200,
    headers,
  });
}

/** Whoever has the address of an upload may send it. */
type Holder = { upload: Upload };

function openUpload(platform: Platform, request: Request): Upload {
  const key = new URL(request.url).pathname.split("/").at(-1) ?? "";
  const upload = findUpload(platform, key);
  if (!upload) throw new Refusal(403, "address_expired");
  return upload;
}

/** The address must be valid when the file begins to come. On a slow line the rest may take longer than that lasts. */
function checkStart({ platform, who: { upload }, headers }: Call<Holder>, start: Uint8Array): void {
  if (upload.expiresAt <= platform.clock.iso()) throw new Refusal(403, "address_expired");
  const sent = findFileType(headers.get("content-type") ?? "");
  if (sent?.type !== upload.contentType) throw new Refusal(415, "unsupported_type");
  if (start.length === 0) throw badRequest("the file is empty");
  if (!sent.kind.hasMark(start)) {
    const isPicture = sent.type.startsWith("image/");
    throw new Refusal(415, "unsupported_type", isPicture ? DAMAGED_PICTURE : {});
  }
}

function takeFile({ platform, who: { upload }, file }: Call<Holder>): { ok: true } {
  if (upload.arrivedAt) {
    // A sender whose answer was lost sends the same bytes again.
    if (file.sha256 === upload.sha256) return { ok: true };
    throw new Refusal(403, "address_used");
  }
  refuseWhenFull(platform, upload.clinicId, file.bytes);
  // The upload is known already, so no file is left behind if the server dies before this is stored.
  platform.files.finish(file.key, upload.key);
  platform.store.run(
    "update uploads set bytes = ?, sha256 = ?, arrivedAt = ? where key = ?",
    file.bytes,
    file.sha256,
    platform.clock.iso(),
    upload.key,
  );
  return { ok: true };
}

function refuseWhenFull(platform: Platform, clinicId: string, bytes: number): void {
  const usage = storageUsage(platform, clinicId);
  // Whether the disk has room is known before: the file may lie there by now.
  if (usage.usedBytes + bytes > platform.settings.storageQuotaBytes)
    throw new Refusal(507, "storage_full", usage);
}

/**
 * The header of a file that is saved under this name. The quoted name can hold only plain letters. A name with others is
 * added in full beside it.
 */
export function attachment(fileName: string): string {
  const plain = fileName
    .normalize("NFKD")
    .replace(/\p{M}/gu, "")
    .replace(/[^\x20-\x7e]|["\\/]/g, " ")
    .replace(/ +(?=[ .]|$)/g, "");
  const more = plain === fileName ? "" : `; filename*=UTF-8''${encodeURIComponent(fileName.toWellFormed())}`;
  return `attachment; filename="${plain}"${more}`;
}

/** The first byte and the one after the last; null for the whole file. */
function readRange(header: string | null, size: number): [number, number] | "outside" | null {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? "") ?? [];
  if (first === undefined || last === undefined || first + last === "") return null;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last) + 1, size) : size;
  return start < end ? [start, end] : "outside";
}
