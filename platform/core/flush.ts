// Without a flush, a file that was written is empty after a power cut, for up to half a minute: the system keeps its bytes in
// memory. The entry in its folder is flushed apart from them.
import { closeSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { open } from "node:fs/promises";
import { dirname } from "node:path";
import { MEBIBYTE } from "./file-kinds.ts";

/**
 * Large files are flushed whenever they have grown by this much: while a slow disk takes in more, no record of anybody can be
 * stored.
 */
export const FLUSHED_AT_ONCE = 16 * MEBIBYTE;

/** Windows flushes a file only for whoever may write into it. */
const TO_WRITE = "r+";

export function flushFile(path: string): void {
  const file = openSync(path, TO_WRITE);
  try {
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
}

/** So that the names in it last too: of files that are new there, or were moved. */
export function flushFolder(path: string): void {
  try {
    const folder = openSync(path, "r");
    try {
      fsyncSync(folder);
    } finally {
      closeSync(folder);
    }
  } catch (error) {
    if (!isRefusedForFolders(error)) throw error;
  }
}

/** Both for a new file, while other requests go on: a large one takes seconds on a slow disk. */
export async function flushNewFile(path: string): Promise<void> {
  await using file = await open(path, TO_WRITE);
  await file.sync();
  try {
    await using folder = await open(dirname(path), "r");
    await folder.sync();
  } catch (error) {
    if (!isRefusedForFolders(error)) throw error;
  }
}

/** Windows and some file systems do it by themselves, and refuse whoever asks for it. */
const isRefusedForFolders = (error: unknown) => ["EINVAL", "EPERM", "EISDIR"].includes(Object(error).code);

/** Whatever happens meanwhile, the file then has either this text or what it had before. */
export function writeWhole(path: string, text: string, mode: number): void {
  const unfinished = `${path}.new`;
  rmSync(unfinished, { force: true });
  writeFileSync(unfinished, text, { mode, flush: true });
  renameSync(unfinished, path);
  flushFolder(dirname(path));
}
