// What happens to files that don't arrive as they should, or are no longer needed.
import { mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { openClinic, origin } from "../clinic-fixture.ts";
import type { PlatformSettings } from "../core/platform.ts";
import { pngOf } from "../pictures-fixture.ts";
import { putPatient, putPhoto } from "../records-fixture.ts";
import { Store } from "./store.ts";
import { storageUsage } from "./uploads.ts";

const MIB = 1024 * 1024;
const DAY_MS = 24 * 60 * 60_000;
/**
 * Exactly 1 MiB, so that the pieces sent can be counted against the size that was asked for.
 */
const photo = pngOf(MIB);
const type = { "content-type": "image/png" };
const avatar = "/api/staff/avatar";
const logo = "/api/staff/clinic-logo";

/** On a disk, because these tests look at what lies there. */
function openWithFolder(settings: Partial<PlatformSettings> = {}) {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-uploads-"));
  // Each call starts a platform on the same folder, so a test can play a restart.
  const open = () => openClinic({ dataFolder, ...settings });
  const clinic = open();
  // This runs after a failed test too. The platform is closed first, because it still uses the
  // folder.
  onTestFinished(async () => {
    await clinic.close();
    rmSync(dataFolder, { recursive: true });
  });
  const unfinished = () => readdirSync(join(dataFolder, "unfinished"));
  return { ...clinic, dataFolder, open, unfinished };
}

/**
 * Only asks for an address; the file itself is sent later. The avatar's answer names the file
 * `key`, the logo's `mediaId`.
 */
async function askForPhoto(clinic: ReturnType<typeof openClinic>, bytes: number, path = avatar) {
  const { url, key, mediaId } = (await clinic.as("owner")("POST", path, { contentType: "image/png", bytes }))
    .body;
  return { url: url as string, key: (key ?? mediaId) as string };
}

test.each([
  ["a page at this machine", "http://localhost:4310", "http://localhost:4310", "http://127.0.0.1:4310"],
  ["a page under another name", "http://192.0.2.7:4310", "http://192.0.2.7:4310", "/api"],
  ["a proxy that the settings don't name", "http://clinic.example", "https://clinic.example", "/api"],
  ["a proxy that asks for this machine", "http://127.0.0.1:4310", "https://clinic.example", "/api"],
  ["a proxy at this machine", "https://localhost", "https://localhost", "/api"],
  ["an installed app", "http://localhost:4310", "https://localhost", "/api"],
])("%s gets an upload address that it can reach", async (_who, server, page, start) => {
  const wanted = { contentType: "image/png", bytes: 1 };
  const settings = { pageOrigins: [page] };
  const answer = await openClinic(settings).as("owner")("POST", server + avatar, wanted, { origin: page });
  expect(answer.body.url).toBe(`${start}/uploads/${answer.body.key}`);
});

test("a large file is stored while it comes, and one that breaks off leaves nothing behind", async () => {
  const clinic = openWithFolder();
  const { url } = await askForPhoto(clinic, 8 * MIB);
  // Sizes of the unfinished file, noted at every pull. The broken-off upload can add at most 5
  // MiB, so the 6 expected below must come from a whole one, while its last pieces were still
  // being handed over.
  const stored: number[] = [];
  const send = (pieces: number, breaksOff: boolean) => {
    let sent = 0;
    const body = new ReadableStream({
      pull(controller) {
        // At the first pulls there may be no file yet, and then nothing is noted.
        const [file = ""] = clinic.unfinished();
        if (file) stored.push(statSync(join(clinic.dataFolder, "unfinished", file)).size);
        // With five pieces, pulls one to five each give 1 MiB, and the sixth breaks off or closes.
        if (sent++ < pieces) controller.enqueue(photo);
        else if (breaksOff) controller.error(Object.assign(new Error("aborted"), { code: "ECONNRESET" }));
        else controller.close();
      },
    });
    // Node demands `duplex` for a body that is a stream, and the cast is there because the type
    // may not know it.
    const request = { method: "PUT", headers: type, body, duplex: "half" } as RequestInit;
    return clinic.fetch(new Request(new URL(url, origin), request));
  };
  expect((await send(5, true)).status).toBe(400);
  expect(clinic.unfinished()).toEqual([]);

  expect((await send(8, false)).status).toBe(200);
  // A stream reads a piece ahead.
  expect(Math.max(...stored)).toBeGreaterThanOrEqual(6 * MIB);
  // The answer was lost.
  expect((await send(8, false)).status).toBe(200);
  // Seven pieces don't match the 8 MiB that the address was given for. The refusal leaves the
  // stored file alone, and the repeated upload isn't counted twice: 8 MiB are used in the end.
  expect((await send(7, false)).status).toBe(403);
  expect(clinic.unfinished()).toEqual([]);
  expect(storageUsage(clinic.platform, clinic.platform.settings.siteClinicId).usedBytes).toBe(8 * MIB);
});

test("a file may take longer to come than its address lasts", async () => {
  const clinic = openClinic();
  const { url } = await askForPhoto(clinic, 2 * MIB);
  const pieces = [photo, photo];
  const body = new ReadableStream({
    pull(controller) {
      const piece = pieces.pop();
      if (piece) return controller.enqueue(piece);
      // Half an hour passes after both pieces were handed over and before the body ends, so the
      // request began in time and finishes late.
      clinic.platform.clock.advance(DAY_MS / 48);
      controller.close();
    },
  });
  const request = { method: "PUT", headers: type, body, duplex: "half" } as RequestInit;
  expect((await clinic.fetch(new Request(new URL(url, origin), request))).status).toBe(200);
});

test("a server that was killed in the middle leaves no half files, and loses no whole ones", async () => {
  const { platform, dataFolder, unfinished, open, ...clinic } = openWithFolder();
  const { url, key } = await askForPhoto({ platform, ...clinic }, photo.length);
  await clinic.ask("PUT", url, photo, type);
  // Its record was stored just before, and it was not yet moved.
  rmSync(join(dataFolder, "files", key));
  // The whole file lies under its recorded key and must be moved to `files` at the next start. The
  // one below has a name that no record knows, and must go.
  writeFileSync(join(dataFolder, "unfinished", key), photo);
  writeFileSync(join(dataFolder, "unfinished", crypto.randomUUID()), photo.subarray(0, 99));
  // The first platform isn't closed before this, just as a killed one wouldn't have been.
  const next = open();
  expect(unfinished()).toEqual([]);
  expect(readdirSync(join(dataFolder, "files"))).toEqual([key]);
  expect(next.platform.files.size(key)).toBe(photo.length);
  // The clean-up closes only the first platform, so this one must be closed here, before the
  // folder is removed.
  await next.close();
});

test("a full disk refuses files and nothing else", async () => {
  const { platform, as, ask, unfinished, ...clinic } = openWithFolder();
  const owner = as("owner");
  // Asked for while there is room, so that later the sending itself is refused and not the request
  // for an address.
  const { url } = await askForPhoto({ platform, as, ask, ...clinic }, photo.length);
  const patientId = putPatient(platform);
  const last = await askForPhoto({ platform, as, ask, ...clinic }, photo.length);
  await ask("PUT", last.url, photo, type);
  const { stageId } = (await owner("POST", "/api/staff/import/v4-stage", { op: "open" })).body;
  const piece = { "x-stage-id": stageId, "x-stage-member": "data.ndjson", "x-stage-offset": "0" };
  const sendPiece = () => owner("PUT", "/api/staff/import/v4-stage", photo, piece);
  // Shows that the piece is accepted as long as there is room; the same piece is refused below.
  expect((await sendPiece()).status).toBe(200);
  // 200 MiB are kept for records, so at this value nothing is left for files, not even the 12
  // bytes asked for below.
  vi.spyOn(platform.files, "freeBytes").mockReturnValue(200 * MIB);
  const full = { status: 507, body: { error: "disk_full" } };
  expect(await ask("PUT", url, photo, type)).toMatchObject(full);
  // It took the last room, and is sent again because the answer was lost.
  expect((await ask("PUT", last.url, photo, type)).status).toBe(200);
  // Recording a file that is already stored needs no room for files.
  expect((await owner("PUT", avatar, { key: last.key })).status).toBe(200);
  expect(await owner("POST", avatar, { contentType: "image/png", bytes: 12 })).toEqual(
    expect.objectContaining(full),
  );
  expect(await owner("POST", "/api/staff/invoice-template", photo)).toMatchObject(full);
  // The desktop app would send a piece again and again after a 507.
  expect(await sendPiece()).toMatchObject({ ...full, status: 413 });
  expect(unfinished()).toEqual([]);

  // A note goes into the database, for which the room was kept.
  const note = { body: "Call them", visibility: "shared" };
  expect((await owner("POST", `/api/staff/patients/${patientId}/annotations`, note)).status).toBe(200);
});

test("a clinic without a limit of its own may fill the disk up to the records' room, and sees how much that is", async () => {
  const { platform, dataFolder, unfinished, ...clinic } = openWithFolder();
  putPhoto(platform, putPatient(platform));
  // The usage is summed from the records, so a large file can be pretended without writing one.
  platform.store.run("update uploads set bytes = ?", 6 * 1024 ** 3);
  // There is room for one photo more, which takes it before it is stored.
  const sizes = () => unfinished().map((key) => statSync(join(dataFolder, "unfinished", key)).size);
  const free = vi.spyOn(platform.files, "freeBytes");
  // Free room shrinks as the unfinished file grows: 201 MiB before the photo, 200 once it is all
  // there. A check that subtracted the photo again at the end would wrongly refuse it.
  free.mockImplementation(() => 201 * MIB - sizes().reduce((sum, size) => sum + size, 0));
  const usage = async () => (await clinic.as("owner")("GET", "/api/staff/storage-usage")).body;
  const { usedBytes, quotaBytes } = await usage();
  // The limit is what is used plus what is free beyond the records' room: 201 - 200 = 1 MiB.
  expect(quotaBytes).toBe(usedBytes + MIB);
  const { url } = await askForPhoto({ platform, ...clinic }, photo.length);
  expect((await clinic.ask("PUT", url, photo, type)).status).toBe(200);
  // Free room is now below the 200 MiB, and the limit stops at what is used instead of falling
  // under it.
  free.mockReturnValue(150 * MIB);
  expect(await usage()).toEqual({ usedBytes: usedBytes + MIB, quotaBytes: usedBytes + MIB });
});

test("with no room left even for records, the platform starts and answers reads", async () => {
  // Set on the prototype, because the store is only made inside `openClinic`. It fails once,
  // during the start.
  vi.spyOn(Store.prototype, "refreshStatistics").mockImplementationOnce(() => {
    throw new Error("database or disk is full");
  });
  const told = vi.spyOn(console, "error").mockImplementationOnce(() => {});
  const { as } = openClinic();
  // The start carries on after the failure, but it must be told in the terminal.
  expect(told).toHaveBeenCalledOnce();
  expect((await as("reception")("GET", "/api/staff/patients")).status).toBe(200);
});

test("a backup that doesn't fit on the disk says so", async () => {
  const { platform, as } = openClinic();
  vi.spyOn(platform.files, "freeBytes").mockReturnValue(200 * MIB);
  const owner = as("owner");
  const { id } = (await owner("POST", "/api/staff/exports", { scope: "full", format: "zip" })).body;
  // The export is accepted first; the lack of room shows only when it is resolved.
  const failed = (await owner("POST", `/api/staff/exports/${id}/resolve`)).body;
  expect(failed).toMatchObject({ status: "error", error: expect.stringContaining("isn’t enough room") });
});

test.each([
  ["own photo", avatar, "key"],
  ["logo", logo, "mediaId"],
])("a replaced or removed %s frees its room", async (_name, path, field) => {
  const clinic = openClinic();
  const owner = clinic.as("owner");
  const used = () => storageUsage(clinic.platform, clinic.platform.settings.siteClinicId).usedBytes;
  const send = async (bytes: Buffer) => {
    const { url, key } = await askForPhoto(clinic, bytes.length, path);
    await clinic.ask("PUT", url, bytes, type);
    return key;
  };
  const set = (key: string) => owner("PUT", path, { [field]: key });
  // Both are uploaded before either is chosen, so each counts until a choice replaces it.
  const [large, small] = [await send(pngOf(MIB)), await send(pngOf(100))];
  await set(large);
  await set(small);
  // Choosing the small one dropped the large one: 1 MiB and 100 bytes become 100.
  expect(used()).toBe(100);
  // Sent a second time, or chosen again.
  for (const _time of ["first", "again"]) await set(large);
  // The large one counts again and the small one is gone. The second request replaces the file
  // with itself, which must not free it.
  expect(used()).toBe(MIB);
  await owner("DELETE", path);
  expect(used()).toBe(0);
});

test("a file that nobody records is deleted after a day, and one that a record names never", async () => {
  const clinic = openClinic();
  const { platform } = clinic;
  const keys: string[] = [];
  for (const _file of ["recorded", "forgotten", "of an earlier version"]) {
    const { url, key } = await askForPhoto(clinic, photo.length);
    await clinic.ask("PUT", url, photo, type);
    keys.push(key);
  }
  const [recorded = "", forgotten = "", old = ""] = keys;
  await clinic.as("owner")("PUT", avatar, { key: recorded });
  // As the column is filled when it is added to a store.
  platform.store.run("update uploads set awaitsRecord = false where key = ?", old);
  // A size of null means that there is no such file.
  const left = () => keys.filter((key) => platform.files.size(key) !== null);

  platform.clock.advance(DAY_MS);
  clinic.tidyUp();
  // After exactly one day all three are still there; the hour added next takes the forgotten one
  // over the limit.
  expect(left()).toEqual(keys);
  platform.clock.advance(DAY_MS / 24);
  clinic.tidyUp();
  expect(left()).toEqual([recorded, old]);
  // Its row goes together with the file, so it no longer counts as used room.
  expect(platform.store.get("select 1 from uploads where key = ?", forgotten)).toBeUndefined();
});
