// Films that become smaller change their files. No archive may lose a section of a film, or mix those of two attempts.
import { beforeEach, expect, test, vi } from "vitest";
import { digest } from "../../core/files.ts";
import type * as OwnThread from "../../core/own-thread.ts";
import { putPatient } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";
import { holdMaker, makeFilmsInto, maker, openFilms, SOON } from "../media/film-uploads-fixture.ts";
import { type Archive, archiveOf } from "./archive-fixture.ts";

// Given no factory, Vitest puts the module's `__mocks__` counterpart here, or an automatic mock,
// so the tests decide what a film is made into and when.
vi.mock("../media/films/smaller-film.ts");

/** Done when an archive has been made or checked, and nobody knows it yet. */
const meanwhile = vi.hoisted(() => ({ doIt: async () => {} }));

// The real work still runs. The wrapper holds back its answer until `meanwhile.doIt` has finished,
// which for an export is the gap between `pack` and `finishJob`. Vitest moves this call above the
// imports, so `meanwhile` has to come from `vi.hoisted`. `doIt` is looked up at each call, so a
// test can replace it.
vi.mock("../../core/own-thread.ts", async (original) => {
  const ownThread = await original<typeof OwnThread>();
  return {
    ...ownThread,
    onOwnThread: async (...task: Parameters<typeof ownThread.onOwnThread>) => {
      const done = await ownThread.onOwnThread(...task);
      await meanwhile.doIt();
      return done;
    },
  };
});

const DAY_MS = 24 * 60 * 60_000;
const TODAY = "2025-03-09";

beforeEach(() => {
  maker.mockReset();
  // A hook left by one test would otherwise run during the next one's packing.
  meanwhile.doIt = async () => {};
  makeFilmsInto("first", "second");
});

async function openWithPatient() {
  const clinic = openFilms();
  const { store, files } = clinic.platform;
  const patientId = putPatient(clinic.platform);
  const restore = async (archive: Archive) =>
    (await clinic.as("owner")("POST", "/api/staff/import/v4", archive)).body;
  /** Of an archive, what it has of a file with this content. */
  const loseInArchive = (content: Uint8Array) => {
    // Members are named after the digest of their content, not after a job, so this hits every
    // archive in the store that holds the content. Their rows in `exportMembers` stay and go on
    // listing it.
    const name = `objects/${digest(content)}`;
    for (const { fileKey } of store.all<{ fileKey: string }>(
      "select fileKey from exportMembers where name = ?",
      name,
    ))
      files.remove(fileKey);
  };
  const uploadKeys = () => store.all<{ key: string }>("select key from uploads").map(({ key }) => key);
  // Reads the keys when it is called, so it removes the files that films have by then. The rows of
  // `uploads` stay.
  const loseFiles = () => {
    for (const key of uploadKeys()) files.remove(key);
  };
  return { ...clinic, patientId, restore, loseInArchive, loseFiles };
}

const SCOPES = [
  ["the whole clinic", { scope: "full" }],
  ["a patient", { scope: "patient" }],
  ["some days", { scope: "range", from: TODAY, to: TODAY }],
] as const;

test.each(SCOPES)("an archive of %s brings back all sections of a film", async (_what, choice) => {
  const clinic = await openWithPatient();
  const { platform, patientId, partsOf, usedBytes } = clinic;
  const { film } = await clinic.addFilm(patientId);
  const ready = await clinic.readWhenReady(film);
  // `patientId` can go along with all three choices, as `readChoice` looks at it only when the
  // scope is a patient.
  const archive = await archiveOf(clinic, { ...choice, patientId });
  const used = await usedBytes();
  clinic.loseFiles();
  platform.store.exec("delete from media; delete from uploads");
  expect(await clinic.restore(archive)).toMatchObject({ outcome: "ok" });
  expect(await clinic.read(film)).toEqual(ready);
  expect(await partsOf(ready)).toEqual(["first", "second"]);
  expect(await usedBytes()).toBe(used);
});

