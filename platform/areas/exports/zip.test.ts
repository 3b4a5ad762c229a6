/*
 * Writes more empty members than 16 bits can count, then reads the closing records back by their
 * offsets.
 */
import { expect, test } from "vitest";
import { ZipWriter } from "./zip.ts";

test("a zip gives the number of its members, even above the limit of the format's first version", () => {
  const pieces: Uint8Array[] = [];
  const zip = new ZipWriter((bytes) => pieces.push(bytes), new Date("2025-03-09T11:00:00Z"));
  for (let number = 0; number < 70_000; number++) zip.addAsItIs(`${number}`, new Uint8Array());
  zip.finish();
  const bytes = Buffer.concat(pieces);
  const end = bytes.length - 22;
  expect(bytes.readUInt16LE(end + 10)).toBe(0xffff);
  // The locator's 20 bytes stand right before the end record; its offset field starts at byte 8,
  // so 12 bytes before `end`.
  const longEnd = Number(bytes.readBigUInt64LE(end - 12));
  expect(bytes.readUInt32LE(longEnd)).toBe(0x06064b50);
  expect(bytes.readBigUInt64LE(longEnd + 32)).toBe(70_000n);
});
