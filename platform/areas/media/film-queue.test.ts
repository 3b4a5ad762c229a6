/*
 * Sends films through a whole clinic and checks what the queue makes of their records, their files
 * and the room they use. The function that makes films smaller is replaced by `maker`, which all
 * tests share and which is therefore reset before each. Many tests hold it before they add a film,
 * change something while the queue stands still, then release it and wait until the record is
 * ready. The last ones open several platforms on one data folder, to see how a start goes on with
 * what an earlier one left.
 */
import { readFileSync } from "node:fs";
import { join, parse } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import { putPatient } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";
import { FILM, holdMaker, makeFilmsInto, maker, newFolder, openFilms, SOON } from "./film-uploads-fixture.ts";
import { makeFilm, play } from "./films/film-fixture.ts";
import type * as SmallerFilm from "./films/smaller-film.ts";

// Vitest moves this above the imports, so the queue gets the mock too. The test with a real film
// fetches the real function with importActual.
vi.mock("./films/smaller-film.ts");

const DAY_MS = 24 * 60 * 60_000;
const extensionOf = (key: string) => key.slice(key.lastIndexOf("."));

beforeEach(() => {
  maker.mockReset();
  makeFilmsInto("first", "second");
});

test.each([
  [true, ["first", "second"]],
  [false, ["whole"]],
])(
  "a film becomes smaller, stays one film however often it is sent, and frees its room (in sections: %s)",
  async (split, contents) => {
    const clinic = openFilms();
    const { platform, read, readWhenReady, partsOf, usedBytes, filesIn } = clinic;
    // Replaces the two sections set before each test, because a film that isn't split gets a
    // single new file.
    makeFilmsInto(...contents);
    const release = holdMaker();
    const { film, record, send } = await clinic.addFilm(undefined, split);
    expect(film).toMatchObject({ status: "processing", contentType: "video/webm", segments: null });
    // Whoever had the beginning of this one could get the rest of another.
    expect((await clinic.reception("GET", `/api/staff/media/${film.id}/file`)).status).toBe(404);
    expect(await read(film)).toEqual(film);

    release();
    const ready = await readWhenReady(film);
    // 11 bytes for "first" and "second", 5 for "whole": the record counts the new files together,
    // not the film as it came.
    const bytes = contents.join("").length;
    expect(ready).toMatchObject({ id: film.id, contentType: "video/mp4", bytes });
    const keys = [ready.key, ...(ready.segments ?? []).map(({ key }) => key)];
    expect(keys.map((key) => [key.startsWith("clinic/"), extensionOf(key)])).toEqual(
      keys.map(() => [true, ".mp4"]),
    );
    // A film in one piece has no segments, and its missing list is compared as null.
    expect(ready.segments?.map(({ part }) => part) ?? null).toEqual(split ? [1, 2] : null);
    expect(await partsOf(ready)).toEqual(contents);
    expect((await clinic.reception("GET", `/api/staff/media/${film.id}/file?part=3`)).status).toBe(404);

    // A sender whose answer was lost records the same film again. That must neither make a second
    // record nor send the ready one back to the queue.
    expect((await send()).status).toBe(200);
    expect(await record()).toEqual(ready);
    expect(await usedBytes()).toBe(bytes);
    // The old file is deleted only after the record is ready, and the queue doesn't wait for it,
    // so the count may need a moment.
    await vi.waitFor(() => expect(filesIn("files")).toBe(contents.length), SOON);
    // Tidying up two days later must leave the new files alone, because the record still needs
    // them.
    platform.clock.advance(2 * DAY_MS);
    clinic.tidyUp();
    expect(await record()).toEqual(ready);
    expect(await partsOf(ready)).toEqual(contents);

    await clinic.reception("DELETE", `/api/staff/media/${film.id}`);
    expect(await usedBytes()).toBe(0);
  },
);

