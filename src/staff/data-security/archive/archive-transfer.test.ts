/*
 * Runs `createArchiveTransfer` between a source and a destination that both live in memory, and
 * compares the digests of what arrived with those of what was sent. `makeArchive` builds the
 * files, `createSource` serves and notes the requested ranges, and `createDisk` keeps finished
 * members apart from growing ones. Faults come from replaced source or sink methods, or from
 * `hooked`, which can fail or hold back a call before or after its effect. Timers are replaced for
 * each test, so waits are noted in `waits` and end at once. Runs that share a disk stand for a
 * restart.
 */
import { createHash } from "node:crypto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { MAX_MANIFEST_BYTES } from "../../../data/tables/archive-members.ts";
import { createArchiveTransfer, type TransferOptions } from "./archive-transfer.ts";
import { type ArchiveFetcher, type ArchiveSink, OutOfReach } from "./transfer-parts.ts";

/**
 * The content of an archive or a disk: bytes by member name, such as "data.ndjson".
 */
type Files = Map<string, Uint8Array>;

/**
 * Photos are named after this digest, so a photo with other bytes no longer fits its own name.
 */
const digest = (bytes: Uint8Array) => createHash("sha256").update(bytes).digest("hex");
/**
 * The values wrap at 256, as a `Uint8Array` does: `fill(3, 100)` gives 100, 200, 44. Another seed
 * gives other bytes of the same length, which a check of the size alone wouldn't notice.
 */
const fill = (size: number, seed: number) => Uint8Array.from({ length: size }, (_, at) => at * seed + seed);

/**
 * The second photo has no bytes at all, so an empty member has to be begun, checked and finished
 * like the others.
 */
const PHOTOS = [40, 0, 25, 33].map((size, at) => fill(size, at + 3));
/**
 * The photo of 40 bytes and the one of 33, which the tests below damage or delete. The empty
 * defaults are there for the type checker.
 */
const [PHOTO = "", , , LAST_PHOTO = ""] = PHOTOS.map((photo) => `objects/${digest(photo)}`);

/** Records in parts of 30, 25 and 10 bytes, one without a digest, and four photos. A fifth is lost. */
function makeArchive(withoutDigest = 1): Files {
  const data = fill(65, 7);
  // The index decides which part goes without a digest: 1 is the second part, bytes 30 to 54. No
  // index is -1, so `makeArchive(-1)` gives a digest to each part.
  const parts = [data.subarray(0, 30), data.subarray(30, 55), data.subarray(55)].map((bytes, at) => ({
    ...{ partNo: at + 1, bytes: bytes.length, sha256: at === withoutDigest ? null : digest(bytes) },
  }));
  const photos = PHOTOS.map((photo) => ({ status: "stored", sha256: digest(photo), bytes: photo.length }));
  // The lost photo is listed in the manifest but has no member in the archive. Its 50 bytes must
  // not be counted in the total, and it is why `lostFiles` is 1 even after a perfect run.
  const objects = [{ status: "lost", sha256: "", bytes: 50 }, ...photos];
  const manifest = { contractVersion: "v4", jobId: "job", data: { bytes: 65, parts }, objects };
  return new Map([
    ["manifest.json", new TextEncoder().encode(JSON.stringify(manifest))],
    ["data.ndjson", data],
    ...PHOTOS.map((photo) => [`objects/${digest(photo)}`, photo] as const),
  ]);
}

/**
 * The result is a plain object, so `toEqual` ignores the order in which members were finished.
 * That order may vary when several are moved at once.
 */
const digestsOf = (files: Files) =>
  Object.fromEntries([...files].map(([name, bytes]) => [name, digest(bytes)]));
/**
 * The manifest counts too, as it does in `bytesTotal`.
 */
const sizeOf = (files: Files) => [...files.values()].reduce((sum, { length }) => sum + length, 0);

/**
 * `asked` notes ranges only, not calls of `head`. Tests look there to see what was moved again and
 * what was left alone.
 */
function createSource(archive: Files) {
  const asked: string[] = [];
  const fetcher: ArchiveFetcher = {
    head: async (member) => archive.get(member)?.length ?? null,
    async getRange(member, first, last) {
      asked.push(`${member} ${first}-${last}`);
      // Both ends of a range belong to it, so "0-11" is `slice(0, 12)` and has twelve bytes.
      // Beyond the end of a member the answer is shorter than asked, and for an unknown member it
      // is empty.
      return (archive.get(member) ?? new Uint8Array()).slice(first, last + 1);
    },
  };
  return { asked, fetcher };
}

