/*
 * Exercises prescription lines through the staff API: writing, changing, removing, restoring and
 * sharing them. Each test opens a clinic with one patient through openPrescription, sends its
 * calls as a named person and mostly reads the list back, so that the answer and what was stored
 * are both checked. Two tests write to the store directly to leave rows as an earlier version
 * would have. The expected dates follow the fixture's clock, which stands at 08:00 on 2025-03-09
 * until a test advances it.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";

const amoxicillin = {
  drugName: "Amoxicillin",
  drugNameAr: "",
  form: "capsule",
  strength: "500 mg",
  doseQty: "1",
  frequency: "TID",
  frequencyText: "",
  prn: false,
  timing: "after_meals",
  route: "PO",
  duration: "5 days",
  indication: "",
  instructions: "",
  notes: "",
  status: "active",
  shareToPatient: false,
};

/**
 * write posts as the dentist for the one patient. The given fields come after patientId, so a test
 * could override it.
 */
function openPrescription() {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const write = (fields: object) => as("dentist")("POST", "/api/staff/regimens", { patientId, ...fields });
  return { as, platform, patientId, write, list: `/api/staff/regimens?patientId=${patientId}` };
}

test("lines keep the order in which they were written, and a change gets a new time", async () => {
  const { as, platform, patientId, write, list } = openPrescription();
  // The name is sent with spaces around it, and the answer below has it trimmed.
  const first = (await write({ ...amoxicillin, drugName: " Amoxicillin ", clientRef: "once" })).body;
  expect(first).toEqual({
    ...amoxicillin,
    id: first.id,
    patientId,
    indicationAr: "",
    instructionsAr: "",
    updatedAt: expect.stringMatching(/^2025-03-09T08:00:0/),
    archivedAt: null,
    since: first.updatedAt,
  });
  // The same clientRef again gives back the first line instead of a second one, which the list of
  // two at the end confirms.
  expect((await write({ ...amoxicillin, clientRef: "once" })).body).toEqual(first);
  const second = (await write({ drugName: "Ibuprofen" })).body;
  expect(second).toMatchObject({ form: "", frequency: "", status: "active", shareToPatient: false });

  platform.clock.advance(60_000);
  const path = `/api/staff/regimens/${first.id}`;
  const stopped = (await as("reception")("PATCH", path, { status: "stopped" })).body;
  // since stays as it was, because stopping a line doesn't restart it.
  expect(stopped).toEqual({ ...first, status: "stopped", updatedAt: stopped.updatedAt });
  // ISO times of the same form sort as text in the order of time.
  expect(stopped.updatedAt > first.updatedAt).toBe(true);
  // The changed line stays in front, since the list goes by creation and not by the last change.
  expect((await as("dentist")("GET", list)).body).toEqual([stopped, second]);
});

test("a medicine is taken since it was written or its dose last changed, also in a store that didn't note it", async () => {
  const { as, platform, write, list } = openPrescription();
  const { id, since: written } = (await write(amoxicillin)).body;
  // As an earlier version stored it.
  platform.store.run("update regimens set since = null");
  // Moves the clock on by one day before the change, so the six calls below fall on 10 to 15
  // March, and returns the since that the list then shows.
  const change = async (changes: object): Promise<string> => {
    platform.clock.advance(24 * 60 * 60_000);
    await as("dentist")("PATCH", `/api/staff/regimens/${id}`, changes);
    return (await as("dentist")("GET", list)).body[0].since;
  };
  expect(await change({ notes: "Ask again", shareToPatient: true })).toBe(written);
  expect(await change({ archivedAt: "2025-03-11T08:00:00.000Z" })).toBe(written);
  expect(await change({ archivedAt: null })).toBe(written);
  // The fourth change, on 13 March, alters the dose. Completing the line on the 14th keeps that
  // day, and taking it up again on the 15th starts anew.
  expect(await change({ duration: "7 days" })).toMatch(/^2025-03-13/);
  expect(await change({ status: "completed" })).toMatch(/^2025-03-13/);
  expect(await change({ status: "active" })).toMatch(/^2025-03-15/);
});

test("a dose that an earlier version has changed meanwhile counts from that day", async () => {
  const { as, platform, write, list } = openPrescription();
  const { id } = (await write(amoxicillin)).body;
  const change = { duration: "7 days", updatedAt: "2025-03-20T08:00:00.000Z" };
  // Leaves sinceNotedAt on 9 March while updatedAt says 20 March. The two no longer match, so the
  // stored since is disregarded and the line counts from updatedAt.
  platform.store.update("regimens", id, change);
  expect((await as("dentist")("GET", list)).body).toMatchObject([{ ...change, since: change.updatedAt }]);
  await as("dentist")("PATCH", `/api/staff/regimens/${id}`, { notes: "Ask again" });
  // The clock still stands on 9 March, so a since of 20 March shows that the day was carried over
  // by the change of the notes and not taken from its time.
  expect((await as("dentist")("GET", list)).body[0].since).toBe(change.updatedAt);
});

test("a line that was removed can be brought back as it was", async () => {
  const { as, write, list } = openPrescription();
  // updatedAt is left out of the comparison because both changes below write a new one.
  const { updatedAt: _, ...line } = (await write(amoxicillin)).body;
  const path = `/api/staff/regimens/${line.id}`;
  const removed = await as("dentist")("PATCH", path, { archivedAt: "2025-03-09T08:00:00.000Z" });
  expect(removed.body.archivedAt).toBe("2025-03-09T08:00:00.000Z");
  expect((await as("dentist")("PATCH", path, { archivedAt: null })).status).toBe(200);
  expect((await as("dentist")("GET", list)).body).toMatchObject([line]);
});

test.each([
  ["without a drug", { ...amoxicillin, drugName: " " }],
  ["with an unknown code", { ...amoxicillin, frequency: "HOURLY" }],
])("a line %s is refused", async (_name, fields) => {
  const { as, write, list } = openPrescription();
  expect((await write(fields)).status).toBe(400);
  expect((await as("dentist")("GET", list)).body).toEqual([]);
});

test("reception can't show a line to the patient, and another clinic doesn't find it", async () => {
  const { as, write, list } = openPrescription();
  const path = `/api/staff/regimens/${(await write(amoxicillin)).body.id}`;
  const share = { shareToPatient: true };
  // Reception could stop a line in the first test, so the refusal here is about shareToPatient and
  // not about changing lines as such.
  expect((await as("reception")("PATCH", path, share)).body).toMatchObject({
    error: "forbidden",
    messageAr: expect.any(String),
  });
  // An owner of another clinic doesn't have this line or its patient, hence 404 instead of a
  // refusal that would confirm that they exist.
  expect((await as("secondOwner")("PATCH", path, share)).status).toBe(404);
  expect((await as("secondOwner")("GET", list)).status).toBe(404);
  expect((await as("dentist")("PATCH", path, share)).body.shareToPatient).toBe(true);
});
