// The plug is pulled. Of files, only what was flushed is left: a name if its folder was, and the bytes if the file was, which is
// otherwise empty. SQLite looks after the store's own file.
import type * as Fs from "node:fs";
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import type * as FsPromises from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { makeFilmsInto, openFilms } from "./areas/media/film-uploads-fixture.ts";
import { openClinic, origin } from "./clinic-fixture.ts";
import { digest, FILE_FOLDERS } from "./core/files.ts";
import type * as OwnThread from "./core/own-thread.ts";
import type { Platform } from "./core/platform.ts";
import { receiveFile } from "./core/request-body.ts";
import { storeFile } from "./core/store.ts";
import { keepReceived, storedDigest, type Upload } from "./core/uploads.ts";
import { keptPushKey } from "./core/web-push.ts";
import { photoWithPlace, pngOf, uploadPicture } from "./pictures-fixture.ts";
import { putPatient, putPhoto } from "./records-fixture.ts";
import { clinics } from "./seed/people.ts";

/**
 * Each test lets real work run on a clinic in a temporary folder, while the mocks of the two file
 * modules report what is flushed to `disk`. `cutsOf` hooks into the store's transactions, and
 * `pullPlug` then builds a second folder from `disk` and a copy of the store. `filesAfter` opens a
 * clinic on that folder and compares its files with its records. `disk` is shared by all tests
 * here and isn't emptied between them, so entries are kept apart by the paths of fresh folders and
 * by inode numbers.
 */
type Clinic = ReturnType<typeof openClinic>;

const exports = "/api/staff/exports";
const stage = "/api/staff/import/v4-stage";

/** What the disk holds for good: by folder its names, each with the number of its file, and by number the bytes. */
const disk = vi.hoisted(() => ({
  names: new Map<string, [name: string, file: number][]>(),
  bytes: new Map<number, Uint8Array>(),
  // Only a placeholder, since hoisted code runs before the imports that the real function needs.
  // The mocks call it through the object, so a spy on `flushed` reaches them too.
  flushed: (_path: string) => {},
}));

// A flushed file saves its bytes under its inode number, a flushed folder the names and numbers it
// has at that moment. Because names only point to numbers, a file that was flushed and then
// renamed keeps its bytes, but its new name lasts only after another flush of the folder.
disk.flushed = (path) => {
  const numberOf = (file: string) => statSync(file).ino;
  if (statSync(path).isFile()) disk.bytes.set(numberOf(path), readFileSync(path));
  else
    disk.names.set(
      path,
      readdirSync(path).map((name) => [name, numberOf(join(path, name))]),
    );
};

vi.mock("node:fs", async (original) => {
  const fs = await original<typeof Fs>();
  // `fsyncSync` gets a descriptor and no path. When the system hands out the same number again,
  // `openSync` overwrites the entry.
  const paths = new Map<number, string>();
  return {
    ...fs,
    openSync(path: string, ...how: [string]) {
      const file = fs.openSync(path, ...how);
      paths.set(file, path);
      return file;
    },
    fsyncSync(file: number) {
      // The real flush comes first, so one that fails records nothing.
      fs.fsyncSync(file);
      disk.flushed(paths.get(file) ?? "");
    },
    writeFileSync(path: string, bytes: Uint8Array, how?: { flush?: boolean }) {
      fs.writeFileSync(path, bytes, how);
      // A write without this option leaves no bytes in `disk`, so the file is empty after a cut
      // even if its name survives.
      if (how?.flush) disk.flushed(path);
    },
  };
});

vi.mock("node:fs/promises", async (original) => {
  const fs = await original<typeof FsPromises>();
  return {
    ...fs,
    async open(path: string, how: string) {
      const file = await fs.open(path, how);
      const sync = file.sync.bind(file);
      // What `flushed` throws rejects the sync. The test of disk errors relies on this.
      file.sync = () => sync().then(() => disk.flushed(path));
      return file;
    },
  };
});

vi.mock("./areas/media/films/smaller-film.ts");

// What another thread flushes could not be seen here.
vi.mock("./core/own-thread.ts", async (original) => ({
  ...(await original<typeof OwnThread>()),
  // `rest[1]` is the fourth argument, the task. The work gets the test's own platform, so its
  // flushes pass through the mocks above.
  onOwnThread: async (
    platform: Platform,
    work: (source: Platform, task: unknown) => unknown,
    ...rest: unknown[]
  ) => work(platform, rest[1]),
}));

function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-power-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

