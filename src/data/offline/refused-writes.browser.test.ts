// What the clinic refuses is nowhere to be seen afterwards but on the attention list, and all else stays.
import { beforeEach, expect, test } from "vitest";
import { getClinicData } from "../clinic-data/clinic-data.ts";
import {
  addCommsDurable,
  addPatientDurable,
  approveRequestDurable,
  markArrivedDurable,
  patchRegimenDurable,
} from "../clinic-data/durable-writes.ts";
import { json } from "../requests/fetch-fixture.ts";
import { bodyOf, cutNetwork, openPage, refuse, restoreNetwork, server } from "./clinic-fixture.ts";
import { getSyncSnapshot } from "./sync-status.ts";
import { drain } from "./writes/drain.ts";
import { dismissAttention, listAttention, retryAttention } from "./writes/write-queue.ts";

const db = getClinicData();
const newPatient = { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" } as const;

beforeEach(async () => {
  await openPage();
  const patient = { id: "p1", fullName: "Sara", mobilePhone: "1" };
  server.answers["GET /patients/p1"] = () => json(patient);
  server.answers["GET /patients"] = () => json([patient]);
  server.answers["GET /regimens?patientId=p1"] = () =>
    json([{ id: "r1", drugName: "Amoxicillin", doseQty: "1", instructions: "" }]);
  server.answers["GET /patients/p1/teeth"] = () => json({ teeth: [{ tooth: "11", status: "ok" }] });
  // Everything is read once with a network, so that the device has a copy of each answer to
  // compare later.
  await Promise.all(reads.map((read) => read()));
});

const reads = [
  () => db.getPatient("p1"),
  () => db.listPatients(),
  () => db.getRegimens("p1"),
  () => db.getTeeth("p1"),
  () => db.getComms(),
  () => db.getAllAnnotations(),
  () => db.getAnnotations("p1"),
];
/** What the device shows without a network. */
async function shown(): Promise<unknown[]> {
  // The network stays cut afterwards, so a write that follows waits in the queue.
  cutNetwork();
  return Promise.all(reads.map((read) => read()));
}

test.each<[string, () => Promise<unknown>, string]>([
  ["a dose", () => patchRegimenDurable(db, "r1", { doseQty: "10" }), "PATCH /regimens/r1"],
  ["a patient's name", () => db.updatePatient("p1", { fullName: "Zahra" }), "PATCH /patients/p1"],
  ["a mark on a tooth", () => db.putTooth("p1", "12", { status: "problem" }), "PUT /patients/p1/teeth/12"],
  ["a deletion", () => db.clearTooth("p1", "11"), "DELETE /patients/p1/teeth/11"],
  ["a note", () => db.addAnnotation("p1", "Call the lab"), "POST /patients/p1/annotations"],
  ["a message", () => addCommsDurable(db, { body: "Hello" }), "POST /comms"],
  ["a new patient", () => addPatientDurable(db, newPatient), "POST /patients"],
])("%s that was refused leaves the device's copies as the clinic has it", async (_what, write, path) => {
  // The state before is taken without a network too, so both sides of the last comparison come
  // from the device.
  const before = await shown();
  await write();
  // The write has to show while it waits, or the comparison at the end would prove nothing.
  expect(await shown()).not.toEqual(before);
  server.answers[path] = refuse(422);
  // A 422 settles the write: it leaves the queue for the attention list, and nothing is left to
  // send. A 503 would keep it in the queue.
  expect(await restoreNetwork()).toBe(true);
  expect(getSyncSnapshot()).toMatchObject({ queued: 0, attention: 1 });
  // The network is cut again before the reads, so a trace of the refused write in a copy would
  // show here.
  expect(await shown()).toEqual(before);
});

test("of several changes of one record only the refused one goes, whether the others are sent by then or still wait", async () => {
  cutNetwork();
  await patchRegimenDurable(db, "r1", { instructions: "After meals" });
  await patchRegimenDurable(db, "r1", { doseQty: "10" });
  await patchRegimenDurable(db, "r1", { drugName: "Augmentin" });
  const refused = refuse(422);
  const busy = refuse(503);
  server.answers["PATCH /regimens/r1"] = (sent) => {
    const { doseQty, drugName } = bodyOf(sent);
    // Each change carries one field, which tells them apart: the dose is refused, the drug's name
    // is put off and the instructions are taken.
    return doseQty ? refused(sent) : drugName ? busy(sent) : json({ id: "r1" });
  };
  expect(await restoreNetwork()).toBe(false);
  // The dose is back at "1". The instructions come from a change that was sent, and the name from
  // one that still waits.
  const expected = [{ id: "r1", drugName: "Augmentin", doseQty: "1", instructions: "After meals" }];
  cutNetwork();
  expect(await db.getRegimens("p1")).toMatchObject(expected);
  // The answer holds nothing but the id, so the last name in the copy has to come from the write
  // itself.
  server.answers["PATCH /regimens/r1"] = () => json({ id: "r1" });
  expect(await restoreNetwork()).toBe(true);
  cutNetwork();
  // The same record is expected now that nothing waits, which shows that the sent changes went
  // into the copy.
  expect(await db.getRegimens("p1")).toMatchObject(expected);
});

test("nobody reads that a request was accepted too late when its patient has arrived since", async () => {
  cutNetwork();
  for (const id of ["r1", "r2"]) await approveRequestDurable(id);
  await markArrivedDurable(db, "r1");
  const sent: string[] = [];
  // Both approvals are refused alike. They differ only in that `r1` has an arrival behind it.
  for (const id of ["r1", "r2"]) server.answers[`POST /reservations/${id}/approve`] = refuse(410);
  server.answers["POST /reservations/r1/arrive"] = () => {
    sent.push("arrival");
    return json({ reservation: { id: "r1", status: "arrived" }, patient: null, visit: null });
  };
  expect(await restoreNetwork()).toBe(true);
  expect(sent).toEqual(["arrival"]);
  // The refusal for `r1` is dropped, because the arrival was taken and made it pointless. Nothing
  // came after the one for `r2`, so somebody has to read it.
  expect((await listAttention()).map(({ write }) => write.args)).toEqual([["r2"]]);
});

test("the file of a refused new patient stays until somebody dismisses it, because it exists nowhere else", async () => {
  cutNetwork();
  const made = await addPatientDurable(db, newPatient);
  const id = made.duplicate ? "" : made.patient.id;
  // The note names a patient whom the clinic will refuse, so it can't be sent either.
  await db.addAnnotation(id, "Afraid of needles");
  server.answers["POST /patients"] = refuse(409, { error: "duplicate_phone", duplicateOf: "p1" });
  expect(await restoreNetwork()).toBe(true);
  // The network is back, yet the clinic has no such patient. The file is put together from the
  // refused writes.
  expect(await db.getPatient(id)).toMatchObject({ fullName: "Ali" });
  expect(await db.getAnnotations(id)).toMatchObject([{ body: "Afraid of needles" }]);

  // The patient is the second entry, behind the note about it.
  const [, patient] = await listAttention();
  // The 503 keeps the patient in the queue after the retry, so the list below is checked while it
  // waits again.
  server.answers["POST /patients"] = refuse(503);
  expect(await retryAttention(String(patient?.id))).toBe(true);
  await drain();
  // The clinic's list has Sara alone. Ali is added in front from the queue.
  expect(await db.listPatients()).toMatchObject([{ fullName: "Ali" }, { fullName: "Sara" }]);
  server.answers["POST /patients"] = refuse(422);
  await restoreNetwork();
  // The patient and the note are entries of their own, so both have to be dismissed before nothing
  // of the file is left.
  for (const entry of await listAttention()) await dismissAttention(entry.id);
  // Once dismissed, the file isn't shown as an empty one: the read fails and says that it is
  // unknown.
  await expect(db.getPatient(id)).rejects.toThrow(/unknown, not empty/);
});
