/*
 * Makes real films in a shared temporary folder, has `makeSmallerFilm` shrink them in its own
 * process, and plays the results back to compare size, colours, pictures and sound. Where the work
 * fails or is ended, the tests expect that no new file is left beside the source. The concurrent
 * tests share the folder, so each film needs its own name.
 */
import { type ChildProcess, fork } from "node:child_process";
import { subscribe, unsubscribe } from "node:diagnostics_channel";
import { once } from "node:events";
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { constants, setPriority, tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { type Film, makeFilm, play, times } from "./film-fixture.ts";
import { type FilmTask, makeSmallerFilm } from "./smaller-film.ts";

// Beside other tests, a film would take minutes.
vi.mock(import("node:os"), async (original) => ({ ...(await original()), setPriority: vi.fn() }));

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), "أفلام tavrin "));
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const never = new AbortController().signal;

const taskFor = (source: string, change: Partial<FilmTask> = {}): FilmTask => ({
  ...{ source, target: `${source}, made`, quality: "480p", isSplit: false, ...change },
});

/**
 * The target is the source's path and ", made", so the comma leaves out the source itself and the
 * films of other tests.
 */
const madeOf = (source: string) =>
  readdirSync(folder).filter((name) => join(folder, name).startsWith(`${source}, `));

const ofPhone: Film = {
  format: "mov",
  codec: "hevc",
  width: 600,
  height: 500,
  rotation: 90,
  sound: "pcm-s16",
};
/**
 * 600 by 500 at 480p becomes 576 by 480, and `play` gives the size after the turn by 90 degrees.
 */
const upright = { size: [480, 576], rotation: 90 };

const ofBrowser: Film = { format: "webm", codec: "vp9", width: 163, height: 121, sound: null };
/**
 * 121 is already below 480, so the film keeps its size except that odd lengths lose one: 163 by
 * 121 becomes 162 by 120.
 */
const silent = { size: [162, 120], codecs: ["avc", null], toneAt: null };
/**
 * Pictures 1/60 s apart are closer than the shortest allowed, so 0, 2, 4, 6, 8, 0 and so on
 * remain, 30 of 60.
 */
const everyOther = times(30, 1).map((index) => (2 * index) % 10);

test.concurrent.each<[string, Film, object]>([
  ["a phone's film", ofPhone, upright],
  ["60 pictures a second", { ...ofBrowser, pictures: times(60, 60) }, { ...silent, pictures: everyOther }],
])("players show a film as before, but smaller: %s", async (name, film, different) => {
  const source = await makeFilm(join(folder, name), film);
  const [made = "", ...others] = (await makeSmallerFilm(taskFor(source), never)) ?? [];
  expect(others).toEqual([]);
  expect(statSync(made).size).toBeLessThan(statSync(source).size);
  expect(await play(made)).toEqual({
    codecs: ["avc", "aac"],
    size: [96, 64],
    rotation: 0,
    colours: "bt709",
    seconds: [0, expect.closeTo(1, 1)],
    pictures: times(10, 1),
    toneAt: 5,
    ...different,
  });
});

test.concurrent("sections of a minute follow each other without losing or doubling a moment", async () => {
  // The last picture begins at 61 s and lasts 0.1 s. 61.1 s make two sections, and picture 120, at
  // 60 s, opens the second.
  const film: Film = { format: "mov", pictures: times(123, 2), sound: "pcm-s16" };
  const source = await makeFilm(join(folder, "long"), film);
  const made = (await makeSmallerFilm(taskFor(source, { isSplit: true }), never)) ?? [];
  expect(made).toEqual([`${source}, made-1`, `${source}, made-2`]);
  const [first, second] = await Promise.all(made.map(play));
  const all = times(123, 1).map((index) => index % 10);
  expect(first).toMatchObject({ seconds: [0, 60], pictures: all.slice(0, 120), toneAt: 5 });
  expect(second).toMatchObject({ seconds: [0, expect.closeTo(1.1)], pictures: all.slice(120), toneAt: 5 });
});

/**
 * Latin-1 turns each byte into one character and back, so the rest of the file survives. Both
 * names need the same length, or the positions noted in the file would be wrong.
 */
const replaced = (from: string, to: string) => (bytes: Buffer) =>
  Buffer.from(bytes.toString("latin1").replace(from, to), "latin1");

// The last film is silent because `makeFilm` would otherwise write a tone for each of its
// 3,600,000 seconds.
test.concurrent.each<[string, Film, ((bytes: Buffer) => Buffer)?]>([
  ["with sound that can't be read", { format: "mov", sound: "pcm-s16" }, replaced("sowt", "alac")],
  ["that would become larger", { quality: "very-low" }],
  ["of which half is missing", {}, (bytes) => bytes.subarray(0, bytes.length / 2)],
  ["that says it takes a thousand hours", { pictures: [0, 1, 3_600_000], sound: null }],
])("a film %s stays as it was filmed", async (name, film, change = (bytes) => bytes) => {
  const source = await makeFilm(join(folder, name), film);
  writeFileSync(source, change(readFileSync(source)));
  expect(await makeSmallerFilm(taskFor(source), never)).toBeNull();
  expect(madeOf(source)).toEqual([]);
});

describe("while it is made smaller", () => {
  let source: string;
  beforeAll(async () => {
    source = await makeFilm(join(folder, "large"), { width: 960, height: 720, pictures: times(60, 10) });
  });
  /** The first file is there as soon as the work begins. */
  const begun = () =>
    vi.waitFor(() => expect(madeOf(source)).toHaveLength(1), { interval: 10, timeout: 30_000 });

  test("a film stays as it was filmed if the work breaks down", async () => {
    const processes: ChildProcess[] = [];
    const note = (message: unknown) => processes.push(Object(message).process);
    subscribe("child_process", note);
    const made = makeSmallerFilm(taskFor(source), never);
    // The process is started before `makeSmallerFilm` first waits, so it has been noted by now,
    // and no other test's process can come in between.
    unsubscribe("child_process", note);
    await begun();
    expect(setPriority).toHaveBeenLastCalledWith(processes[0]?.pid, constants.priority.PRIORITY_LOW);
    processes[0]?.kill("SIGSEGV");
    expect(await made).toBeNull();
    expect(madeOf(source)).toEqual([]);
  });

  test("the platform can end the work", async () => {
    const end = new AbortController();
    const made = makeSmallerFilm(taskFor(source), end.signal);
    await begun();
    end.abort(new Error("the platform ends"));
    await expect(made).rejects.toThrow("the platform ends");
    // The files are removed before the promise rejects, so nothing needs to be waited for here.
    expect(madeOf(source)).toEqual([]);
  });

  test("the work notices that the platform is gone", async () => {
    const script = fileURLToPath(new URL("film-process.ts", import.meta.url));
    // Started directly, without `makeSmallerFilm`, so nobody removes the unfinished file. A later
    // test with this source would find it, and `begun` would return too early.
    const child = fork(script, [JSON.stringify(taskFor(source))], { execArgv: [], silent: true });
    const answers: unknown[] = [];
    child.on("message", (answer) => answers.push(answer));
    await begun();
    child.disconnect();
    expect(await once(child, "exit")).toEqual([null, "SIGKILL"]);
    expect(answers).toEqual([]);
  });
});
