// What desks ask for again and again must not read all records of the clinic. SQLite tells which index it takes, so no
// test needs a large store.
import { afterEach, expect, test, vi } from "vitest";
import type { SqlValues } from "./core/store.ts";
import { openClinic } from "./test-clinic.ts";
import { putBooking, putPatient } from "./test-records.ts";

afterEach(() => vi.useRealTimers());

const patient = { id: "first", fullName: "Sara", sex: "female", mobilePhone: "07709999999" };

test.each([
  ["waiting requests", "waitingRequests", "GET", "reservations?count=requested"],
  ["the notes of one patient", "notesOfPatient", "GET", "patients/first/annotations"],
  ["alerts that nobody has closed", "openAlerts", "GET", "notifications"],
  ["files with the phone of a new patient", "patientsByPhone", "POST", "patients"],
])("%s are found by the index %s, whatever is known of the tables", async (_what, index, method, path) => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const { platform, as } = openClinic();
  const { store } = platform;
  const tablesKnown = () => store.all<{ tbl: string }>("select tbl from sqlite_stat1").map(({ tbl }) => tbl);
  expect(tablesKnown()).toContain("seats");
  for (const id of [patient.id, ...Array.from({ length: 300 }, () => crypto.randomUUID())]) {
    putBooking(platform, { patientId: putPatient(platform, { id, phoneKey: id }) });
  }

  const asked: [string, ...SqlValues][] = [];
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

  const indexesTaken = () =>
    asked.flatMap(([sql, ...values]) => {
      const plan = store.all<{ detail: string }>(`explain query plan ${sql}`, ...values);
      return plan.map(({ detail }) => /INDEX (\w+)/.exec(detail)?.[1]);
    });
  expect(indexesTaken()).toContain(index);
  // The platform looks at its tables again now and then.
  vi.advanceTimersByTime(60 * 60_000);
  expect(tablesKnown()).toContain("patients");
  expect(indexesTaken()).toContain(index);
});