/** As hard as a destination may be: a member that is begun again after its end is empty, and only then can it end again. */
function createDisk() {
  // `files` has what was finished, `growing` what was begun and not yet finished. A member may be
  // in both while it is replaced, and the finished one stays until `finalize`.
  const files: Files = new Map();
  const growing: Files = new Map();
  const disk = { files, growing, state: null as string | null, calls: [] as string[] };
  // The growing bytes come first, so a member that is moved again is checked by its new content.
  // Without them the finished file is read, which lets a later run check it without a new begin.
  const held = (member: string) => {
    const bytes = growing.get(member) ?? files.get(member);
    if (!bytes) throw new Error(`no ${member}`);
    return bytes;
  };
  const sink: ArchiveSink = {
    async begin(member, size) {
      const before = growing.get(member);
      // The same size keeps what was already written, and so a run can resume after a pause. A new
      // member, another size or a finished member starts with zeros.
      if (before?.length !== size) growing.set(member, new Uint8Array(size));
    },
    writeAt: async (member, offset, bytes) => held(member).set(bytes, offset),
    hashRange: async (member, offset, length) => digest(held(member).subarray(offset, offset + length)),
    async finalize(member) {
      const bytes = growing.get(member);
      // A second `finalize` without a `begin` in between fails here, since the first one took the
      // member out of `growing`.
      if (!bytes) throw new Error(`${member} was not begun`);
      files.set(member, bytes);
      growing.delete(member);
    },
    readState: async () => disk.state,
    async writeState(text) {
      disk.state = text;
    },
    async purge() {
      files.clear();
      growing.clear();
      disk.state = null;
    },
  };
  // The maps are shared, so a test may take `files` out and still see later changes. `state` is a
  // string and is only copied here: its present value has to be read from `disk.state`.
  return { ...disk, disk, sink };
}

/**
 * Gets the method and the member, such as "writeAt data.ndjson", or just the method for the state
 * and for `purge`.
 */
type Hook = (call: string) => unknown;

/** Every call waits for the hooks, which may throw: `before` it has an effect, and `after`. */
function hooked(sink: ArchiveSink, { before, after }: { before?: Hook; after?: Hook }): ArchiveSink {
  const wrap = ([name, method]: [string, (...args: never[]) => Promise<unknown>]) => [
    name,
    async (...args: never[]) => {
      // The first argument of `writeState` is the whole text, which has no place in a name.
      // `purge` has no member, so the space behind it is trimmed.
      const call = name.endsWith("State") ? name : [name, args[0]].join(" ").trim();
      // An error here keeps the method from being called at all. An error from `after` comes when
      // the work is done, but the caller learns only of a failure.
      await before?.(call);
      const answer = await method(...args);
      await after?.(call);
      return answer;
    },
  ];
  return Object.fromEntries(Object.entries(sink).map((entry) => wrap(entry as never)));
}

/**
 * Pieces of twelve bytes cut the larger parts and photos into several requests: the 40-byte photo
 * takes four. Options given by a test win over these defaults.
 */
const createTransfer = (options: Pick<TransferOptions, "fetcher" | "sink"> & Partial<TransferOptions>) =>
  createArchiveTransfer({ jobId: "job", chunkBytes: 12, ...options });

/** Nothing waits for real time: every wait is noted here and ends at once. */
let waits: (number | undefined)[] = [];

beforeEach(() => {
  waits = [];
  // The callback still comes in a later turn, so promises that are ready go first. No handle is
  // returned, so `clearTimeout` can't stop a callback that was set here.
  vi.spyOn(globalThis, "setTimeout").mockImplementation(((done: () => void, ms?: number) => {
    waits.push(ms);
    setImmediate(done);
  }) as never);
});
// Gives back the real `setTimeout` and `Date.now`, and ends the faked date that one of the tests
// uses.
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test("an archive is moved in pieces, and the progress tells honestly how far it is", async () => {
  const archive = makeArchive();
  const { asked, fetcher } = createSource(archive);
  const { files, sink } = createDisk();
  const told: number[] = [];
  const onProgress = ({ bytesDone }: { bytesDone: number }) => told.push(bytesDone);
  const transfer = createTransfer({ fetcher, sink, directory: "D:\\Backup", onProgress });
  expect(transfer.progress).toMatchObject({ phase: "idle", bytesDone: 0, directory: "D:\\Backup" });

  const result = await transfer.run();

  expect(digestsOf(files)).toEqual(digestsOf(archive));
  // The first part has 30 bytes, so its third piece ends at 29 and not at 35: a request doesn't
  // reach across the border of two parts.
  expect(asked).toEqual(
    expect.arrayContaining(["data.ndjson 0-11", "data.ndjson 12-23", "data.ndjson 24-29"]),
  );
  expect(result).toMatchObject({ ok: true, phase: "done", error: null, manifest: { jobId: "job" } });
  expect(result.members[0]).toBe("manifest.json");
  // Only the manifest has a fixed place, the first. The others are finished in an order that
  // depends on what is moved at the same time.
  expect(result.members.toSorted()).toEqual([...archive.keys()].toSorted());
  const bytes = sizeOf(archive);
  expect(transfer.progress).toEqual({
    ...{ phase: "done", bytesDone: bytes, bytesTotal: bytes, membersDone: 6, membersTotal: 6 },
    ...{ active: [], retries: 0, refusals: 0, error: null, directory: "D:\\Backup" },
    ...{ missing: null, isKept: false, isNotCancelled: false, isSourceDamaged: false, lostFiles: 1 },
  });
  // Equal to its own sorted copy means that the number of bytes never went down while the archive
  // was moved.
  expect(told).toEqual(told.toSorted((a, b) => a - b));
});

