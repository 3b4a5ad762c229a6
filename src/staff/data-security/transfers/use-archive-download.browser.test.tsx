/*
 * Renders the download hook in a browser and follows it through job changes, pauses, sign-outs,
 * cancels and other windows. The desktop app is a double whose files end up in the map `written`,
 * and the platform is a scripted `fetch` that holds back every GET until `line` resolves. That
 * lets a test catch a download while it runs, act on it, and only then let the bytes come. `open`
 * renders the screen for a person, each render leaves the hook's answer in `result`, and `phase`
 * waits until the progress gets there. Notes of unfinished downloads go to the browser's real
 * database.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { type DesktopOptions, installDesktop } from "../../../../doubles/desktop.ts";
import { findLosses } from "../../../data/page-losses.ts";
import { forgetPageMemory, scopeTo } from "../../../data/page-memory.ts";
import { scriptFetch } from "../../../data/requests/fetch-fixture.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { noteKept, receiveKey, wantedKeyFile, wantKeyFile } from "../export/received-keys.ts";
import { type Archive, makeArchive, runInMemory, serveMember } from "./archive-fixture.ts";
import { noteUnfinished, readUnfinished } from "./unfinished-downloads.ts";
import { useArchiveDownload } from "./use-archive-download.ts";

let archive: Archive;
let written: Archive;
/** While it is pending, the platform sends no pieces. */
let line: PromiseWithResolvers<void>;
/** Somebody else in each test: the download of the one before may still note where it ended. */
let me: string;

beforeEach(async () => {
  me = crypto.randomUUID();
  archive = await makeArchive("a");
  written = new Map();
  // Made anew for each test, since a promise that was resolved once would hold nothing back any
  // more.
  line = Promise.withResolvers();
  scriptFetch(async (sent) => {
    // Other methods are answered at once, so a download can start and then stand still before its
    // first byte.
    if (sent.method === "GET") await line.promise;
    return serveMember(archive, sent);
  });
});

afterEach(() => {
  // Does what a sign-out does, and so also ends a download that outlived its screen.
  forgetPageMemory();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  delete document.documentElement.dataset.shell;
  delete window.TavrinDesktop;
  // Assigned straight to `window`, so `unstubAllGlobals` would leave it to the next test.
  delete window.desktopHostRun;
});

const commands = () => window.desktopDouble?.calls.map(({ command }) => command) ?? [];

/**
 * Replaced on each render. Read `result.current` afresh after every wait, or the values are those
 * of an earlier render.
 */
const result = {} as { current: ReturnType<typeof useArchiveDownload> };

function Screen({ next }: { next: string | null | undefined }) {
  result.current = useArchiveDownload(next);
  return null;
}

/** Whose notes they are. Nobody has signed in here. */
const owner = () => `clinic ${me} `;

/**
 * `answers` is spread last and so replaces the defaults. An empty entry takes a default away, and
 * the command then reaches `desktopHostRun`.
 */
async function open(answers: DesktopOptions["answers"] = {}, person = me) {
  installDesktop({
    answers: {
      "plugin:dialog|open": { gives: "D:\\backups" },
      t6_open_session: { gives: { session: "s1", directory: "D:\\backups\\a" } },
      ...answers,
    },
  });
  window.desktopHostRun = runInMemory(written);
  const { show } = await renderStaff(<Screen next="a" />, {
    session: { clinician: { ...SESSION.clinician, id: person } },
  });
  const rerender = (next: string | null | undefined) => show(<Screen next={next} />);
  const phase = (expected: string) => vi.waitFor(() => expect(result.current.progress.phase).toBe(expected));
  return { rerender, unmount: () => show(null), phase };
}

it("belongs to its job until it ends, whatever job is the next", async () => {
  const { rerender, phase } = await open();
  // Not awaited: `start` settles when the download has ended, and that can't happen before `line`
  // resolves. The second press must open no second session, which the count of `t6_open_session`
  // checks below.
  void result.current.start("Where?");
  void result.current.start("Where?");
  await phase("running");
  for (const next of [null, "b"]) {
    await rerender(next);
    expect(result.current).toMatchObject({ jobId: "a", busy: true, progress: { phase: "running" } });
  }
  line.resolve();
  await phase("done");
  expect(written).toEqual(archive);
  expect(commands().filter((command) => command === "t6_open_session")).toHaveLength(1);

  // Only now that "a" has ended does the hook turn to the next job, with a progress that begins
  // again at idle.
  await rerender("c");
  expect(result.current).toMatchObject({ jobId: "c", busy: false, progress: { phase: "idle" } });
});

