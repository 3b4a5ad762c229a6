// For tests: archives, and how the desktop app carries them to another platform.
import { expect } from "vitest";
import type { ArchiveManifest } from "../../../src/data/records/administration.ts";
import { type Ask, type openClinic, origin, type Person } from "../../clinic-fixture.ts";

const exports = "/api/staff/exports";
const stage = "/api/staff/import/v4-stage";

export type Clinic = ReturnType<typeof openClinic>;
export type Archive = { jobId: string; recoveryKey: string };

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
  const manifest: ArchiveManifest = JSON.parse(String(await fetchMember("manifest.json")));
  if (manifest.data.bytes > 0) await fetchMember("data.ndjson");
  for (const { sha256, status } of manifest.objects) {
    if (status === "stored") await fetchMember(`objects/${sha256}`);
  }
  return members;
}

/** And later sends them to the staging area of a platform. */
export async function send(members: Downloaded, owner: Ask): Promise<string> {
  const { stageId, chunkBytes } = (await owner("POST", stage, { op: "open" })).body;
  for (const [member, bytes] of members) {
    for (let offset = 0; offset < bytes.length; offset += chunkBytes) {
      const headers = { "x-stage-id": stageId, "x-stage-member": member, "x-stage-offset": String(offset) };
      await owner("PUT", stage, bytes.subarray(offset, offset + chunkBytes), headers);
    }
    const finished = await owner("POST", stage, { op: "finish", stageId, member, size: bytes.length });
    expect(finished.status).toBe(200);
  }
  return stageId;
}

export const carry = async (from: Clinic, archive: Archive, to: Clinic, person?: Person): Promise<string> =>
  send(await download(from, archive, person), to.as("owner"));
