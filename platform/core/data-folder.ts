// Only whoever runs the platform can read what it keeps in its data folder: records, patients' files, exports. (The key
// for alerts is made private where it is written.)
import { chmodSync, closeSync, mkdirSync, openSync, readdirSync, statSync, truncateSync } from "node:fs";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { FILE_FOLDERS, PRIVATE_FILE, PRIVATE_FOLDER } from "./files.ts";
import { storeFile, storeFiles } from "./store.ts";

const SQLITE_BUSY = 5;
/** The process that had the folder may still be closing. */
const GIVEN_BACK_WITHIN_MS = 2000;

/** By folder. They stay open as long as this process lives. */
const locks = new Map<string, DatabaseSync>();

/**
 * Keeps other processes from starting on the folder: each would delete what the other has not finished yet. Answers the id of
 * the one that has it already, 0 when that isn't known, or null. The lock is SQLite's, so it ends with its process, however
 * that ends.
 */
export function takeDataFolder(dataFolder: string): number | null {
  if (locks.has(dataFolder)) return null;
  mkdirSync(dataFolder, { recursive: true, mode: PRIVATE_FOLDER });
  const file = join(dataFolder, "tavrin.lock");
  closeSync(openSync(file, "a", PRIVATE_FILE));
  try {
    return takeLock(dataFolder, file);
  } catch {
    // A power cut can damage it, and nothing in it is worth keeping. It isn't deleted: the lock of a process that still runs
    // would go with it.
    truncateSync(file);
    return takeLock(dataFolder, file);
  }
}

function takeLock(dataFolder: string, file: string): number | null {
  const lock = new DatabaseSync(file, { timeout: GIVEN_BACK_WITHIN_MS });
  try {
    lock.exec(`PRAGMA user_version = ${process.pid}; BEGIN IMMEDIATE`);
    locks.set(dataFolder, lock);
    return null;
  } catch (error) {
    const isTaken = Object(error).errcode === SQLITE_BUSY;
    const other = isTaken && lock.prepare("PRAGMA user_version").get()?.user_version;
    lock.close();
    if (!isTaken) throw error;
    return Number(other);
  }
}

/** A folder that is there already may hold other things and be open to others, so its own mode stays. */
export function prepareDataFolder(dataFolder: string): void {
  mkdirSync(dataFolder, { recursive: true, mode: PRIVATE_FOLDER });
  // SQLite gives the files that it makes beside this one the same mode.
  closeSync(openSync(storeFile(dataFolder), "a", PRIVATE_FILE));
  // Earlier versions left all these open.
  for (const file of storeFiles(dataFolder)) closeToOthers(file, PRIVATE_FILE);
  for (const name of FILE_FOLDERS) {
    const folder = join(dataFolder, name);
    if (!isOpen(folder)) continue;
    for (const file of readdirSync(folder)) closeToOthers(join(folder, file), PRIVATE_FILE);
    closeToOthers(folder, PRIVATE_FOLDER);
  }
}

const isOpen = (path: string) => ((statSync(path, { throwIfNoEntry: false })?.mode ?? 0) & 0o077) !== 0;

function closeToOthers(path: string, mode: number): void {
  if (!isOpen(path)) return;
  try {
    chmodSync(path, mode);
  } catch {
    // Some disks keep no modes, and the clinic must be able to work on those too.
  }
}
