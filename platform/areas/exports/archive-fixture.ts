// For tests: archives, and how the desktop app carries them to another platform.
import { expect, vi } from "vitest";
import type { ArchiveManifest } from "../../../src/data/records/administration.ts";
import { type Ask, type openClinic, origin, type Person } from "../../clinic-fixture.ts";
import type { Platform } from "../../core/platform.ts";
import { seats } from "../../seed/people.ts";
import type { Staff } from "../staff/staff-access.ts";
import { sealingKey } from "./archive.ts";
import { checkArchive } from "./check-archive.ts";
import { pack } from "./pack.ts";
import { putBack } from "./put-back.ts";

const exports = "/api/staff/exports";
const stage = "/api/staff/import/v4-stage";

export type Clinic = ReturnType<typeof openClinic>;
export type Archive = { jobId: string; recoveryKey: string };

/**
 * `choice` is spread last and can replace the scope and the format. The recovery key is taken from
 * the answer to the first request; the second must report the job as ready before anything can be
 * downloaded.
 */
export async function archiveOf(
  { as }: Clinic,
  choice: object = {},
  person: Person = "owner",
): Promise<Archive> {
  const asked = await as(person)("POST", exports, { scope: "full", format: "v4", ...choice });
  const { id: jobId, recoveryKey } = asked.body;
  expect((await as(person)("POST", `${exports}/${jobId}/resolve`)).body).toMatchObject({ status: "ready" });
  return { jobId, recoveryKey };
}

/**
 * A `Map` keeps the order of insertion, so `send` passes the members on in the order in which they
 * were fetched, the manifest first.
 */
type Downloaded = Map<string, Buffer>;

/** What the desktop app does: keeps an archive's members on the owner's computer. */
export async function download(
  from: Clinic,
  { jobId }: Archive,
  person: Person = "owner",
): Promise<Downloaded> {
  const headers = { authorization: `Bearer ${from.session(person).access_token}` };
  const members: Downloaded = new Map();
  const fetchMember = async (member: string): Promise<Buffer> => {
    const request = new Request(`${origin}${exports}/${jobId}/download/${member}`, { headers });
    const bytes = Buffer.from(await (await from.fetch(request)).arrayBuffer());
    members.set(member, bytes);
    return bytes;
  };
  // The manifest has to come first, because it tells which other members there are. An archive
  // without records has no `data.ndjson` to fetch, and of the objects only those with the status
  // "stored" are asked for.
  const manifest: ArchiveManifest = JSON.parse(String(await fetchMember("manifest.json")));
  if (manifest.data.bytes > 0) await fetchMember("data.ndjson");
  for (const { sha256, status } of manifest.objects) {
    if (status === "stored") await fetchMember(`objects/${sha256}`);
  }
  return members;
}

/** And later sends them to the staging area of a platform. */
export async function send(members: Downloaded, owner: Ask): Promise<string> {
  // The receiving platform sets the size of the chunks, not the sender.
  const { stageId, chunkBytes } = (await owner("POST", stage, { op: "open" })).body;
  for (const [member, bytes] of members) {
    // With chunks of 4 bytes, a member of 10 goes out at offsets 0, 4 and 8, the last with 2
    // bytes. The `PUT` answers aren't looked at here; `finish` states the full size and must
    // succeed.
    for (let offset = 0; offset < bytes.length; offset += chunkBytes) {
      const headers = { "x-stage-id": stageId, "x-stage-member": member, "x-stage-offset": String(offset) };
      await owner("PUT", stage, bytes.subarray(offset, offset + chunkBytes), headers);
    }
    const finished = await owner("POST", stage, { op: "finish", stageId, member, size: bytes.length });
    expect(finished.status).toBe(200);
  }
  return stageId;
}

/**
 * `person` only chooses who downloads, by default the owner. It is always the owner of the
 * receiving clinic who sends.
 */
export const carry = async (from: Clinic, archive: Archive, to: Clinic, person?: Person): Promise<string> =>
  send(await download(from, archive, person), to.as("owner"));

/** Makes an archive of the whole clinic and restores it, all in the present transaction. Throws if it doesn't come back. */
export function restoreAtOnce(platform: Platform): void {
  const { store, files } = platform;
  const { clinicId, id: seatId, userId, email, role } = seats.owner;
  const job = { id: crypto.randomUUID(), scope: "full" } as const;
  const recoveryKey = new Uint8Array(32);
  // A real one can't begin in a transaction.
  const snapshot = vi.spyOn(store, "snapshot").mockImplementation((work) => work());
  // The sealing key is derived with the job's id as salt. `checkArchive` below gets the recovery
  // key itself, not the derived one.
  const packed = pack(platform, { job, scope: { clinicId }, sealingKey: sealingKey(recoveryKey, job.id) });
  snapshot.mockRestore();
  // From the name of each member to the key of its file, the form that `checkArchive` takes.
  const members = new Map(packed.members.map(({ name, fileKey }) => [name, fileKey]));
  try {
    for (const key of members.values()) files.finish(key);
    const archive = checkArchive(platform, { members, recoveryKey, clinicId });
    // A result with `outcome` is a refusal, not an archive. It becomes an error so that nothing is
    // put back.
    if ("outcome" in archive) throw new Error(archive.outcome);
    // There is no request here to take the person from, so the owner's access and rights are put
    // together by hand for `putBack`.
    const access = {
      userId,
      email,
      sessionId: "",
      level: "aal1",
      needsSecondFactor: false,
      operator: false,
    } as const;
    const rights = { isOwner: true, isContentAdmin: true, isStudioContentAdmin: false, isOperator: false };
    const who: Staff = { clinicId, seatId, role, ...rights, operatorEmail: null, access, network: "" };
    putBack(platform, who, archive);
  } finally {
    // The archive's files are removed whether or not the restoring succeeded.
    for (const key of members.values()) files.remove(key);
  }
}
