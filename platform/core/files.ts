// The bytes of uploaded files, by key: one file each in a folder, or in memory when there is none. Keys are
// made by the platform; a text from outside is looked up in the store first and never used as a name.
import { closeSync, mkdirSync, openSync, readSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";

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

  /** The bytes from `start` up to, but without, `end`. */
  read(key: string, start = 0, end = Number.POSITIVE_INFINITY): Uint8Array<ArrayBuffer> {
    if (!this.#folder) return new Uint8Array(this.#memory.get(key) ?? []).slice(start, end);
    const path = join(this.#folder, key);
    const bytes = new Uint8Array(Math.max(0, Math.min(end, statSync(path).size) - start));
    const file = openSync(path, "r");
    try {
      let read = 0;
      while (read < bytes.length) {
        const more = readSync(file, bytes, read, bytes.length - read, start + read);
        if (more === 0) break;
        read += more;
      }
      return bytes;
    } finally {
      closeSync(file);
    }
  }

  clear(): void {
    this.#memory.clear();
    if (!this.#folder) return;
    rmSync(this.#folder, { recursive: true, force: true });
    mkdirSync(this.#folder, { recursive: true });
  }
}
