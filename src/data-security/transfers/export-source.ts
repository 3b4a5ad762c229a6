// Where a download reads: the members of an archive that the platform has prepared.
import { staffFetch } from "../../data/requests/staff-fetch.ts";
import { checkMember } from "../archive/manifest.ts";
import type { ArchiveFetcher } from "../archive/transfer-parts.ts";

export function createExportSource(jobId: string): ArchiveFetcher {
  const ask = (member: string, init: RequestInit) => {
    // The member's name goes into the path as it stands, while the job's id is encoded, so it has
    // to be checked before the path is built.
    checkMember(member);
    const path = `/api/staff/exports/${encodeURIComponent(jobId)}/download/${member}`;
    return staffFetch(path, { ...init, cache: "no-store" });
  };
  return {
    async head(member) {
      const { status, ok, headers } = await ask(member, { method: "HEAD" });
      if (status === 404) return null;
      if (!ok) throw new Error(`HEAD ${member}: ${status}`);
      const size = headers.get("content-length") ?? "";
      // A missing header has become an empty string, which `Number` would turn into 0, as if the
      // member were empty.
      if (!/^\d+$/.test(size)) throw new Error(`HEAD ${member}: no content-length`);
      return Number(size);
    },
    async getRange(member, first, last, signal) {
      // Both ends are inclusive: 0 and 99 ask for 100 bytes.
      const answer = await ask(member, { headers: { range: `bytes=${first}-${last}` }, signal });
      // A plain 200 won't do, since a server that ignores the range sends the member from its
      // start, not from `first`.
      if (answer.status !== 206) {
        // It may be the whole member, which can have gigabytes.
        void answer.body?.cancel().catch(() => {});
        throw new Error(`range ${member} ${first}-${last}: HTTP ${answer.status}`);
      }
      return new Uint8Array(await answer.arrayBuffer());
    },
  };
}
