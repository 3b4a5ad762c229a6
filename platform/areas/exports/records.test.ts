/*
 * Checks which tables, rows and files an export takes in. Most tests put rows straight into the
 * store of a fixture clinic and compare them with what `recordsOf` and `filesOf` yield for the
 * whole clinic, one patient or a range of instants. `openRecords` gives three of them the same
 * set: a patient with old records and some of today, and a second patient with old ones. Where a
 * file may change around an export, `pack` runs as well.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { Files } from "../../core/files.ts";
import { Store, storeFile } from "../../core/store.ts";
import { rewriteFile } from "../../core/uploads.ts";
import { photo, photoWithPlace, uploadPicture } from "../../pictures-fixture.ts";
import { putBooking, putPatient, putPhoto, putVisit } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { pack } from "./pack.ts";
import { exportedTables, filesOf, type Row, recordsOf, type Scope } from "./records.ts";

const clinicId = clinics.nakhla.id;

// The names come from the database's own schema, so a table that somebody adds fails here until it
// stands in `exportedTables` or, with its reason, in `staying`. It works in that direction only: a
// name in either list whose table is gone goes unnoticed.
test("every table is exported, or has a reason not to be", () => {
  const { platform } = openClinic();
  const staying = [
    // only for the server itself
    ...["seededAreas", "outbox", "exportJobs", "exportMembers", "importStages", "importMembers"],
    "takenBack",
    // for the search, made anew at each start
    ...["", "_data", "_idx", "_content", "_docsize", "_config"].map((part) => `patientTexts${part}`),
    // sign-ins
    ...[
      "staffConsents",
      "patientConsents",
      "passwordRequests",
      "emailChanges",
      "portalSessions",
      "operatorSwitches",
      "operatorAudit",
      "pushDevices",
    ],
  ];
  const tables = platform.store.all<{ name: string }>(
    "select name from sqlite_schema where type = 'table' and name not like 'sqlite_%' and name not like 'hosted%'",
  );
  const known = [...staying, ...exportedTables.map(({ name }) => name)];
  expect(tables.map(({ name }) => name).filter((name) => !known.includes(name))).toEqual([]);
});

/** A patient with old and new records, and a second patient. */
function openRecords() {
  const { platform } = openClinic();
  const { store } = platform;
  // The fixture's clock stands within the day that the test of a range asks for, and `old` lies
  // before it. So a record reaches that range by a time of `now` or by a link to one that has it.
  const [old, now] = ["2025-01-05T09:00:00.000Z", platform.clock.iso()];
  const patientId = putPatient(platform, { createdAt: old, archivedAt: old });
  const visitId = putVisit(platform, patientId, { createdAt: old, visitDate: old });
  const line = { id: "line", clinicId, visitId, kind: "procedure", name: "Crown", cost: 90, createdAt: old };
  store.insert("mxItems", line);
  const payment = { clinicId, visitId, patientId, kind: "payment", amountIqd: 5000, method: "cash" };
  const people = { methodNote: "", payer: "", recipient: "", paidAtISO: now, createdAtISO: now };
  store.insert("payments", { id: "payment", ...payment, ...people });
  const photoId = putPhoto(platform, patientId, { createdAt: now });
  const album = { id: "album", clinicId, patientId, title: "Smile", titleAr: "", createdAt: old };
  store.insert("albums", album);
  // `progressImages` has no time of its own in `exportedTables`. The image is in a range because
  // its photo is, and it then brings the old album along through `albumId`.
  const image = { albumId: "album", mediaId: photoId, capturedOn: "2025-03-09", sortOrder: 1 };
  store.insert("progressImages", { id: "image", clinicId, ...image });

  const otherPatientId = putPatient(platform, { createdAt: old });
  putVisit(platform, otherPatientId, { createdAt: old, visitDate: old });

  /** The exported rows by table. Tables without rows are left out. */
  const read = (scope: Scope): Record<string, Row[]> => {
    const parts = Array.from(recordsOf(platform, scope), ([table, rows]): [string, Row[]] => [
      table,
      [...rows],
    ]);
    return Object.fromEntries(parts.filter(([, rows]) => rows.length > 0));
  };
  return { platform, patientId, visitId, photoId, otherPatientId, read };
}

test.each<[what: string, store: (clinic: ReturnType<typeof openClinic>) => Promise<unknown> | unknown]>([
  ["came with a record", ({ platform }) => putPhoto(platform, putPatient(platform))],
  ["was uploaded", async (clinic) => uploadPicture(clinic, photo)],
  [
    "was cleaned for the public site",
    async (clinic) => {
      const heroMediaId = await uploadPicture(clinic, photoWithPlace);
      await clinic.as("owner")("PATCH", "/api/staff/site-content/brand", { heroMediaId });
    },
  ],
  [
    "came with an earlier version, and was exported once,",
    ({ platform }) => {
      // Without `sha256` there is no digest from when the file was stored. The row goes through a
      // whole export first, and the damage done below must still be noticed.
      putPhoto(platform, putPatient(platform));
      platform.store.exec("update uploads set sha256 = null");
      const order = { job: { id: "first", scope: "full" as const }, scope: { clinicId }, sealingKey: null };
      pack(platform, order);
    },
  ],
])("a file that %s is exported until it is damaged", async (_what, put) => {
  const clinic = openClinic();
  const { store, files } = clinic.platform;
  await put(clinic);
  // `filesOf` leaves out a file that still awaits its record. With the flag set, the first check
  // would meet an empty list.
  store.exec("update uploads set awaitsRecord = false");
  const found = () => Array.from(filesOf(clinic.platform, { clinicId }), (file) => file.found !== null);
  expect(found()).toEqual([true]);
  const { key = "" } = store.get<{ key: string }>("select key from uploads") ?? {};
  const bytes = files.read(key);
  bytes[bytes.length - 1] = 0;
  files.write(key, bytes);
  expect(found()).toEqual([false]);
});