// The job is the one that is next when the folder has been chosen, not the one at the press: with
// "b" it downloads "b", and with none it opens no session.
it.each([
  [null, []],
  ["b", ["b"]],
])("when the next job becomes %s while the folder is chosen, it downloads %j", async (next, downloaded) => {
  const { rerender } = await open({ "plugin:dialog|open": {} });
  const run = runInMemory(written);
  const folder = Promise.withResolvers<string>();
  // Keeps the folder dialog open until the test chooses, so that the job can change in between.
  window.desktopHostRun = (command, ...rest) =>
    command === "plugin:dialog|open" ? folder.promise : run(command, ...rest);
  const started = result.current.start("Where?");
  await vi.waitFor(() => expect(commands()).toContain("plugin:dialog|open"));
  await rerender(next);
  folder.resolve("D:\\backups");
  line.resolve();
  await started;
  const opened = window.desktopDouble?.calls.filter(({ command }) => command === "t6_open_session");
  // `Object` turns a missing argument into an empty object, so reading `jobId` can't throw.
  expect(opened?.map((call) => Object(call.with).jobId)).toEqual(downloaded);
});

it("a paused download stays when the next job is another one, and goes on", async () => {
  const { rerender, phase } = await open();
  void result.current.start("Where?");
  await phase("running");
  // `line` is still pending, so the pause has to take effect while a GET is unanswered.
  result.current.pause();
  await phase("paused");
  await rerender("b");
  expect(result.current).toMatchObject({ jobId: "a", progress: { phase: "paused" } });
  line.resolve();
  await result.current.resume();
  await phase("done");
  expect(written).toEqual(archive);
});

it("goes on when its screen is left, ends with the key that was wanted, and is shown again", async () => {
  // The key is noted before anything is rendered, so the page's memory must first belong to the
  // person whom `open` then signs in.
  scopeTo("clinic", me);
  receiveKey("a", "THE-KEY");
  noteKept("a");
  wantKeyFile("a", "the key");
  const { rerender, unmount, phase } = await open();
  const started = result.current.start("Where?");
  await phase("running");
  await unmount();
  // Without its screen, the download still counts as something that closing the page would lose.
  // Once it has ended, the list is empty.
  expect(findLosses()).toEqual([{ what: "backup" }]);
  line.resolve();
  await started;
  expect(findLosses()).toEqual([]);
  expect(new TextDecoder().decode(written.get("backup key"))).toBe("the key");
  // The key file is no member of the archive and would spoil the comparison.
  written.delete("backup key");
  expect(written).toEqual(archive);

  // The list of archives is read anew.
  await rerender(undefined);
  await rerender("a");
  expect(result.current).toMatchObject({ jobId: "a", keyFile: "written", progress: { phase: "done" } });
  await vi.waitFor(() => expect(result.current.unfinished).toEqual([]));
  // The wish is gone once the file is written.
  expect(wantedKeyFile("a")).toBeUndefined();
});

it("ends with a sign-out, shows nothing to the next person, and goes on when its owner is back", async () => {
  const { unmount, phase } = await open();
  const started = result.current.start("Where?");
  await phase("running");
  // The note must be in place before the sign-out, because it is all that the owner finds on
  // coming back.
  await vi.waitFor(() => expect(result.current.unfinished).toEqual(["a"]));
  forgetPageMemory();
  // Settles although `line` is still pending: the sign-out doesn't wait for the platform.
  await started;
  expect(findLosses()).toEqual([]);
  await unmount();
  // The GET that was held back is answered only now, after the sign-out. `written` must stay empty
  // all the same.
  line.resolve();

  const next = await open({}, "colleague");
  // The result doesn't matter. This read gives the screen's own read of the same database time to
  // end; without it, the empty lists below might only mean that nothing was read yet.
  await readUnfinished("");
  expect(result.current).toMatchObject({ unfinished: [], left: [], progress: { phase: "idle" } });
  await next.unmount();
  expect(written).toEqual(new Map());

  const back = await open();
  await vi.waitFor(() => expect(result.current.left).toHaveLength(1));
  const [left] = result.current.left;
  // `isElsewhere` is false because the sign-out has also given back the lock on the folder.
  expect(left).toMatchObject({ jobId: "a", isElsewhere: false, progress: { directory: "D:\\backups\\a" } });
  await left?.resume();
  await back.phase("done");
  expect(written).toEqual(archive);
  await vi.waitFor(() => expect(result.current.unfinished).toEqual([]));
});

const place = { jobId: "old", destDir: "D:\\backups", directory: "D:\\backups\\old" };

it.each([
  ["is deleted by a cancel", {}, ["t6_open_session", "t6_state_read", "t6_cancel"]],
  ["is forgotten when its disk is gone", { t6_open_session: { fails: "no such disk" } }, ["t6_open_session"]],
])("what broke off before the app was closed %s", async (_, answers, expected) => {
  // Written before the screen exists, as if an earlier run of the app had left it.
  await noteUnfinished(owner(), place);
  await open(answers);
  await vi.waitFor(() => expect(result.current.left).toHaveLength(1));
  // Showing what broke off touches nothing on the disk. The session is opened only by the cancel.
  expect(commands()).toEqual([]);
  // With the disk gone, opening the session fails and there is nothing to delete. The note goes
  // all the same, or it would be shown for ever.
  await result.current.left[0]?.cancel();
  expect(commands()).toEqual(expected);
  await vi.waitFor(() => expect(result.current.left).toEqual([]));
});

