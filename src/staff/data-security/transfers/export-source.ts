// Where a download reads: the members of an archive that the platform has prepared.
import { signedInPerson } from "../../../data/requests/held-session.ts";
import { Aborted } from "../archive/aborted.ts";
import { checkMember } from "../archive/manifest.ts";
import type { ArchiveFetcher } from "../archive/transfer-parts.ts";
import { askPlatform } from "./ask-platform.ts";

export function createExportSource(jobId: string): ArchiveFetcher {
  const person = signedInPerson();
  const ask = <Answer>(
    member: string,
    init: RequestInit,
    read: (response: Response) => Answer | Promise<Answer>,
  ) => {
    checkMember(member);
    // Somebody may have signed out in another window. Nothing is fetched in the next person's name.
    if (signedInPerson() !== person) throw new Aborted();
    const path = `/api/staff/exports/${encodeURIComponent(jobId)}/download/${member}`;
    return askPlatform(path, { ...init, cache: "no-store" }, read);
  };
  return {
    head: async (member) =>
      ask(member, { method: "HEAD" }, ({ status, ok, headers }) => {
        if (status === 404) return null;
        if (!ok) throw new Error(`HEAD ${member}: ${status}`);
        const size = headers.get("content-length") ?? "";
        if (!/^\d+$/.test(size)) throw new Error(`HEAD ${member}: no content-length`);
        return Number(size);
      }),
    getRange: async (member, first, last, signal) =>
      ask(member, { headers: { range: `bytes=${first}-${last}` }, signal }, async (answer) => {
        if (answer.status !== 206) {
          // It may be the whole member, which can have gigabytes.
          void answer.body?.cancel().catch(() => {});
          throw new Error(`range ${member} ${first}-${last}: HTTP ${answer.status}`);
        }
        return new Uint8Array(await answer.arrayBuffer());
      }),
  };
}
