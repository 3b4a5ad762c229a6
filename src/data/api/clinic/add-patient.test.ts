/*
 * Runs `addPatient` against scripted answers to pin down which refusals come back as a result and
 * which are thrown.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { NewPatient } from "../../records/patients.ts";
import { json, scriptFetch, status } from "../../requests/fetch-fixture.ts";
import { addPatient } from "./add-patient.ts";

afterEach(() => vi.unstubAllGlobals());

const fields = { fullName: "علي" } as NewPatient;
const duplicate = { error: "duplicate_phone", duplicateOf: "p1" };

// Both refusals are a 409 with the right code and the other patient's id. The second has no count,
// so the result says 1.
test.each([
  ["a known phone", json({ ...duplicate, duplicateCount: 3 }, 409), 3],
  ["a known phone without a count", json(duplicate, 409), 1],
])("%s is an answer, not an error", async (_, answer, duplicateCount) => {
  scriptFetch(() => answer);
  expect(await addPatient(fields)).toEqual({ duplicate: true, duplicateOf: "p1", duplicateCount });
});

// Each row breaks one condition: no body to read a code from, no `duplicateOf`, or a 400 in place
// of the 409.
test.each([
  ["without a body", status(409), 409],
  ["that names no patient", json({ error: "duplicate_phone" }, 409), 409],
  ["of another status", json(duplicate, 400), 400],
])("a refusal %s is an error", async (_, answer, code) => {
  scriptFetch(() => answer);
  await expect(addPatient(fields)).rejects.toThrow(`/api/staff/patients → ${code}`);
});

test("staff can create the file anyway", async () => {
  const sent = scriptFetch(() => json({ id: "p2" }));
  expect(await addPatient(fields, { createAnyway: true })).toEqual({
    duplicate: false,
    patient: { id: "p2" },
  });
  expect(JSON.parse(String(sent[0]?.init?.body))).toMatchObject({ fullName: "علي", createAnyway: true });
});