it("goes on telling what broke off while the device can't be read", async () => {
  await noteUnfinished(owner(), place);
  await open();
  await vi.waitFor(() => expect(result.current.unfinished).toEqual(["old"]));
  // Coming back to the page makes the hook read its notes again, and this makes that read fail.
  const reads = vi.spyOn(indexedDB, "open").mockImplementation(() => {
    throw new Error("the disk is full");
  });
  comeBack();
  await vi.waitFor(() => expect(reads).toHaveBeenCalled());
  // Has to come before `readUnfinished`, which opens the same database and would throw as well.
  reads.mockRestore();
  await readUnfinished("");
  expect(result.current.unfinished).toEqual(["old"]);
});

it("tells what another window downloads, and that it broke off when that window was closed", async () => {
  await noteUnfinished(owner(), place);
  const isOpen = Promise.withResolvers<void>();
  // Held by this same page, but a lock is refused to any second holder, so it looks like another
  // window's. It is requested before `open`, so it is already there when the screen asks.
  const otherWindow = navigator.locks.request(`tvr.archive.${place.directory}`, () => isOpen.promise);
  await open();
  const isElsewhere = (expected: boolean) =>
    vi.waitFor(() => expect(result.current.left).toMatchObject([{ jobId: "old", isElsewhere: expected }]));
  await isElsewhere(true);
  // Ends the callback and thereby frees the lock, as the browser does when a window closes.
  isOpen.resolve();
  await otherWindow;
  await isElsewhere(false);
});

it("tells when a cancel could not be done, and can be cancelled again", async () => {
  const answers: DesktopOptions["answers"] = { t6_cancel: { fails: "a file is open elsewhere" } };
  const { phase } = await open(answers);
  void result.current.start("Where?");
  await phase("running");
  await result.current.cancel();
  await phase("error");
  expect(result.current).toMatchObject({
    busy: false,
    progress: { error: "a file is open elsewhere" },
  });

  // From here on the cancel no longer fails. The transfer was kept after the failed one, so there
  // is still something to cancel.
  installDesktop();
  await result.current.cancel();
  await phase("cancelled");
  expect(commands()).toContain("t6_cancel");
});

it("can be begun anew after a cancel, though the desktop app never answers the old one", async () => {
  line.resolve();
  const { phase } = await open();
  const run = runInMemory(written);
  const isAsked = vi.fn();
  window.desktopHostRun = (command, body, headers) => {
    // Only the first call is left without an answer. Later ones go through, or the new download
    // would get stuck as well.
    if (command !== "t6_hash_range" || isAsked.mock.calls.length > 0) return run(command, body, headers);
    isAsked();
    return new Promise(() => {});
  };
  void result.current.start("Where?");
  await vi.waitFor(() => expect(isAsked).toHaveBeenCalled());
  result.current.pause();
  // Set before the cancel, so that its time limit runs on the fake clock. Only `setTimeout` is
  // replaced, and the rest of the browser goes on as usual.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const end = result.current.cancel();
  // The cancel must give up waiting for the desktop app within these two seconds, or `end` would
  // never settle.
  await vi.advanceTimersByTimeAsync(2000);
  await end;
  vi.useRealTimers();
  await phase("cancelled");
  expect(result.current.busy).toBe(false);
  await result.current.start("Where?");
  await phase("done");
  expect(written).toEqual(archive);
});

it("leaves a folder alone that another window uses", async () => {
  // Nothing holds the bytes back here, so a download that wrongly began would show in `written`.
  line.resolve();
  const directory = "D:\\backups\\shared";
  const { phase } = await open({ t6_open_session: { gives: { session: "s1", directory } } });
  // The lock lasts as long as the callback. The first start meets it and fails, the second comes
  // after it was freed and succeeds.
  await navigator.locks.request(`tvr.archive.${directory}`, async () => {
    await result.current.start("Where?");
    await phase("error");
  });
  expect(result.current.progress.error).toContain("another window");
  expect(written).toEqual(new Map());
  await result.current.start("Where?");
  await phase("done");
});

// A dialog closed without a choice is no error and leaves the progress idle. A folder that can't
// be opened is one, and its message is shown.
it.each([
  [{ "plugin:dialog|open": { gives: null } }, { phase: "idle", error: null }],
  [{ t6_open_session: { fails: "the disk is full" } }, { phase: "error", error: "the disk is full" }],
])("begins nothing without a folder (%#)", async (answers, progress) => {
  await open(answers);
  await result.current.start("Where?");
  await vi.waitFor(() => expect(result.current).toMatchObject({ busy: false, progress }));
});