test.each([
  ["answers too little three times", 3, "short", { phase: "done", retries: 3 }, [250, 500, 1000]],
  ["fails four times", 4, "no network", { phase: "error", retries: 4 }, [250, 500, 1000]],
])("a source that %s", async (_, times, fault, outcome, waited) => {
  const archive = makeArchive();
  const { fetcher } = createSource(archive);
  let left = times;
  const getRange: ArchiveFetcher["getRange"] = async (member, first, last, signal) => {
    const bytes = await fetcher.getRange(member, first, last, signal);
    // `left` goes down only for the piece at byte 12, because the conditions before it end the
    // check for other requests. So the number of faults is exact even when several members are
    // moved at once.
    if (member !== "data.ndjson" || first !== 12 || left-- <= 0) return bytes;
    if (fault === "short") return bytes.subarray(1);
    throw new Error(fault);
  };
  const { files, sink } = createDisk();
  const result = await createTransfer({ fetcher: { ...fetcher, getRange }, sink }).run();
  expect(result).toMatchObject(outcome);
  // Each wait is twice the one before. The fourth failure in a row ends the run, so it has no wait
  // of its own and both rows have the same three.
  expect(waits).toEqual(waited);
  if (outcome.phase === "done") expect(digestsOf(files)).toEqual(digestsOf(archive));
  else expect(result.error).toBe("data.ndjson @12: no network");
});

test("waits grow up to eight seconds", async () => {
  const { fetcher } = createSource(makeArchive());
  const getRange = () => Promise.reject(new Error("no network"));
  const options = { fetcher: { ...fetcher, getRange }, sink: createDisk().sink, maxAttempts: 8 };
  await createTransfer(options).run();
  // Eight attempts have seven waits between them. After 4000 the doubling gives 8000, and the next
  // would be 16000 but is held at 8000.
  expect(waits).toEqual([250, 500, 1000, 2000, 4000, 8000, 8000]);
});

test("while nobody answers, a run waits as long as it takes and says so, then it goes on where it was", async () => {
  const archive = makeArchive();
  const { asked, fetcher } = createSource(archive);
  const { files, sink } = createDisk();
  const tries = new Map<string, number>();
  // Pieces of one member share a name and so a count: "writeAt data.ndjson" fails a hundred times
  // in all, not for each piece. That is far more than the usual number of attempts, and yet the
  // run must not give up.
  const before = (call: string) => {
    const count = (tries.get(call) ?? 0) + 1;
    tries.set(call, count);
    if (count <= 100) throw new OutOfReach("no network", "connection");
  };
  const transfer = createTransfer({ fetcher, sink: hooked(sink, { before }) });
  const told = new Set<string | null>();
  transfer.subscribe(({ missing }) => told.add(missing));
  // Tries at a destination that is out of reach count neither as retries nor as refusals, so they
  // don't use up the attempts.
  expect(await transfer.run()).toMatchObject({ phase: "done", retries: 0, refusals: 0 });
  expect([[...told], transfer.progress.missing]).toEqual([[null, "connection"], null]);
  expect(digestsOf(files)).toEqual(digestsOf(archive));
  // No range was asked for twice, although the writes failed again and again: what has been
  // fetched is kept until it can be written.
  expect(new Set(asked).size).toBe(asked.length);
  expect(Math.max(...waits.map(Number))).toBe(8000);
});

test("a server that answers with errors for more than a minute is told as that", async () => {
  const start = Date.now();
  // Time passes only through waits here, so the moment of each message can be worked out. The
  // first five waits make 7.75 seconds, and seven more of eight seconds reach 63.75, the first sum
  // above a minute.
  vi.spyOn(Date, "now").mockImplementation(() => start + waits.reduce<number>((sum, ms = 0) => sum + ms, 0));
  let errors = 0;
  const head: ArchiveFetcher["head"] = async () => {
    errors += 1;
    if (errors <= 20) throw new OutOfReach("HTTP 502", "server");
    return null;
  };
  const { fetcher } = createSource(makeArchive());
  const transfer = createTransfer({ fetcher: { ...fetcher, head }, sink: createDisk().sink });
  const told: Record<string, number> = {};
  transfer.subscribe(({ missing }) => {
    // Keeps the first time at which each value was told, in seconds. `String` makes "null" the key
    // for nothing missing.
    told[String(missing)] ??= (Date.now() - start) / 1000;
  });
  await transfer.run();
  // The precision of -1 allows a difference of less than five seconds, so the test doesn't depend
  // on the exact wait in which the minute ends.
  expect(told).toEqual({ null: 0, connection: 0.25, server: expect.closeTo(64, -1) });
});

test("a run that is paused while it waits stays paused", async () => {
  const head = vi.fn(async () => {
    // The pause comes in the middle of the fifth try, which then fails as the others did. The
    // count must stay at five, and `missing` is taken back because nobody waits any more.
    if (head.mock.calls.length === 5) transfer.pause();
    throw new OutOfReach("no network", "connection");
  });
  const { fetcher } = createSource(makeArchive());
  const transfer = createTransfer({ fetcher: { ...fetcher, head }, sink: createDisk().sink });
  expect(await transfer.run()).toMatchObject({ phase: "paused", error: null });
  expect([head.mock.calls.length, transfer.progress.missing]).toEqual([5, null]);
});

