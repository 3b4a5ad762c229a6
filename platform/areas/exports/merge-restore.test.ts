/*
 * Checks what a restore does to a clinic that has changed since the archive was made, with
 * archives of some days, of one patient and of the whole clinic. `openChart` gives each test a
 * clinic with one patient. A test enters records, makes an archive, changes or deletes something
 * through the staff API, and then restores and compares what is there. Several tests restore
 * twice, since a repeated merge must change nothing more. The order of the steps matters
 * throughout: what counts as newer, or as deleted together, depends on the time of each request.
 */
import { expect, test } from "vitest";
import { allergyStateOf } from "../../../src/data/tables/allergies.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { storageUsage } from "../../core/uploads.ts";
import { putBooking, putItem, putPatient, putPayment, putPhoto, putVisit } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";

const clinicId = clinics.nakhla.id;
/**
 * Both ends belong to the range, so this is a single day. Several tests date records a week
 * earlier or later to put them outside it.
 */
const days = { scope: "range", from: "2025-03-09", to: "2025-03-09" };

/** One patient, and archives of today or of their own. Times differ from step to step. */
function openChart() {
  const clinic = openClinic();
  const { platform } = clinic;
  const patientId = putPatient(platform);
  const owner = clinic.as("owner");
  // Moves the clock on by a second before the request, so that two deletions in a row never have
  // the same time. The path is compared along with the status so that a failure tells which
  // request it was.
  const ask = async (method: string, path: string, body?: object) => {
    platform.clock.advance(1000);
    const answer = await owner(method, path, body);
    expect([path, answer.status]).toEqual([path, 200]);
    return answer.body;
  };
  /** Makes an archive and answers a function that restores it. */
  const archive = async (choice: object) => {
    // The patient's id goes along with archives of other scopes too. `choice` only has to name the
    // scope and, for days, the range.
    const asked = await ask("POST", "/api/staff/exports", { format: "v4", ...choice, patientId });
    await ask("POST", `/api/staff/exports/${asked.id}/resolve`);
    const order = { jobId: asked.id, recoveryKey: asked.recoveryKey };
    // A restore of the whole clinic answers only its outcome, while the others also name the scope
    // that they merged. An answer that tells of lost files would fail here too.
    const merged = asked.scope === "full" ? {} : { merged: asked.scope };
    return async () =>
      expect(await ask("POST", "/api/staff/import/v4", order)).toEqual({ outcome: "ok", ...merged });
  };
  const all = (sql: string) => platform.store.all<Record<string, unknown>>(sql);
  const chart = `/api/staff/patients/${patientId}`;
  return { ...clinic, patientId, chart, ask, archive, all };
}

const BOTH = [
  ["some days", days],
  ["a patient", { scope: "patient" }],
] as const;

// Two deletions have to be told apart: an item that staff took off the bill before, and those that
// went together with the visit. `bringVisitBack` compares their times with that of the visit.
test.each(BOTH)("an archive of %s brings back a deleted visit with its bill", async (_, choice) => {
  const { platform, patientId, ask, archive, all } = openChart();
  const visitId = putVisit(platform, patientId, { invoiceNo: 7 });
  const [filling, wrong] = [putItem(platform, visitId), putItem(platform, visitId)];
  putPayment(platform, patientId, visitId);
  const restore = await archive(choice);

  // Deleted at least a second before the visit, so its `archivedAt` is smaller than the visit's
  // and it stays off the bill.
  await ask("DELETE", `/api/staff/mx/${wrong}`);
  // Entered after the archive was made, so the archive doesn't know it. It comes back only because
  // it was deleted together with the visit.
  const later = await ask("POST", `/api/staff/visits/${visitId}/mx`, {
    ...{ kind: "procedure", name: "Crown", cost: 90 },
  });
  await ask("DELETE", `/api/staff/visits/${visitId}`);
  // The first round finds the visit deleted and brings it back. The second finds it present and
  // must leave it and its bill alone.
  for (const _time of [1, 2]) {
    await restore();
    expect(all("select id, invoiceNo from visits where archivedAt is null")).toEqual([
      { id: visitId, invoiceNo: 7 },
    ]);
    expect(all("select id from mxItems where archivedAt is null order by rowid")).toEqual([
      { id: filling },
      { id: later.id },
    ]);
    expect(all("select visitId from payments where archivedAt is null")).toEqual([{ visitId }]);
  }
});

