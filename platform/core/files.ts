// The bytes of uploaded files, by key: one file each in a folder, or in memory without one. Only the platform makes
// keys: a text from outside is looked up in the store first and never used as a file's name.
import {
  appendFileSync,
  closeSync,
  constants,
  fstatSync,
  mkdirSync,
  openSync,
  readSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
  writeSync,
} from "node:fs";
import { join } from "node:path";

const PIECE_BYTES = 1024 * 1024;

export const filesFolder = (dataFolder: string) => join(dataFolder, "files");

export class Files {
  readonly #folder: string | null;
  readonly #memory = new Map<string, Uint8Array>();

  constructor(folder: string | null) {
    this.#folder = folder;
    if (folder) mkdirSync(folder, { recursive: true });
  }

  write(key: string, bytes: Uint8Array): void {
    if (this.#folder) writeFileSync(join(this.#folder, key), bytes);
    else this.#memory.set(key, bytes);
  }

  /** Adds to the end, for files that are too large to hold in memory. */
  append(key: string, bytes: Uint8Array): void {
    if (this.#folder) appendFileSync(join(this.#folder, key), bytes);
    else this.#memory.set(key, Buffer.concat([this.#memory.get(key) ?? new Uint8Array(), bytes]));
  }

  /** Writes into a file, or beyond its end, for those that come in pieces which may be sent again. */
  writeAt(key: string, start: number, bytes: Uint8Array): void {
    if (!this.#folder) {
      const before = this.#memory.get(key) ?? new Uint8Array();
      const after = new Uint8Array(Math.max(before.length, start + bytes.length));
      after.set(before);
      after.set(bytes, start);
      this.#memory.set(key, after);
      return;
    }
    const file = openSync(join(this.#folder, key), constants.O_RDWR | constants.O_CREAT);
    try {
      let written = 0;
      while (written < bytes.length) {
        written += writeSync(file, bytes, written, bytes.length - written, start + written);
      }
    } finally {
      closeSync(file);
    }
  }

  /** Takes the place of a file that already has the new key. */
  rename(key: string, newKey: string): void {
    if (this.#folder) {
      renameSync(join(this.#folder, key), join(this.#folder, newKey));
      return;
    }
    this.#memory.set(newKey, this.#memory.get(key) ?? new Uint8Array());
    this.#memory.delete(key);
  }

  /** Null when there is no such file. */
  size(key: string): number | null {
    if (!this.#folder) return this.#memory.get(key)?.length ?? null;
    return statSync(join(this.#folder, key), { throwIfNoEntry: false })?.size ?? null;
  }

  /** The bytes from `start` up to, but without, `end`. */
  read(key: string, start = 0, end = Number.POSITIVE_INFINITY): Uint8Array<ArrayBuffer> {
    if (!this.#folder) return new Uint8Array(this.#memory.get(key) ?? []).slice(start, end);
    const file = openSync(join(this.#folder, key), "r");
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
    if (!this.#folder) return new Blob([this.read(key, start, end)]).stream();
    const path = join(this.#folder, key);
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
    if (this.#folder) rmSync(join(this.#folder, key), { force: true });
    else this.#memory.delete(key);
  }

  clear(): void {
    this.#memory.clear();
    if (!this.#folder) return;
    rmSync(this.#folder, { recursive: true, force: true });
    mkdirSync(this.#folder, { recursive: true });
  }
}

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
