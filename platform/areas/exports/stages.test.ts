/*
 * Drives the staging endpoint through HTTP-like calls against a fresh clinic, then looks at the
 * tables and stored files to see what stayed. Each test starts with `openStage`, whose helpers
 * share the one `stageId` it got back. Pieces go in by PUT, and the other operations by POST with
 * an `op`. The tests cover repeated and reordered pieces, refusals and the size limit, and how a
 * stage ends.
 */
import { createHash } from "node:crypto";
import { expect, test, vi } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";

const stage = "/api/staff/import/v4-stage";
const object = `objects/${"a".repeat(64)}`;

/**
 * A stage may hold ten times the clinic's quota, so the default of 1000 gives a limit of 10,000
 * bytes.
 */
async function openStage(storageQuotaBytes = 1000) {
  const { platform, as, tidyUp } = openClinic({ storageQuotaBytes });
  const owner = as("owner");
  const { stageId, chunkBytes } = (await owner("POST", stage, { op: "open" })).body;
  const tell = (op: string, more: object = {}) => owner("POST", stage, { op, stageId, ...more });
  // Another `person` still names the owner's stage, which is how the tests try to reach it from
  // outside.
  const put = (member: string, offset: number, text: string, person = owner) =>
    person("PUT", stage, Buffer.from(text), {
      ...{ "x-stage-id": stageId, "x-stage-member": member, "x-stage-offset": String(offset) },
    });
  /** What lies in the staging area now. */
  const stored = () =>
    platform.store
      .all<{ name: string; fileKey: string }>("select name, fileKey from importMembers")
      .map(({ name, fileKey }) => [name, Buffer.from(platform.files.read(fileKey)).toString()]);
  return { platform, as, tidyUp, owner, stageId, chunkBytes, tell, put, stored };
}

test("pieces may come again or in another order, and everything may be said twice", async () => {
  const { chunkBytes, tell, put, stored } = await openStage();
  expect(chunkBytes).toBe(8 * 1024 * 1024);
  expect((await put(object, 4, "work")).status).toBe(200);
  // The piece at offset 4 already makes the member count as 8 bytes, although its first half is
  // missing.
  expect((await tell("finish", { member: object, size: 4 })).status).toBe(409);
  for (const text of ["Bad ", "Good"]) {
    const sha256 = createHash("sha256").update(text).digest("hex");
    expect((await put(object, 0, text)).body).toEqual({ sha256 });
  }
  // The second round meets a finished member: a piece ending at byte 8 still fits, while one
  // ending at 9 is refused.
  for (let time = 0; time < 2; time++) {
    expect((await tell("finish", { member: object, size: 8 })).status).toBe(200);
    expect((await put(object, 4, "work")).status).toBe(200);
  }
  expect((await put(object, 8, "!")).status).toBe(409);
  // No piece came for this member, so finishing it must itself write the empty file that `stored`
  // reads.
  expect((await tell("finish", { member: "data.ndjson", size: 0 })).status).toBe(200);
  expect(stored()).toEqual([
    ["data.ndjson", ""],
    [object, "Goodwork"],
  ]);

  expect((await tell("state-read")).body).toEqual({ json: null });
  // It names every file of the archive.
  const state = "x".repeat(5 * 1024 * 1024);
  await tell("state-write", { json: state });
  expect((await tell("state-read")).body.json === state).toBe(true);
  expect([(await tell("abort")).status, (await tell("abort")).status]).toEqual([200, 200]);
  expect(stored()).toEqual([]);
  expect((await tell("state-read")).status).toBe(404);
});

test("a stage takes only an archive's members, only from its clinic, and has a limit", async () => {
  const { as, put, stored } = await openStage();
  for (const name of ["backup key", "../manifest.json", object.toUpperCase(), `${object}/x`]) {
    expect((await put(name, 0, "text")).status).toBe(400);
  }
  expect((await put(object, -1, "text")).status).toBe(400);
  expect((await put(object, 0, "text", as("secondOwner"))).status).toBe(404);
  expect((await put(object, 0, "text", as("reception"))).status).toBe(403);
  // The gap counts too: 9990 + 4 makes 9994 bytes used, so 9 more would be 10,003.
  expect((await put(object, 9990, "text")).status).toBe(200);
  expect((await put("data.ndjson", 0, "much more")).status).toBe(413);
  expect(stored()).toHaveLength(1);
});

test("a stage and its files are gone a day after its last piece, or when the clinic opens another", async () => {
  const { platform, as, put, stored, tidyUp } = await openStage();
  await put(object, 0, "text");
  // Read now, since the row that names the file goes with the stage.
  const { fileKey = "" } = platform.store.get<{ fileKey: string }>("select fileKey from importMembers") ?? {};
  // Exactly the lifetime: a stage has expired once its `expiresAt` equals the current time.
  platform.clock.advance(24 * 60 * 60_000);
  // As if the server were killed right after it has stored that the stage is gone.
  const killed = vi.spyOn(platform.store, "afterwards").mockReturnValue();
  tidyUp();
  killed.mockRestore();
  expect([stored(), platform.files.size(fileKey)]).toEqual([[], null]);
  await as("secondOwner")("POST", stage, { op: "open" });
  await as("secondOwner")("POST", stage, { op: "open" });
  expect(platform.store.all("select 1 from importStages")).toHaveLength(1);
});
