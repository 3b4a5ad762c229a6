// Where a download reads: the members of an archive that the platform has prepared.
import { signedInPerson } from "../../../data/requests/held-session.ts";
import { isAsking, whenQuiet } from "../../../data/requests/running-requests.ts";
import { Aborted } from "../archive/aborted.ts";
import { checkMember } from "../archive/manifest.ts";
import type { ArchiveFetcher } from "../archive/transfer-parts.ts";
import { askPlatform } from "./ask-platform.ts";

/** The longest that a download waits for whoever works meanwhile. */
const WAITS_MS = 5000;
/** After that it has the line for so long, whoever waits. */
const TURN_MS = 1000;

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

  let turnEnds = 0;
  const othersWait = () => isAsking() && performance.now() > turnEnds;
  async function letOthersGoFirst(): Promise<void> {
    if (!othersWait()) return;
    await whenQuiet(WAITS_MS);
    turnEnds = performance.now() + TURN_MS;
  }

  return {
    head: async (member) =>
      ask(member, { method: "HEAD" }, ({ status, ok, headers }) => {
        if (status === 404) return null;
        if (!ok) throw new Error(`HEAD ${member}: ${status}`);
        const size = headers.get("content-length") ?? "";
        if (!/^\d+$/.test(size)) throw new Error(`HEAD ${member}: no content-length`);
        return Number(size);
      }),
    /** On a slow line a piece takes minutes. When others wait, it is broken off, and then read on from there. */
    async getRange(member, first, last, signal) {
      const piece = new Uint8Array(last - first + 1);
      let size = 0;
      let isOver = false;
      while (!isOver) {
        await letOthersGoFirst();
        const headers = { range: `bytes=${first + size}-${last}` };
        isOver = await ask(member, { headers, signal }, async ({ status, body }) => {
          const content = body?.getReader();
          try {
            if (status !== 206) throw new Error(`range ${member} ${first}-${last}: HTTP ${status}`);
            do {
              const { value } = (await content?.read()) ?? {};
              if (!value) return true;
              piece.set(value, size);
              size += value.length;
              // A connection is used again only if the answer was read to its very end.
            } while (size === piece.length || !othersWait());
            return false;
          } finally {
            // More may follow: the rest, or the whole member, which can have gigabytes.
            void content?.cancel().catch(() => {});
          }
        });
      }
      return piece.subarray(0, size);
    },
  };
}
