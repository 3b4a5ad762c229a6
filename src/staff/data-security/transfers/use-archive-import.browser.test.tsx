/*
 * Runs the import hook in a browser against an archive held in memory, from the choice of a folder
 * to its closing. Two maps stand for the two ends: `onDisk` is what the desktop host reads from,
 * `stored` is what the platform has taken, so a complete transfer shows as their equality. The
 * tests judge a run by the hook's state, by the requests in `sent` and by the host commands that
 * the desktop double recorded. A fault is set up by spoiling `onDisk` or by scripting other
 * answers before `start` is called.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { installDesktop } from "../../../../doubles/desktop.ts";
import { type Sent, scriptFetch } from "../../../data/requests/fetch-fixture.ts";
import { type Archive, makeArchive, runInMemory, takeMember } from "./archive-fixture.ts";
import { useArchiveImport } from "./use-archive-import.ts";

let onDisk: Archive;
let stored: Archive;
let sent: Sent[];

beforeEach(async () => {
  onDisk = await makeArchive("a");
  stored = new Map();
  sent = scriptFetch((request) => takeMember(stored, request));
  const names = { directory: "D:\\backups\\a", folder: "a" };
  // The chooser and the opening of the folder get fixed answers. The names given here come back as
  // `folder` and `directory` in the facts of the archive.
  installDesktop({
    answers: { "plugin:dialog|open": { gives: "D:\\backups\\a" }, t6_open_import: { gives: names } },
  });
  window.desktopHostRun = runInMemory(onDisk);
});

// Properties that were assigned to the window directly aren't undone by `unstubAllGlobals`, so
// they are deleted by hand.
afterEach(() => {
  vi.unstubAllGlobals();
  delete document.documentElement.dataset.shell;
  delete window.TavrinDesktop;
  delete window.desktopHostRun;
});

const commands = () => window.desktopDouble?.calls.map(({ command }) => command) ?? [];
/**
 * Only the bodies of POST requests are parsed, as JSON whose `op` names the operation.
 */
const operations = () =>
  sent.filter(({ method }) => method === "POST").map(({ init }) => JSON.parse(String(init?.body)).op);

it("sends the archive of a folder, tells what is in it, and throws it away when cancelled", async () => {
  const { result } = await renderHook(useArchiveImport);
  await result.current.start("Which folder?");
  await vi.waitFor(() => expect(result.current.progress.phase).toBe("done"));
  expect(stored).toEqual(onDisk);
  expect(result.current).toMatchObject({ busy: false, stageId: "stage-1" });
  expect(result.current.archive).toEqual({
    ...{ jobId: "a", clinicId: "clinic", exportedAt: "2026-03-01T08:00:00.000Z" },
    ...{ rows: 2, objects: 1, totalBytes: 745, recoverySealed: true },
    ...{ folder: "a", directory: "D:\\backups\\a" },
  });

  await result.current.cancel();
  // The folder's closing is waited for, since it may come after `cancel` has resolved.
  await vi.waitFor(() => expect(commands()).toContain("t6_close_import"));
  expect(operations().at(-1)).toBe("abort");
  // The hook turns the phase "cancelled" into the idle progress, so "idle" is what can be seen
  // here.
  expect(result.current).toMatchObject({ archive: null, stageId: null, progress: { phase: "idle" } });
});

it("puts an archive away that was restored, also when the platform can't throw it away", async () => {
  const { result } = await renderHook(useArchiveImport);
  await result.current.start("Which folder?");
  await vi.waitFor(() => expect(result.current.progress.phase).toBe("done"));
  // From here on every request fails. `putAway` cancels and then stops, and the stop must leave
  // neither the archive nor an error behind.
  scriptFetch(async () => new Response(null, { status: 503 }));
  await result.current.putAway();
  await vi.waitFor(() =>
    expect(result.current).toMatchObject({
      archive: null,
      busy: false,
      progress: { phase: "idle", error: null },
    }),
  );
});