test.each(BOTH)("an archive of %s leaves bills, medicines and bookings as they are", async (_, choice) => {
  const { platform, patientId, ask, archive, all } = openChart();
  const visitId = putVisit(platform, patientId, { invoiceNo: 1 });
  const [filling, wrong] = [putItem(platform, visitId), putItem(platform, visitId)];
  const paymentId = putPayment(platform, patientId, visitId);
  // One booking for each change that a merge must not undo: an arrival, another time and a
  // cancellation.
  const [arriving, moved, canceled] = [1, 2, 3].map(() => putBooking(platform, { patientId }));
  const medicine = { patientId, drugName: "Amoxicillin", duration: "5 days" };
  const [taken, removed] = [
    await ask("POST", "/api/staff/regimens", medicine),
    await ask("POST", "/api/staff/regimens", medicine),
  ];
  const restore = await archive(choice);

  await ask("PATCH", `/api/staff/mx/${filling}`, { cost: 70 });
  await ask("DELETE", `/api/staff/mx/${wrong}`);
  await ask("DELETE", `/api/staff/patients/${patientId}/invoices/${visitId}/payments?paymentId=${paymentId}`);
  await ask("PATCH", `/api/staff/regimens/${taken.id}`, { duration: "7 days" });
  await ask("PATCH", `/api/staff/regimens/${removed.id}`, { archivedAt: platform.clock.iso() });
  await ask("POST", `/api/staff/reservations/${arriving}/arrive`);
  await ask("PATCH", `/api/staff/reservations/${canceled}`, { status: "canceled" });
  // Written straight into the table, so only the slot itself differs from what the archive has.
  platform.store.run(
    "update reservations set slotStart = '2025-03-20T09:00:00.000Z' where id = ?",
    moved ?? "",
  );
  await ask("PATCH", `/api/staff/patients/${patientId}`, { mobilePhone: "07809999999" });
  const present = () =>
    ["mxItems", "payments", "regimens", "reservations", "patients", "visits"].map((table) =>
      all(`select * from ${table} order by rowid`),
    );
  // Taken after all the changes and with whole rows, so the comparison also notices a column that
  // a restore touches without need.
  const before = present();
  await restore();
  expect(present()).toEqual(before);
});

test.each(BOTH)(
  "an archive of %s brings back no visit of an arrival that was taken back",
  async (_, choice) => {
    const { platform, patientId, ask, archive, all } = openChart();
    const booking = { patientId, chiefComplaint: "Toothache" };
    // They came on another day than they had booked.
    const slotStart = "2025-03-12T09:00:00.000Z";
    // Both bookings get a visit on arrival. The first arrival is then taken back, while the visit
    // of the second is deleted, and only that deletion may be undone.
    const [first, second] = [putBooking(platform, { ...booking, slotStart }), putBooking(platform, booking)];
    for (const id of [first, second]) await ask("POST", `/api/staff/reservations/${id}/arrive`);
    const restore = await archive(choice);
    await ask("POST", `/api/staff/reservations/${first}/unarrive`);
    // With the first arrival taken back, the one visit left is that of the second booking.
    const [{ id: kept } = {}] = all("select id from visits where archivedAt is null");
    await ask("DELETE", `/api/staff/visits/${kept}`);
    await restore();
    // Both visits are in the archive and neither was deleted when it was made. What differs is
    // `isTakenBack`, which keeps `isDeletedSince` from counting the first.
    expect(all("select id from visits where archivedAt is null")).toEqual([{ id: kept }]);
  },
);

/** What staff see of these, by the place where it stands. */
const SEEN = {
  visits: "id, invoiceNo",
  mxItems: "id, visitId",
  payments: "id, visitId",
  reservations: "id, slotStart",
  scheduleEntries: "id, roomId",
  clinicRooms: "id",
  inventoryItems: "id",
  mediaMarks: "id, mediaId",
};

