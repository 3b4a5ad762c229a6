/*
 * Tries `Files` on a real folder, since open descriptors, links and a full disk have no
 * counterpart in memory. Each test gets its own folder, which is deleted when the test ends.
 */
import { mkdtempSync, readdirSync, rmSync, symlinkSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { Files } from "./files.ts";

function openFiles() {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-files-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return { folder, files: new Files(folder) };
}

test("a file that is removed while somebody fetches it still arrives whole", async () => {
  const { files } = openFiles();
  // Almost three million bytes make three pieces of at most 1 MiB, so the file is removed while
  // two are still to be read through the open descriptor.
  const bytes = Buffer.alloc(3_000_000, "backup");
  files.write("key", bytes);

  const pieces: Uint8Array[] = [];
  for await (const piece of files.stream("key", 1, bytes.length - 1)) {
    pieces.push(piece);
    files.remove("key");
  }
  expect(pieces.length).toBeGreaterThan(1);
  expect(Buffer.concat(pieces).equals(bytes.subarray(1, -1))).toBe(true);
  expect(files.size("key")).toBeNull();
});

const MIB = 1024 * 1024;
const photo = Buffer.alloc(MIB, "photo");
const writes: [string, (files: Files) => void][] = [
  ["begun", (files) => files.writeUnfinished("key", photo)],
  ["continued", (files) => files.appendUnfinished("key", photo)],
  ["filled by pieces", (files) => files.writeAt("key", 0, photo)],
];

test.each(writes)("a file isn't %s with the last 200 MB of the disk", (_what, write) => {
  const { files } = openFiles();
  // Appending needs a file that is already there.
  files.writeUnfinished("key", Buffer.from("begin"));
  // Less the 200 MiB for records, this leaves one byte too few for the photo of 1 MiB. One byte
  // more and it fits exactly.
  const free = vi.spyOn(files, "freeBytes").mockReturnValue(201 * MIB - 1);
  expect(() => write(files)).toThrow("507 disk_full");
  free.mockReturnValue(201 * MIB);
  write(files);
});

// `writeAt` is left out: after a failure it cuts the file back to its former size and doesn't
// delete it.
test.each(writes.slice(0, 2))(
  "when the disk is full all the same, nothing stays of a file that was %s",
  (_what, write) => {
    const { folder, files } = openFiles();
    // Every write to this device fails for lack of room.
    symlinkSync("/dev/full", join(folder, "unfinished", "key"));
    expect(() => write(files)).toThrow("507 disk_full");
    expect(readdirSync(join(folder, "unfinished"))).toEqual([]);
  },
);

test.each(["../tavrin.sqlite", "a/b", "a\\b", ".", "", "photo\n"])(
  "%j is refused as the key of a file",
  (key) => {
    const { files } = openFiles();
    // Taken off the object, these methods would lose `this`, so `call` hands it back.
    for (const use of [files.read, files.remove, files.readUnfinished, files.removeUnfinished]) {
      expect(() => use.call(files, key)).toThrow("no key of a file");
    }
    expect([files.size(key), files.pathOf(key)]).toEqual([null, null]);
    files.writeUnfinished("key", photo);
    // The first key is good and its file exists, so the refusal is due to the new key.
    expect(() => files.finish("key", key)).toThrow("no key of a file");
  },
);