it("closes the folder only when the run has ended after the person left", async () => {
  // Holds the run in the middle of a host command, so that the screen is left while the folder is
  // still being read.
  const { promise: lateHash, resolve: answerHash } = Promise.withResolvers<void>();
  const run = runInMemory(onDisk);
  const isAsked = vi.fn();
  window.desktopHostRun = async (command, body, headers) => {
    if (command === "t6_import_hash") {
      isAsked();
      await lateHash;
    }
    return run(command, body, headers);
  };
  const { result, unmount } = await renderHook(useArchiveImport);
  const started = result.current.start("Which folder?");
  await vi.waitFor(() => expect(isAsked).toHaveBeenCalled());
  await unmount();
  expect(commands()).not.toContain("t6_close_import");
  answerHash();
  await started;
  await vi.waitFor(() => expect(commands().at(-1)).toBe("t6_close_import"));
  // Leaving isn't cancelling: the staging area isn't told to abort.
  expect(operations()).not.toContain("abort");
});

// `null` stands for no file at all. The empty text gives a size of 0, for which no range is read;
// "{" has one byte, read as the range 0 to 0.
it.each([
  [null, "this folder has no manifest.json — it is not a Tavrin archive"],
  ["", "manifest.json is not JSON"],
  ["{", "manifest.json is not JSON"],
])(
  "a folder whose manifest is %j is refused before anything is sent, and closed",
  async (manifest, error) => {
    if (manifest === null) onDisk.delete("manifest.json");
    else onDisk.set("manifest.json", new TextEncoder().encode(manifest));
    const { result } = await renderHook(useArchiveImport);
    await result.current.start("Which folder?");
    await vi.waitFor(() =>
      expect(result.current).toMatchObject({ busy: false, archive: null, progress: { error } }),
    );
    // The manifest is read before a staging area is opened, so a bad one costs no request.
    expect(sent).toEqual([]);
    expect(commands().at(-1)).toBe("t6_close_import");
  },
);

it.each([
  ["are missing on the disk", true],
  ["were changed on the disk", true],
  ["arrive changed", false],
])(
  "calls the folder's copy damaged only for its own faults: the records %s",
  async (fault, isSourceDamaged) => {
    const records = "data.ndjson";
    if (fault.startsWith("are missing")) onDisk.delete(records);
    // Reversed bytes keep the length, so the size alone can't give the change away.
    if (fault.startsWith("were changed"))
      onDisk.set(records, onDisk.get(records)?.toReversed() ?? new Uint8Array());
    // Here the disk is intact, and only the platform's answer names another hash for the records.
    if (fault === "arrive changed") {
      scriptFetch((request) =>
        request.headers.get("x-stage-member") === records
          ? Response.json({ sha256: "other" })
          : takeMember(stored, request),
      );
    }
    const { result } = await renderHook(useArchiveImport);
    await result.current.start("Which folder?");
    await vi.waitFor(() =>
      expect(result.current).toMatchObject({ busy: false, progress: { phase: "error", isSourceDamaged } }),
    );
  },
);

it("a folder without an archive takes the place of a damaged copy, which is no longer shown", async () => {
  onDisk.delete("data.ndjson");
  const { result } = await renderHook(useArchiveImport);
  await result.current.start("Which folder?");
  await vi.waitFor(() => expect(result.current).toMatchObject({ busy: false, archive: { jobId: "a" } }));
  // The same folder is chosen again, now empty. The choice itself ends the import before, so its
  // facts and its damage are gone although the new one fails.
  onDisk.clear();
  await result.current.start("Which folder?");
  const error = "this folder has no manifest.json — it is not a Tavrin archive";
  await vi.waitFor(() =>
    expect(result.current).toMatchObject({
      ...{ busy: false, archive: null },
      progress: { phase: "error", error, isSourceDamaged: false, directory: null },
    }),
  );
});

// A rejected fetch counts as a missing connection, an answer of 503 as a missing server.
it.each([
  ["connection", () => Promise.reject(new TypeError("Failed to fetch"))],
  ["server", async () => new Response(null, { status: 503 })],
])("says that the %s is missing when the clinic can't take an archive", async (missing, answer) => {
  scriptFetch(answer);
  const { result } = await renderHook(useArchiveImport);
  await result.current.start("Which folder?");
  await vi.waitFor(() =>
    expect(result.current).toMatchObject({ archive: null, progress: { phase: "error", missing } }),
  );
});
