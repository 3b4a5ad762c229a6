import { expect, test } from "vitest";
import { openClinic } from "../test-clinic.ts";
import { putPatient, putPhoto, putVisit } from "../test-records.ts";

test("a change that arrives once more, and late, answers the record as it is by now", async () => {
  const { as, platform } = openClinic();
  const dentist = as("dentist");
  const patientId = putPatient(platform);
  const { id } = (await dentist("POST", "/api/staff/regimens", { patientId, drugName: "Ibuprofen" })).body;
  const path = `/api/staff/regimens/${id}`;
  const change = { strength: "200 mg", clientRef: "late" };
  await dentist("PATCH", path, change);
  await dentist("PATCH", path, { strength: "400 mg" });
  const archived = (await dentist("PATCH", path, { archivedAt: platform.clock.iso() })).body;
  expect(await dentist("PATCH", path, change)).toMatchObject({ status: 200, body: archived });
  expect((await dentist("PATCH", path, { strength: "600 mg" })).status).toBe(404);
});

test("deleting something again is no error, and is journaled once", async () => {
  const { as, platform } = openClinic();
  const [dentist, reception] = [as("dentist"), as("reception")];
  const patientId = putPatient(platform);
  const note = await dentist("POST", `/api/staff/patients/${patientId}/annotations`, {
    body: "Call",
    visibility: "shared",
  });
  const notePath = `annotations/${note.body.id}`;
  expect((await reception("DELETE", `/api/staff/${notePath}`)).status).toBe(403);
  const change = { body: "Call them", clientRef: "late" };
  const changed = (await dentist("PATCH", `/api/staff/${notePath}`, change)).body;
  for (const path of [
    notePath,
    `visits/${putVisit(platform, patientId)}`,
    `media/${putPhoto(platform, patientId)}`,
  ]) {
    for (const time of ["first", "again"]) {
      expect([path, time, (await dentist("DELETE", `/api/staff/${path}`)).status]).toEqual([path, time, 200]);
    }
    expect((await as("secondOwner")("DELETE", `/api/staff/${path}`)).status).toBe(404);
  }
  expect((await dentist("PATCH", `/api/staff/${notePath}`, change)).body).toEqual(changed);
  expect((await dentist("PATCH", `/api/staff/${notePath}`, { body: "No" })).status).toBe(404);
  const journaled = platform.store.all("select action from activity where action = 'visit.archive'");
  expect(journaled).toHaveLength(1);
});
