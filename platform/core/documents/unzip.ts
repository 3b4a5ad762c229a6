// Unpacks a zip file that somebody sent. A small one can hold gigabytes, and the sizes that it names can be wrong, so what
// comes out is counted.
import { inflateRawSync } from "node:zlib";

const PART = 0x02014b50;
const AS_IT_IS = 0;
const DEFLATED = 8;

/** The parts by name. Throws when the file is damaged, or when more than `maxBytes` come out. */
export function unzip(bytes: Uint8Array, maxBytes: number): Map<string, Buffer> {
  const zip = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length);
  const parts = new Map<string, Buffer>();
  let left = maxBytes;
  // The list of the parts stands at the end.
  let entry = zip.readUInt32LE(zip.lastIndexOf("PK\x05\x06") + 16);
  while (zip.readUInt32LE(entry) === PART) {
    const method = zip.readUInt16LE(entry + 10);
    const nameEnd = entry + 46 + zip.readUInt16LE(entry + 28);
    const start = zip.readUInt32LE(entry + 42);
    const data = start + 30 + zip.readUInt16LE(start + 26) + zip.readUInt16LE(start + 28);
    const packed = zip.subarray(data, data + zip.readUInt32LE(entry + 20));
    const part = unpack(packed, method, left);
    left -= part.length;
    if (left <= 0) throw new RangeError("the unpacked file is too large");
    parts.set(zip.toString("utf8", entry + 46, nameEnd), part);
    entry = nameEnd + zip.readUInt16LE(entry + 30) + zip.readUInt16LE(entry + 32);
  }
  return parts;
}

function unpack(packed: Buffer, method: number, maxOutputLength: number): Buffer {
  if (method === AS_IT_IS) return packed;
  if (method !== DEFLATED) throw new Error("the file is packed in an unknown way");
  return inflateRawSync(packed, { maxOutputLength });
}
