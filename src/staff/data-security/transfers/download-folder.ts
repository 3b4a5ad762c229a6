// Where a download writes: a folder on the owner's computer, through a session of the desktop app. The app keeps the resume
// state too, so a download goes on after an interruption when the same folder is chosen again.
import { invokeDesktop, invokeDesktopRaw } from "../../../shell/bridges/desktop-shell.ts";
import type { ArchiveSink } from "../archive/transfer-parts.ts";

export type DownloadFolder = {
  session: string;
  /** The folder, as the person knows it. */
  directory: string;
};

export async function openDownloadFolder(destDir: string, jobId: string): Promise<DownloadFolder> {
  const folder = await invokeDesktop<DownloadFolder>("t6_open_session", { destDir, jobId });
  await takeFolder(folder.directory);
  return folder;
}

/** The folders that this window has taken. It gives them back when it is closed. */
const taken = new Set<string>();

/** Two windows would begin each other's files anew, or delete them, while one of them says that all is complete. */
async function takeFolder(directory: string): Promise<void> {
  if (taken.has(directory)) return;
  // A window that has just been closed gives its folders back a moment later.
  const signal = AbortSignal.timeout(1000);
  await new Promise<void>((resolve, reject) => {
    const hold = () => {
      resolve();
      return new Promise(() => {});
    };
    navigator.locks.request(`tvr.archive.${directory}`, { signal }, hold).catch(reject);
  }).catch(() => {
    throw new Error("another window of the app uses this folder — close that window first");
  });
  taken.add(directory);
}

export const createFolderSink = (session: string) =>
  ({
    begin: (member, size) => invokeDesktop("t6_begin", { session, member, size }),
    async writeAt(member, offset, bytes) {
      const headers = { "x-t6-session": session, "x-t6-member": member, "x-t6-offset": String(offset) };
      await invokeDesktopRaw("t6_write_at", bytes, headers);
    },
    hashRange: (member, offset, length) =>
      invokeDesktop("t6_hash_range", { session, member, offset, length }),
    finalize: (member) => invokeDesktop("t6_finalize", { session, member }),
    readState: () => invokeDesktop("t6_state_read", { session }),
    writeState: (json) => invokeDesktop("t6_state_write", { session, json }),
    purge: () => invokeDesktop("t6_cancel", { session }),
  }) satisfies ArchiveSink;

/** Puts the recovery key beside the archive. It's no member, so no import ever reads it. */
export async function writeBackupKeyFile(session: string, text: string): Promise<void> {
  const name = "backup key";
  const bytes = new TextEncoder().encode(text);
  const folder = createFolderSink(session);
  await folder.begin(name, bytes.length);
  await folder.writeAt(name, 0, bytes);
  await folder.finalize(name);
}
