// A page without screens that moves a clinic's archive between the platform and the desktop app: `bench/archive-transfer.ts`
// opens it.
import { getBackendClient } from "../../src/data/requests/hosted-client.ts";
import { staffFetch } from "../../src/data/requests/staff-fetch.ts";
import { createArchiveTransfer } from "../../src/staff/data-security/archive/archive-transfer.ts";
import {
  MANIFEST,
  parseArchiveManifest,
  planArchiveMembers,
} from "../../src/staff/data-security/archive/manifest.ts";
import { eachInLanes, piecesOf } from "../../src/staff/data-security/archive/move-archive.ts";
import type { ArchiveFetcher, ArchiveSink } from "../../src/staff/data-security/archive/transfer-parts.ts";
import {
  createFolderSink,
  openDownloadFolder,
} from "../../src/staff/data-security/transfers/download-folder.ts";
import { createExportSource } from "../../src/staff/data-security/transfers/export-source.ts";
import { openImportFolder } from "../../src/staff/data-security/transfers/import-folder.ts";
import { createStagingSink, openImportStage } from "../../src/staff/data-security/transfers/staging-area.ts";
import "../../src/shell/auth/auth-boot.ts";
import { pickDirectory } from "../../src/shell/bridges/desktop-shell.ts";

export type ArchivePage = {
  /** `desktop` is the address of the desktop app. Answers the id of an archive that is ready. */
  prepare(desktop: string, email: string, password: string): Promise<string>;
  /** Each answers how many ms it took. */
  copyDown(jobId: string): Promise<number>;
  download(jobId: string): Promise<number>;
  copyUp(jobId: string): Promise<number>;
  upload(jobId: string): Promise<number>;
};

const PIECE_BYTES = 8 * 1024 * 1024;

// Playwright gets a copy of every body that is sent, which takes far longer than the sending. It gets none of blobs.
const bareFetch = window.fetch;
window.fetch = (target, init) => {
  // Only views such as Uint8Array are wrapped, with just the bytes they cover. Strings and a
  // missing body pass unchanged. The blob has no type, so the content type in the headers stands.
  const body = ArrayBuffer.isView(init?.body) ? new Blob([init.body]) : init?.body;
  return bareFetch(target, { ...init, body });
};

Object.assign(globalThis, {
  async prepare(desktop, email, password) {
    // The folder steps reach the desktop app through this object, so prepare has to run in the
    // page before any of them.
    window.TavrinDesktop = { core: { invoke: (...command) => runInApp(desktop, ...command) } };
    const { error } = await getBackendClient().signInWithPassword(email, password);
    if (error) throw new Error(error.message);
    const jobs = await ask("/api/staff/exports");
    const ready = jobs.find((job: { status: string }) => job.status === "ready");
    if (ready) return ready.id;
    const { id } = await ask("/api/staff/exports", { scope: "full", format: "v4" });
    // The empty object matters: ask sends a POST as soon as fields are given, and a GET otherwise.
    await ask(`/api/staff/exports/${id}/resolve`, {});
    return id;
  },

  async copyDown(jobId) {
    const sink = createFolderSink((await openFolder(jobId)).session);
    // Opening the folder and purging stay outside the clock. Four lanes match the parallelism of
    // download, so the floor does not differ in how much runs at once.
    const ms = await timeOf(() => copy(createExportSource(jobId), sink, 4));
    await sink.purge();
    return ms;
  },

  // Nothing is purged here, because uploadArchive needs what this step leaves in the folder.
  async download(jobId) {
    const sink = createFolderSink((await openFolder(jobId)).session);
    return timeOf(() => move(jobId, createExportSource(jobId), sink, 4));
  },

  async copyUp(jobId) {
    const folder = await openImportFolder((await openFolder(jobId)).directory);
    const { stageId } = await openImportStage();
    // The bare copy gets a hash function that does no work, so it adds no hashing to the floor.
    // upload hands over the folder itself.
    const sink = createStagingSink(stageId, { hash: async () => "" });
    const ms = await timeOf(() => copy(folder, sink, 3));
    await sink.purge();
    return ms;
  },

  async upload(jobId) {
    const folder = await openImportFolder((await openFolder(jobId)).directory);
    const { stageId } = await openImportStage();
    const sink = createStagingSink(stageId, folder);
    const ms = await timeOf(() => move(jobId, folder, sink, 3));
    await sink.purge();
    return ms;
  },
} satisfies ArchivePage);

/**
 * Downloads write through the session of the opened folder, uploads read from its directory.
 */
const openFolder = async (jobId: string) => openDownloadFolder((await pickDirectory("")) ?? "", jobId);

async function move(jobId: string, fetcher: ArchiveFetcher, sink: ArchiveSink, parallelism: number) {
  // A failed transfer can come back as a result with ok false. Without the throw its time would
  // count as a measurement.
  const { ok, error } = await createArchiveTransfer({ jobId, fetcher, sink, parallelism }).run();
  if (!ok) throw new Error(error ?? "the archive was not moved");
}

async function copy(fetcher: ArchiveFetcher, sink: ArchiveSink, lanes: number): Promise<void> {
  const { signal } = new AbortController();
  const size = (await fetcher.head(MANIFEST)) ?? 0;
  // The end of a range is its last byte: a manifest of 1,000 bytes is read from 0 to 999.
  const manifest = parseArchiveManifest(await fetcher.getRange(MANIFEST, 0, size - 1, signal));
  await eachInLanes(planArchiveMembers(manifest), lanes, async ({ name, size, units }) => {
    await sink.begin(name, size);
    // The pieces of a member go one after another, each written before the next is read, so a lane
    // holds no more than one piece at a time.
    for (const { offset, bytes } of units.flatMap((unit) => [...piecesOf(unit, PIECE_BYTES)])) {
      const piece = await fetcher.getRange(name, offset, offset + bytes - 1, signal);
      await sink.writeAt(name, offset, piece, signal);
    }
  });
}

async function runInApp(
  desktop: string,
  command: string,
  body: Record<string, unknown> | Uint8Array,
  options?: { headers?: Record<string, string> },
): Promise<unknown> {
  const isRaw = body instanceof Uint8Array;
  // This fetch is the replaced one above, so raw bytes leave as a blob. The app parses a body as
  // JSON unless the content type says octet-stream, which is why that header comes after the
  // caller's and wins over them.
  const answer = await fetch(`${desktop}/${command}`, {
    method: "POST",
    headers: { ...options?.headers, "content-type": isRaw ? "application/octet-stream" : "application/json" },
    body: isRaw ? (body as Uint8Array<ArrayBuffer>) : JSON.stringify(body),
  });
  if (!answer.ok) throw new Error(await answer.text());
  // The app's server sets no content type, so the command decides how the answer is read. A
  // command without a result is answered with null in JSON.
  return command === "t6_import_read" ? answer.arrayBuffer() : answer.json();
}

async function ask(path: string, fields?: object) {
  const headers = { "content-type": "application/json" };
  const write = fields && { method: "POST", headers, body: JSON.stringify(fields) };
  const answer = await staffFetch(path, write);
  if (!answer.ok) throw new Error(`${path} is answered with ${answer.status}`);
  return answer.json();
}

async function timeOf(run: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await run();
  return performance.now() - start;
}