test("a film from a phone can still be played when it has become smaller", async () => {
  const clinic = openFilms();
  const { makeSmallerFilm } = await vi.importActual<typeof SmallerFilm>("./films/smaller-film.ts");
  maker.mockImplementation(makeSmallerFilm);
  const file = await makeFilm(join(newFolder(), "film"), { format: "mov", codec: "hevc" });
  const bytes = Uint8Array.from(readFileSync(file));
  const { film } = await clinic.addFilm(undefined, false, { bytes, contentType: "video/quicktime" });
  const ready = await clinic.readWhenReady(film);
  // Only the ending of the key changes, so that its sender still recognizes it.
  expect(ready).toMatchObject({ contentType: "video/mp4", key: film.key.replace("mov", "mp4") });
  expect(ready.bytes).toBeLessThan(film.bytes);
  const { files, store } = clinic.platform;
  // The record's key keeps the old beginning and doesn't name the new file, so the way to it is
  // uploadKey. There is only one film in this database.
  const { uploadKey = "" } = store.get<{ uploadKey: string }>("select uploadKey from media") ?? {};
  const [before, after] = [await play(file), await play(files.pathOf(uploadKey) ?? "")];
  expect(after).toMatchObject({ codecs: ["avc", "aac"], size: before.size, pictures: before.pictures });
});

test("films are made one after another, and nobody waits for them", async () => {
  const { platform, addFilm, readWhenReady, reception } = openFilms();
  const release = holdMaker();
  const films = [await addFilm(), await addFilm()];
  const patient = `/api/staff/patients/${putPatient(platform)}`;
  expect((await reception("PATCH", patient, { fullName: "Noor" })).status).toBe(200);
  // The first film is still held. A second call by now would mean two at once.
  expect(maker).toHaveBeenCalledOnce();
  release();
  for (const { film } of films) await readWhenReady(film);
  expect(maker).toHaveBeenCalledTimes(2);
});

test("clinics take turns, so that nobody waits for all films of another one", async () => {
  const { platform, addFilm } = openFilms();
  const { store, files } = platform;
  const release = holdMaker();
  const added: string[] = [];
  const order = () => maker.mock.calls.map(([{ source }]) => added.indexOf(source));
  // Three films for the first clinic, two for the second and one for the third. They are all added
  // the same way and then moved to their clinic in the store.
  for (const clinic of [0, 0, 0, 1, 1, 2]) {
    const { film } = await addFilm();
    store.update("media", film.id, { clinicId: Object.values(clinics)[clinic]?.id });
    // The name inside the key is that of the upload, whose path the maker gets as its source. That
    // turns each call back into the film's number.
    added.push(files.pathOf(parse(film.key).name) ?? "");
  }
  release();
  // One film of each clinic in turn: 0, 3, 5, then 1 and 4, and 2 when only the first clinic has
  // any left.
  await vi.waitFor(() => expect(order()).toEqual([0, 3, 5, 1, 4, 2]), SOON);
});

type Films = ReturnType<typeof openFilms>;

test.each<[why: string, prepare: (clinic: Films, uploadKey: string) => unknown]>([
  ["it wouldn't become smaller", () => maker.mockResolvedValue(null)],
  ["the disk is full", ({ platform }) => vi.spyOn(platform.files, "roomForFiles").mockReturnValue(100)],
  ["its file is lost", ({ platform }, uploadKey) => platform.files.remove(uploadKey)],
  [
    "the new files can't be read",
    () => {
      vi.spyOn(console, "error").mockImplementationOnce(() => {});
      maker.mockResolvedValue(["/nowhere"]);
    },
  ],
])("a film stays as it was filmed when %s", async (_why, prepare) => {
  const clinic = openFilms();
  const release = holdMaker();
  // This one occupies the maker, so that what is prepared next takes effect before the second film
  // has its turn.
  const before = await clinic.addFilm();
  const { film } = await clinic.addFilm();
  // The key is "clinic/", the upload's own key and ".webm". Only the middle part is passed on.
  prepare(clinic, film.key.slice("clinic/".length, -".webm".length));
  release();
  await clinic.readWhenReady(before.film);
  const ready = await clinic.readWhenReady(film);
  // It was to be split, so even the untouched film gets a list of segments, with itself as the
  // only part.
  expect(ready).toEqual({ ...film, status: "ready", segments: [{ part: 1, key: film.key }] });
  expect(clinic.filesIn("unfinished")).toBe(0);
});