test.each([
  ["a part with a digest", "data.ndjson", 0],
  ["a part without a digest", "data.ndjson", 36],
  ["a photo", PHOTO, 0],
  ["the manifest", "manifest.json", 0],
])("%s that is stored wrongly is moved again, at most three times", async (_, damaged, at) => {
  // Two wrong writes are made good by the third. With four, the first move and its three
  // repetitions have all failed, and the run ends.
  for (const times of [2, 4]) {
    const archive = makeArchive();
    const { files, sink } = createDisk();
    let left = times;
    const writeAt: ArchiveSink["writeAt"] = (member, offset, bytes, signal) => {
      // Byte 36 lies in the part without a digest. The source delivers the right bytes and zeros
      // are stored in their place, so only a look at what the destination holds can find the
      // damage.
      const isDamaged = member === damaged && offset <= at && at < offset + bytes.length && left-- > 0;
      return sink.writeAt(member, offset, isDamaged ? new Uint8Array(bytes.length) : bytes, signal);
    };
    const transfer = createTransfer({ fetcher: createSource(archive).fetcher, sink: { ...sink, writeAt } });
    const { ok, error, refusals } = await transfer.run();
    expect({ ok, refusals }).toEqual({ ok: times === 2, refusals: times });
    if (ok) {
      expect(digestsOf(files)).toEqual(digestsOf(archive));
      // Bytes that were moved again are not counted twice.
      expect(transfer.progress.bytesDone).toBe(sizeOf(archive));
    } else {
      // This also holds for the part without a digest, so the expected value can't come from the
      // manifest there.
      expect(error).toMatch(/: content check failed \(expected [0-9a-f]{12}…, got [0-9a-f]{12}…\)$/);
      expect(files.has(damaged)).toBe(false);
      // The bytes were right when they came, so the source must not be blamed for what the
      // destination made of them.
      expect(transfer.progress.isSourceDamaged).toBe(false);
    }
  }
});

test.each<[string, Uint8Array | undefined, number[]]>([
  ["are missing", undefined, []],
  ["are cut short", fill(65, 7).slice(0, 40), []],
  ["have other bytes", fill(65, 99), [250, 500, 1000]],
])(
  "when an archive's records %s, the source is called damaged, until a sound one follows",
  async (_, data, waited) => {
    // With a digest for each part, wrong bytes from the source can be told from the manifest
    // alone.
    const archive = makeArchive(-1);
    const rest = [...archive].filter(([name]) => name !== "data.ndjson");
    const damaged: Files = new Map(data ? [...rest, ["data.ndjson", data]] : rest);
    const { files, sink } = createDisk();
    const transfer = createTransfer({ fetcher: createSource(damaged).fetcher, sink });
    expect(await transfer.run()).toMatchObject({
      phase: "error",
      error: expect.stringMatching(/^data\.ndjson/),
    });
    expect(transfer.progress).toMatchObject({ isSourceDamaged: true, lostFiles: 1 });
    // Missing or short records end the run without a wait, because another try would find the
    // same. Wrong bytes are fetched again three times first.
    expect(waits).toEqual(waited);

    // The fetcher reads from this same map, so the next run of the same transfer finds sound
    // records. `fill(65, 7)` gives the bytes that `makeArchive` had used.
    damaged.set("data.ndjson", fill(65, 7));
    expect(await transfer.run()).toMatchObject({ phase: "done" });
    expect(transfer.progress).toMatchObject({ isSourceDamaged: false, bytesDone: sizeOf(archive) });
    expect(digestsOf(files)).toEqual(digestsOf(archive));
  },
);

/** `null`: the source says how large the file is, but can't read it. */
test.each<[string, Uint8Array | undefined | null, number[]]>([
  ["is missing", undefined, []],
  ["is cut short", PHOTOS[0]?.slice(0, 30), []],
  ["has other bytes", fill(40, 99), [250]],
  ["can't be read", null, [250, 500, 1000]],
])(
  "an archive is moved without a photo that %s, and the next run tries that one again",
  async (_, photo, waited) => {
    const archive = makeArchive(-1);
    const rest = new Map([...archive].filter(([name]) => name !== PHOTO));
    const damaged: Files = new Map(photo ? [...rest, [PHOTO, photo]] : rest);
    // For `null` the source keeps the whole archive, so `head` still gives the size of 40, and
    // only reading the photo fails.
    const { fetcher } = createSource(photo === null ? archive : damaged);
    const getRange: ArchiveFetcher["getRange"] = async (member, ...range) => {
      if (member === PHOTO && photo === null) throw new Error("bad sector");
      return fetcher.getRange(member, ...range);
    };
    const { files, sink } = createDisk();
    // The photo that can't be had leaves the total as well: five members of five, and no bytes
    // that remain open for ever.
    const bytes = sizeOf(rest);
    const outcome = { phase: "done", bytesDone: bytes, bytesTotal: bytes, membersDone: 5, membersTotal: 5 };
    const transfer = createTransfer({ fetcher: { ...fetcher, getRange }, sink });
    for (const _run of [1, 2]) {
      // Emptied for each run, so that the second has to show the same waits by itself. That proves
      // that it tried the photo again and didn't just remember it as lost.
      waits = [];
      expect(await transfer.run()).toMatchObject({ ok: true, error: null });
      // The fifth photo was lost before the archive was made.
      expect(transfer.progress).toMatchObject({ ...outcome, lostFiles: 2 });
      expect(digestsOf(files)).toEqual(digestsOf(rest));
      expect(waits).toEqual(waited);
    }
    // A new transfer on the same disk, with a sound source. It fetches the missing photo, and only
    // the one that the manifest calls lost remains.
    const whole = createTransfer({ fetcher: createSource(archive).fetcher, sink });
    expect(await whole.run()).toMatchObject({ ok: true });
    expect(whole.progress.lostFiles).toBe(1);
    expect(digestsOf(files)).toEqual(digestsOf(archive));
  },
);

