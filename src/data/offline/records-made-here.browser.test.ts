// What becomes of calls about a record that was made on this device.
import { beforeEach, expect, test } from "vitest";
import { getClinicData } from "../clinic-data/clinic-data.ts";
import { addPatientDurable } from "../clinic-data/durable-writes.ts";
import { deleteInvoicePayment } from "../clinic-data/invoices.ts";
import { json } from "../requests/fetch-fixture.ts";
import {
  bodyOf,
  cutNetwork,
  joinNetwork,
  openPage,
  pathOf,
  refuse,
  restoreNetwork,
  server,
  writes,
} from "./clinic-fixture.ts";
import { isOfflineReadFailure } from "./reads/read-signals.ts";

const db = getClinicData();
const NOTES = "/patients/p1/annotations";

beforeEach(async () => {
  await openPage();
});

test("a note written without a network stands once, also while another write waits, and can be deleted", async () => {
  const notes: object[] = [];
  server.answers[`GET ${NOTES}`] = () => json(notes);
  server.answers["GET /annotations"] = () => json(notes);
  server.answers[`POST ${NOTES}`] = (sent) => {
    // The clinic gives the note its own id, `n1`, which differs from the one that the device gave
    // it.
    notes.push({ id: "n1", ...bodyOf(sent) });
    return json(notes[0]);
  };
  // Both lists are read once with a network, so that each has a copy when it is cut.
  await db.getAnnotations("p1");
  await db.getAllAnnotations();
  cutNetwork();
  const { id } = await db.addAnnotation("p1", "Call the lab");
  await db.updatePatient("p1", { fullName: "Ali" });
  // The note is taken, but the change of the patient is put off by the 503 and waits on, so not
  // everything could be sent.
  server.answers["PATCH /patients/p1"] = refuse(503);
  expect(await restoreNetwork()).toBe(false);
  for (const read of [() => db.getAnnotations("p1"), () => db.getAllAnnotations()]) {
    // An array has to match in length as well, so a second showing of the note, under the device's
    // id, would fail here.
    expect(await read()).toMatchObject([{ id: "n1", body: "Call the lab" }]);
    cutNetwork();
    expect(await read()).toMatchObject([{ id: "n1", body: "Call the lab" }]);
    joinNetwork();
  }
  // The caller still holds the id from the time without a network. The request has to name `n1`,
  // or the clinic wouldn't know the note.
  await db.removeAnnotation(id);
  expect(writes().map(pathOf)).toContain("DELETE /annotations/n1");
});

test("a call that names a record which only this device has is never sent, and fails like one without an answer", async () => {
  cutNetwork();
  const made = await addPatientDurable(db, {
    ...{ fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" },
  });
  // The result is either a duplicate or a new patient, and only the second has a patient to take
  // the id from.
  const patient = made.duplicate ? "" : made.patient.id;
  const note = await db.addAnnotation(patient, "Call the lab");
  // The new patient keeps waiting, and with it the note, so the clinic has no id for either.
  server.answers["POST /patients"] = refuse(503);
  joinNetwork();
  const calls = [
    () => db.removeAnnotation(note.id),
    () => db.dismissAnnotation(note.id),
    () => db.updateAnnotation(note.id, "Call them"),
    () => db.addVisit(patient, { visitType: "follow_up", clinicianId: "sara" }),
    () => db.addRegimen(patient, { drugName: "Ibuprofen" }),
    () => db.getProgressAlbums(patient),
    () => deleteInvoicePayment(patient, "v1", "1"),
  ];
  for (const call of calls) {
    // A call that succeeds would give its value here instead of an error, and fail the check
    // below.
    const failure = await call().catch((error: unknown) => error);
    expect(isOfflineReadFailure(failure)).toBe(true);
  }
  // Neither the calls nor the waiting note have reached the clinic. Only the patient itself was
  // tried.
  expect(new Set(server.log.map(pathOf))).toEqual(new Set(["GET /session", "POST /patients"]));

  // Without the 503 the patient and then the note are taken, and the same call with the same old
  // id now goes out.
  server.answers = {};
  await restoreNetwork();
  await db.removeAnnotation(note.id);
  // The last write names the id that the clinic gave, not the device's.
  expect(writes().map(pathOf).at(-1)).toMatch(/^DELETE \/annotations\/server-/);
});
