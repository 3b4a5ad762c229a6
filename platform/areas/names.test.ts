/*
 * One test sends the same padded text to a table of staff routes that create or change records. In
 * each row, names lists the fields that have to come back trimmed, and rest holds the other
 * fields, which have to come back exactly as sent. The rows share one clinic, patient and visit.
 */
import { expect, test } from "vitest";
import { openClinic } from "../clinic-fixture.ts";
import { putPatient, putVisit } from "../records-fixture.ts";
import { seats } from "../seed/people.ts";

test("names and titles lose the blanks around them, and longer texts stay as typed", async () => {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const visitId = putVisit(platform, patientId);
  const owner = as("owner");
  const typed = " فحص ";
  for (const [method, path, names, rest] of [
    ["PATCH", `patients/${patientId}`, ["fullName", "fullNameAr"], {}],
    ["PATCH", `staff/${seats.dentist.id}`, ["fullName", "fullNameAr"], {}],
    ["POST", `patients/${patientId}/plan-steps`, ["title"], { stage: "next", notes: typed }],
    ["POST", "advice", ["title", "titleAr"], { patientId, kind: "routine", body: typed }],
    ["POST", "regimens", ["drugName", "drugNameAr"], { patientId, notes: typed }],
    ["POST", `visits/${visitId}/mx`, ["name"], { kind: "procedure" }],
    ["POST", "clinic-rooms", ["name"], {}],
    ["POST", "inventory", ["name"], { quantity: 1, notes: typed }],
  ] as const) {
    const sent = Object.fromEntries(names.map((name) => [name, typed]));
    const { body } = await owner(method, `/api/staff/${path}`, { ...sent, ...rest });
    const trimmed = Object.fromEntries(names.map((name) => [name, typed.trim()]));
    // The path stands on both sides so that a failure shows which route broke. Fields that the
    // answer has besides these are ignored.
    expect([path, body]).toMatchObject([path, { ...trimmed, ...rest }]);
  }
});