test("what was complete but for a lost photo stays when a second download is cancelled", async () => {
  const archive = makeArchive(-1);
  // The manifest still lists the photo, so the archive is as complete as this source can make it.
  // Cancelling the second download must not treat it as unfinished.
  archive.delete(PHOTO);
  const { fetcher } = createSource(archive);
  const { files, sink } = createDisk();
  await createTransfer({ fetcher, sink }).run();
  const second = createTransfer({ fetcher, sink });
  await second.run();
  await second.cancel();
  expect([digestsOf(files), second.progress.isKept]).toEqual([digestsOf(archive), true]);
});

test.each([
  ["a photo that can't be read for a moment", "done"],
  ["a disk that is unplugged", "error"],
])("%s loses nothing", async (fault, phase) => {
  const archive = makeArchive();
  const { fetcher } = createSource(archive);
  let failures = 0;
  let isUnplugged = false;
  const source: ArchiveFetcher = {
    // An unplugged disk has no member at all. That is how it differs from a single photo that is
    // missing, which would be skipped.
    head: async (member) => (isUnplugged ? null : fetcher.head(member)),
    async getRange(member, ...range) {
      // Three failures are one fewer than the attempts, so a photo that is unreadable for a moment
      // arrives at the fourth. In the other case the first failure also takes the rest of the
      // source away.
      if (member === PHOTO && failures < 3) {
        failures += 1;
        isUnplugged = fault.includes("unplugged");
        throw new Error("not ready");
      }
      if (isUnplugged) throw new Error("no disk");
      return fetcher.getRange(member, ...range);
    },
  };
  const { files, sink } = createDisk();
  const transfer = createTransfer({ fetcher: source, sink });
  expect(await transfer.run()).toMatchObject({ phase });
  // The photo wasn't written off: `lostFiles` has only the one from the manifest, also when the
  // run ended with an error.
  expect(transfer.progress).toMatchObject({ lostFiles: 1, isSourceDamaged: false });
  isUnplugged = false;
  expect(await transfer.run()).toMatchObject({ phase: "done" });
  expect(transfer.progress.lostFiles).toBe(1);
  expect(digestsOf(files)).toEqual(digestsOf(archive));
});

const encode = (value: unknown) => new TextEncoder().encode(JSON.stringify(value));

test.each([
  [null, "this archive has no manifest.json — it is not a v4 archive, or it has expired"],
  [encode({ contractVersion: "v3" }), "unsupported archive contract: v3"],
  [
    encode({ contractVersion: "v4", jobId: "other", data: { bytes: 0, parts: [] }, objects: [] }),
    "manifest names job other, expected job",
  ],
  [
    encode({ contractVersion: "v4", jobId: "job", data: { bytes: 1, parts: [] }, objects: [] }),
    "manifest data parts sum to 0 but data.bytes is 1",
  ],
])("a manifest that can't be used ends the run (%#)", async (manifest, error) => {
  // `new Map(null)` is an empty map, so the first row has a source without any member.
  const archive: Files = new Map(manifest && [["manifest.json", manifest]]);
  const transfer = createTransfer({ fetcher: createSource(archive).fetcher, sink: createDisk().sink });
  expect(await transfer.run()).toMatchObject({ ok: false, phase: "error", error });
  expect(transfer.progress).toMatchObject({ phase: "error", error, active: [] });
});

test("a manifest that is too large isn't even asked for", async () => {
  const { asked, fetcher } = createSource(makeArchive());
  // One byte more than is allowed. The size from `head` is enough for the refusal, so `asked`
  // stays empty.
  const head = async () => MAX_MANIFEST_BYTES + 1;
  const { error } = await createTransfer({ fetcher: { ...fetcher, head }, sink: createDisk().sink }).run();
  expect(error).toContain("67108865 bytes — refusing");
  expect(asked).toEqual([]);
});

test("a pause keeps what is complete, and the next run moves only the rest", async () => {
  const archive = makeArchive();
  const { files, sink } = createDisk();
  const { asked, fetcher } = createSource(archive);
  const getRange: ArchiveFetcher["getRange"] = (member, first, last, signal) => {
    // The source has gone silent, and doesn't even hear that it shall stop.
    if (member === "data.ndjson" && first === 55 && !asked.includes("paused")) {
      // The mark serves twice: the silence happens once only, and the requests of the second run
      // can be found behind it.
      asked.push("paused");
      transfer.pause();
      // This promise never settles. The run can only end because the pause itself stops the
      // waiting.
      return new Promise(() => {});
    }
    return fetcher.getRange(member, first, last, signal);
  };
  const transfer = createTransfer({ fetcher: { ...fetcher, getRange }, sink, parallelism: 1 });
  expect(await transfer.run()).toMatchObject({ ok: false, phase: "paused", error: null });
  expect(files.has("data.ndjson")).toBe(false);

  const bytes: number[] = [];
  transfer.subscribe(({ bytesDone }) => bytes.push(bytesDone));
  expect(await transfer.run()).toMatchObject({ ok: true, refusals: 0 });
  expect(digestsOf(files)).toEqual(digestsOf(archive));
  // The second run begins to count at 0 again, then adds what it finds intact and what it moves,
  // up to the full size.
  expect([bytes[0], bytes.at(-1)]).toEqual([0, sizeOf(archive)]);
  // The first part is not among them: its 30 bytes are on the disk and fit their digest. The 25
  // bytes of the second go as 12, 12 and 1.
  const again = asked.slice(asked.indexOf("paused")).filter((request) => request.startsWith("data"));
  // The second part has no digest, so nobody can say whether it is still intact.
  expect(again).toEqual(["data.ndjson 30-41", "data.ndjson 42-53", "data.ndjson 54-54", "data.ndjson 55-64"]);
});