test.each(SCOPES)(
  "an archive of %s from before a film became smaller leaves one whole film, and nothing beside it",
  async (_what, choice) => {
    const clinic = await openWithPatient();
    const { patientId, readWhenReady } = clinic;
    // While the maker is held the film stays as it was uploaded, so the archive gets that file and
    // no sections.
    const release = holdMaker();
    const { film } = await clinic.addFilm(patientId);
    const archive = await archiveOf(clinic, { ...choice, patientId });
    release();
    const ready = await readWhenReady(film);
    makeFilmsInto("made", "anew", "again");
    // An archive of the whole clinic puts the uploaded film back, which is then made smaller again
    // with the new output. The other two are merged in, and the sections from before stand.
    const isMadeAnew = choice.scope === "full";
    // The first round restores over a film that is still here, the second after it was deleted.
    // Both must end alike.
    for (const isDeleted of [false, true]) {
      if (isDeleted) await clinic.reception("DELETE", `/api/staff/media/${film.id}`);
      expect(await clinic.restore(archive)).toMatchObject({ outcome: "ok" });
      clinic.doWhatIsDue();
      const back = await readWhenReady(film);
      if (!isMadeAnew) expect(back).toEqual(ready);
      const parts = isMadeAnew ? ["made", "anew", "again"] : ["first", "second"];
      expect(await clinic.partsOf(back)).toEqual(parts);
      // That is 5 + 6 = 11 bytes for the merged scopes and 4 + 4 + 5 = 13 for the whole clinic.
      // Anything kept of the other attempt would add to it.
      expect(await clinic.usedBytes()).toBe(parts.join("").length);
      await vi.waitFor(() => expect(clinic.isOnDisk(film)).toBe(false), SOON);
    }
    // Two days are longer than `ARCHIVE_LIVES_MS`, so the archive has expired and its own files
    // don't count below.
    clinic.platform.clock.advance(2 * DAY_MS);
    clinic.tidyUp();
    expect(clinic.filesIn("files")).toBe(isMadeAnew ? 3 : 2);
  },
);

test("a film that was made anew since an archive keeps its sections when that is merged in", async () => {
  const clinic = await openWithPatient();
  const { patientId } = clinic;
  const release = holdMaker();
  const { film } = await clinic.addFilm(patientId);
  const before = await archiveOf(clinic);
  release();
  await clinic.readWhenReady(film);
  const archive = await archiveOf(clinic, { scope: "patient", patientId });
  // Restoring `before` brings back the uploaded film, which now becomes three sections. `archive`
  // still has the two of the first attempt, so both know the same film with different files.
  makeFilmsInto("made", "anew", "again");
  await clinic.restore(before);
  clinic.doWhatIsDue();
  const ready = await clinic.readWhenReady(film);
  expect(await clinic.restore(archive)).toEqual({ outcome: "ok", merged: "patient" });
  expect(await clinic.read(film)).toEqual(ready);
  expect(await clinic.partsOf(ready)).toEqual(["made", "anew", "again"]);
  // 13 bytes. With the two sections of the archive beside them it would be 24.
  expect(await clinic.usedBytes()).toBe("madeanewagain".length);
  clinic.platform.clock.advance(2 * DAY_MS);
  clinic.tidyUp();
  expect(clinic.filesIn("files")).toBe(3);
});

