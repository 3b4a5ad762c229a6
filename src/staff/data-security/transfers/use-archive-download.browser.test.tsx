import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { type DesktopOptions, installDesktop } from "../../../../doubles/desktop.ts";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import { scriptFetch } from "../../../data/requests/fetch-fixture.ts";
import { type Archive, makeArchive, runInMemory, serveMember } from "./archive-fixture.ts";
import { useArchiveDownload } from "./use-archive-download.ts";

let archive: Archive;
let written: Archive;
/** While it is pending, the platform sends no pieces. */
let line: PromiseWithResolvers<void>;

beforeEach(async () => {
  archive = await makeArchive("a");
  written = new Map();
  line = Promise.withResolvers();
  scriptFetch(async (sent) => {
    if (sent.method === "GET") await line.promise;
    return serveMember(archive, sent);
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  delete document.documentElement.dataset.shell;
  delete window.TavrinDesktop;
  delete window.desktopHostRun;
});

const commands = () => window.desktopDouble?.calls.map(({ command }) => command) ?? [];

async function open(answers: DesktopOptions["answers"] = {}) {
  installDesktop({
    answers: {
      "plugin:dialog|open": { gives: "D:\\backups" },
      t6_open_session: { gives: { session: "s1", directory: "D:\\backups\\a" } },
      ...answers,
    },
  });
  window.desktopHostRun = runInMemory(written);
  const view = await renderHook((jobId: string | null = null) => useArchiveDownload(jobId), {
    initialProps: "a" as string | null,
  });
  const phase = (expected: string) =>
    vi.waitFor(() => expect(view.result.current.progress.phase).toBe(expected));
  return { ...view, phase };
}

it("belongs to its job until it ends, whatever job is the next", async () => {
  const { result, rerender, phase } = await open();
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

  await result.current.writeKeyFile("the key");
  expect(result.current.jobId).toBe("a");
  expect(new TextDecoder().decode(written.get("backup key"))).toBe("the key");

  await rerender("c");
  expect(result.current).toMatchObject({ jobId: "c", busy: false, progress: { phase: "idle" } });
});

it.each([
  [null, []],
  ["b", ["b"]],
])("when the next job becomes %s while the folder is chosen, it downloads %j", async (next, downloaded) => {
  const { result, rerender } = await open({ "plugin:dialog|open": {} });
  const run = runInMemory(written);
  const folder = Promise.withResolvers<string>();
  window.desktopHostRun = (command, ...rest) =>
    command === "plugin:dialog|open" ? folder.promise : run(command, ...rest);
  const started = result.current.start("Where?");
  await vi.waitFor(() => expect(commands()).toContain("plugin:dialog|open"));
  await rerender(next);
  folder.resolve("D:\\backups");
  line.resolve();
  await started;
  const opened = window.desktopDouble?.calls.filter(({ command }) => command === "t6_open_session");
  expect(opened?.map((call) => Object(call.with).jobId)).toEqual(downloaded);
});

it("a paused download stays when the next job is another one, and goes on", async () => {
  const { result, rerender, phase } = await open();
  void result.current.start("Where?");
  await phase("running");
  result.current.pause();
  await phase("paused");
  await rerender("b");
  expect(result.current).toMatchObject({ jobId: "a", progress: { phase: "paused" } });
  line.resolve();
  await result.current.resume();
  await phase("done");
  expect(written).toEqual(archive);
});

it.each(["leaves the screen", "signs out"])("is paused when the person %s", async (end) => {
  const { result, unmount, phase } = await open();
  const started = result.current.start("Where?");
  await phase("running");
  if (end === "signs out") forgetPageMemory();
  else await unmount();
  await started;
  line.resolve();
  expect(written).toEqual(new Map());
  expect(commands()).not.toContain("t6_cancel");
});

it("tells when a cancel could not be done, and can be cancelled again", async () => {
  const answers: DesktopOptions["answers"] = { t6_cancel: { fails: "a file is open elsewhere" } };
  const { result, phase } = await open(answers);
  void result.current.start("Where?");
  await phase("running");
  await result.current.cancel();
  await phase("error");
  expect(result.current).toMatchObject({
    busy: false,
    progress: { error: "a file is open elsewhere" },
  });

  installDesktop();
  await result.current.cancel();
  await phase("cancelled");
  expect(commands()).toContain("t6_cancel");
});

it("can be begun anew after a cancel, though the desktop app never answers the old one", async () => {
  line.resolve();
  const { result, phase } = await open();
  const run = runInMemory(written);
  const isAsked = vi.fn();
  window.desktopHostRun = (command, body, headers) => {
    if (command !== "t6_hash_range" || isAsked.mock.calls.length > 0) return run(command, body, headers);
    isAsked();
    return new Promise(() => {});
  };
  void result.current.start("Where?");
  await vi.waitFor(() => expect(isAsked).toHaveBeenCalled());
  result.current.pause();
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const end = result.current.cancel();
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
  line.resolve();
  const directory = "D:\\backups\\shared";
  const { result, phase } = await open({ t6_open_session: { gives: { session: "s1", directory } } });
  await navigator.locks.request(`tvr.archive.${directory}`, async () => {
    await result.current.start("Where?");
    await phase("error");
  });
  expect(result.current.progress.error).toContain("another window");
  expect(written).toEqual(new Map());
  await result.current.start("Where?");
  await phase("done");
});

it.each([
  [{ "plugin:dialog|open": { gives: null } }, { phase: "idle", error: null }],
  [{ t6_open_session: { fails: "the disk is full" } }, { phase: "error", error: "the disk is full" }],
])("begins nothing without a folder (%#)", async (answers, progress) => {
  const { result } = await open(answers);
  await result.current.start("Where?");
  await vi.waitFor(() => expect(result.current).toMatchObject({ busy: false, progress }));
});