// What was entered since the older archive belongs partly to records or dates outside the range,
// such as a payment dated last week. It must be in the archive of the days nonetheless, or it
// would be gone after the older one is restored.
test("an older archive of the whole clinic and one of the days since lose nothing that was entered then", async () => {
  const { platform, patientId, chart, ask, archive, all } = openChart();
  const lastWeek = "2025-03-02T09:00:00.000Z";
  const nextWeek = "2025-03-16T09:00:00.000Z";
  const old = { createdAt: lastWeek, visitDate: lastWeek };
  const [visitId, unbilled] = [putVisit(platform, patientId, old), putVisit(platform, patientId, old)];
  const xray = putPhoto(platform, patientId, { createdAt: lastWeek });
  const reserve = (roomId: string) =>
    ask("POST", "/api/staff/schedule-entries", { kind: "room", roomId, startsAt: nextWeek });
  const room = await ask("POST", "/api/staff/clinic-rooms", { name: "Old room" });
  // Given up after the older archive was made, which therefore brings it back as valid. The
  // archive of the days has it as taken off, and the merge passes that on.
  const givenUp = await reserve(room.id);
  const restoreAll = await archive({ scope: "full" });

  await ask("POST", `/api/staff/visits/${visitId}/mx`, { kind: "procedure", name: "Crown", cost: 90 });
  const money = { kind: "payment", amountIqd: 5000, method: "cash" };
  await ask("POST", `${chart}/invoices/${visitId}/payments`, money);
  // Entered today but dated last week, on a visit from last week: neither date lies in the range.
  await ask("POST", `${chart}/invoices/${unbilled}/payments`, { ...money, paidAtISO: lastWeek });
  await ask("POST", `${chart}/visits`, { visitType: "follow_up", visitDate: lastWeek });
  for (const slotStart of [lastWeek, nextWeek]) putBooking(platform, { patientId, slotStart });
  await ask("DELETE", `/api/staff/schedule-entries/${givenUp.id}`);
  await reserve((await ask("POST", "/api/staff/clinic-rooms", { name: "New room" })).id);
  await ask("POST", "/api/staff/inventory", { name: "Masks", quantity: 50 });
  const line = { kind: "arrow", color: "danger", w: 0.01, from: [0, 0], to: [1, 1] };
  await ask("POST", `/api/staff/media/${xray}/annotations`, { shapes: [line] });
  const seen = () =>
    Object.entries(SEEN).map(([table, columns]) => [
      table,
      all(`select ${columns} from ${table} where archivedAt is null order by id`),
    ]);
  // The expected state. Restoring the older archive first undoes what was entered since, and the
  // days have to bring all of it back, also when they are merged twice.
  const before = seen();
  const restoreDays = await archive(days);
  await restoreAll();
  for (const _time of [1, 2]) {
    await restoreDays();
    expect(seen()).toEqual(before);
  }
});

test("whoever came after the older archive isn't expected again once the days since are back", async () => {
  const { platform, patientId, ask, archive, all } = openChart();
  const yesterday = "2025-03-08T09:00:00.000Z";
  const made = { slotStart: yesterday, createdAt: yesterday };
  // The first booking was made for yesterday, the other two have the fixture's usual times. All
  // three are still waiting when the whole clinic is archived.
  const bookings = [made, {}, {}].map((row) => putBooking(platform, { patientId, ...row }));
  const [, completed, another] = bookings;
  const restoreAll = await archive({ scope: "full" });
  // The first of them waited on a device until the next day.
  for (const id of bookings) {
    // Sent today with yesterday's time, so the arrival itself lies before the range although it
    // was recorded within it.
    await ask("POST", `/api/staff/reservations/${id}/arrive`, { pressedAt: yesterday });
  }
  await ask("PATCH", `/api/staff/reservations/${completed}`, { status: "completed" });
  // `firstArrivedAt` belongs to the patient, so all three rows show the same value. It has to come
  // back together with the arrivals.
  const present = () =>
    all(`select reservations.id, status, arrivalVisitId, arrivedAt, firstArrivedAt
         from reservations join patients on patients.id = patientId order by reservations.rowid`);
  const [first, second, third] = present();
  const restoreDays = await archive(days);
  await restoreAll();
  // Before the days since are back, somebody gives the patient another time.
  await ask("PATCH", `/api/staff/reservations/${another}`, { slotStart: "2025-03-20T09:00:00.000Z" });
  // The visits come in now, and `bringArrivalBack` marks the first two bookings as arrived or
  // completed again. The third was moved after the older restore, so its `rescheduledAt` is later
  // than the archive's and it stays booked.
  await restoreDays();
  const stays = { status: "booked", arrivalVisitId: null, arrivedAt: null };
  expect(present()).toEqual([first, second, { ...third, ...stays }]);
});

