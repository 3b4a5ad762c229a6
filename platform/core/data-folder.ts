// Only whoever runs the platform can read what it keeps in its data folder: records, patients' files, exports. (The key
// for alerts is made private where it is written.)
import { chmodSync, closeSync, mkdirSync, openSync, readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import { FILE_FOLDERS, PRIVATE_FILE, PRIVATE_FOLDER } from "./files.ts";
import { storeFile } from "./store.ts";

/** A folder that is there already may hold other things and be open to others, so its own mode stays. */
export function prepareDataFolder(dataFolder: string): void {
  mkdirSync(dataFolder, { recursive: true, mode: PRIVATE_FOLDER });
  const store = storeFile(dataFolder);
  // SQLite gives the files that it makes beside this one the same mode.
  closeSync(openSync(store, "a", PRIVATE_FILE));
  // Earlier versions left all these open.
  for (const file of [store, `${store}-wal`, `${store}-shm`]) closeToOthers(file, PRIVATE_FILE);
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
