/*
 * Moves a small archive from end to end, through the transfer engine with its sources and sinks,
 * between two doubles: a desktop host that works in a temporary folder, and a scripted `fetch` in
 * the platform's place. `download` brings the archive from that platform into the folder.
 * `openImport` does so first, then scripts the platform anew and returns an engine that hasn't run
 * yet, so that a test can still damage the folder before it calls `run`. The tests judge by the
 * progress at the end, the requests that were sent, and what the platform has stored.
 */
import { appendFile, mkdtemp, readFile, rm, truncate, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createDesktopHost } from "../../../../doubles/desktop-host.ts";
import { json, type Sent, scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { countRequest, forgetRequests } from "../../../data/requests/running-requests.ts";
import { createArchiveTransfer } from "../archive/archive-transfer.ts";
import { type Archive, makeArchive, serveMember, takeMember } from "./archive-fixture.ts";
import { createFolderSink, openDownloadFolder, writeBackupKeyFile } from "./download-folder.ts";
import { createExportSource } from "./export-source.ts";
import { openImportFolder } from "./import-folder.ts";
import { createStagingSink, openImportStage } from "./staging-area.ts";

const jobId = "job-1";
/**
 * With one unit at a time the requests come in a fixed order, on which the counts of pieces below
 * rest. Without a wait between attempts, ten losses in a row take hardly any time.
 */
const oneByOne = { parallelism: 1, backoffMs: 0 };
let disk: string;
let archive: Archive;

beforeEach(async () => {
  disk = await mkdtemp(join(tmpdir(), "transfers-"));
  const { run } = createDesktopHost(disk);
  // The app passes headers inside an options object, while the host double takes them as its third
  // argument.
  const invoke: typeof run = (command, body, options) =>
    run(command, body, (options as { headers?: Record<string, string> })?.headers);
  vi.stubGlobal("window", { TavrinDesktop: { core: { invoke } } });
  archive = await makeArchive(jobId);
});

afterEach(async () => {
  vi.useRealTimers();
  // In the 60-second case of the slow download, the counted request is still unanswered when the
  // test ends. If it stayed counted, the next test's downloads would give way to it.
  forgetRequests();
  vi.unstubAllGlobals();
  await rm(disk, { recursive: true });
});

/**
 * Resolves after a failed run too: `result` is then the progress with the phase "error" and its
 * message.
 */
async function download() {
  const { session, directory } = await openDownloadFolder(disk, jobId);
  const fetcher = createExportSource(jobId);
  const sink = createFolderSink(session);
  const result = await createArchiveTransfer({ jobId, fetcher, sink, ...oneByOne }).run();
  return { result, session, directory };
}

/** Sends an archive that lies on the disk. `answer` may answer a request in the platform's place. */
async function openImport(stored: Archive, answer: (sent: Sent) => Response | Promise<Response> | null) {
  scriptFetch((sent) => serveMember(archive, sent));
  const { directory } = await download();
  // This script takes the place of the one for the download, so `sent` holds the import's requests
  // alone. Null from `answer` leaves a request to `takeMember`. The opening of the staging area
  // passes through here as well.
  const sent = scriptFetch((request) => answer(request) ?? takeMember(stored, request));
  const folder = await openImportFolder(directory);
  const { stageId, chunkBytes } = await openImportStage();
  const sink = createStagingSink(stageId, folder);
  const engine = createArchiveTransfer({ jobId, fetcher: folder, sink, chunkBytes, ...oneByOne });
  return { engine, sent, directory };
}

const isPiece = ({ method, headers }: Sent, member: string) =>
  method === "PUT" && headers.get("x-stage-member") === member;

test("an archive comes into a folder, the key is put beside it, and it goes back piece by piece", async () => {
  scriptFetch((sent) => serveMember(archive, sent));
  const { result, session, directory } = await download();
  expect(result).toMatchObject({ phase: "done", members: [...archive.keys()] });
  // The key file lies in the same folder but is no member. Text outside ASCII shows that it is
  // written as UTF-8.
  await writeBackupKeyFile(session, "مفتاح 000G");
  expect(await readFile(join(directory, "backup key"), "utf8")).toBe("مفتاح 000G");

  const stored: Archive = new Map();
  const { engine, sent } = await openImport(stored, () => null);
  expect(await engine.run()).toMatchObject({ phase: "done", refusals: 0 });
  expect(stored).toEqual(archive);
  // The bytes of a piece become a list of numbers as a string, so the search for the quoted word
  // finds only the JSON orders.
  const finished = sent.map(({ init }) => String(init?.body)).filter((body) => body.includes('"finish"'));
  expect(finished.map((body) => JSON.parse(body))).toEqual(
    [...archive].map(([member, { length: size }]) => ({ op: "finish", stageId: "stage-1", member, size })),
  );
});

test.each([
  ["HEAD", () => status(403), "HEAD manifest.json: 403"],
  ["HEAD", () => new Response(null), "HEAD manifest.json: no content-length"],
  ["HEAD", () => status(404), expect.stringContaining("this archive has no manifest.json")],
  ["GET", () => new Response("all of it"), expect.stringMatching(/range manifest.json 0-\d+: HTTP 200$/)],
])("a download ends when %s is answered wrongly (%#)", async (method, answer, error) => {
  // Only the one method is answered wrongly. In the GET case the sizes still come back right, so
  // the run gets as far as reading. A 200 there means the whole file, which must not pass for the
  // range.
  scriptFetch((sent) => (sent.method === method ? answer() : serveMember(archive, sent)));
  expect((await download()).result).toMatchObject({ phase: "error", error });
});

// The first lies in the folder without being a member, the second would lead out of the folder,
// and the third has capitals in its digest.
test.each(["backup key", "../data.ndjson", `objects/${"A".repeat(64)}`])(
  "%s is no member to ask for",
  async (name) => {
    // A request would be answered with success here. So the refusal has to come from the check of
    // the name, and the empty `sent` shows that it comes before any request.
    const sent = scriptFetch(() => status(206));
    const refusal = `refused member name: ${name}`;
    for (const source of [createExportSource(jobId), await openImportFolder(disk)]) {
      await expect(source.head(name)).rejects.toThrow(refusal);
      await expect(source.getRange(name, 0, 1, new AbortController().signal)).rejects.toThrow(refusal);
    }
    expect(sent).toEqual([]);
  },
);

// A single piece goes out four times: 503, lost, wrong digest, taken. With three pieces, the first
// meets the same three faults, the other two follow (5 so far), the check of the unit fails, and
// all three go again: 8.
test.each([
  ["of one piece", 1, 4],
  // Of a damaged file all pieces are sent again.
  ["of three pieces", 2, 8],
])("a file %s that the platform didn't take, or took wrongly, is sent again", async (_, at, pieces) => {
  const member = [...archive.keys()][at] ?? "";
  const stored: Archive = new Map();
  // Each fault is used up by one PUT. The first two are waited out and count neither as retry nor
  // as refusal. The wrong digest makes `hashRange` answer `not-uploaded@0`, which is the one
  // refusal.
  const faults = [
    () => status(503),
    () => Promise.reject(new TypeError("Failed to fetch")),
    () => json({ sha256: "other" }),
  ];
  const { engine, sent } = await openImport(stored, (request) =>
    isPiece(request, member) ? (faults.shift()?.() ?? null) : null,
  );
  expect(await engine.run()).toMatchObject({ phase: "done", retries: 0, refusals: 1 });
  expect(sent.filter((request) => isPiece(request, member))).toHaveLength(pieces);
  expect(stored).toEqual(archive);
});

/** The first questions of each kind get no answer, or only the beginning of one. */
function createTrouble() {
  const breakOff = (answer: ReadableStreamDefaultController) => answer.error(new TypeError("network error"));
  // By the number of earlier questions of a kind: 0 to 2 get 502, 429 and 503, 3 gets a lost
  // connection, 4 a broken body if it is a GET or PUT. From then on null lets the platform answer.
  const none = [502, 429, 503].map((code) => () => status(code));
  const asked = new Map<string, number>();
  return ({ method, url, headers, init }: Sent) => {
    const body = method === "POST" ? JSON.parse(String(init?.body)) : {};
    // The staging area is opened before the engine runs, and `openImportStage` doesn't ask twice.
    if (body.op === "open") return null;
    // Offsets and ranges are not part of the kind, so all pieces of one member share a count.
    const kind = [method, url, body.op, body.member, headers.get("x-stage-member")].join();
    const times = asked.get(kind) ?? 0;
    asked.set(kind, times + 1);
    if (times === 3) return Promise.reject(new TypeError("Failed to fetch"));
    const isRead = method === "GET" || method === "PUT";
    // A PUT belongs here too, because its answer is read for the digest. The status is a success,
    // and only the reading of the body fails.
    if (times === 4 && isRead) return new Response(new ReadableStream({ pull: breakOff }), { status: 206 });
    return none[times]?.() ?? null;
  };
}

test("while the platform is away, a download and an import wait for it", async () => {
  // Made once, outside the script: the counts live in it, and a new one for each request would
  // answer 502 for ever.
  const downTrouble = createTrouble();
  scriptFetch((sent) => downTrouble(sent) ?? serveMember(archive, sent));
  expect((await download()).result).toMatchObject({ phase: "done", retries: 0, refusals: 0 });
  const stored: Archive = new Map();
  const { engine } = await openImport(stored, createTrouble());
  expect(await engine.run()).toMatchObject({ phase: "done", retries: 0, refusals: 0 });
  expect(stored).toEqual(archive);
});

/** The same answer over a slow line. */
function slowly({ status, body }: Response): Response {
  // Hands on one byte every 100 ms, so a test can tell from the clock how much has arrived.
  const line = new TransformStream<Uint8Array, Uint8Array>({
    async transform(bytes, arrived) {
      for (const byte of bytes) {
        await new Promise((resolve) => setTimeout(resolve, 100));
        arrived.enqueue(Uint8Array.of(byte));
      }
    },
  });
  return new Response(body?.pipeThrough(line), { status });
}

// In the first case the other request is answered at 2050 ms, and the download can go on after it.
// In the second it would take until 61,050 ms, longer than the test runs, so the download must go
// on beside it.
test.each([
  ["once they have their answer", 1000],
  ["in turns when they get none", 60_000],
])("a download lets whoever works meanwhile go first, and then reads on, %s", async (_, answeredAfterMs) => {
  vi.useFakeTimers();
  const sent = scriptFetch((request) => slowly(serveMember(archive, request)));
  const content = archive.get("data.ndjson") ?? new Uint8Array();
  const { signal } = new AbortController();
  const piece = createExportSource(jobId).getRange("data.ndjson", 0, content.length - 1, signal);
  const answer = () => new Promise((resolve) => setTimeout(resolve, answeredAfterMs));
  setTimeout(() => countRequest(answer()), 1050);
  // At 100 ms a byte, this is time for 500 bytes at most; the content has to stay shorter, with
  // room for the interruption.
  await vi.advanceTimersByTimeAsync(50_000);
  // "late" wins unless the piece has already settled, so a download that is stuck fails the test
  // at once instead of hanging.
  expect(await Promise.race([piece, "late"])).toEqual(content);
  // Ten bytes are there at 1000 ms, and the other request begins at 1050 ms. The eleventh byte
  // still arrives and is kept, so the second request starts at offset 11.
  expect(sent[1]?.headers.get("range")).toBe(`bytes=11-${content.length - 1}`);
});

// A 413 is an answer and no lost connection: `failed` passes it on uncounted, and the run ends
// after one PUT.
test("what the platform refuses for good is not sent again", async () => {
  const { engine, sent } = await openImport(new Map(), (request) =>
    isPiece(request, "data.ndjson") ? status(413) : null,
  );
  expect(await engine.run()).toMatchObject({
    phase: "error",
    error: "stage chunk data.ndjson@0: HTTP 413",
  });
  expect(sent.filter((request) => isPiece(request, "data.ndjson"))).toHaveLength(1);
});

test("a piece that gets lost each time ends the import, unless the platform answers nothing else either", async () => {
  let pieces = 0;
  const { engine } = await openImport(new Map(), (request) => {
    const isQuestion = request.url === "/api/staff/session";
    if (isPiece(request, "data.ndjson")) pieces += 1;
    else if (!isQuestion) return null;
    // Up to the 20th PUT the question about the session is lost too, so no loss is counted. The
    // PUTs 21 to 30 are counted as losses 1 to 10, and the tenth ends the run: 30 pieces.
    return isQuestion && pieces > 20 ? json({}) : Promise.reject(new TypeError("Failed to fetch"));
  });
  expect(await engine.run()).toMatchObject({
    phase: "error",
    error: "stage chunk data.ndjson@0 never arrives, although the platform answers",
  });
  expect(pieces).toBe(30);
});

test("a pause doesn't wait for an upload that gets no answer, and the import then goes on", async () => {
  const stored: Archive = new Map();
  let isStuck = true;
  const { engine } = await openImport(stored, (request) => {
    if (!isStuck || !isPiece(request, "data.ndjson")) return null;
    isStuck = false;
    // Runs right after the request was made, not in the middle of it. `engine` is set by then,
    // since pieces are sent only once `run` was called.
    queueMicrotask(engine.pause);
    return new Promise(() => {});
  });
  // The upload's promise never settles. `run` can end because `put` stops waiting when its signal
  // is aborted.
  expect(await engine.run()).toMatchObject({ phase: "paused" });
  expect(await engine.run()).toMatchObject({ phase: "done" });
  expect(stored).toEqual(archive);
});

test("a file that was damaged on the disk is never reported as sent", async () => {
  const { engine, directory } = await openImport(new Map(), () => null);
  const rows = archive.get("data.ndjson") as Uint8Array;
  // Reversed, the file keeps its length, so its size gives nothing away. The platform receives
  // just what the disk holds, both digests agree, and only the check against the archive's own
  // content can tell.
  await writeFile(join(directory, "data.ndjson"), rows.toReversed());
  expect(await engine.run()).toMatchObject({
    phase: "error",
    error: expect.stringContaining("data.ndjson: content check failed"),
  });
});

// Unlike the records in the test above, a picture may be lost without ending the import. Bytes
// added at the end are no loss, for only the range known from the manifest is read.
test.each<[string, (path: string) => Promise<void>, lostFiles: number]>([
  ["is gone", (path) => rm(path), 1],
  ["is cut short", (path) => truncate(path, 400), 1],
  ["is overwritten", (path) => writeFile(path, new Uint8Array(700)), 1],
  ["has grown at its end", (path) => appendFile(path, "more"), 0],
])("an import goes on without a picture that is lost: one that %s", async (_, damage, lostFiles) => {
  const { engine, sent, directory } = await openImport(new Map(), () => null);
  const [manifest = "", records = "", picture = ""] = archive.keys();
  // Must come after `openImport`, whose download writes the file, and before `run`.
  await damage(join(directory, picture));
  const members = [manifest, records, ...(lostFiles ? [] : [picture])];
  expect(await engine.run()).toMatchObject({ phase: "done", members });
  expect(engine.progress.lostFiles).toBe(lostFiles);
  const orders = sent.flatMap(({ method, init }) =>
    method === "POST" ? JSON.parse(String(init?.body)) : [],
  );
  const finished = orders.filter(({ op }) => op === "finish");
  // A lost picture gets no "finish". One that has grown is finished with the size it has in the
  // archive, not with that on the disk.
  expect(finished.map(({ member, size }) => [member, size])).toEqual(
    members.map((member) => [member, archive.get(member)?.length]),
  );
});

test("a staging area that doesn't say how large the pieces may be is not used", async () => {
  // The status is 200, so it is the missing `chunkBytes` alone that makes the opening fail.
  scriptFetch(() => json({ stageId: "stage-1" }));
  await expect(openImportStage()).rejects.toThrow("could not open a staging area: HTTP 200");
});