// Number 7 is free, so its visit gets it back. Number 8 belongs to the newer visit by now, so the
// archived one is numbered anew after the highest known number: 8 is followed by 9.
test("a bill that has lost its number gets it back, or a new one if another bill has it", async () => {
  const { platform, patientId, archive, all } = openChart();
  const [own, taken] = [7, 8].map((invoiceNo) => putVisit(platform, patientId, { invoiceNo }));
  const restore = await archive(days);
  platform.store.exec("update visits set invoiceNo = null");
  const other = putVisit(platform, patientId, { invoiceNo: 8 });
  await restore();
  expect(all("select id, invoiceNo from visits order by rowid")).toEqual([
    { id: own, invoiceNo: 7 },
    { id: taken, invoiceNo: 9 },
    { id: other, invoiceNo: 8 },
  ]);
});

const PENICILLIN = "Penicillin: rash in 2025";

// Each row has the kind of archive, the text at that time, today's text and the expected one. Days
// leave today's text as it is. A patient's own archive adds allergies but not a denial: of "None"
// and "Latex", only Latex joins the penicillin.
test.each([
  [days, "No known drug allergy", PENICILLIN, PENICILLIN],
  [days, "Latex", "", ""],
  [{ scope: "patient" }, "No known drug allergy", PENICILLIN, PENICILLIN],
  [{ scope: "patient" }, "None\nLatex", PENICILLIN, `${PENICILLIN}\nLatex`],
  [{ scope: "patient" }, "Latex", "لا توجد حساسية", "Latex"],
  [{ scope: "patient" }, "NKDA", "", ""],
])("no archive takes away an allergy or says that there is none: %o, %j, %j", async (choice, ...texts) => {
  const [then, today, expected] = texts;
  const { platform, patientId, chart, ask, archive } = openChart();
  platform.store.insert("baselines", { patientId, drugAllergy: then });
  const restore = await archive(choice);
  await ask("PATCH", `${chart}/baseline`, { drugAllergy: today });
  for (const _time of [1, 2]) {
    await restore();
    const { drugAllergy } = await ask("GET", `${chart}/baseline`);
    expect(drugAllergy).toBe(expected);
    // An empty text has to count as unrecorded. It must not pass for a statement that the patient
    // has no allergy.
    expect(allergyStateOf(drugAllergy)).toBe(expected ? "danger" : "unrecorded");
  }
});

// Each row has the text in the archive of the days, what staff wrote afterwards in turn, and what
// must stand there in the end. "Latex", then "Dust", then both ends with both, in the order in
// which staff left them.
test.each([
  ["Latex", ["Latex"], "Latex"],
  ["Latex, pollen", ["Latex, pollen\nDust", ""], ""],
  // Staff corrected a word. Without that entry of the log, nobody would know of the allergy.
  ["Penicilin", ["Penicillin: rash in 2025"], PENICILLIN],
  ["لا توجد حساسية", [PENICILLIN], PENICILLIN],
  // It was taken off by mistake, and somebody wrote it again.
  ["Latex", ["", "Latex"], "Latex"],
  ["Latex", ["Dust", "Dust\nLatex"], "Dust\nLatex"],
])(
  "the days since the whole clinic's archive bring allergies back as staff left them: %j, %j",
  async (then, since, last) => {
    const { platform, patientId, chart, ask, archive } = openChart();
    platform.store.insert("baselines", { patientId, socialHistory: "Smokes" });
    const write = (sheet: object) => ask("PATCH", `${chart}/baseline`, sheet);
    // Holds the sheet before any allergy was written, with "Smokes" as its only text.
    const restoreAll = await archive({ scope: "full" });
    await write({
      drugAllergy: then,
      pastMedicalSurgical: "Asthma",
      familyHistory: "Diabetes",
      socialHistory: "",
    });
    const restoreDays = await archive(days);
    // These texts are in neither archive, as both were made before. They count nonetheless,
    // because `mergeIn` passes the records of a range through `withLaterHistory`.
    for (const drugAllergy of since) await write({ drugAllergy });
    // The archive of the days still has "Diabetes". It must stay empty, since staff cleared it
    // later.
    await write({ familyHistory: "" });
    // The older archive takes the sheet back to "Smokes" alone, and the days then fill it up.
    // Their empty social history doesn't clear that text, and merging them again changes nothing.
    for (const restore of [restoreAll, restoreDays, restoreDays]) await restore();
    expect(await ask("GET", `${chart}/baseline`)).toMatchObject({
      drugAllergy: last,
      pastMedicalSurgical: "Asthma",
      familyHistory: "",
      socialHistory: "Smokes",
    });
  },
);

