/*
 * Runs the export routes as the owner's browser would and checks the bytes that come back. A test
 * asks for a job, which is queued, then resolves it, which packs it, and then downloads the
 * result. Zips and sealed archives are read here by separate code built on node's zlib and crypto,
 * so a mistake in the writers isn't repeated in the check. Time stands on the fixture's clock and
 * moves when a test advances it, which is how links and jobs come to expire.
 */
import { createDecipheriv, createHash, hkdfSync } from "node:crypto";
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { crc32, inflateRawSync } from "node:zlib";
import { expect, onTestFinished, test, vi } from "vitest";
import type { ExportJob } from "../../../src/data/records/administration.ts";
import { RECOVERY_KEY_ALPHABET } from "../../../src/data/tables/recovery-key.ts";
import { openClinic, origin, type Person } from "../../clinic-fixture.ts";
import { isRunning, onceInTurn } from "../../core/own-thread.ts";
import { putBooking, putPatient, putPhoto, putVisit } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import type { SealedManifest } from "./archive.ts";

const exports = "/api/staff/exports";
const everything = { scope: "full", patientId: "", from: "", to: "" };

/**
 * Opens a clinic at a fixed time with one patient and one photo. The tests count on exactly these:
 * one upload, one object in an archive, one file that can be lost.
 */
function openExports(dataFolder: string | null = null, startAt = "2025-03-09T08:00:00.000Z") {
  const clinic = openClinic({ dataFolder, startAt });
  const { platform, as, fetch, session } = clinic;
  const patientId = putPatient(platform);
  putPhoto(platform, patientId);
  const owner = as("owner");
  const token = session("owner").access_token;
  return {
    ...clinic,
    patientId,
    owner,
    token,
    list: async () => (await owner("GET", exports)).body,
    // Fields in `body` replace those of `everything`, so a test names just what differs. The HTTP
    // status is dropped here; tests that need it call the route themselves.
    request: async (body: object) => (await owner("POST", exports, { ...everything, ...body })).body,
    resolve: async (id: string) => (await owner("POST", `${exports}/${id}/resolve`)).body,
    // The token is made once, when the clinic opens. The caller's headers come last, so a test
    // that moves the clock by days can send a fresh one.
    download: async (path: string, headers: Record<string, string> = {}) => {
      const authorization = `Bearer ${token}`;
      const answer = await fetch(new Request(origin + path, { headers: { authorization, ...headers } }));
      return {
        status: answer.status,
        headers: answer.headers,
        bytes: Buffer.from(await answer.arrayBuffer()),
      };
    },
  };
}

/** Reads the zip as every program does: by the directory at its end. */
function unzip(zip: Buffer): Map<string, Buffer> {
  const members = new Map<string, Buffer>();
  // The end record is 22 bytes long when the zip has no comment, so it is looked for at exactly
  // that distance from the end.
  const end = zip.length - 22;
  expect(zip.readUInt32LE(end)).toBe(0x06054b50);
  // Offset 16 of the end record says where the directory starts, and offset 10 how many entries it
  // has.
  let entry = zip.readUInt32LE(end + 16);
  for (let left = zip.readUInt16LE(end + 10); left > 0; left--) {
    expect(zip.readUInt32LE(entry)).toBe(0x02014b50);
    const nameLength = zip.readUInt16LE(entry + 28);
    const name = zip.toString("utf8", entry + 46, entry + 46 + nameLength);
    const start = zip.readUInt32LE(entry + 42);
    // A member's data follows its own header: 30 fixed bytes, then a name and an extra field.
    // Their lengths are read from that header, since the extra field may differ from the one in
    // the directory.
    const dataStart = start + 30 + zip.readUInt16LE(start + 26) + zip.readUInt16LE(start + 28);
    const data = zip.subarray(dataStart, dataStart + zip.readUInt32LE(entry + 20));
    // Method 8 is deflate. Whatever else stands there is taken as stored without compression.
    const content = zip.readUInt16LE(entry + 10) === 8 ? inflateRawSync(data) : data;
    // The checksum and the size in the directory are of the unpacked content, so this proves that
    // a member was inflated in full.
    expect([crc32(content), content.length]).toEqual([
      zip.readUInt32LE(entry + 16),
      zip.readUInt32LE(entry + 24),
    ]);
    members.set(name, content);
    // An entry has 46 fixed bytes, then the name and the extra field. The step counts no entry
    // comment, so it relies on there being none.
    entry += 46 + nameLength + zip.readUInt16LE(entry + 30);
  }
  return members;
}

