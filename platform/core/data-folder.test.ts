/*
 * Starts clinics on real temporary folders that were filled beforehand, and looks at the modes and
 * leftovers afterwards.
 */
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openClinic } from "../clinic-fixture.ts";

test("nobody else can read the records and files, also those of an earlier version", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-modes-"));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  // Somebody keeps other things in it.
  chmodSync(dataFolder, 0o755);
  writeFileSync(join(dataFolder, "notes.txt"), "", { mode: 0o644 });
  mkdirSync(join(dataFolder, "files"), { mode: 0o755 });
  for (const name of ["tavrin.sqlite", "files/photo"]) {
    writeFileSync(join(dataFolder, name), "", { mode: 0o644 });
  }
  const clinic = openClinic({ dataFolder });
  clinic.platform.files.write("new-photo", Buffer.from("photo"));

  // Read while the clinic is still open, because SQLite removes its -wal and -shm files when the
  // last connection closes.
  const names = readdirSync(dataFolder, { recursive: true }).map(String);
  expect(names).toEqual(
    expect.arrayContaining(["tavrin.sqlite-wal", "tavrin.sqlite-shm", "files/new-photo"]),
  );
  // The mask keeps the rights of the group and of others: 0o644 leaves 0o044, which counts as
  // open, and 0o600 leaves 0. The empty name stands for the data folder itself, which was there
  // before and so keeps its 0o755.
  const open = ["", ...names].filter((name) => statSync(join(dataFolder, name)).mode & 0o077);
  expect(open).toEqual(["", "notes.txt"]);
  await clinic.close();
});

test("a start deletes what was left unfinished, whatever its name is", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-left-"));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const unfinished = join(dataFolder, "unfinished");
  mkdirSync(unfinished);
  for (const name of ["photo", "film.mp4 (1)"]) writeFileSync(join(unfinished, name), "");
  await openClinic({ dataFolder }).close();
  expect(readdirSync(unfinished)).toEqual([]);
});