/** Pulls the plug and answers the folder as the next start finds it. */
function pullPlug({ store, settings }: Platform): string {
  const [before, after] = [settings.dataFolder ?? "", newFolder()];
  // The copy needs a target that doesn't exist yet, hence the new folder. SQLite refuses it inside
  // a transaction, so this may run only after the commit.
  store.exec(`vacuum into '${storeFile(after)}'`);
  // A folder whose own name was not flushed is lost with everything in it, even if its files were
  // flushed.
  const folders = disk.names.get(before)?.map(([name]) => name) ?? [];
  for (const folder of FILE_FOLDERS.filter((name) => folders.includes(name))) {
    mkdirSync(join(after, folder));
    for (const [name, file] of disk.names.get(join(before, folder)) ?? []) {
      // A name without flushed bytes becomes an empty file, whose digest then doesn't match.
      writeFileSync(join(after, folder, name), disk.bytes.get(file) ?? "");
    }
  }
  return after;
}

/** A cut after each commit, before anything else is done. */
function cutsOf({ platform }: Clinic): string[] {
  const { store } = platform;
  const cuts: string[] = [];
  // Taken before the spy is set, or the replacement would call itself.
  const transaction = store.transaction.bind(store);
  vi.spyOn(store, "transaction").mockImplementation((work) =>
    transaction(() => {
      // Registered before the work starts, so ahead of whatever the work itself puts off until
      // after the commit.
      store.afterwards(() => cuts.push(pullPlug(platform)));
      return work();
    }),
  );
  // Still empty here; it fills while the test goes on.
  return cuts;
}

/** What the next start has of the files that the records name: each is whole, or it isn't. */
async function filesAfter(cut: string, { platform }: Clinic): Promise<boolean[]> {
  const next = openClinic({ dataFolder: cut });
  const { store } = next.platform;
  // A file that is missing gives an empty text instead of a read that fails.
  const digestIn = (of: Platform, key: string) =>
    of.files.size(key) === null ? "" : digest(of.files.read(key));
  // Uploads that haven't arrived or were released are left out, since their records don't promise
  // a file.
  const uploads = store.all<Upload>(
    "select * from uploads where arrivedAt is not null and releasedAt is null",
  );
  // These are compared with the files of the clinic that is still running, not with a stored
  // digest.
  const members = store.all<{ key: string }>("select fileKey as key from exportMembers");
  await next.close();
  return [
    ...uploads.map((upload) => digestIn(next.platform, upload.key) === storedDigest(upload)),
    ...members.map(({ key }) => digestIn(next.platform, key) === digestIn(platform, key)),
  ];
}

function openOnDisk(): Clinic {
  const clinic = openClinic({ dataFolder: newFolder() });
  // Vitest runs these hooks in reverse order, so the clinic closes before its folder is removed.
  onTestFinished(clinic.close);
  return clinic;
}

const about = { clinicId: clinics.nakhla.id, purpose: "test", contentType: "image/jpeg" };

/**
 * After its last commit each must leave exactly one upload that has arrived and isn't released, as
 * the test below expects a single `true`.
 */
const works: [string, (clinic: Clinic) => Promise<unknown>][] = [
  ["a photo that was uploaded", (clinic) => uploadPicture(clinic)],
  [
    "a picture without the place where it was taken",
    async (clinic) => {
      const mediaId = await uploadPicture(clinic, photoWithPlace);
      await clinic.as("owner")("PUT", "/api/staff/clinic-logo", { mediaId });
      // Proves that the picture was written anew. Otherwise this case would only repeat the one
      // before.
      expect(clinic.platform.files.size(mediaId)).toBeLessThan(photoWithPlace.length);
    },
  ],
  [
    "a file that came inside a request",
    async ({ platform }) => platform.store.transaction(() => putPhoto(platform, putPatient(platform))),
  ],
  [
    "a file that was the body of a request",
    async ({ platform }) => {
      const request = new Request(origin, { method: "POST", body: "template" });
      const received = await receiveFile(request, platform.files, 100);
      platform.store.transaction(() => keepReceived(platform, about, received));
    },
  ],
];

test.each(works)("%s is whole from the moment when its record is stored", async (_what, work) => {
  const clinic = openOnDisk();
  const cuts = cutsOf(clinic);
  await work(clinic);
  const left = await Promise.all(cuts.map((cut) => filesAfter(cut, clinic)));
  expect(left.at(-1)).toEqual([true]);
  // Earlier cuts may have no files at all, which gives empty lists. What must not occur is a
  // record whose file is damaged or gone.
  expect(left.flat()).not.toContain(false);
});

