// Reads a request's body, and never more of it than is allowed.
import { createHash } from "node:crypto";
import { MAGIC_HEAD_BYTES } from "../../src/data/tables/media-formats.ts";
import { MEBIBYTE } from "./file-kinds.ts";
import type { Files } from "./files.ts";
import { FLUSHED_AT_ONCE } from "./flush.ts";
import { badRequest, Refusal } from "./refusal.ts";

/** For people who are signed in. Larger bodies would keep everybody waiting while they are parsed. */
export const MAX_FIELDS_BYTES = 4 * MEBIBYTE;
/** For what anybody may send, such as a sign-in: some megabytes of brackets take half a second to parse. */
export const MAX_STRANGERS_BYTES = MEBIBYTE / 16;

export async function readBytes(request: Request, maxBytes: number): Promise<Uint8Array> {
  const pieces: Uint8Array[] = [];
  for await (const piece of piecesOf(request, maxBytes)) pieces.push(piece);
  return Buffer.concat(pieces);
}

async function* piecesOf(request: Request, maxBytes: number): AsyncGenerator<Uint8Array> {
  const tooLarge = () => new Refusal(413, "too_large", { maxBytes });
  if (Number(request.headers.get("content-length")) > maxBytes) throw tooLarge();
  let size = 0;
  try {
    for await (const piece of request.body ?? []) {
      // Counted as well, because a body may come without its length.
      size += piece.length;
      if (size > maxBytes) throw tooLarge();
      yield piece;
    }
  } catch (error) {
    // The sender hung up in the middle. Nobody reads this answer, and nothing is wrong here.
    if ((error as NodeJS.ErrnoException).code === "ECONNRESET") throw new Refusal(400, "incomplete");
    throw error;
  }
}

/** A body that lies among the unfinished files, unless only its digest was wanted. */
export type ReceivedFile = { key: string; bytes: number; sha256: string };

/**
 * Writes a body into an unfinished file as it comes, so that a large one is never in memory as a whole. `checkStart` gets
 * its first bytes, or all if there are few, and may refuse it before the rest has come. Without `files` the body is only
 * looked at. With `isKept` it outlasts a power cut.
 */
export async function receiveFile(
  request: Request,
  files: Files | null,
  maxBytes: number,
  checkStart: (start: Uint8Array) => void = () => {},
  isKept = true,
): Promise<ReceivedFile> {
  files?.refuseWhenFull(Number(request.headers.get("content-length")));
  const key = crypto.randomUUID();
  const hash = createHash("sha256");
  let bytes = 0;
  let unflushed = 0;
  let start = new Uint8Array();
  files?.writeUnfinished(key, start);
  try {
    for await (const piece of piecesOf(request, maxBytes)) {
      const isStart = bytes < MAGIC_HEAD_BYTES;
      bytes += piece.length;
      if (isStart) {
        start = Buffer.concat([start, piece.subarray(0, MAGIC_HEAD_BYTES)]);
        if (bytes >= MAGIC_HEAD_BYTES) checkStart(start);
      }
      hash.update(piece);
      files?.appendUnfinished(key, piece);
      unflushed += piece.length;
      if (unflushed < FLUSHED_AT_ONCE) continue;
      await files?.flushReceived(key);
      unflushed = 0;
    }
    if (bytes < MAGIC_HEAD_BYTES) checkStart(start);
    if (isKept) await files?.flushReceived(key);
  } catch (error) {
    files?.removeUnfinished(key);
    throw error;
  }
  return { key, bytes, sha256: hash.digest("hex") };
}

/** No form has nearly as many. SQLite reads JSON of 1000 levels, and an archive with a deeper record can't be restored. */
const MAX_LEVELS = 100;

const hasMoreLevels = (value: unknown, levels: number): boolean =>
  typeof value === "object" &&
  value !== null &&
  (levels === 0 || Object.values(value).some((inner) => hasMoreLevels(inner, levels - 1)));

/** The fields of a JSON body; none for an empty one. */
export function parseFields(bytes: Uint8Array): Record<string, unknown> {
  const text = new TextDecoder().decode(bytes);
  if (text.trim() === "") return {};
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    throw new Refusal(400, "bad_json");
  }
  if (typeof value !== "object" || value === null || Array.isArray(value)) {
    throw badRequest("the body must be a JSON object");
  }
  if (hasMoreLevels(value, MAX_LEVELS)) throw badRequest("the body is nested too deeply");
  return value as Record<string, unknown>;
}

/** The fields of a form that a browser sends without a script. */
export const readForm = async (request: Request): Promise<URLSearchParams> =>
  new URLSearchParams(new TextDecoder().decode(await readBytes(request, MAX_STRANGERS_BYTES)));