/** Somebody changes a photo of an archive that was complete, and deletes another and the records. */
async function damageLater(archive: Files, { disk, sink }: ReturnType<typeof createDisk>) {
  await createTransfer({ fetcher: createSource(archive).fetcher, sink }).run();
  // Zeros of the same length, so the size gives nothing away. The stored state still calls all of
  // these members finished.
  disk.files.set(PHOTO, new Uint8Array(40));
  disk.files.delete(LAST_PHOTO);
  disk.files.delete("data.ndjson");
}

// The computer may fail at any moment: before a call has had its effect, or after it but before anybody knows.
test.each([
  ["before", "a first run"],
  ["after", "a first run"],
  ["before", "the repair of a damaged archive"],
  ["after", "the repair of a damaged archive"],
])("a crash %s any call of %s leaves nothing that passes for complete", async (moment, run) => {
  const archive = makeArchive();
  // The clock either jumps five seconds whenever it is read or stands still. How often a state is
  // stored depends on the time, so a crash meets states of different age.
  for (const clockRuns of [true, false]) {
    // The crash moves one call further each time, until a run gets through without reaching it. So
    // each call of the sink has been the first to fail once.
    for (let crash = 1, hasCrashed = true; hasCrashed; crash++) {
      let now = 0;
      vi.spyOn(Date, "now").mockImplementation(() => (clockRuns ? (now += 5000) : 5000));
      const created = createDisk();
      const { disk, sink } = created;
      if (run !== "a first run") await damageLater(archive, created);
      let calls = 0;
      const die = () => {
        calls += 1;
        // From that call on, all of them fail, as on a computer that is off. With a single failure
        // the run could still store its state afterwards.
        if (calls >= crash) throw new Error("crashed");
      };
      const { fetcher } = createSource(archive);
      // A piece is larger than any part or photo, so there are fewer calls and fewer rounds of the
      // loop.
      const options = { fetcher, chunkBytes: 1000 };
      const first = await createTransfer({ ...options, sink: hooked(sink, { [moment]: die }) }).run();
      hasCrashed = !first.ok;
      // The restart: a new transfer that knows only what the disk kept. Its result must be whole,
      // whatever the crash left behind.
      const second = await createTransfer({ ...options, sink }).run();
      expect(second, `call ${crash}`).toMatchObject({ ok: true, bytesDone: sizeOf(archive) });
      expect(digestsOf(disk.files), `call ${crash}`).toEqual(digestsOf(archive));
    }
  }
});

test("what has been confirmed is only checked, and moved again when it can't be", async () => {
  const { fetcher, asked } = createSource(makeArchive());
  const { sink } = createDisk();
  await createTransfer({ fetcher, sink }).run();
  // Forgets the requests of the first run, so that only those of the second are judged.
  asked.length = 0;
  const calls: string[] = [];
  const before = (call: string) => void calls.push(call);
  expect(await createTransfer({ fetcher, sink: hooked(sink, { before }) }).run()).toMatchObject({ ok: true });
  // A part of the records has no digest.
  expect(asked.filter((request) => !/^(manifest|data)/.test(request))).toEqual([]);
  // One check for each photo, and no begin, write or finalize. Sorted, since the order of the
  // checks isn't fixed.
  expect(calls.filter((call) => call.includes("objects/")).toSorted()).toEqual(
    PHOTOS.map((photo) => `hashRange objects/${digest(photo)}`).toSorted(),
  );
});

test("a complete archive keeps its manifest when the source fails later", async () => {
  const archive = makeArchive();
  const { fetcher } = createSource(archive);
  const { files, growing, sink } = createDisk();
  await createTransfer({ fetcher, sink }).run();
  const getRange = () => Promise.reject(new Error("no network"));
  await createTransfer({ fetcher: { ...fetcher, getRange }, sink }).run();
  // Nothing is left growing either: the run failed before it began to replace a finished member.
  expect([digestsOf(files), growing.size]).toEqual([digestsOf(archive), 0]);
});

test("a part of an archive never passes for all of it, also when the source is gone, and a cancel deletes it", async () => {
  const { fetcher } = createSource(makeArchive(-1));
  const { disk, sink } = createDisk();
  const told: boolean[] = [];
  // All of these share one disk and one list of messages. With one member at a time, the records
  // are finished before the first photo is asked for.
  const transferFrom = (source: Partial<ArchiveFetcher>) =>
    createTransfer({
      ...{ fetcher: { ...fetcher, ...source }, sink, parallelism: 1 },
      onUnfinished: (isUnfinished) => told.push(isUnfinished),
    });
  const withoutPhotos = transferFrom({
    async getRange(member, ...rest) {
      if (member.startsWith("objects/")) withoutPhotos.pause();
      return fetcher.getRange(member, ...rest);
    },
  });
  // All that has arrived is complete by itself.
  expect(await withoutPhotos.run()).toMatchObject({
    phase: "paused",
    members: ["manifest.json", "data.ndjson"],
  });
  // The source no longer has a manifest, so what the disk itself keeps must tell that the archive
  // is unfinished.
  const restarted = transferFrom({ head: async () => null });
  expect(await restarted.run()).toMatchObject({ phase: "error" });
  expect(new Set(told)).toEqual(new Set([true]));
  await restarted.cancel();
  expect([disk.files.size, told.at(-1)]).toEqual([0, false]);

  await transferFrom({}).run();
  expect(told.slice(-2)).toEqual([true, false]);
  told.length = 0;
  await transferFrom({ head: async () => null }).run();
  // A finished archive is recognised without its source, and there is no moment at which it is
  // called unfinished.
  expect(told).toEqual([false]);
  // Somebody has changed it since.
  disk.files.set(PHOTO, new Uint8Array(40));
  await transferFrom({}).run();
  // The changed photo is noticed when it is checked. The archive counts as unfinished until the
  // repair is complete.
  expect(told.slice(-2)).toEqual([true, false]);

  // Now the stored state names another job. The files are the same, but for this job they prove
  // nothing.
  disk.state = disk.state?.replace('"job"', '"other"') ?? null;
  await transferFrom({ head: async () => null }).run();
  expect(told.at(-1)).toBe(true);
});

