// What desks ask for again and again must not read all records of the clinic. SQLite tells which index it takes, so no
// test needs a large store.
import { afterEach, expect, test, vi } from "vitest";
import { isPublicPicture } from "./areas/site/public-content.ts";
import { openClinic } from "./clinic-fixture.ts";
import type { Platform } from "./core/platform.ts";
import type { SqlValues } from "./core/store.ts";
import { noteSignIn } from "./identity/attempts.ts";
import { putBooking, putPatient } from "./records-fixture.ts";
import { clinics } from "./seed/people.ts";

// Spies collect the SQL that a request or a function sends to the store, and SQLite then explains
// the same queries with the same values. The tests compare the text of these plans, not times or
// results. Spies are lifted before anything is explained, so that the explaining queries don't mix
// with the recorded ones. One test uses fake timers, which this hook takes back even when it
// fails.
afterEach(() => vi.useRealTimers());

const patient = { id: "first", fullName: "Sara", sex: "female", mobilePhone: "07709999999" };

// The second column is the text that must follow `INDEX` in a plan. Where it goes on in brackets,
// it also fixes the columns by which the index is searched.
test.each([
  ["waiting requests", "waitingRequests", "GET", "reservations?count=requested"],
  ["requests to answer", "waitingRequests", "GET", "reservations?status=requested"],
  ["a booking's code", "bookingRefs (clinicId=? AND bookingRef=?)", "GET", "reservations?ref=bk-123456"],
  [
    "visits that are still to come",
    "reservationsOfClinic (clinicId=? AND slotStart>?)",
    "GET",
    "booking-availability",
  ],
  ["the notes of one patient", "notesOfPatient", "GET", "patients/first/annotations"],
  ["alerts that nobody has closed", "openAlerts", "GET", "notifications"],
  [
    "the entries of the activity log since this morning",
    "activityByTime (clinicId=? AND at>?)",
    "PUT",
    "patients/first/teeth/11",
  ],
  ["names on all bills", "billedNames (clinicId=?)", "GET", "analytics"],
  ["files with the phone of a new patient", "patientsByPhone", "POST", "patients"],
])("%s are found by the index %s, whatever is known of the tables", async (_what, index, method, path) => {
  // Faked before the clinic opens, so that its interval can be moved on by hand. Other timers and
  // the date stay real.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const { platform, as } = openClinic();
  const { store } = platform;
  const tablesKnown = () => store.all<{ tbl: string }>("select tbl from sqlite_stat1").map(({ tbl }) => tbl);
  // `sqlite_stat1` holds what SQLite learned when it last analysed the tables. It is filled before
  // the patients below are added, so the first plans rest on old numbers.
  expect(tablesKnown()).toContain("seats");
  for (const id of [patient.id, ...Array.from({ length: 300 }, () => crypto.randomUUID())]) {
    // Each patient gets a phone key of their own. With the shared default of `putPatient`, an
    // index on phones would look useless to SQLite.
    putBooking(platform, { patientId: putPatient(platform, { id, phoneKey: id }) });
  }

  const asked: [string, ...SqlValues][] = [];
  // Kept from before the spies, which would otherwise call themselves.
  const { all, get } = store;
  vi.spyOn(store, "all").mockImplementation((...query) => {
    asked.push(query);
    return all.apply(store, query) as never[];
  });
  vi.spyOn(store, "get").mockImplementation((...query) => {
    asked.push(query);
    return get.apply(store, query) as undefined;
  });
  const body = method === "POST" ? patient : undefined;
  expect((await as("dentist")(method, `/api/staff/${path}`, body)).status).toBe(200);
  vi.restoreAllMocks();

  // A function, because the same queries are explained twice: with the old knowledge of the tables
  // and after an hour with the new. Each step of a plan is one row.
  const plansTaken = () =>
    asked.flatMap(([sql, ...values]) => {
      const plan = store.all<{ detail: string }>(`explain query plan ${sql}`, ...values);
      return plan.map(({ detail }) => detail);
    });
  const isTaken = expect.stringContaining(`INDEX ${index}`);
  expect(plansTaken()).toContainEqual(isTaken);
  // The platform looks at its tables again now and then.
  vi.advanceTimersByTime(60 * 60_000);
  // Shows that the tables were really analysed again, or the second look at the plans would prove
  // nothing.
  expect(tablesKnown()).toContain("patients");
  expect(plansTaken()).toContainEqual(isTaken);
});

test("whoever renews their session doesn't wait until the networks of all others have been looked through", () => {
  const { platform } = openClinic();
  const { store } = platform;
  const asked = vi.spyOn(store, "run");
  noteSignIn(platform, "sara", "192.0.2.1");
  const deletions = asked.mock.calls.filter(([sql]) => sql.startsWith("delete"));
  asked.mockRestore();
  const plans = deletions.flatMap(([sql, ...values]) =>
    store.all<{ detail: string }>(`explain query plan ${sql}`, ...values).map(({ detail }) => detail),
  );
  // The list is exact, so one more deletion, or one that scans its table, fails the test.
  expect(plans).toEqual([
    expect.stringContaining("(kind=? AND subject=?)"),
    expect.stringContaining("(kind=? AND at<?)"),
    expect.stringContaining("(kind=? AND at>?)"),
  ]);
});

test("a picture of the public site is found without reading the site's content", () => {
  const { store } = openClinic().platform;
  const asked = vi.spyOn(store, "get");
  isPublicPicture({ store } as Platform, clinics.nakhla.id, "nowhere");
  // Copied, as restoring the spy may empty its list.
  const queries = asked.mock.calls.slice();
  asked.mockRestore();
  const plans = queries.flatMap(([sql, ...values]) =>
    store.all<{ detail: string }>(`explain query plan ${sql}`, ...values).map(({ detail }) => detail),
  );
  expect(plans.filter((detail) => detail.includes("INDEX pictures"))).toHaveLength(2);
  expect(plans.filter((detail) => detail.startsWith("SCAN"))).toEqual([]);
});
