/*
 * Drives the notes store through rendered hooks and a source whose answers the test gives by hand,
 * so that answers can come late, out of order or not at all. `serve` records each call as it is
 * made, and `call(n)` settles the call with that number, counted from zero. After `openLoaded` the
 * first load is call 0, so a test's own requests begin at 1. The store is shared by the whole page
 * and outlives a test, so each test signs in as a new person to start empty.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { cleanup, renderHook } from "vitest-browser-react";
import { cutNetwork, joinNetwork, openPage, server } from "../offline/clinic-fixture.ts";
import type { Note } from "../records/chart.ts";
import { getClinicData } from "./clinic-data.ts";
import { type NotesSource, notesStore, useNotesStore } from "./notes-store.ts";

const note = (id: string, visibility: Note["visibility"] = "private") => ({ id, visibility }) as Note;

/** A server whose answers the test gives, in any order: `calls` lists what was asked. */
function serve() {
  const calls: { name: string; resolve: (answer: unknown) => void; reject: (error: Error) => void }[] = [];
  // `Promise<never>` fits the return type of every method of the source, which lets one helper
  // stand for all five.
  const method = (name: string) => () =>
    new Promise<never>((resolve, reject) => {
      calls.push({ name, resolve: resolve as (answer: unknown) => void, reject });
    });
  const source: NotesSource = {
    getAllAnnotations: method("load"),
    getAnnotations: method("load the patient's"),
    setAnnotationVisibility: method("setVisibility"),
    dismissAnnotation: method("dismiss"),
    showAnnotationAgain: method("show again"),
  };
  const call = (index: number) => {
    const made = calls[index];
    // Throwing matters: `vi.waitFor` tries again after an error, so a test can wait for a request
    // that the store hasn't made yet.
    if (!made) throw new Error(`only ${calls.length} calls were made`);
    return made;
  };
  return { source, call, names: () => calls.map(({ name }) => name) };
}

const open = (source: NotesSource, identityKey: string) =>
  renderHook((props) => useNotesStore(source, props?.identityKey ?? identityKey), {
    initialProps: { identityKey },
  });

/** What a screen shows, in short: "a:private b:pinned". */
type Screen = Awaited<ReturnType<typeof open>>;
const shown = ({ result }: Screen) =>
  result.current.notes.map(({ id, visibility }) => `${id}:${visibility}`).join(" ");
const expectShown = (screen: Screen, notes: string) => expect.poll(() => shown(screen)).toBe(notes);

let person = 0;
let me = "";
let log: ReturnType<typeof vi.spyOn>;

beforeEach(() => {
  me = `person ${++person}`;
  log = vi.spyOn(console, "error").mockImplementation(() => {});
});
afterEach(async () => {
  // Unmounting the screens also makes the store forget what is still running, because its last
  // listener goes.
  await cleanup();
  vi.restoreAllMocks();
});

/** A screen with these notes on it. */
async function openLoaded(...notes: Note[]) {
  const server = serve();
  const screen = await open(server.source, me);
  server.call(0).resolve(notes);
  await expect.poll(() => screen.result.current.loaded).toBe(true);
  return { ...server, screen };
}

test("two screens load the notes once and show the same", async () => {
  const { source, call, names } = serve();
  const home = await open(source, me);
  const chats = await open(source, me);
  expect(home.result.current).toEqual({ identityKey: me, notes: [], loaded: false, error: false });
  call(0).resolve([note("a")]);
  await expectShown(home, "a:private");
  await expectShown(chats, "a:private");
  notesStore.noteAdded(note("b"), me);
  notesStore.noteAdded(note("c"), "somebody else");
  await expectShown(home, "b:private a:private");
  expect(names()).toEqual(["load"]);
});

test("a failed load says so and is tried again by the next screen", async () => {
  const { source, call } = serve();
  const home = await open(source, me);
  call(0).reject(new Error("503"));
  await expect.poll(() => home.result.current.error).toBe(true);
  expect(log).toHaveBeenCalledWith("[notes/store] load failed", new Error("503"));
  // The failed load left `loaded` false, so the next screen starts call 1, and its answer reaches
  // the first screen too and clears the error.
  await open(source, me);
  call(1).resolve([note("a")]);
  await expectShown(home, "a:private");
  expect(home.result.current.error).toBe(false);
});