test("a film that staff remove while it becomes smaller leaves nothing behind", async () => {
  const clinic = openFilms();
  const release = holdMaker();
  const { film } = await clinic.addFilm();
  await clinic.reception("DELETE", `/api/staff/media/${film.id}`);
  // When this one is ready, the queue has surely finished with the removed film, whose own record
  // can't show that.
  const next = await clinic.addFilm();
  release();
  await clinic.readWhenReady(next.film);
  expect(await clinic.usedBytes()).toBe("firstsecond".length);
  expect(clinic.filesIn("unfinished")).toBe(0);
  // The removed one as it was filmed, for history, and the other's sections.
  await vi.waitFor(() => expect(clinic.filesIn("files")).toBe(3), SOON);
});

test("new files that can't be moved to the others yet are there after the next start", async () => {
  const clinic = openFilms();
  const release = holdMaker();
  const { film } = await clinic.addFilm();
  const error = new Error("another program has the file open");
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  // Fails once, when the new files should move to the others. The record is ready all the same,
  // and opening the same folder again must make up for the move.
  vi.spyOn(clinic.platform.files, "finish").mockImplementationOnce(() => {
    throw error;
  });
  release();
  const ready = await clinic.readWhenReady(film);
  expect(console.error).toHaveBeenCalledWith(error);
  await clinic.close();
  expect(await openFilms(clinic.dataFolder).partsOf(ready)).toEqual(["first", "second"]);
});

test("the platform closes in order while there is no room left for its records", async () => {
  const clinic = openFilms();
  holdMaker();
  await clinic.addFilm();
  const error = new Error("database or disk is full");
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  // The film has already been counted as begun, so the next update is the one with which closing
  // takes that back. Its failure may be logged but must not stop the closing.
  vi.spyOn(clinic.platform.store, "update").mockImplementationOnce(() => {
    throw error;
  });
  await clinic.close();
  expect(console.error).toHaveBeenCalledWith(error);
});

test("a film is begun again however often the platform is closed, but stays as it was filmed after two crashes", async () => {
  const dataFolder = newFolder();
  holdMaker();
  const first = openFilms(dataFolder);
  const { film } = await first.addFilm();
  const { film: next } = await first.addFilm();
  // Closing takes back the count of this beginning, from 1 to 0, so an orderly end is never taken
  // for a crash.
  await first.close();
  const second = openFilms(dataFolder);
  await second.close();
  // These two are never closed before the next start, as if somebody had killed them.
  const [third, fourth] = [openFilms(dataFolder), openFilms(dataFolder)];
  // One call for each start, all for the first film. After the two orderly ends its count was 0
  // again, and the two crashes left it at 1 and then 2.
  expect(maker).toHaveBeenCalledTimes(4);
  expect((await third.read(film)).status).toBe("processing");
  expect((await fourth.read(film)).status).toBe("processing");
  const last = openFilms(dataFolder);
  // With a count of 2 the film isn't given to the maker again and becomes ready as it came.
  expect(await last.partsOf(await last.readWhenReady(film))).toEqual([
    expect.stringContaining("a long film"),
  ]);
  expect((await last.read(film)).bytes).toBe(FILM.length);
  // Both crashes came before its turn.
  expect((await last.read(next)).status).toBe("processing");
  // The fifth call is for the second film, which has its first turn now and is still held.
  expect(maker).toHaveBeenCalledTimes(5);
});
