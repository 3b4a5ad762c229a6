// A large clinic's long reads are answered on other threads, as if they were answered on the server's own.
import { globSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { allAreas } from "./all-areas.ts";
import { openClinic } from "./clinic-fixture.ts";
import { writeClinicValue } from "./core/clinic-values.ts";
import type { LongReads } from "./core/long-reads.ts";
import { putPatient } from "./records-fixture.ts";
import { clinics } from "./seed/people.ts";

/**
 * The threads open the store by its file, and throw when the settings name no data folder. A store
 * in memory wouldn't do here.
 */
const folder = mkdtempSync(join(tmpdir(), "tavrin-long-reads-"));
let clinic: ReturnType<typeof openClinic>;
let longReads: LongReads;

beforeAll(() => {
  // Without a limit, the answers also tell what the disk has left, which changes all the time.
  clinic = openClinic({ dataFolder: folder, storageQuotaBytes: 10 ** 9 }, allAreas);
  longReads = clinic.platform.longReads as LongReads;
  // While the clinic is small, the server's own thread answers. The 20 million characters written
  // next make it large, so this has to be checked before them.
  expect(longReads.areBeside(clinic.platform)).toBe(false);
  writeClinicValue(clinic.platform, clinics.nakhla.id, "something large", "x".repeat(20_000_000));
});

// The comparison below leaves `areBeside` answering false. Unless that is undone, no later read
// would reach a thread.
afterEach(() => vi.restoreAllMocks());

afterAll(async () => {
  await clinic.close();
  rmSync(folder, { recursive: true });
});

test.each([
  "patients",
  "patients?q=sara",
  "patients?q=sara&limit=100",
  "annotations",
  "comms",
  "queries",
  "reservations",
  "reservations?from=2025-03-01T00:00:00Z&to=2025-04-19T00:00:00Z",
  "invoices",
  "invoices?q=sara",
  "invoices?status=unknown",
  "analytics?range=12m",
  "analytics/bundle",
  "analytics/billing/items",
  "analytics/billing/patient?patient=unknown",
  "activity",
])("%s", async (path) => {
  const owner = clinic.as("owner");
  const read = () => owner("GET", `/api/staff/${path}`, undefined, { "accept-encoding": "identity" });
  // This spy only counts: the real method still runs, so the first answer does come from a thread.
  const beside = vi.spyOn(longReads, "answer");
  const answered = await read();
  expect(beside).toHaveBeenCalledOnce();
  // From here on the server answers by itself. The count of calls, still one after the second
  // read, proves that the two answers were made in different ways.
  vi.spyOn(longReads, "areBeside").mockReturnValue(false);
  const { status, headers, body } = await read();
  expect(beside).toHaveBeenCalledOnce();
  expect(answered).toMatchObject({ status, body });
  // The date may differ between two reads. Every other header of the server's own answer must come
  // from the thread with the same value, though the thread's answer may have more.
  const known = [...headers].filter(([name]) => name !== "date");
  expect([...answered.headers]).toEqual(expect.arrayContaining(known));
});

test("the threads know every area with long reads", () => {
  const textOf = (path: string) => readFileSync(join(import.meta.dirname, path), "utf8");
  const areas = globSync("areas/**/*.ts", { cwd: import.meta.dirname });
  const withLongReads = areas.filter((path) => textOf(path).includes("isLong:"));
  // Were the marker spelled differently one day, the search would find no area, and the check
  // below would pass on an empty list.
  expect(withLongReads).not.toEqual([]);
  const thread = textOf("long-read-thread.ts");
  expect(withLongReads.filter((path) => !thread.includes(path.replaceAll("\\", "/")))).toEqual([]);
});

test("what everybody reads all day is answered at once", async () => {
  const beside = vi.spyOn(longReads, "answer");
  const reception = clinic.as("reception");
  const span = "from=2025-03-09T00:00:00Z&to=2025-03-16T00:00:00Z";
  // What is asked decides, not only the route: these seven days stay on the server's thread, while
  // the 49 days from 1 March to 19 April in the list above go to another.
  const bookings = ["?count=requested", "?status=requested", `?${span}`].map(
    (asked) => `reservations${asked}`,
  );
  for (const path of [...bookings, "patients?limit=100"]) {
    expect((await reception("GET", `/api/staff/${path}`)).status).toBe(200);
  }
  expect(beside).not.toHaveBeenCalled();
});

test("an answer holds what was written right before, and follows the platform's clock", async () => {
  const { as, platform } = clinic;
  const reception = as("reception");
  const found = async (typed: string) =>
    (await reception("GET", `/api/staff/patients?q=${typed}`)).body.map(({ id }: { id: string }) => id);
  for (const name of ["Zaynab", "Yasmin", "Widad"]) {
    const fields = { fullName: name, sex: "female", createAnyway: true };
    const { body } = await reception("POST", "/api/staff/patients", fields);
    expect(await found(name)).toEqual([body.id]);
    await reception("PATCH", `/api/staff/patients/${body.id}`, { fullName: `${name}a` });
    // The longer name matches nobody until the change is stored, so a thread that read an older
    // state would answer with an empty list.
    expect(await found(`${name}a`)).toEqual([body.id]);
  }
  const months = async () => {
    const { body } = await as("owner")("GET", "/api/staff/analytics/bundle?range=3m");
    return body.analytics.points.map(({ key }: { key: string }) => key);
  };
  expect(await months()).toEqual(["2025-01", "2025-02", "2025-03"]);
  // A thread has a clock of its own, which is set from each message. After 31 days, the three
  // months must move on from January–March to February–April. The clinic is shared, so the tests
  // below run at the later time too.
  platform.clock.advance(31 * 24 * 60 * 60_000);
  expect(await months()).toEqual(["2025-02", "2025-03", "2025-04"]);
});

test("whoever has the same answer already gets none", async () => {
  for (let count = 0; count < 20; count++) putPatient(clinic.platform);
  const beside = vi.spyOn(longReads, "answer");
  const reception = clinic.as("reception");
  const { headers } = await reception("GET", "/api/staff/patients");
  const known = { "if-none-match": headers.get("etag") ?? "" };
  const same = await reception("GET", "/api/staff/patients", undefined, known);
  expect(same).toMatchObject({ status: 304, body: "" });
  expect(same.headers.get("cache-control")).toBe("no-store");
  // The second read went to a thread as well: a matching etag spares sending the body, not the
  // reading.
  expect(beside).toHaveBeenCalledTimes(2);
});

test("everybody gets only what they may see, also when they lose it while they wait", async () => {
  const { as, ask, operatorAs, platform } = clinic;
  putPatient(platform, { clinicId: clinics.dhifaf.id, fullName: "Another clinic's" });
  const path = "/api/staff/patients?q=another";
  // This shows that the patient can be found, so the owner's empty list below comes from the limit
  // to their own clinic and not from a search without matches.
  expect((await operatorAs("secondOwner")("GET", path)).body).toMatchObject([
    { fullName: "Another clinic's" },
  ]);
  expect((await as("owner")("GET", path)).body).toEqual([]);
  expect((await ask("GET", path)).status).toBe(401);
  expect((await as("reception")("GET", "/api/staff/invoices")).status).toBe(403);

  const owner = as("owner");
  // Kept before the spy takes its place: calling `longReads.answer` inside the replacement would
  // call the replacement again, without end.
  const answer = longReads.answer.bind(longReads);
  vi.spyOn(longReads, "answer").mockImplementation((...read) => {
    // The sessions vanish after the server has decided to pass the read on and before the thread
    // gets it. A check made only at the start would let the invoices through.
    platform.store.run("delete from hostedSessions");
    return answer(...read);
  });
  expect((await owner("GET", "/api/staff/invoices")).status).toBe(401);
});

test("a read that its thread can't answer fails, and the next one is answered", async () => {
  const owner = clinic.as("owner");
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const { store } = clinic.platform;
  // Without its table the query throws on the thread. That isn't a refusal, so the thread's error
  // handler throws it again, which ends the thread.
  store.exec("alter table activity rename to elsewhere");
  const { status } = await owner("GET", "/api/staff/activity");
  // Renamed back before anything is expected, so that a failed expectation doesn't leave the store
  // without the table.
  store.exec("alter table elsewhere rename to activity");
  expect(status).toBe(500);
  expect(log).toHaveBeenCalled();
  expect((await owner("GET", "/api/staff/activity")).status).toBe(200);
});
