// A small archive for tests, and a platform that serves it and takes it back.
import type { DesktopCommandBody } from "../../../../doubles/desktop.ts";
import { json, type Sent, status } from "../../../data/requests/fetch-fixture.ts";
import { digest } from "../archive/move-archive.ts";

export type Archive = Map<string, Uint8Array>;

export async function makeArchive(jobId: string): Promise<Archive> {
  // Each Arabic letter takes two bytes in UTF-8, so sizes must come from the encoded rows: 41
  // bytes here, though the text has fewer characters.
  const rows = new TextEncoder().encode('{"patient":"زينب"}\n{"patient":"Ali"}\n');
  // Pieces of 300 begin at 0, 300 and 600, with the values 0, 49 and 98. As they differ, a piece
  // put in the wrong place changes the digest.
  const photo = Uint8Array.from({ length: 700 }, (_, at) => at % 251);
  const photoDigest = await digest(photo);
  const manifest = {
    contractVersion: "v4",
    ...{ jobId, clinicId: "clinic", exportedAt: "2026-03-01T08:00:00.000Z" },
    data: { bytes: rows.length, parts: [{ partNo: 1, bytes: rows.length, sha256: await digest(rows) }] },
    objects: [{ status: "stored", sha256: photoDigest, bytes: photo.length }],
    ...{ counts: { rows: 2, objects: 1 }, bytes: { total: 745 }, recovery: { sealedBy: "recovery-key" } },
  };
  return new Map([
    ["manifest.json", new TextEncoder().encode(JSON.stringify(manifest))],
    ["data.ndjson", rows],
    [`objects/${photoDigest}`, photo],
  ]);
}

/** Answers the requests of a download. */
export function serveMember(archive: Archive, { method, url, headers }: Sent): Response {
  // What follows `/download/` is the key in the map, so `objects/…` keeps its slash.
  const bytes = archive.get(url.replace(/^.*\/download\//, ""));
  if (!bytes) return status(404);
  if (method === "HEAD") return new Response(null, { headers: { "content-length": String(bytes.length) } });
  const [first, last] = (headers.get("range") ?? "").replace("bytes=", "").split("-").map(Number);
  // A range includes its last byte but `slice` stops before its end, hence the 1: `bytes=0-299`
  // gives 300 bytes. A range beyond the end is cut to what is there.
  return new Response(bytes.slice(first, Number(last) + 1), { status: 206 });
}

/** Answers the requests of an import, and puts what arrives into `stored`. */
export async function takeMember(stored: Archive, { method, headers, init }: Sent): Promise<Response> {
  if (method === "POST") {
    const { op } = JSON.parse(String(init?.body));
    return json(op === "open" ? { stageId: "stage-1", chunkBytes: 300 } : { json: null });
  }
  const bytes = init?.body as Uint8Array;
  const member = headers.get("x-stage-member") ?? "";
  const offset = Number(headers.get("x-stage-offset"));
  const before = stored.get(member) ?? new Uint8Array();
  // Grows to fit the piece but never shrinks, so a piece sent twice only overwrites itself. With
  // 600 bytes stored, 100 more at offset 600 make 700.
  const whole = new Uint8Array(Math.max(before.length, offset + bytes.length));
  whole.set(before);
  whole.set(bytes, offset);
  stored.set(member, whole);
  // The digest is of this piece alone, not of the member so far.
  return json({ sha256: await digest(bytes) });
}

/** The desktop app's files, in memory. `files` holds what a download writes, or what an import reads. */
export function runInMemory(files: Archive) {
  return async (command: string, body: DesktopCommandBody, headers: Record<string, string> = {}) => {
    // Bytes as the body are a write. It replaces the whole member whatever its offset, so a member
    // has to arrive in one piece.
    if (body instanceof Uint8Array) return void files.set(headers["x-t6-member"] ?? "", body);
    const { member, offset = 0, length } = body as { member: string; offset?: number; length: number };
    const bytes = files.get(member);
    if (command === "t6_import_stat") return bytes?.length ?? null;
    if (command === "t6_import_read") return bytes?.slice(offset, offset + length);
    // Serves every command with `_hash` in its name. An absent member gets the digest of no bytes
    // rather than an error.
    if (command.includes("_hash")) return digest(bytes?.slice(offset, offset + length) ?? new Uint8Array());
    // Other commands, such as `t6_begin` or `t6_state_read`, change nothing, so no resume state is
    // kept.
    return null;
  };
}