test("a picture that is cleaned while the clinic is exported isn't missing in the export", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-export-"));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const clinic = openClinic({ dataFolder });
  onTestFinished(clinic.close);
  const { platform } = clinic;
  const mediaId = await uploadPicture(clinic, photoWithPlace);
  platform.store.exec("update uploads set awaitsRecord = false");

  // As an export's own thread reads them.
  const store = new Store(storeFile(dataFolder));
  onTestFinished(() => store.close());
  const files = new Files(dataFolder);
  let isOpened = false;
  // The picture is swapped at the first question for a size, and the sizes come from the
  // platform's own `files`. `rewriteFile` works on the platform and not on this object, so it
  // doesn't run into the stub again.
  files.size = (key) => {
    if (!isOpened) rewriteFile(platform, mediaId, photo);
    isOpened = true;
    return platform.files.size(key);
  };
  const order = { job: { id: "job", scope: "full" as const }, scope: { clinicId }, sealingKey: null };
  const { members, lostFiles } = pack({ store, files, clock: platform.clock }, order);
  // `isOpened` shows that the swap took place; without it the test would also pass if `pack` asked
  // for no size. The next line finds exactly the members unfinished, so nothing else that was
  // begun is left over.
  expect([isOpened, lostFiles]).toEqual([true, 0]);
  expect(files.unfinishedKeys()).toEqual(members.map(({ fileKey }) => fileKey));
});

test("a patient's export has all of their records, and none of other patients or the clinic", () => {
  const { platform, patientId, otherPatientId, read } = openRecords();
  // In their portal they have booked for somebody whose file isn't known yet, and for another patient.
  const asked = putBooking(platform, { bookedInPortalOf: patientId });
  putBooking(platform, { bookedInPortalOf: patientId, patientId: otherPatientId });
  const parts = read({ clinicId, patientId });
  expect(Object.keys(parts).sort()).toEqual(
    [
      ...["albums", "media", "mxItems", "patients", "payments", "progressImages", "reservations", "uploads"],
      "visits",
    ].sort(),
  );
  // `toMatchObject` wants a list of the same length, so the booking for the other patient would
  // show here. It is theirs because `coalesce(patientId, bookedInPortalOf)` takes the booker only
  // where no patient is named.
  expect(parts.reservations).toMatchObject([{ id: asked }]);
  expect(parts.patients).toMatchObject([{ id: patientId, archivedAt: expect.any(String) }]);
  expect(parts.visits).toMatchObject([{ patientId }]);
  expect(read({ clinicId: clinics.dhifaf.id, patientId })).toEqual({});
});

test("an export of some days has what happened then, with the records that it refers to", () => {
  const { patientId, visitId, photoId, read } = openRecords();
  const parts = read({ clinicId, first: "2025-03-08T21:00:00.000Z", end: "2025-03-09T21:00:00.000Z" });
  // Traced from one row: the payment of today names the old visit and the old patient, so both
  // come along, and the visit brings its item, which goes with it. The second patient has nothing
  // on that day, and the count of patients below would show them.
  expect(parts).toMatchObject({
    payments: [{ id: "payment" }],
    visits: [{ id: visitId }],
    mxItems: [{ id: "line" }],
    patients: [{ id: patientId }],
    media: [{ id: photoId }],
    albums: [{ id: "album" }],
    uploads: [{ contentType: "image/jpeg" }],
  });
  expect(parts.patients).toHaveLength(1);
  expect(read({ clinicId, first: "2025-02-01", end: "2025-02-02" })).toEqual({});
});

test("an export of the whole clinic has no accounts, and lists records in the order in which they were made", () => {
  const { platform, patientId, otherPatientId, read } = openRecords();
  // This patient has the earliest `createdAt` but is put in last. Rows are read by `rowid`, so the
  // patient stands last in the export.
  const latest = putPatient(platform, { createdAt: "2020-01-01T00:00:00.000Z" });
  putPatient(platform, { clinicId: clinics.dhifaf.id });
  const upload = { clinicId, purpose: "test", contentType: "image/png", bytes: 9, expiresAt: "" };
  platform.store.insert("uploads", { key: "an address that still takes a file", ...upload });
  const parts = read({ clinicId });
  expect(parts.patients?.map(({ id }) => id)).toEqual([patientId, otherPatientId, latest]);
  expect(parts.clinics).toMatchObject([{ id: clinicId }]);
  expect(parts.uploads).toHaveLength(1);
  expect(parts.seats?.map(({ id }) => id)).toContain(seats.owner.id);
  // The whole export is searched as text, so the account's id would be found in any table and not
  // just in `seats`, whose `userId` is left out.
  expect(JSON.stringify(parts)).not.toContain(seats.owner.userId);
});
