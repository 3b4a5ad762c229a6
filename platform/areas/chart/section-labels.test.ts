/*
 * Checks the fields that dentists add to the sections of the examination, through the API and as
 * people of two clinics. One test follows two fields through adding, narrowing to a patient,
 * renaming, widening and archiving. The other sends a table of requests that have to be refused
 * and then counts the fields. Both start from the overbite body and vary it by spreading.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";

const path = "/api/staff/section-labels";
/**
 * The spaces around the label are there to be trimmed.
 */
const overbite = { sectionKey: "ortho", label: " Overbite ", scope: "global", patientId: null };

test("dentists add fields, last in their section, and rename, narrow and retire them", async () => {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const dentist = as("dentist");
  const first = (await dentist("POST", path, overbite)).body;
  expect(first).toMatchObject({ label: "Overbite", scope: "global", patientId: null, archivedAt: null });
  const own = { ...overbite, label: "Habit", scope: "patient", patientId };
  const second = (await dentist("POST", path, own)).body;
  expect(second.patientId).toBe(patientId);
  expect(second.sortOrder).toBeGreaterThan(first.sortOrder);
  expect(second.fieldKey).not.toBe(first.fieldKey);

  const narrowed = { label: "Overbite (mm)", scope: "patient", patientId };
  // Exact equality also shows that fieldKey and sortOrder survive a change.
  expect((await dentist("PATCH", `${path}/${first.id}`, narrowed)).body).toEqual({ ...first, ...narrowed });
  // Without a scope or patient in the body, the field stays with the patient it was narrowed to.
  const renamed = await dentist("PATCH", `${path}/${first.id}`, { label: "Bite" });
  expect(renamed.body).toMatchObject({ label: "Bite", scope: "patient", patientId });
  // Going back to global clears patientId, so apart from its label the field equals the one first
  // added.
  const widened = await dentist("PATCH", `${path}/${first.id}`, { scope: "global" });
  expect(widened.body).toEqual({ ...first, label: "Bite" });

  await dentist("DELETE", `${path}/${first.id}`);
  // The archived field still names the values that patients have.
  expect((await as("reception")("GET", path)).body).toEqual([
    { ...first, label: "Bite", archivedAt: expect.any(String) },
    second,
  ]);
  expect((await as("secondOwner")("GET", path)).body).toEqual([]);
});

test("a field needs a short label, and a field for one patient needs a patient of the clinic", async () => {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  // The id of a stored field, at which the refused changes below aim.
  const label = (await as("dentist")("POST", path, overbite)).body.id;
  const ofPatient = { ...overbite, scope: "patient", patientId };
  // The cases with 400 fail on the label, blank or of 61 letters. Those with 404 name a patient or
  // field that the person's clinic doesn't have, or no patient at all. Reception fails on the
  // role, whatever the body.
  for (const [person, method, url, body, status] of [
    ["dentist", "POST", path, { ...overbite, label: " " }, 400],
    ["dentist", "POST", path, { ...overbite, label: "x".repeat(61) }, 400],
    ["dentist", "POST", path, { ...ofPatient, patientId: null }, 404],
    ["secondOwner", "POST", path, ofPatient, 404],
    ["secondOwner", "PATCH", `${path}/${label}`, { label: "x" }, 404],
    ["secondOwner", "DELETE", `${path}/${label}`, undefined, 404],
    ["reception", "POST", path, overbite, 403],
    ["reception", "PATCH", `${path}/${label}`, { label: "x" }, 403],
    ["reception", "DELETE", `${path}/${label}`, undefined, 403],
  ] as const) {
    expect((await as(person)(method, url, body)).status, `${person} ${method}`).toBe(status);
  }
  // Just the field from before the loop, so no refused POST added one.
  expect((await as("dentist")("GET", path)).body).toHaveLength(1);
});