// Dust was taken off before `restoreAll` was archived and stays off. Latex was taken off last, but
// that restore brought it back, so the later merge of the days has to keep it although the oldest
// archive in between has no allergy at all.
test("an allergy that a restore has brought back counts as taken off no longer", async () => {
  const { platform, patientId, chart, ask, archive } = openChart();
  platform.store.insert("baselines", { patientId });
  const write = (drugAllergy: string) => ask("PATCH", `${chart}/baseline`, { drugAllergy });
  const restoreOldest = await archive({ scope: "full" });
  await write("Latex\nDust");
  const restoreDays = await archive(days);
  await write("Latex");
  const restoreAll = await archive({ scope: "full" });
  await write("");
  for (const restore of [restoreAll, restoreOldest, restoreDays]) await restore();
  expect(await ask("GET", `${chart}/baseline`)).toMatchObject({ drugAllergy: "Latex" });
});

test("a patient who came after the whole clinic's archive gets nothing back that staff have taken off or away since", async () => {
  const { ask, archive } = openChart();
  const restoreAll = await archive({ scope: "full" });
  const told = { drugAllergy: "Latex\nDust", familyHistory: "Diabetes" };
  const { id } = await ask("POST", "/api/staff/patients", { fullName: "Noor", sex: "female", ...told });
  const chart = `/api/staff/patients/${id}`;
  await ask("POST", `${chart}/portal`);
  const restoreDays = await archive(days);
  // Latex and the family history are taken off after the archive of the days was made, which still
  // has both. The same goes for the portal, which was suspended later.
  const left = { drugAllergy: "Dust", familyHistory: "" };
  await ask("PATCH", `${chart}/baseline`, left);
  await ask("PATCH", `${chart}/portal`, { status: "suspended" });
  // This archive is older than the patient and can't bring them back. The days do, but must
  // respect what staff have changed since.
  await restoreAll();
  await restoreDays();
  expect(await ask("GET", `${chart}/baseline`)).toMatchObject(left);
  expect(await ask("GET", `${chart}/portal`)).toMatchObject({ status: "suspended" });
});

test.each([
  [{ scope: "patient" }, true],
  [days, false],
] as const)("a patient's archive puts the chart's texts back: %o", async (choice, isBack) => {
  const { platform, patientId, chart, ask, archive, all } = openChart();
  // The overjet was still empty then. An empty text in the archive must not clear the "3 mm" that
  // is entered later.
  const ortho = { ortho: { angle: "Class I", overjet: "" } };
  platform.store.insert("baselines", { patientId, familyHistory: "Diabetes", specialty: ortho });
  const visitId = putVisit(platform, patientId, { notes: "Old note" });
  await ask("PUT", `${chart}/teeth/16`, { status: "problem", condition: "caries", note: "Deep" });
  await ask("PUT", `${chart}/teeth/17`, { status: "watch" });
  const restore = await archive(choice);

  const newer = { ortho: { angle: "Class II", overjet: "3 mm" } };
  await ask("PATCH", `${chart}/baseline`, { familyHistory: "", socialHistory: "Smokes", specialty: newer });
  // The referral is written only after the archive was made, so it has no older text to go back to
  // and stays in both cases.
  await ask("PATCH", `/api/staff/visits/${visitId}`, { notes: "New note", referral: "Dr. Noor" });
  await ask("PUT", `${chart}/teeth/16`, { condition: "missing", note: "" });
  // A deleted tooth record comes back with either archive. Only the texts of a record that is
  // still here depend on `isBack`.
  await ask("DELETE", `${chart}/teeth/17`);
  await restore();
  expect(await ask("GET", `${chart}/baseline`)).toMatchObject({
    familyHistory: isBack ? "Diabetes" : "",
    // Nothing was written there yet.
    socialHistory: "Smokes",
    specialty: { ortho: { angle: isBack ? "Class I" : "Class II", overjet: "3 mm" } },
  });
  expect(all("select notes, referral from visits")).toEqual([
    { notes: isBack ? "Old note" : "New note", referral: "Dr. Noor" },
  ]);
  const { teeth } = await ask("GET", `${chart}/teeth`);
  expect(teeth).toMatchObject([
    { tooth: "16", condition: isBack ? "caries" : "missing", note: isBack ? "Deep" : "" },
    { tooth: "17" },
  ]);
  // The newer finding stays in the tooth's history, even where the patient's archive has put the
  // older one back in its place.
  expect(teeth[0].history[1]).toMatchObject({ condition: "missing" });
});

