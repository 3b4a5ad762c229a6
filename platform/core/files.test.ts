import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { Files } from "./files.ts";

test("a file that is removed while somebody fetches it still arrives whole", async () => {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-files-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const files = new Files(folder);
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