/**
 * Claims that the records are there, with their three parts. The disk is empty, so a transfer that
 * believed it would leave them out.
 */
const unit = { size: 65, units: [0, 1, 2], isFinal: true };
test.each([
  ["of another job", { version: 1, jobId: "other", members: { "data.ndjson": unit } }],
  ["of another version", { version: 2, jobId: "job", members: { "data.ndjson": unit } }],
  [
    "of a member with another size",
    { version: 1, jobId: "job", members: { "data.ndjson": { ...unit, size: 64 } } },
  ],
  ["without members", { version: 1, jobId: "job", members: null }],
  ["that nobody can read", "{"],
])("a state %s counts as nothing", async (_, state) => {
  const archive = makeArchive();
  const { disk, sink } = createDisk();
  disk.state = typeof state === "string" ? state : JSON.stringify(state);
  expect(await createTransfer({ fetcher: createSource(archive).fetcher, sink }).run()).toMatchObject({
    ok: true,
  });
  expect(digestsOf(disk.files)).toEqual(digestsOf(archive));
});

test("states are stored one after another, and not for every member", async () => {
  // Only the date is faked, and it stands still, so no state is stored because time has passed.
  vi.useFakeTimers({ toFake: ["Date"] });
  const { disk, sink } = createDisk();
  const writes: string[] = [];
  const storing = Promise.withResolvers<void>();
  const writeState = async (text: string) => {
    writes.push(text);
    // The first write hangs until the last photo is finished. This shows that the members don't
    // wait for the state, and that a second write would be noticed if it began too early.
    if (writes.length === 1) await storing.promise;
    await sink.writeState(text);
  };
  const { fetcher } = createSource(makeArchive());
  const run = createTransfer({ fetcher, sink: { ...sink, writeState } }).run();
  await vi.waitFor(() => expect(disk.files.has(LAST_PHOTO)).toBe(true));
  storing.resolve();
  expect(await run).toMatchObject({ ok: true });
  expect(writes).toHaveLength(2);
  // The newest state is the one that remains. If writes overlapped, the slow first one could
  // replace it.
  expect(disk.state).toBe(writes[1]);
});

test("on a slow line, few states are stored, and one that was refused is stored at the end", async () => {
  let now = 0;
  vi.spyOn(Date, "now").mockImplementation(() => now);
  const { disk, sink } = createDisk();
  const { fetcher } = createSource(makeArchive());
  const before = (call: string) => {
    // Each write takes two seconds and each state one, by a clock that only these calls move on.
    if (call.startsWith("writeAt")) now += 2000;
    if (call === "writeState") now += 1000;
  };
  const writeState = vi.fn(sink.writeState);
  const slow = hooked({ ...sink, writeState }, { before });
  expect(await createTransfer({ fetcher, sink: slow, parallelism: 1, chunkBytes: 100 }).run()).toMatchObject({
    ok: true,
  });
  expect(writeState).toHaveBeenCalledTimes(2);

  // An empty disk and no state, so the next run has to move everything and store its state anew.
  await sink.purge();
  writeState.mockRejectedValueOnce(new Error("no network"));
  expect(await createTransfer({ fetcher, sink: slow }).run()).toMatchObject({ error: "no network" });
  // The refusal ends the run with an error, but the state is written once more, so the next run
  // knows what has arrived.
  expect(disk.state).toContain("data.ndjson");
});

test("after a failure nothing new begins, but what is under way is finished", async () => {
  const { fetcher } = createSource(makeArchive());
  const { files, sink } = createDisk();
  const failed = Promise.withResolvers<void>();
  const before = async (call: string) => {
    if (call === `finalize ${PHOTO}`) {
      failed.resolve();
      throw new Error("the disk is full");
    }
    // Holds the records just before their end until the photo has failed. They are then surely
    // under way at the moment of the failure, and must still be finished.
    if (call === "finalize data.ndjson") await failed.promise;
  };
  const transfer = createTransfer({ fetcher, sink: hooked(sink, { before }), parallelism: 2 });
  expect(await transfer.run()).toMatchObject({ phase: "error", error: "the disk is full" });
  expect([...files.keys()]).toEqual(["manifest.json", "data.ndjson"]);
});

test("a second run is refused and leaves the first alone", async () => {
  const { fetcher } = createSource(makeArchive());
  const transfer = createTransfer({ fetcher, sink: createDisk().sink });
  // Not awaited, so the second call comes while the first run is at work.
  const first = transfer.run();
  await expect(transfer.run()).rejects.toThrow("transfer already running");
  expect(await first).toMatchObject({ ok: true });
});