test("an archive, and the files that it brings back, are whole from the moment when their records are stored", async () => {
  const clinic = openOnDisk();
  const { files, settings } = clinic.platform;
  const owner = clinic.as("owner");
  const key = await uploadPicture(clinic);
  await owner("PUT", "/api/staff/clinic-logo", { mediaId: key });
  const cuts = cutsOf(clinic);
  const { id: jobId, recoveryKey } = (await owner("POST", exports, { scope: "full", format: "v4" })).body;
  await owner("POST", `${exports}/${jobId}/resolve`);
  // The logo, and the archive's manifest, records and one object.
  expect(await filesAfter(cuts.at(-1) ?? "", clinic)).toEqual([true, true, true, true]);

  const folder = join(settings.dataFolder ?? "", "files");
  // The next file may get its number.
  disk.bytes.delete(statSync(join(folder, key)).ino);
  files.remove(key);
  // The removal is recorded too, so that the restore has to flush both the name and the bytes
  // again.
  disk.flushed(folder);
  const restored = await owner("POST", "/api/staff/import/v4", { jobId, recoveryKey });
  expect(restored.body).toEqual({ outcome: "ok" });
  expect(await filesAfter(cuts.at(-1) ?? "", clinic)).toEqual([true, true, true, true]);
});

test("a film that became smaller is whole from the moment when its record is stored", async () => {
  makeFilmsInto("first", "second");
  const clinic = openFilms(newFolder());
  const cuts = cutsOf(clinic);
  const { film } = await clinic.addFilm();
  await clinic.readWhenReady(film);
  const left = await Promise.all(cuts.map((cut) => filesAfter(cut, clinic)));
  expect(left.at(-1)).toEqual([true, true]);
  expect(left.flat()).not.toContain(false);
});

test("the key that browsers subscribe to is on the disk before any page names it", () => {
  const folder = newFolder();
  const key = keptPushKey(folder);
  // If the name was never flushed, 0 takes its place. No bytes are kept under it, so the
  // comparison fails.
  const [, file = 0] = disk.names.get(folder)?.find(([name]) => name === "web-push-key.pem") ?? [];
  expect(Buffer.from(disk.bytes.get(file) ?? "").toString()).toBe(key);
});

test("a piece of an archive that was received never has to be sent again, and the disk takes it in only once", async () => {
  const { platform, as } = openOnDisk();
  using flushed = vi.spyOn(disk, "flushed");
  const { stageId } = (await as("owner")("POST", stage, { op: "open" })).body;
  for (const [offset, text] of ["Good", "work"].entries()) {
    // Each text has four bytes, so the offsets are 0 and 4.
    const place = { "x-stage-member": "data.ndjson", "x-stage-offset": String(offset * 4) };
    const headers = { "x-stage-id": stageId, ...place };
    expect((await as("owner")("PUT", stage, Buffer.from(text), headers)).status).toBe(200);
  }
  // No flush touches an unfinished file, yet the cut below still has both pieces.
  expect(flushed.mock.calls.flat().filter((path) => path.includes("unfinished"))).toEqual([]);
  const next = openClinic({ dataFolder: pullPlug(platform) });
  const { fileKey = "" } =
    next.platform.store.get<{ fileKey: string }>("select fileKey from importMembers") ?? {};
  expect(Buffer.from(next.platform.files.read(fileKey)).toString()).toBe("Goodwork");
  await next.close();
});

// `EINVAL` is how some file systems say that they can't flush folders, so that upload still
// succeeds. A full disk has its own status, 507.
test.each([
  ["file", "EIO", 500],
  ["file", "ENOSPC", 507],
  ["folder", "EIO", 500],
  ["folder", "EINVAL", 200],
])(
  "when the disk answers the flush of a %s with %s, the upload is answered with %i",
  async (what, code, status) => {
    const { as, ask } = openOnDisk();
    vi.spyOn(console, "error").mockImplementation(() => {});
    const picture = pngOf(60);
    const asked = { contentType: "image/png", bytes: picture.length };
    const { url, key } = (await as("owner")("POST", "/api/staff/avatar", asked)).body;
    const send = async () => (await ask("PUT", url, picture, { "content-type": "image/png" })).status;
    // While this stands, flushes of the other kind pass but record nothing.
    const flushed = vi.spyOn(disk, "flushed").mockImplementation((path) => {
      if (statSync(path).isFile() === (what === "file")) throw Object.assign(new Error(code), { code });
    });
    expect(await send()).toBe(status);
    const record = async () => (await as("owner")("PUT", "/api/staff/avatar", { key })).status;
    // After a failed flush the key must not be usable, or a record would name a file that may be
    // lost.
    expect(await record()).toBe(status === 200 ? 200 : 400);
    flushed.mockRestore();
    // The same address takes the picture again once the disk works, even if the first try
    // succeeded. The order matters, as the record needs the file.
    expect([await send(), await record()]).toEqual([200, 200]);
  },
);