test("the next person starts without notes, and late answers for the previous one change nothing", async () => {
  const { source, call, screen } = await openLoaded(note("a"));
  const late = notesStore.refresh(source, me);
  // Call 1 is the refresh for the old person and call 2 the first load for the new one, made by
  // this rerender.
  await screen.rerender({ identityKey: "next" });
  expect(screen.result.current).toMatchObject({ identityKey: "next", notes: [], loaded: false });
  call(1).resolve([note("a")]);
  await late;
  expect(shown(screen)).toBe("");
  call(2).resolve([note("b")]);
  await expectShown(screen, "b:private");
  // The old key no longer matches, so both return false without asking the server.
  expect(await notesStore.setVisibility(source, me, "b", "pinned")).toBe(false);
  expect(await notesStore.dismissNote(source, me, "b")).toBe(false);
});

test("when two loads overlap, the one that started last counts", async () => {
  const { source, call, screen } = await openLoaded(note("a"));
  const older = notesStore.refresh(source, me);
  const newer = notesStore.refresh(source, me);
  // The newer load is answered first. The older one then has a lower number than the load shown,
  // and its answer is dropped.
  call(2).resolve([note("new")]);
  await newer;
  call(1).resolve([note("old")]);
  await older;
  await expectShown(screen, "new:private");
});

test("a load that began before a change does not undo it", async () => {
  const { source, call, screen } = await openLoaded(note("a"));
  const refresh = notesStore.refresh(source, me);
  notesStore.noteAdded(note("b"), me);
  call(1).resolve([note("a")]);
  // The change made during call 1 makes its answer outdated, so the store drops it and loads
  // again. That request is made only after the answer has come, hence the wait.
  await vi.waitFor(() => call(2).resolve([note("b"), note("a")]));
  await refresh;
  await expectShown(screen, "b:private a:private");
});

test("a load that never ends blocks neither the next person nor the next visit", async () => {
  const { source, names } = serve();
  const first = await open(source, me);
  // With the last screen gone the store drops the hanging load; otherwise the next visit would
  // wait for it forever.
  await first.unmount();
  const nextVisit = await open(source, me);
  expect(names()).toEqual(["load", "load"]);
  await nextVisit.rerender({ identityKey: "next" });
  expect(names()).toEqual(["load", "load", "load"]);
});

test("a refused change of visibility is undone for that note only", async () => {
  const { source, call, screen } = await openLoaded(note("a"), note("b"));
  const refused = notesStore.setVisibility(source, me, "a", "shared");
  await expectShown(screen, "a:shared b:private");
  const accepted = notesStore.setVisibility(source, me, "b", "pinned");
  notesStore.noteAdded(note("c"), me);
  // Call 2 belongs to `b` and is saved while `a` is still open. Later the refusal of `a` must not
  // bring back the old `b` or lose `c`.
  call(2).resolve(note("b", "pinned"));
  expect(await accepted).toBe(true);
  await expectShown(screen, "c:private a:shared b:pinned");
  call(1).reject(new Error("403"));
  expect(await refused).toBe(false);
  await expectShown(screen, "c:private a:private b:pinned");
});

test("two refused changes of one note leave it as the server has it", async () => {
  const { source, call, screen } = await openLoaded(note("a"));
  const changes = [
    notesStore.setVisibility(source, me, "a", "shared"),
    notesStore.setVisibility(source, me, "a", "pinned"),
  ];
  call(1).reject(new Error("500"));
  expect(await changes[0]).toBe(false);
  // The first refusal doesn't touch what is shown, since the second change has taken its place.
  // When that fails too, the server's own `private` appears.
  await expectShown(screen, "a:pinned");
  await vi.waitFor(() => call(2).reject(new Error("500")));
  expect(await changes[1]).toBe(false);
  await expectShown(screen, "a:private");
});

