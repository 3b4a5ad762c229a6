// The bytes of uploaded files, by key: one file each in a folder, or in memory without one. Only the platform makes
// keys: a text from outside is looked up in the store first and never used as a file's name.
//
// Whatever may take a while, or fail in the middle, is written among the unfinished files, which have a folder of their
// own. `finish` moves it to the others. The platform's next start deletes what was left unfinished.
//
// A record that names a file must not outlast it in a power cut. So whoever writes a file flushes its bytes before the
// transaction, or in it if there are few, and the store flushes the changed folders before it commits.
import { createHash } from "node:crypto";
import {
  closeSync,
  constants,
  createReadStream,
  fstatSync,
  ftruncateSync,
  mkdirSync,
  openSync,
  readdirSync,
  readSync,
  renameSync,
  rmSync,
  statfsSync,
  statSync,
  writeFileSync,
  writeSync,
} from "node:fs";
import { dirname, join } from "node:path";
import { MEBIBYTE } from "./file-kinds.ts";
import { flushFile, flushFolder, flushNewFile } from "./flush.ts";
import { Refusal } from "./refusal.ts";
import type { ReceivedFile } from "./request-body.ts";

const PIECE_BYTES = MEBIBYTE;

/** The last room on the disk is for the records: a disk full of photos must not keep anybody from booking or billing. */
const ROOM_FOR_RECORDS = 200 * MEBIBYTE;

/** Files in memory are for tests, which see a large disk. */
const ROOM_IN_MEMORY = MEBIBYTE ** 2;

/** Only whoever runs the platform reads patients' files. */
export const PRIVATE_FILE = 0o600;
export const PRIVATE_FOLDER = 0o700;

/** In the data folder. */
export const FILE_FOLDERS = ["files", "unfinished"] as const;

export const DISK_FULL = "disk_full";
export const diskFull = () => new Refusal(507, DISK_FULL);

/** What SQLite says when it can't write, and when it can't even open its store. */
const SQLITE_HAS_NO_ROOM = [13, 4874];

export function isDiskFull(error: unknown): boolean {
  const { code, errcode } = Object(error);
  return code === "ENOSPC" || SQLITE_HAS_NO_ROOM.includes(errcode);
}

/** With other signs, a key could lead out of its folder. */
const KEY = /^[\w-]+$/;

/** By this a file is recognised: SHA-256, in hexadecimal. */
export const digest = (bytes: Uint8Array): string => createHash("sha256").update(bytes).digest("hex");

export class Files {
  readonly #finished: string;
  readonly #unfinished: string;
  /** By path; null when the files are on the disk. */
  readonly #memory: Map<string, Uint8Array> | null;
  /** In these, names were added or moved since the last flush. */
  readonly #changedFolders = new Set<string>();

  constructor(dataFolder: string | null) {
    this.#memory = dataFolder === null ? new Map() : null;
    const [finished, unfinished] = FILE_FOLDERS;
    this.#finished = join(dataFolder ?? "", finished);
    this.#unfinished = join(dataFolder ?? "", unfinished);
    this.#makeFolders();
  }