test("a cancel throws everything away, and a later run starts anew", async () => {
  const archive = makeArchive();
  const { disk, sink } = createDisk();
  const transfer = createTransfer({ fetcher: createSource(archive).fetcher, sink });
  await transfer.run();
  // Two cancels at once must both succeed, as when somebody presses twice.
  await Promise.all([transfer.cancel(), transfer.cancel()]);
  expect(transfer.progress).toMatchObject({ phase: "cancelled", bytesDone: 0, membersDone: 0, error: null });
  expect([disk.files.size, disk.state]).toEqual([0, null]);
  expect(await transfer.run()).toMatchObject({ ok: true });
  expect(digestsOf(disk.files)).toEqual(digestsOf(archive));
});

test("a cancel at any moment of a second download leaves the archive that was complete before", async () => {
  // All parts have digests, as those of the platform: others are moved again.
  const archive = makeArchive(-1);
  // Each round cancels one call later. The loop ends when the second download has fewer calls than
  // `moment`, so that nothing was cancelled.
  for (let moment = 1, isOver = false; !isOver; moment++) {
    const { disk, sink } = createDisk();
    const { fetcher } = createSource(archive);
    await createTransfer({ fetcher, sink }).run();
    let calls = 0;
    const before = () => {
      calls += 1;
      // The cancel is only started here and awaited after the run, so the call that triggers it
      // goes on meanwhile.
      if (calls === moment) cancelled = second.cancel();
    };
    // Calls of `head` count as moments too, so a cancel is also tried before the first call of the
    // sink.
    const head: ArchiveFetcher["head"] = async (member) => {
      before();
      return fetcher.head(member);
    };
    let cancelled: Promise<void> | undefined;
    const second = createTransfer({ fetcher: { ...fetcher, head }, sink: hooked(sink, { before }) });
    await second.run();
    await cancelled;
    isOver = !cancelled;
    expect(digestsOf(disk.files), `call ${moment}`).toEqual(digestsOf(archive));
    if (!isOver) expect(second.progress).toMatchObject({ phase: "cancelled", isKept: true });
  }
});

// The call returns long after everything was thrown away.
test.each([
  "begin data.ndjson",
  "writeAt data.ndjson",
  "hashRange data.ndjson",
  "writeState",
  `finalize ${PHOTO}`,
])("a cancel while %s hangs doesn't wait for it, and nothing is recorded any more", async (hanging) => {
  const archive = makeArchive();
  const { disk, sink } = createDisk();
  // `hang` holds the call back, and `hangs` tells the test that the call has come, so the cancel
  // falls right into it.
  const hang = Promise.withResolvers<void>();
  const hangs = Promise.withResolvers<void>();
  const calls: string[] = [];
  const before = async (call: string) => {
    calls.push(call);
    if (call !== hanging) return;
    hangs.resolve();
    await hang.promise;
  };
  const transfer = createTransfer({
    fetcher: createSource(archive).fetcher,
    sink: hooked(sink, { before }),
    parallelism: 2,
  });
  const run = transfer.run();
  await hangs.promise;
  await transfer.cancel();
  // The cancel gives the hanging call two seconds to end and then goes on without it. The wait is
  // noted but ends at once here.
  expect(waits).toEqual([2000]);
  const cancelled = { phase: "cancelled", bytesDone: 0, membersDone: 0, active: [], error: null };
  expect(transfer.progress).toMatchObject(cancelled);
  expect(await run).toMatchObject({ ok: false, phase: "cancelled" });

  hang.resolve();
  // One turn for the late call to go on. A late `begin` or `writeState` still takes effect on the
  // purged disk, but the run must not follow it with another call.
  await new Promise(setImmediate);
  expect(calls.at(-1)).toBe("purge");
  expect(transfer.progress).toMatchObject(cancelled);

  // Whatever the late call left on the disk must not spoil the next run.
  expect(await transfer.run()).toMatchObject({ ok: true });
  expect(digestsOf(disk.files)).toEqual(digestsOf(archive));
});

test("a cancel that can't throw everything away says so, and the rest doesn't pass for a part of an archive", async () => {
  const archive = makeArchive();
  const { disk, sink } = createDisk();
  const purge = async () => {
    // Deletes one photo before it fails, so the disk has neither the whole archive nor nothing.
    disk.files.delete(PHOTO);
    throw new Error("the file is in use");
  };
  const transfer = createTransfer({ fetcher: createSource(archive).fetcher, sink: { ...sink, purge } });
  await transfer.run();
  await expect(transfer.cancel()).rejects.toThrow("the file is in use");
  const failed = { phase: "error", error: "the file is in use", isNotCancelled: true };
  expect(transfer.progress).toMatchObject(failed);
  // The next run finds out that the photo is missing and moves it again, and the message about the
  // failed cancel is taken back.
  expect(await transfer.run()).toMatchObject({ ok: true });
  expect(transfer.progress.isNotCancelled).toBe(false);
  expect(digestsOf(disk.files)).toEqual(digestsOf(archive));
});

test.each([{ chunkBytes: 0 }, { chunkBytes: Number.NaN }, { parallelism: 0 }, { maxAttempts: 0.5 }])(
  "%j would never end or move nothing, and is refused",
  (options) => {
    const { fetcher } = createSource(new Map());
    // The refusal comes when the transfer is created, before anything runs. An empty source is
    // therefore enough.
    expect(() => createTransfer({ fetcher, sink: createDisk().sink, ...options })).toThrow("can't be");
  },
);