test("a chart opens, is changed and comes back although an earlier version stored an examination that is none", async () => {
  const { platform, patientId, chart, ask, archive } = openChart();
  const specialty = { ortho: null, endo: "Vital", exam: { charting: 5, intraOral: "Good hygiene" } };
  // Stored past the types on purpose: null and a text where groups of fields belong, and a number
  // as the charting. Reading turns the first two into empty groups and drops the number.
  platform.store.insert("baselines", { patientId, specialty } as never);
  const restore = await archive({ scope: "patient" });
  const sheet = await ask("GET", `${chart}/baseline`);
  expect(sheet.specialty).toEqual({ ortho: {}, endo: {}, exam: { intraOral: "Good hygiene" } });
  const changed = { ...sheet.specialty, ortho: { overjet: "4 mm" } };
  // `seen` carries the sheet as it was read, next to the changed one.
  await ask("PATCH", `${chart}/baseline`, { specialty: changed, seen: { specialty: [sheet.specialty] } });
  // The archive still has the malformed values, and merging them must neither fail nor replace the
  // overjet.
  await restore();
  expect(await ask("GET", `${chart}/baseline`)).toMatchObject({ specialty: changed });
});

test("deleted notes and photos come back once, and nothing hides them again", async () => {
  const { platform, patientId, chart, as, ask, archive, all } = openChart();
  const note = { body: "Calls back", visibility: "shared" };
  const [seen, deleted] = [
    await ask("POST", `${chart}/annotations`, note),
    await ask("POST", `${chart}/annotations`, note),
  ];
  // Only the dentist hides this note, so the notes are read as the dentist further down.
  await as("dentist")("POST", `/api/staff/annotations/${seen.id}/dismiss`);
  const [photo, inSeries] = [putPhoto(platform, patientId), putPhoto(platform, patientId)];
  const { image } = await ask("POST", "/api/staff/progress-images", { patientId, mediaId: inSeries });
  // Measured while all files are in use. The deleted photo has to count again after the restore,
  // but only once.
  const used = storageUsage(platform, clinicId);
  const restore = await archive(days);

  // The archive still has the note as hidden. As the note itself is here, `mergeIn` skips that
  // record and it stays shown.
  await as("dentist")("DELETE", `/api/staff/annotations/${seen.id}/dismiss`);
  await ask("DELETE", `/api/staff/annotations/${deleted.id}`);
  await ask("DELETE", `/api/staff/media/${photo}`);
  await ask("DELETE", `/api/staff/progress-images/${image.id}`);
  // The photo is in the series again under a new record. Bringing the deleted one back too would
  // show it twice, which `isInSeries` prevents.
  await ask("POST", "/api/staff/progress-images", { patientId, mediaId: inSeries });
  await restore();
  const notes = (await as("dentist")("GET", `${chart}/annotations`)).body;
  expect(notes).toMatchObject([{ id: seen.id }, { id: deleted.id }]);
  expect(all("select id from media where archivedAt is null")).toHaveLength(2);
  expect(all("select mediaId from progressImages where archivedAt is null")).toEqual([{ mediaId: inSeries }]);
  expect(storageUsage(platform, clinicId)).toEqual(used);
});

