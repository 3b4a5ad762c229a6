// Writes a zip file piece by piece, so that it need not fit into memory.
import { constants, crc32, deflateRawSync } from "node:zlib";

type Size = 2 | 4 | 8;

/** From these values on, zip files use longer fields, which the first version of the format didn't have. */
const MANY = 0xffff;
const FAR = 0xffff_ffff;

const VERSION = 45;
const AS_IT_IS = 0;
const DEFLATED = 8;
/** This flag says that a member's sizes come after its content. */
const SIZES_FOLLOW = 1 << 3;

export class ZipWriter {
  readonly #write: (bytes: Uint8Array) => void;
  readonly #time: Buffer;
  readonly #directory: Buffer[] = [];
  #written = 0;

  /** `clock` is the local time, written as if it were UTC: zip files know no time zones. */
  constructor(write: (bytes: Uint8Array) => void, clock: Date) {
    this.#write = write;
    const time = (clock.getUTCHours() << 11) | (clock.getUTCMinutes() << 5) | (clock.getUTCSeconds() >> 1);
    const date =
      ((clock.getUTCFullYear() - 1980) << 9) | ((clock.getUTCMonth() + 1) << 5) | clock.getUTCDate();
    this.#time = fields([time, 2], [date, 2]);
  }

  /** Compresses a member that comes in pieces. Names are plain ASCII. */
  add(name: string, pieces: Iterable<Uint8Array>): void {
    const start = this.#written;
    const kind = this.#begin(name, SIZES_FOLLOW, DEFLATED, fields([0, 4], [0, 4], [0, 4]));
    const dataStart = this.#written;
    let checksum = 0;
    let size = 0;
    for (const piece of pieces) {
      checksum = crc32(piece, checksum);
      size += piece.length;
      // Ends on a whole byte but leaves the member open, so that the next piece can follow.
      this.#put(deflateRawSync(piece, { finishFlush: constants.Z_SYNC_FLUSH }));
    }
    this.#put(deflateRawSync(new Uint8Array()));
    const sizes = fields([checksum, 4], [this.#written - dataStart, 4], [size, 4]);
    this.#put(fields([0x08074b50, 4]));
    this.#put(sizes);
    this.#list(name, kind, sizes, start);
  }

  /** For photos and other files that are already compressed. */
  addAsItIs(name: string, content: Uint8Array): void {
    const start = this.#written;
    const sizes = fields([crc32(content), 4], [content.length, 4], [content.length, 4]);
    const kind = this.#begin(name, 0, AS_IT_IS, sizes);
    this.#put(content);
    this.#list(name, kind, sizes, start);
  }

  finish(): void {
    const start = this.#written;
    this.#put(Buffer.concat(this.#directory));
    const end = this.#written;
    const size = end - start;
    const members = this.#directory.length;
    if (members >= MANY || end >= FAR) {
      this.#put(fields([0x06064b50, 4], [44, 8], [VERSION, 2], [VERSION, 2], [0, 4], [0, 4]));
      this.#put(fields([members, 8], [members, 8], [size, 8], [start, 8]));
      this.#put(fields([0x07064b50, 4], [0, 4], [end, 8], [1, 4]));
    }
    const count = Math.min(members, MANY);
    this.#put(fields([0x06054b50, 4], [0, 2], [0, 2], [count, 2], [count, 2]));
    this.#put(fields([Math.min(size, FAR), 4], [Math.min(start, FAR), 4], [0, 2]));
  }

  /** Answers the member's header fields, which the directory repeats. */
  #begin(name: string, flags: number, method: number, sizes: Buffer): Buffer {
    const kind = Buffer.concat([fields([VERSION, 2], [flags, 2], [method, 2]), this.#time]);
    const lengths = fields([name.length, 2], [0, 2]);
    this.#put(Buffer.concat([fields([0x04034b50, 4]), kind, sizes, lengths, Buffer.from(name)]));
    return kind;
  }

  #list(name: string, kind: Buffer, sizes: Buffer, start: number): void {
    const farStart = start >= FAR ? fields([1, 2], [8, 2], [start, 8]) : Buffer.alloc(0);
    this.#directory.push(
      Buffer.concat([
        fields([0x02014b50, 4], [VERSION, 2]),
        kind,
        sizes,
        fields([name.length, 2], [farStart.length, 2], [0, 2], [0, 2], [0, 2], [0, 4]),
        fields([Math.min(start, FAR), 4]),
        Buffer.from(name),
        farStart,
      ]),
    );
  }

  #put(bytes: Uint8Array): void {
    this.#written += bytes.length;
    this.#write(bytes);
  }
}

/** Writes each number in so many bytes, lowest byte first. Throws when one doesn't fit. */
function fields(...values: [value: number, size: Size][]): Buffer {
  const bytes = Buffer.alloc(values.reduce((sum, [, size]) => sum + size, 0));
  let at = 0;
  for (const [value, size] of values) {
    if (size === 8) bytes.writeBigUInt64LE(BigInt(value), at);
    else bytes.writeUIntLE(value, at, size);
    at += size;
  }
  return bytes;
}
