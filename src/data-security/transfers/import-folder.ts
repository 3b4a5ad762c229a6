// Where an import reads: an archive's folder on the owner's computer, through a session of the desktop app.
import { invokeDesktop } from "../../shell/bridges/desktop-shell.ts";
import type { ArchiveFetcher } from "../archive/transfer-parts.ts";
import { checkMember } from "./check-member.ts";

export type ImportFolder = ArchiveFetcher & {
  /** The folder, as the progress shows it. */
  directory: string;
  /** The folder, as the card shows it. */
  folder: string;
  /** The SHA-256 of a part of the member's file. */
  hash(member: string, offset: number, length: number): Promise<string>;
  close(): Promise<void>;
};

export async function openImportFolder(dir: string): Promise<ImportFolder> {
  const session = crypto.randomUUID();
  const names = await invokeDesktop<Pick<ImportFolder, "directory" | "folder">>("t6_open_import", {
    session,
    dir,
  });
  return {
    ...names,
    async head(member) {
      checkMember(member);
      const size = await invokeDesktop("t6_import_stat", { session, member });
      return typeof size === "number" ? size : null;
    },
    async getRange(member, first, last, signal) {
      checkMember(member);
      if (signal.aborted) throw new DOMException("aborted", "AbortError");
      const length = last - first + 1;
      const answer = await invokeDesktop<Uint8Array | ArrayBuffer | number[]>("t6_import_read", {
        ...{ session, member, offset: first, length },
      });
      const bytes = answer instanceof Uint8Array ? answer : new Uint8Array(answer);
      if (bytes.length !== length) throw new Error(`short local read: wanted ${length} got ${bytes.length}`);
      return bytes;
    },
    hash: (member, offset, length) => invokeDesktop("t6_import_hash", { session, member, offset, length }),
    close: () => invokeDesktop("t6_close_import", { session }),
  };
}