test("a lost section is told with its patient, and a film that is here in a smaller form isn't lost", async () => {
  const clinic = await openWithPatient();
  const { patientId, platform } = clinic;
  const release = holdMaker();
  const { film } = await clinic.addFilm(patientId);
  const [upload] = platform.store.all<{ key: string }>("select key from uploads");
  const before = await archiveOf(clinic, { scope: "patient", patientId });
  // This has to read the uploaded file while the maker is held, since it goes away once the film
  // is smaller. From here on `before` lists a file that it can't deliver.
  clinic.loseInArchive(platform.files.read(upload?.key ?? ""));
  release();
  await clinic.readWhenReady(film);
  const archive = await archiveOf(clinic);
  platform.files.remove(upload?.key ?? "");
  // The exact answer matters: it has no `lostFiles`, although neither the archive nor the disk has
  // the uploaded file any more.
  expect(await clinic.restore(before)).toEqual({ outcome: "ok", merged: "patient" });

  // The second section is now gone from the archive and the disk, the first from the disk alone.
  // So one file counts as lost, not two.
  clinic.loseInArchive(Buffer.from("second"));
  clinic.loseFiles();
  const lost = [{ patientId, date: TODAY }];
  expect(await clinic.restore(archive)).toEqual({ outcome: "ok", lostFiles: 1, lost });
});

test("films that become smaller while an archive from before is checked come back as the archive has them", async () => {
  const clinic = await openWithPatient();
  const release = holdMaker();
  const films = [await clinic.addFilm(clinic.patientId), await clinic.addFilm(clinic.patientId)];
  const archive = await archiveOf(clinic);
  // Set after `archiveOf`, whose packing would run the hook too. Within the restore it lets both
  // films become smaller after the check and before the answer is used, so what was checked no
  // longer matches what is here.
  meanwhile.doIt = async () => {
    release();
    for (const { film } of films) await clinic.readWhenReady(film);
    makeFilmsInto("made", "anew", "again");
  };
  expect(await clinic.restore(archive)).toEqual({ outcome: "ok" });
  clinic.doWhatIsDue();
  for (const { film } of films) {
    expect(await clinic.partsOf(await clinic.readWhenReady(film))).toEqual(["made", "anew", "again"]);
  }
});

test("a restore while a film becomes smaller gets nothing of it", async () => {
  const clinic = await openWithPatient();
  const archive = await archiveOf(clinic);
  const release = holdMaker();
  await clinic.addFilm(clinic.patientId);
  // The archive is older than the film, so this takes the film away while the maker is still busy
  // with it. What the maker delivers after `release` belongs to nothing.
  await clinic.restore(archive);
  release();
  const next = await clinic.addFilm(clinic.patientId);
  await clinic.readWhenReady(next.film);
  // 11 bytes are the sections of the next film alone. With those of the first it would be 22.
  expect(await clinic.usedBytes()).toBe("firstsecond".length);
  expect(clinic.filesIn("unfinished")).toBe(0);
});

// That version deletes all films before it brings back those of the archive, and doesn't know a table that references them.
test("a clinic that goes back to the version before films had sections can restore archives there", async () => {
  const clinic = await openWithPatient();
  const { film } = await clinic.addFilm(clinic.patientId);
  const ready = await clinic.readWhenReady(film);
  // As the version in between kept them.
  clinic.platform.store.exec(`
    create table filmSections (
      uploadKey text primary key references uploads (key), mediaId text not null references media (id),
      part integer not null
    );
    insert into filmSections select uploadKey, id, 1 from media;
  `);
  await clinic.close();

  // Opens the same folder again, so the platform starts on data that still has `filmSections`.
  const updated = openFilms(clinic.dataFolder);
  expect(await updated.partsOf(ready)).toEqual(["first", "second"]);
  // The check is that this doesn't throw. Rows left in `filmSections` would block both deletes
  // where foreign keys are enforced, as its references have no `on delete`.
  updated.platform.store.exec("delete from media; delete from uploads");
});

test("a film's record can't name another clinic's file as a section", async () => {
  const clinic = await openWithPatient();
  const { film } = await clinic.addFilm(clinic.patientId);
  await clinic.readWhenReady(film);
  const { store } = clinic.platform;
  // `media` names the upload of a film's first section, so the ones it doesn't name are the
  // further sections. Here that is part 2, which now belongs to another clinic.
  store.run(
    "update uploads set clinicId = ? where key not in (select uploadKey from media)",
    clinics.dhifaf.id,
  );
  expect((await clinic.reception("GET", `/api/staff/media/${film.id}/file?part=2`)).status).toBe(404);
});
