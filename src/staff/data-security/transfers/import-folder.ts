// Where an import reads: an archive's folder on the owner's computer, through a session of the desktop app.
import { invokeDesktop } from "../../../shell/bridges/desktop-shell.ts";
import { checkMember } from "../archive/manifest.ts";

type FolderNames = {
  /** The folder, as the progress shows it. */
  directory: string;
  /** The folder, as the card shows it. */
  folder: string;
};

export type ImportFolder = Awaited<ReturnType<typeof openImportFolder>>;

export async function openImportFolder(dir: string) {
  const session = crypto.randomUUID();
  const names = await invokeDesktop<FolderNames>("t6_open_import", { session, dir });
  return {
    ...names,
    async head(member: string) {
      checkMember(member);
      const size = await invokeDesktop("t6_import_stat", { session, member });
      return typeof size === "number" ? size : null;
    },
    async getRange(member: string, first: number, last: number) {
      checkMember(member);
      const length = last - first + 1;
      const place = { session, member, offset: first, length };
      const answer = await invokeDesktop<Uint8Array | ArrayBuffer | number[]>("t6_import_read", place);
      const bytes = answer instanceof Uint8Array ? answer : new Uint8Array(answer);
      if (bytes.length !== length) throw new Error(`short local read: wanted ${length} got ${bytes.length}`);
      return bytes;
    },
    /** The SHA-256 of a part of the member's file. */
    hash: (member: string, offset: number, length: number) =>
      invokeDesktop<string>("t6_import_hash", { session, member, offset, length }),
    close: () => invokeDesktop<void>("t6_close_import", { session }),
  };
}
