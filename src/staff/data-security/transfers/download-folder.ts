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
const lockOf = (directory: string) => `tvr.archive.${directory}`;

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
    navigator.locks.request(lockOf(directory), { signal }, hold).catch(reject);
  }).catch(() => {
    throw new Error("another window of the app uses this folder — close that window first");
  });
  taken.add(directory);
}

/** Whether another window has taken the folder. */
export const isUsedElsewhere = async (directory: string): Promise<boolean> =>
  !taken.has(directory) &&
  navigator.locks.request(lockOf(directory), { ifAvailable: true }, (lock) => lock === null);

/** Resolves when the other window has given the folder back. */
export const untilGivenBack = (directory: string): Promise<void> =>
  navigator.locks.request(lockOf(directory), () => {});

/** The desktop app's session for a folder, or what opens one as soon as the folder is needed. */
type Session = string | (() => Promise<string>);
const idOf = async (session: Session) => (typeof session === "string" ? session : session());

export function createFolderSink(session: Session) {
  const ask = async <Answer>(command: string, given = {}): Promise<Answer> =>
    invokeDesktop(command, { session: await idOf(session), ...given });
  return {
    begin: (member, size) => ask<void>("t6_begin", { member, size }),
    async writeAt(member, offset, bytes) {
      const id = await idOf(session);
      const headers = { "x-t6-session": id, "x-t6-member": member, "x-t6-offset": String(offset) };
      await invokeDesktopRaw("t6_write_at", bytes, headers);
    },
    hashRange: (member, offset, length) => ask("t6_hash_range", { member, offset, length }),
    finalize: (member) => ask("t6_finalize", { member }),
    readState: () => ask("t6_state_read"),
    writeState: (json) => ask("t6_state_write", { json }),
    purge: () => ask<void>("t6_cancel"),
  } satisfies ArchiveSink;
}

/** Puts the recovery key beside the archive. It's no member, so no import ever reads it. */
export async function writeBackupKeyFile(session: Session, text: string): Promise<void> {
  const name = "backup key";
  const bytes = new TextEncoder().encode(text);
  const folder = createFolderSink(session);
  await folder.begin(name, bytes.length);
  await folder.writeAt(name, 0, bytes);
  await folder.finalize(name);
}