  #makeFolders(): void {
    if (this.#memory) return;
    for (const folder of [this.#finished, this.#unfinished]) {
      const isNew = mkdirSync(folder, { recursive: true, mode: PRIVATE_FOLDER });
      if (isNew) this.#changedFolders.add(dirname(folder));
    }
  }

  /** For the store, before it commits what names the files. A folder that fails must not fail all later work too. */
  flushFolders(): void {
    const changed = [...this.#changedFolders];
    this.#changedFolders.clear();
    for (const folder of changed) flushFolder(folder);
  }

  /** How much may still be written on the disk. */
  freeBytes(): number {
    if (this.#memory) return ROOM_IN_MEMORY;
    const { bavail, bsize } = statfsSync(this.#finished);
    return bavail * bsize;
  }

  /** How much of that is for files; less than nothing once records use their own room. */
  roomForFiles(): number {
    return this.freeBytes() - ROOM_FOR_RECORDS;
  }

  refuseWhenFull(bytes: number): void {
    if (bytes > this.roomForFiles()) throw diskFull();
  }

  /** Begins an unfinished file with these bytes. */
  writeUnfinished(key: string, bytes: Uint8Array): void {
    this.refuseWhenFull(bytes.length);
    this.#write(key, bytes, false);
  }

  /** The same for a small file that comes with a record. It is flushed, and may use the room that is kept for records. */
  writeSmall(key: string, bytes: Uint8Array): void {
    this.#write(key, bytes, true);
    if (!this.#memory) this.#changedFolders.add(this.#unfinished);
  }

  #write(key: string, bytes: Uint8Array, flush: boolean): void {
    const path = pathIn(this.#unfinished, key);
    if (this.#memory) this.#memory.set(path, bytes);
    else this.#orRemove(path, () => writeFileSync(path, bytes, { mode: PRIVATE_FILE, flush }));
  }

  /** Adds to the end of an unfinished file, for those that are too large to hold in memory. */
  appendUnfinished(key: string, bytes: Uint8Array): void {
    this.refuseWhenFull(bytes.length);
    const path = pathIn(this.#unfinished, key);
    if (this.#memory) {
      this.#memory.set(path, Buffer.concat([this.#memory.get(path) ?? new Uint8Array(), bytes]));
      return;
    }
    // Fails when the file is gone: another one would lack the beginning.
    const file = openSync(path, constants.O_WRONLY | constants.O_APPEND);
    try {
      this.#orRemove(path, () => writeFileSync(file, bytes));
    } finally {
      closeSync(file);
    }
  }

  /** For files that another thread has written, all at once: the one that records them must not wait for the disk. */
  flushUnfinished(keys: string[]): void {
    if (this.#memory) return;
    try {
      for (const key of keys) flushFile(pathIn(this.#unfinished, key));
      flushFolder(this.#unfinished);
    } catch (error) {
      throw asRefusal(error);
    }
  }

  /** For a file that has come in pieces. Others go on meanwhile. */
  flushReceived = (key: string): Promise<void> => this.#flush(pathIn(this.#unfinished, key));

  /** The same for one that `writeAt` has written into. */
  flushWritten = (key: string): Promise<void> => this.#flush(pathIn(this.#finished, key));

  async #flush(path: string): Promise<void> {
    if (this.#memory) return;
    try {
      await flushNewFile(path);
    } catch (error) {
      throw asRefusal(error);
    }
  }

  /** A write that fails leaves nothing behind. */
  #orRemove(path: string, write: () => void): void {
    try {
      write();
    } catch (error) {
      rmSync(path, { force: true });
      throw asRefusal(error);
    }
  }

  readUnfinished(key: string): Uint8Array<ArrayBuffer> {
    return this.#read(pathIn(this.#unfinished, key));
  }

  /** Moves an unfinished file to the others, where it takes the place of one that already has the new key. */
  finish(key: string, newKey = key): void {
    const path = pathIn(this.#unfinished, key);
    const newPath = pathIn(this.#finished, newKey);
    if (!this.#memory) {
      renameSync(path, newPath);
      this.#changedFolders.add(this.#finished);
      return;
    }
    const bytes = this.#memory.get(path);
    if (!bytes) throw new Error(`there is no unfinished file ${key}`);
    this.#memory.delete(path);
    this.#memory.set(newPath, bytes);
  }

  /** For other programs. Null in memory, which they can't reach, and for a lost file. */
  pathOf(key: string): string | null {
    return this.#memory || this.size(key) === null ? null : pathIn(this.#finished, key);
  }

  /** Where another program may write. What it leaves there is deleted at the next start, unless it is taken in. */
  newPath(): string {
    return join(this.#unfinished, crypto.randomUUID());
  }

  /** Makes an unfinished file of one that another program has written there and flushed. Others go on meanwhile. */
  async takeIn(path: string): Promise<ReceivedFile> {
    const key = crypto.randomUUID();
    const newPath = pathIn(this.#unfinished, key);
    renameSync(path, newPath);
    this.#changedFolders.add(this.#unfinished);
    const hash = createHash("sha256");
    let bytes = 0;
    for await (const piece of createReadStream(newPath, { highWaterMark: PIECE_BYTES })) {
      hash.update(piece);
      bytes += piece.length;
    }
    return { key, bytes, sha256: hash.digest("hex") };
  }

  removeUnfinished(key: string): void {
    this.#remove(pathIn(this.#unfinished, key));
  }

  unfinishedKeys(): string[] {
    return this.#memory ? [] : readdirSync(this.#unfinished);
  }

  /** Other programs write there too, so some names may be no keys. */
  removeAllUnfinished(): void {
    for (const name of this.unfinishedKeys()) rmSync(join(this.#unfinished, name), { force: true });
  }

  write(key: string, bytes: Uint8Array): void {
    this.writeSmall(key, bytes);
    this.finish(key);
  }

  /** Writes into a file, or beyond its end, for those that come in pieces which may be sent again. */
  writeAt(key: string, start: number, bytes: Uint8Array): void {
    this.refuseWhenFull(bytes.length);
    const path = pathIn(this.#finished, key);
    if (this.#memory) {
      const before = this.#memory.get(path) ?? new Uint8Array();
      const after = new Uint8Array(Math.max(before.length, start + bytes.length));
      after.set(before);
      after.set(bytes, start);
      this.#memory.set(path, after);
      return;
    }
    const file = openSync(path, constants.O_RDWR | constants.O_CREAT, PRIVATE_FILE);
    const { size } = fstatSync(file);
    try {
      let written = 0;
      while (written < bytes.length) {
        written += writeSync(file, bytes, written, bytes.length - written, start + written);
      }
    } catch (error) {
      ftruncateSync(file, size);
      throw asRefusal(error);
    } finally {
      closeSync(file);
    }
  }

  /** Null when there is no such file, or can't be. */
  size(key: string): number | null {
    if (!KEY.test(key)) return null;
    const path = join(this.#finished, key);
    if (this.#memory) return this.#memory.get(path)?.length ?? null;
    return statSync(path, { throwIfNoEntry: false })?.size ?? null;
  }

  /** The bytes from `start` up to, but without, `end`. */
  read(key: string, start = 0, end = Number.POSITIVE_INFINITY): Uint8Array<ArrayBuffer> {
    return this.#read(pathIn(this.#finished, key), start, end);
  }

  #read(path: string, start = 0, end = Number.POSITIVE_INFINITY): Uint8Array<ArrayBuffer> {
    if (this.#memory) return new Uint8Array(this.#memory.get(path) ?? []).slice(start, end);
    const file = openSync(path, "r");
    try {
      return readPiece(file, start, Math.min(end, fstatSync(file).size));
    } finally {
      closeSync(file);
    }
  }

  /**
   * The same bytes as a stream, read only as fast as they are taken. It goes on when the file is removed meanwhile, as
   * expired exports are, which may take hours to fetch.
   */
  stream(key: string, start: number, end: number): ReadableStream<Uint8Array<ArrayBuffer>> {
    if (this.size(key) === null) throw new Error(`the file ${key} is lost`);
    if (this.#memory) return new Blob([this.read(key, start, end)]).stream();
    const path = pathIn(this.#finished, key);
    let file: number | undefined;
    const close = () => {
      if (file !== undefined) closeSync(file);
    };
    return new ReadableStream(
      {
        pull(controller) {
          file ??= openSync(path, "r");
          const piece = readPiece(file, start, Math.min(start + PIECE_BYTES, end));
          start += piece.length;
          if (piece.length > 0) return controller.enqueue(piece);
          close();
          controller.close();
        },
        cancel: close,
      },
      // Opens nothing for a request that only asks for the headers.
      { highWaterMark: 0 },
    );
  }

  remove(key: string): void {
    this.#remove(pathIn(this.#finished, key));
  }

  #remove(path: string): void {
    if (this.#memory) this.#memory.delete(path);
    else rmSync(path, { force: true });
  }

  clear(): void {
    this.#memory?.clear();
    if (this.#memory) return;
    for (const folder of [this.#finished, this.#unfinished]) rmSync(folder, { recursive: true, force: true });
    this.#makeFolders();
  }
}

function pathIn(folder: string, key: string): string {
  if (!KEY.test(key)) throw new Error(`“${key}” is no key of a file`);
  return join(folder, key);
}

/** The disk may have become full after it was looked at. */
const asRefusal = (error: unknown) => (isDiskFull(error) ? diskFull() : error);

/** Fewer bytes where the file ends. */
function readPiece(file: number, start: number, end: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(Math.max(0, end - start));
  let read = 0;
  while (read < bytes.length) {
    const more = readSync(file, bytes, read, bytes.length - read, start + read);
    if (more === 0) break;
    read += more;
  }
  return bytes.subarray(0, read);
}