test("a backup is a zip with the records and the files, and can be fetched for 15 minutes", async () => {
  const { platform, patientId, request, resolve, list, download, session, ask, as } = openExports();
  const asked = await request({ format: "zip" });
  expect(asked).toMatchObject({ scope: "full", patientId: null, from: null, to: null, status: "queued" });
  const made = await resolve(asked.id);
  expect(made).toMatchObject({
    status: "ready",
    downloadUrl: expect.stringMatching(/^\/api\/staff\/exports\//),
  });
  expect(await list()).toEqual([made]);

  const zip = await download(made.downloadUrl);
  expect(zip.headers.get("content-disposition")).toBe('attachment; filename="clinic-backup-2025-03-09.zip"');
  const members = unzip(zip.bytes);
  const read = (table: string) => JSON.parse(String(members.get(`records/${table}.json`)));
  expect(read("patients")).toMatchObject([{ id: patientId, fullNameAr: "سارة علي" }]);
  expect(read("visits")).toEqual([]);
  expect(String(members.get("README.txt"))).toContain("in thousands of dinars");
  expect(String(members.get(`files/${read("media")[0].uploadKey}.jpg`))).toBe("picture");

  // A plain link on the page sends only the cookie.
  const cookie = `hosted-auth-token=${Buffer.from(JSON.stringify(session("owner"))).toString("base64url")}`;
  expect((await ask("GET", made.downloadUrl, undefined, { cookie })).status).toBe(200);

  // Exactly 15 minutes is already too late: the end of the time doesn't belong to it.
  platform.clock.advance(15 * 60 * 1000);
  expect(await list()).toMatchObject([{ status: "expired", downloadUrl: null }]);
  expect((await download(made.downloadUrl)).status).toBe(404);
  const remove = vi.spyOn(platform.files, "remove");
  // This owner can't reach the job, as the table of refusals below shows, yet the request clears
  // away the expired backup. It has one member, hence one removal.
  await as("secondOwner")("POST", exports, { scope: "full", format: "zip" });
  expect(remove).toHaveBeenCalledTimes(1);
});

/** Turns the key that the owner wrote down back into its 32 bytes. */
function readRecoveryKey(text: string): Buffer {
  // The written key has 14 groups of four, 56 symbols. The first 52 carry the key, and the last
  // group is dropped unchecked.
  const symbols = text.replaceAll("-", "").slice(0, 52);
  let value = 0n;
  for (const symbol of symbols) value = value * 32n + BigInt(RECOVERY_KEY_ALPHABET.indexOf(symbol));
  // 52 symbols of 5 bits make 260 bits, and the key has 256, so the lowest 4 are shifted out.
  // Padding to 64 hex digits keeps a key that begins with zeros at 32 bytes.
  return Buffer.from((value >> 4n).toString(16).padStart(64, "0"), "hex");
}

/**
 * Sealed bytes are a 12-byte nonce, the encrypted content and a 16-byte tag. The job's id is the
 * salt of the derived key, so the same recovery key gives another sealing key for another job.
 */
function unseal(sealed: Uint8Array, recoveryKey: string, jobId: string, place: string): Buffer {
  const key = hkdfSync("sha256", readRecoveryKey(recoveryKey), jobId, "tavrin archive v4", 32);
  const opener = createDecipheriv("aes-256-gcm", new Uint8Array(key), sealed.subarray(0, 12));
  // The job and the place are authenticated with the content. Bytes that belong to another member
  // or job make `final` throw, even with the right key.
  opener.setAAD(Buffer.from(`${jobId} ${place}`)).setAuthTag(sealed.subarray(-16));
  return Buffer.concat([opener.update(sealed.subarray(12, -16)), opener.final()]);
}

const digest = (bytes: Uint8Array) => createHash("sha256").update(bytes).digest("hex");

test("a sealed archive can be fetched in ranges, and only its recovery key opens it", async () => {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-exports-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { platform, as, patientId, request, resolve, list, token, listen, close } = openExports(folder);
  putPhoto(platform, patientId);
  const { recoveryKey, ...asked } = await request({ format: "v4" });
  // The alphabet leaves out I, L, O and U.
  expect(recoveryKey).toMatch(/^([0-9A-HJKMNP-TV-Z]{4}-){13}[0-9A-HJKMNP-TV-Z]{4}$/);
  expect(await resolve(asked.id)).toMatchObject({
    status: "ready",
    contractVersion: "v4",
    downloadUrl: null,
  });
  // The first letter is missing on purpose, so that both `recoveryKey` and a name that ends in
  // `RecoveryKey` would be found.
  expect(JSON.stringify(await list())).not.toContain("ecoveryKey");
  // The stored key is gone once the archive is packed. From then on the owner's copy is what opens
  // it.
  expect(platform.store.get("select sealingKey from exportJobs")).toEqual({ sealingKey: null });

  // Tested over the network, where an answer could lose its length.
  const { url } = await listen();
  onTestFinished(close);
  const fetchMember = (name: string, init: RequestInit = {}) => {
    const headers = { authorization: `Bearer ${token}`, ...init.headers };
    return fetch(`${url}${exports}/${asked.id}/download/${name}`, { ...init, headers });
  };
  // Fetches a member in two ranges at once and joins them. Both ends of a range count: for 7 bytes
  // the middle is 3, and the halves are 0-2 and 3-6.
  const member = async (name: string): Promise<Buffer> => {
    const size = Number((await fetchMember(name, { method: "HEAD" })).headers.get("content-length"));
    const middle = size >> 1;
    const halves = await Promise.all(
      [`bytes=0-${middle - 1}`, `bytes=${middle}-${size - 1}`].map((range) =>
        fetchMember(name, { headers: { range } }),
      ),
    );
    expect(halves.map(({ status }) => status)).toEqual([206, 206]);
    const bytes = Buffer.concat(await Promise.all(halves.map((half) => half.bytes())));
    expect(bytes.length).toBe(size);
    return bytes;
  };

  const manifest: SealedManifest = JSON.parse(String(await member("manifest.json")));
  expect(manifest).toMatchObject({ contractVersion: "v4", jobId: asked.id, clinicId: clinics.nakhla.id });
  expect(manifest).toMatchObject({ counts: { objects: 1 }, recovery: { sealedBy: "recovery-key" } });
  // The label is sealed under a place of its own, so a recovery key can be tried on it without
  // fetching any data.
  const label = unseal(Buffer.from(manifest.recovery.label, "base64"), recoveryKey, asked.id, "label");
  expect(JSON.parse(String(label))).toEqual({
    clinicId: clinics.nakhla.id,
    scope: "full",
    rows: manifest.counts.rows,
    lastInvoiceNo: 0,
  });
  const data = await member("data.ndjson");
  // Size and digest are those of the sealed bytes, so a download can be checked without the key.
  expect(manifest.data).toEqual({
    bytes: data.length,
    parts: [{ partNo: 1, bytes: data.length, sha256: digest(data) }],
  });
  // The number of the part belongs to the place under which it was sealed. Parts that were swapped
  // wouldn't open.
  const lines = String(unseal(data, recoveryKey, asked.id, "data.ndjson 1"))
    .trimEnd()
    .split("\n");
  const records = lines.map((line) => JSON.parse(line));
  expect(records).toHaveLength(manifest.counts.rows);
  expect(records.find(({ table }) => table === "patients").row).toMatchObject({
    id: patientId,
    sex: "female",
  });

  // Two photos with the same content are one member.
  const pictures = records.filter(({ table }) => table === "uploads").map(({ sha256 }) => sha256);
  expect(pictures).toEqual([digest(Buffer.from("picture")), digest(Buffer.from("picture"))]);
  const sealed = await member(`objects/${pictures[0]}`);
  // `bytes` and `sha256` describe the picture itself, the sealed fields what is downloaded: 7
  // bytes of content become 12 + 7 + 16 = 35.
  expect(manifest.objects).toEqual([
    {
      status: "stored",
      sha256: pictures[0],
      bytes: 7,
      sealedSha256: digest(sealed),
      sealedBytes: sealed.length,
    },
  ]);
  expect(String(unseal(sealed, recoveryKey, asked.id, `objects/${pictures[0]}`))).toBe("picture");
  // The total counts sealed bytes, and the shared picture once, although two records name it.
  expect(manifest.bytes.total).toBe(data.length + sealed.length);

  // A member of the other format, a digest that the archive doesn't have, and a path that leads
  // out of the job. Its slash is encoded, or fetch would resolve the path before sending it.
  for (const name of ["backup.zip", `objects/${"0".repeat(64)}`, "..%2Fmanifest.json"]) {
    expect((await fetchMember(name, { method: "HEAD" })).status).toBe(404);
  }
  platform.clock.advance(24 * 60 * 60 * 1000);
  expect((await as("owner")("GET", exports)).body).toMatchObject([{ status: "expired" }]);
});

test("an archive can be had for a day after somebody last read from it, and not every piece is written down", async () => {
  const { platform, as, session, request, resolve, download, tidyUp } = openExports();
  const { id } = await request({ format: "v4" });
  await resolve(id);
  const remove = vi.spyOn(platform.files, "remove");
  const statuses = async () =>
    (await as("owner")("GET", exports)).body.map(({ status }: ExportJob) => status);
  const hours = (count: number) => platform.clock.advance(count * 60 * 60 * 1000);
  // Set after the packing, so that it counts what the downloads store and nothing of the job's own
  // progress.
  const update = vi.spyOn(platform.store, "update");
  // Each round comes 23 hours after the last, an hour before the archive would expire. After three
  // rounds 69 hours have passed, which it survives only if reading extends its time.
  for (let day = 0; day < 3; day++) {
    hours(23);
    // A new session for each round, as the one from the opening would be days old by now.
    const authorization = `Bearer ${session("owner").access_token}`;
    for (let at = 0; at < 5; at++) {
      const headers = { authorization, range: `bytes=${at}-${at}` };
      expect((await download(`${exports}/${id}/download/data.ndjson`, headers)).status).toBe(206);
    }
  }
  // Fifteen reads, three writes: within a round the first read is noted, and the four that follow
  // at the same moment are not.
  expect(update).toHaveBeenCalledTimes(3);
  hours(23);
  expect(await statuses()).toEqual(["ready"]);
  tidyUp();
  expect(remove).not.toHaveBeenCalled();
  // Now it is 24 hours since the last read, and the archive expires on the hour.
  hours(1);
  expect(await statuses()).toEqual(["expired"]);
  // Nobody has to ask for another one first: its gigabytes may be what fills the disk. They are gone even if the server is
  // killed right after it has stored that.
  vi.spyOn(platform.store, "afterwards").mockReturnValue();
  // `afterwards` does nothing here, so the files go only if tidying removes them itself and
  // doesn't leave that to a later step.
  tidyUp();
  expect(remove).toHaveBeenCalled();
});

test("a backup says how many of the clinic's files it lacks", async () => {
  const { platform, request, resolve } = openExports();
  // No `clientRef` is sent, so the second call gets a job of its own and packs the files as they
  // are by then.
  const finish = async () => resolve((await request({ format: "zip" })).id);
  expect(await finish()).toMatchObject({ status: "ready", error: null });
  // The contents go and the records in `uploads` stay. That is how the backup can tell that
  // something is lacking.
  for (const { key } of platform.store.all<{ key: string }>("select key from uploads"))
    platform.files.remove(key);
  // Lost files don't fail the job. It is ready, and `error` carries the count that `writeBackup`
  // answers.
  expect(await finish()).toMatchObject({
    status: "ready",
    error: expect.stringMatching(/^ملف واحد .* · 1 of/),
  });
});

test("an export that takes longer to pack than a link lives doesn't expire meanwhile", async () => {
  const { platform, request, resolve, list } = openExports();
  const { id } = await request({ format: "zip" });
  const before = Promise.withResolvers<void>();
  // This takes the turn and holds it until `before` is resolved, so the export has to wait behind
  // it. Nobody awaits it, because it can't end before the test lets it.
  void onceInTurn("another", () => before.promise);
  const finishing = resolve(id);
  // The clock may move only when the export counts as running. Before that, the job would expire
  // like any that nobody fetches.
  await vi.waitFor(() => expect(isRunning(id)).toBe(true));
  platform.clock.advance(15 * 60 * 1000);
  // Still queued after the full 15 minutes: the time of a link doesn't run out for a job that is
  // under way.
  expect(await list()).toMatchObject([{ status: "queued" }]);
  before.resolve();
  expect(await finishing).toMatchObject({ status: "ready" });
});

test("others read and write while an export is packed, and asking for it twice packs it once", async () => {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-exports-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { platform, as, request, resolve, close } = openExports(folder);
  onTestFinished(close);
  const { id } = await request({ format: "zip" });
  const answered: string[] = [];
  const finish = () => resolve(id).finally(() => answered.push("export"));
  const write = () => as("dentist")("POST", "/api/staff/consent").finally(() => answered.push("consent"));
  // All three start together, with the write last. It answers first nevertheless, so packing
  // doesn't hold up other requests.
  const [one, other, written] = await Promise.all([finish(), finish(), write()]);
  expect(answered).toEqual(["consent", "export", "export"]);
  expect(written.status).toBe(200);
  expect(one).toMatchObject({ status: "ready" });
  expect(other).toEqual(one);
  // The photo and the backup.
  expect(readdirSync(join(folder, "files"))).toHaveLength(2);
  // One row, though two calls asked for the packing: the second shares the work of the first.
  expect(platform.store.all("select name from exportMembers")).toEqual([{ name: "backup.zip" }]);
});

test("a request that is sent again gets the same job, with a key that opens it", async () => {
  const { platform, request, resolve, list, download } = openExports();
  const ask = () => request({ format: "v4", clientRef: "one" });
  const first = await ask();
  // Opening is the real check, as `unseal` throws with any other key. The clinic's name in the
  // text then shows that the right content came out.
  const expectToOpen = async ({ id, recoveryKey }: { id: string; recoveryKey: string }) => {
    expect(id).toBe(first.id);
    expect(await resolve(id)).toMatchObject({ status: "ready" });
    const { bytes } = await download(`${exports}/${id}/download/data.ndjson`);
    expect(String(unseal(bytes, recoveryKey, id, "data.ndjson 1"))).toContain("Nakhla");
  };
  await expectToOpen(await ask());
  // Somebody has had the archive finished since.
  await expectToOpen(await ask());
  // It is being packed, with a key that nobody knows.
  await ask();
  // Neither call is awaited yet, so that the next request arrives while the archive is being
  // packed with the key before it.
  const finishing = [resolve(first.id), resolve(first.id)];
  const last = await ask();
  await Promise.all(finishing);
  // The key handed out during the packing has to win, so resolving again must leave an archive
  // that this key opens.
  await expectToOpen(last);
  expect(await list()).toHaveLength(1);
  // `size` is null for a file that isn't there. After packing several times, each member still has
  // to name a file that exists.
  const members = platform.store.all<{ fileKey: string }>("select fileKey from exportMembers");
  expect(members.map(({ fileKey }) => platform.files.size(fileKey))).not.toContain(null);
});

test("a request that arrives when its sender has given up and asked again leaves the kept key as it is", async () => {
  const { request, resolve, download, fetch, token } = openExports();
  const order = { ...everything, format: "v4", clientRef: "one" };
  const { id, recoveryKey } = await request(order);
  const late = new Request(origin + exports, {
    method: "POST",
    headers: { authorization: `Bearer ${token}` },
    body: JSON.stringify(order),
    signal: AbortSignal.abort(),
  });
  // The order is the same, so carrying it out would give the job a new key that its sender never
  // receives. It is refused with 408, and the first key still opens the archive.
  expect((await fetch(late)).status).toBe(408);
  await resolve(id);
  const { bytes } = await download(`${exports}/${id}/download/data.ndjson`);
  expect(String(unseal(bytes, recoveryKey, id, "data.ndjson 1"))).toContain("Nakhla");
});

test("only the fields that belong to the scope are read from the form", async () => {
  const { platform, patientId, request, resolve, download } = openExports();
  const otherId = putPatient(platform);
  putVisit(platform, otherId, { visitDate: "2025-03-01T20:30:00.000Z" });
  const names: (string | undefined)[] = [];
  const patientsOf = async (job: { id: string }) => {
    const { headers, bytes } = await download((await resolve(job.id)).downloadUrl);
    names.push(headers.get("content-disposition")?.match(/"(.*)"/)?.[1]);
    return JSON.parse(String(unzip(bytes).get("records/patients.json"))).map(({ id }: { id: string }) => id);
  };
  // Both patients now date from long before the range, so a patient can get into it by the visit
  // alone.
  platform.store.run("update patients set createdAt = '2024-01-01T00:00:00.000Z'");
  // Each request sends the patient and the days together, whatever its scope. The answer must have
  // null in those that the scope doesn't use.
  const form = { format: "zip", patientId, from: "2025-03-01", to: "2025-03-01" };

  const ofPatient = await request({ ...form, scope: "patient" });
  expect(ofPatient).toMatchObject({ patientId, from: null, to: null });
  expect(await patientsOf(ofPatient)).toEqual([patientId]);
  // Half past eleven in the evening of the first of March, by the clinic's clocks.
  const ofDays = await request({ ...form, scope: "range" });
  // 20:30 in UTC is 23:30 for the clinic, three hours ahead, so the visit still falls on the one
  // day asked for.
  expect(ofDays).toMatchObject({ patientId: null, from: "2025-03-01", to: "2025-03-01" });
  expect(await patientsOf(ofDays)).toEqual([otherId]);
  expect(await patientsOf(await request({ ...form, scope: "full" }))).toEqual([patientId, otherId]);
  const ofClinic = "clinic-backup-2025-03-09.zip";
  expect(names).toEqual(["Patient backup Sara Ali 2025-03-09.zip", ofClinic, ofClinic]);
});

test("an export of some days has the coming appointments if it reaches the day on which it was asked for", async () => {
  // Two minutes before midnight, by the clinic's clocks.
  const { platform, request, resolve, download } = openExports(null, "2025-03-09T20:58:00.000Z");
  // Made before the range starts and due after it ends, this booking can come in only as a coming
  // appointment.
  putBooking(platform, { slotStart: "2025-03-20T09:00:00.000Z", createdAt: "2025-03-01T09:00:00.000Z" });
  const bookingsUntil = async (to: string) => {
    const { id } = await request({ scope: "range", format: "zip", from: "2025-03-07", to });
    // Three minutes take the clock from 23:58 to 00:01 of the next day, between the request and
    // the packing. What counts must be the day of the request.
    platform.clock.advance(3 * 60_000);
    const { bytes } = await download((await resolve(id)).downloadUrl);
    return JSON.parse(String(unzip(bytes).get("records/reservations.json"))).length;
  };
  // The calls run one after the other. The first asks on the 9th, which the range reaches, and has
  // the booking. The second asks on the 10th with the same range, and has none.
  expect([await bookingsUntil("2025-03-09"), await bookingsUntil("2025-03-09")]).toEqual([1, 0]);
});

test("a failed job says so and can be tried again, and a job that nobody fetches expires", async () => {
  const { platform, request, resolve, list } = openExports();
  const { id } = await request({ format: "v4" });
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  // Fails every write of the archive until it is restored, as a full disk would.
  const append = vi.spyOn(platform.files, "appendUnfinished").mockImplementation(() => {
    throw new Error("no space left on device");
  });
  expect(await resolve(id)).toMatchObject({ status: "error", error: expect.stringContaining("could not") });
  append.mockRestore();
  // The same job succeeds at the second try, and the old message is cleared.
  expect(await resolve(id)).toMatchObject({ status: "ready", error: null });

  const left = await request({ format: "v4" });
  platform.clock.advance(15 * 60 * 1000);
  expect((await list())[0]).toMatchObject({ id: left.id, status: "expired" });
  // Resolving doesn't bring an expired job back; a new one has to be asked for.
  expect(await resolve(left.id)).toMatchObject({ status: "expired" });
});

// `everything` has an empty patient and empty days, so the first two rows lack what their scope
// needs. In the third the days are in the wrong order, and the fourth names a scope that doesn't
// exist.
test.each<[Person, string, string, object | undefined, number]>([
  ["owner", "POST", exports, { ...everything, scope: "patient", format: "zip" }, 400],
  ["owner", "POST", exports, { ...everything, scope: "range", format: "zip" }, 400],
  ["owner", "POST", exports, { scope: "range", format: "zip", from: "2025-03-02", to: "2025-03-01" }, 400],
  ["owner", "POST", exports, { scope: "day", format: "zip" }, 400],
  ["secondOwner", "POST", exports, { scope: "patient", format: "zip", patientId: "PATIENT" }, 404],
  ["dentist", "POST", exports, { ...everything, format: "zip" }, 403],
  ["reception", "GET", exports, undefined, 403],
  ["reception", "GET", `${exports}/JOB/download`, undefined, 403],
  ["secondOwner", "GET", `${exports}/JOB/download`, undefined, 404],
  ["secondOwner", "POST", `${exports}/JOB/resolve`, undefined, 404],
  ["owner", "POST", "/api/staff/import/dry-run", { text: "" }, 501],
  ["owner", "POST", "/api/staff/import/commit", { token: "", text: "" }, 501],
])("%s: %s %s with %j is %i", async (person, method, path, body, status) => {
  const { as, patientId, request, resolve, list } = openExports();
  const { id } = await request({ format: "zip" });
  // The job is finished first, so a 404 on its download comes from who is asking and not from a
  // backup that isn't ready.
  await resolve(id);
  // The id is put into the JSON text and parsed again. Rows without a body stay undefined.
  const filled = body && JSON.parse(JSON.stringify(body).replace("PATIENT", patientId));
  expect((await as(person)(method, path.replace("JOB", id), filled)).status).toBe(status);
  // A refused request leaves no job behind: the list has just the one made above.
  expect(await list()).toHaveLength(1);
});

test("the owner's log names the export", async () => {
  const { platform, request } = openExports();
  const { id } = await request({ format: "zip" });
  // The whole log is compared, so the export must write exactly one entry, under the job's id and
  // the owner's seat.
  expect(platform.store.all("select action, entityId, actorId from activity")).toEqual([
    { action: "export.create", entityId: id, actorId: seats.owner.id },
  ]);
});
