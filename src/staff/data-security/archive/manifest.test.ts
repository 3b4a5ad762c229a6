/*
 * Checks how a manifest's bytes become a list of archive members, and which manifests are refused
 * on the way. Parsing is tested on raw JSON text, while planning gets objects directly, so a
 * planning case can hold values that the parser isn't asked about. Small builders fill in a valid
 * manifest or stored file, and each case overrides only the fields it is about. The last cases
 * cover the size limit of the manifest and the names a member may have.
 */
import { expect, test } from "vitest";
import type { ArchiveManifest } from "../../../data/records/administration.ts";
import { ARCHIVE_MEMBER_PATTERN, MAX_MANIFEST_BYTES } from "../../../data/tables/archive-members.ts";
import { checkManifestSize, parseArchiveManifest, planArchiveMembers } from "./manifest.ts";

const A = "a".repeat(64);
const B = "b".repeat(64);

const parse = (text: string) => parseArchiveManifest(new TextEncoder().encode(text));
/**
 * The spread comes last, so a case replaces whole sections. The cast lets cases pass entries that
 * the type would refuse.
 */
const plan = (manifest: object) =>
  planArchiveMembers({
    data: { bytes: 0, parts: [] },
    objects: [],
    ...manifest,
  } as unknown as ArchiveManifest);
/**
 * Index 0 is data.ndjson, which is planned even when the data is empty, so the first file is at
 * index 1.
 */
const planObject = (entry: object) =>
  plan({ objects: [{ status: "stored", sha256: A, bytes: 5, ...entry }] })[1];

test.each([
  ["{", "manifest.json is not JSON"],
  ["null", "manifest.json is not an object"],
  ["[]", "unsupported archive contract: undefined"],
  ['{"contractVersion":"V4"}', "unsupported archive contract: V4"],
  ['{"contractVersion":4}', "unsupported archive contract: 4"],
  ['{"contractVersion":"v4"}', "manifest.json has no data section"],
  ['{"contractVersion":"v4","data":{"bytes":"0","parts":[]}}', "manifest.json has no data section"],
  ['{"contractVersion":"v4","data":{"bytes":0}}', "manifest.json has no data section"],
  [
    '{"contractVersion":"v4","data":{"bytes":0,"parts":[]},"objects":{}}',
    "manifest.json has no objects section",
  ],
])("a manifest %s is refused: %s", (text, message) => {
  // An Error as the expectation compares the whole message, where a string would accept any
  // message containing it.
  expect(() => parse(text)).toThrow(new Error(message));
});

test("a manifest keeps fields that nobody here knows", () => {
  const manifest = { contractVersion: "v4", data: { bytes: 0, parts: [] }, objects: [], newer: 1 };
  expect(parse(JSON.stringify(manifest))).toEqual(manifest);
});

test("parts of the data follow one another by their numbers", () => {
  const parts = [
    { partNo: 3, bytes: 30, sha256: null },
    { partNo: 1, bytes: 10, sha256: A },
    { partNo: 2, bytes: 20, sha256: B },
  ];
  // Index and offset come from the sorted order, not from partNo or the order given: sizes 10, 20
  // and 30 start at 0, 10 and 30, and add up to 60.
  expect(plan({ data: { bytes: 60, parts } })).toEqual([
    {
      name: "data.ndjson",
      size: 60,
      units: [
        { index: 0, offset: 0, bytes: 10, sha256: A },
        { index: 1, offset: 10, bytes: 20, sha256: B },
        { index: 2, offset: 30, bytes: 30, sha256: null },
      ],
    },
  ]);
});

test("only stored files become members, each content once", () => {
  const members = plan({
    objects: [
      { status: "stored", sha256: B, bytes: 1 },
      { status: "missing", sha256: A, bytes: 1 },
      { status: "stored", sha256: "", bytes: 1 },
      { status: "stored", bytes: 1 },
      { status: "stored", sha256: B, bytes: 1 },
    ],
  });
  expect(members.map((member) => member.name)).toEqual(["data.ndjson", `objects/${B}`]);
});

test("a sealed file is measured and checked as it is served", () => {
  const unit = { index: 0, offset: 0 };
  expect(planObject({ sealedSha256: "", sealedBytes: 0 })).toMatchObject({
    size: 5,
    units: [{ ...unit, bytes: 5, sha256: A }],
  });
  // The name keeps the hash of the content, A, while size and checksum are those of the sealed
  // bytes: 9 and B, not 5 and A.
  expect(planObject({ sealedSha256: B, sealedBytes: 9 })).toMatchObject({
    name: `objects/${A}`,
    size: 9,
    units: [{ ...unit, bytes: 9, sha256: B }],
  });
});

test.each([
  [{ sealedSha256: B, sealedBytes: 0 }, "as sealed (sealedSha256) but gives no sealedBytes — refusing"],
  [{ sealedBytes: 10 }, "as having sealedBytes but no sealedSha256 — refusing"],
  [{ sha256: "A".repeat(64) }, "outside the archive vocabulary: objects/AAAA"],
  [{ sha256: "../secrets" }, "outside the archive vocabulary: objects/../secrets"],
  [{ bytes: -1 }, "has an impossible size: -1"],
  [{ bytes: undefined }, "has an impossible size: undefined"],
  [{ sealedSha256: B, sealedBytes: 1.5 }, "has an impossible size: 1.5"],
])("a file %j is refused: %s", (entry, message) => {
  // A string matches any part of the message, so objects/AAAA is enough for the name with 64
  // letters. An explicit undefined for bytes replaces the default 5.
  expect(() => planObject(entry)).toThrow(message);
});

// Only the first case fails on the sum. The others add up to their total and must be caught by
// size: 20 - 10 is 10, and two parts of 2 ** 52 are each safe integers while their sum, 2 ** 53,
// no longer is.
test.each([
  [[10], 11, "manifest data parts sum to 10 but data.bytes is 11"],
  [[20, -10], 10, "data.ndjson has an impossible size: -10"],
  [[0.5, 0.5], 1, "data.ndjson has an impossible size: 0.5"],
  [[Infinity], Infinity, "data.ndjson has an impossible size: Infinity"],
  [[2 ** 52, 2 ** 52], 2 ** 53, "data.ndjson has an impossible size: 9007199254740992"],
])("data parts of %j bytes with a total of %d are refused", (sizes, bytes, message) => {
  const parts = sizes.map((size, i) => ({ partNo: i, bytes: size, sha256: null }));
  expect(() => plan({ data: { bytes, parts } })).toThrow(new Error(message));
});

test("a manifest that memory can't hold is refused", () => {
  // The limit itself is still allowed; one byte more is refused.
  expect(() => checkManifestSize(MAX_MANIFEST_BYTES)).not.toThrow();
  expect(() => checkManifestSize(MAX_MANIFEST_BYTES + 1)).toThrow(
    "manifest.json is 67108865 bytes — refusing to read an index that large into memory",
  );
});

// The whole name has to match: a 65th digit, capitals, a leading slash, a deeper path or a
// trailing newline each rule it out.
test.each([
  ["manifest.json", true],
  ["data.ndjson", true],
  [`objects/${A}`, true],
  [`objects/${A}0`, false],
  [`objects/${A.toUpperCase()}`, false],
  [`/objects/${A}`, false],
  [`objects/${A}/x`, false],
  ["data.ndjson\n", false],
  ["backup key", false],
])("the name %j is a member's: %s", (name, isMember) => {
  expect(ARCHIVE_MEMBER_PATTERN.test(name)).toBe(isMember);
});