test("changes of one note are shown at once and sent one after another, so that the last one counts", async () => {
  const { source, call, names, screen } = await openLoaded(note("a", "pinned"));
  const changes = (["private", "pinned", "private"] as const).map((visibility) =>
    notesStore.setVisibility(source, me, "a", visibility),
  );
  await expectShown(screen, "a:private");
  // Three changes, but one request so far: the others wait for the one before.
  expect(names()).toEqual(["load", "setVisibility"]);
  call(1).resolve(note("a"));
  await vi.waitFor(() => call(2).resolve(note("a", "pinned")));
  await changes[1];
  // The server has just saved `pinned`, yet the third change is still open and covers it, so the
  // screen doesn't flicker back.
  expect(shown(screen)).toBe("a:private");
  await vi.waitFor(() => call(3).resolve(note("a")));
  expect(await Promise.all(changes)).toEqual([true, true, true]);
  await expectShown(screen, "a:private");
});

test.each([
  ["stands when the clinic has saved it", "private", true],
  ["is taken back when it has not", "pinned", false],
] as const)("a change whose answer was lost %s", async (_, told, isSaved) => {
  const { source, call, names, screen } = await openLoaded(note("a", "pinned"));
  const closed = notesStore.setVisibility(source, me, "a", "private");
  // A `TypeError` from `fetch` means that no answer came, so the store can't know whether the
  // change was saved. It reads the patient's notes and compares the visibility there with the one
  // asked for.
  call(1).reject(new TypeError("Failed to fetch"));
  await vi.waitFor(() => call(2).resolve([note("a", told)]));
  expect(await closed).toBe(isSaved);
  expect(names().at(-1)).toBe("load the patient's");
  await expectShown(screen, `a:${told}`);
});

test.each([
  ["counts when the note is gone", [note("b")], true],
  ["has failed when the note is still there", [note("a"), note("b")], false],
] as const)("a dismissal whose answer was lost %s", async (_, told, isDone) => {
  const { source, call } = await openLoaded(note("a"), note("b"));
  const dismissed = notesStore.dismissNote(source, me, "a");
  call(1).reject(new TypeError("Failed to fetch"));
  await vi.waitFor(() => call(2).resolve(told));
  expect(await dismissed).toBe(isDone);
});

test("a dismissed note disappears, and when it no longer existed the notes are read again", async () => {
  const { source, call, names, screen } = await openLoaded(note("a"), note("b"), note("c"));
  const dismissed = notesStore.dismissNote(source, me, "a");
  call(1).resolve(note("a"));
  expect(await dismissed).toBe(true);
  await expectShown(screen, "b:private c:private");

  const failed = notesStore.dismissNote(source, me, "b");
  // A plain refusal keeps the note and reads nothing again: the next call is number 3.
  call(2).reject(new Error("500"));
  expect(await failed).toBe(false);
  await expectShown(screen, "b:private c:private");

  const gone = notesStore.dismissNote(source, me, "b");
  // Null means that the note was gone already, so the result is false although it disappears from
  // the screen through the reload.
  call(3).resolve(null);
  await vi.waitFor(() => call(4).resolve([note("c")]));
  expect(await gone).toBe(false);
  await expectShown(screen, "c:private");
  expect(names().slice(3)).toEqual(["dismiss", "load"]);
});

test("a note that was closed or dismissed stays so when the network is lost right after it", async () => {
  await openPage();
  const db = getClinicData();
  server.answers["GET /annotations"] = () => Response.json([note("a", "pinned"), note("b")]);
  const screen = await open(db, me);
  await expectShown(screen, "a:pinned b:private");
  await notesStore.setVisibility(db, me, "a", "private");
  await notesStore.dismissNote(db, me, "b");
  cutNetwork();
  // The server's entry still has the old list, so this result must come from the copy on the
  // device: `a` closed and `b` missing.
  await expect.poll(() => db.getAllAnnotations()).toMatchObject([{ visibility: "private" }]);
  joinNetwork();
});