test.each([...BOTH, ["the whole clinic", { scope: "full" }]] as const)(
  "an archive of %s shows patients nothing that was deleted or taken back from them, unless the machine is new",
  async (_, choice) => {
    const { platform, patientId, chart, ask, archive } = openChart();
    const shared = { sharedToPatient: true };
    // Made before there are any photos or advice, so restoring it later empties the chart.
    const restoreEmpty = await archive({ scope: "full" });
    const [deleted, inSeries, takenBack, kept] = [1, 2, 3, 4].map(() =>
      putPhoto(platform, patientId, shared),
    );
    const { image } = await ask("POST", "/api/staff/progress-images", { patientId, mediaId: inSeries });
    await ask("PATCH", `/api/staff/progress-images/${image.id}`, shared);
    const text = { patientId, kind: "routine", body: "Eat soft food", shareToPatient: true };
    const advice = await ask("POST", "/api/staff/advice", text);
    const restore = await archive(choice);
    /** How much the patient sees, and how much staff do. */
    const seen = async () => {
      // The patient's view as staff see it lists hidden entries too, so the two numbers tell apart
      // what came back from what is shown.
      const { gallery, advice } = (await ask("GET", `${chart}/patient-view`)).sections;
      const all = [...gallery, ...advice];
      return [all.filter(({ visible }: { visible: boolean }) => visible).length, all.length];
    };
    // Four photos, one picture of the series and one piece of advice make six, all of them shared.
    expect(await seen()).toEqual([6, 6]);

    await ask("DELETE", `/api/staff/media/${deleted}`);
    await ask("DELETE", `/api/staff/media/${inSeries}`);
    await ask("PATCH", `/api/staff/media/${takenBack}`, { sharedToPatient: false });
    await ask("PATCH", `/api/staff/advice/${advice.id}`, { archivedAt: platform.clock.iso() });
    for (const _time of [1, 2]) {
      await restore();
      // Staff have all six again, but the patient sees only `kept`, the one that was neither
      // deleted nor taken back.
      expect(await seen()).toEqual([1, 6]);
    }
    await restoreEmpty();
    expect(await seen()).toEqual([0, 0]);
    await restore();
    // The records were gone in between, so the decision to hide them can't have come from their
    // rows. It has to outlast even a restore of the whole clinic.
    expect(await seen()).toEqual([1, 6]);
    // The two photos change roles. One entry is visible as before, but now it is the one that was
    // shared again.
    await ask("PATCH", `/api/staff/media/${kept}`, { sharedToPatient: false });
    await ask("PATCH", `/api/staff/media/${takenBack}`, shared);
    await restore();
    expect(await seen()).toEqual([1, 6]);

    const tables = ["progressImages", "albums", "media", "uploads", "advice", "takenBack"];
    // Like a new machine: with `takenBack` emptied too, nothing tells of earlier decisions, and
    // all six come back shared as archived.
    for (const table of tables) platform.store.exec(`delete from ${table}`);
    await restore();
    expect(await seen()).toEqual([6, 6]);
  },
);

test("a patient doesn't read again to take a medicine that was stopped since", async () => {
  const { patientId, ask, archive, all } = openChart();
  const medicine = { patientId, drugName: "Amoxicillin", shareToPatient: true };
  const { id } = await ask("POST", "/api/staff/regimens", medicine);
  const older = await archive({ scope: "full" });
  await ask("PATCH", `/api/staff/regimens/${id}`, { status: "stopped" });
  const newer = await archive({ scope: "full" });
  const regimen = () => all("select status, shareToPatient from regimens");
  await older();
  // The older archive makes the medicine active again, so it comes back unshared. The newer one
  // has it as stopped, and then the patient may see it again.
  expect(regimen()).toEqual([{ status: "active", shareToPatient: false }]);
  await newer();
  expect(regimen()).toEqual([{ status: "stopped", shareToPatient: true }]);
});

test("whoever tries an older archive and goes back to the newer one finds shared what was shared", async () => {
  const { platform, patientId, chart, ask, archive } = openChart();
  const photo = putPhoto(platform, patientId);
  const older = await archive({ scope: "full" });
  await ask("PATCH", `/api/staff/media/${photo}`, { sharedToPatient: true });
  const newer = await archive({ scope: "full" });
  const isShared = async () => (await ask("GET", `${chart}/media`))[0].sharedToPatient;
  await older();
  // Not shared only because the older archive was made before that. This mustn't be remembered as
  // a decision of staff, or the newer archive would bring the photo back hidden.
  expect(await isShared()).toBe(false);
  await newer();
  expect(await isShared()).toBe(true);
});

test.each(BOTH)("a payment that came back with an archive of %s isn't taken twice", async (_, choice) => {
  const { platform, patientId, chart, ask, archive, all } = openChart();
  const visitId = putVisit(platform, patientId);
  const pay = () =>
    ask("POST", `${chart}/invoices/${visitId}/payments`, {
      ...{ kind: "payment", amountIqd: 5000, method: "cash", clientRef: "one" },
    });
  const { payment } = await pay();
  const restore = await archive(choice);
  // As in an older copy of the clinic.
  platform.store.exec("delete from payments; delete from clientRefs");
  await restore();
  // The device never got an answer.
  expect((await pay()).payment.id).toBe(payment.id);
  expect(all("select id from payments")).toEqual([{ id: payment.id }]);
});
