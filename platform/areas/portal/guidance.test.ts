/*
 * Has a dentist write plan steps, advice and medicines through the staff routes, then reads them
 * back through the portal as the patient. Each part mixes entries that must show with ones that
 * must not: without a title, not shared, archived or stopped. The answers are compared whole, so a
 * staff field that slipped into one would fail the test as well.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putPortalPatient, signIn } from "./patient-fixture.ts";

test("a patient reads the plan, the advice and the medicines that are shared with them", async () => {
  const clinic = openClinic();
  const patientId = putPortalPatient(clinic.platform);
  const patient = await signIn(clinic);
  const [dentist, read] = [
    clinic.as("dentist"),
    async (path: string) => await patient("GET", `/api/portal/${path}`),
  ];
  const steps = `/api/staff/patients/${patientId}/plan-steps`;

  // A past step doesn't count, and the current one has notes but no title. Both titles come out
  // empty, so there is no plan and the answer is 404.
  await dentist("POST", steps, { stage: "past", title: "Cleaning" });
  const current = await dentist("POST", steps, { stage: "current", notes: "كل شهر" });
  expect((await read("plan")).status).toBe(404);
  // The title arrives by a change to the same step. It is then given for both languages, as steps
  // are written in one.
  await dentist("PATCH", `/api/staff/plan-steps/${current.body.id}`, { title: "تقويم" });
  await dentist("POST", steps, { stage: "next", title: "Retainer", notes: "not yet" });
  // The notes are the staff's.
  const plan = "تقويم";
  const next = "Retainer";
  expect((await read("plan")).body).toEqual({ planAr: plan, planEn: plan, nextAr: next, nextEn: next });

  const card = { patientId, kind: "post_op", title: "Ice", titleAr: "ثلج", body: "Ten minutes", bodyAr: "" };
  const shared = await dentist("POST", "/api/staff/advice", { ...card, shareToPatient: true });
  // Three cards with the same text: one shared, one not, one shared and then archived. The
  // archived one falls out in the query, the unshared one in `seenByPatient`, and the first is
  // left.
  await dentist("POST", "/api/staff/advice", card);
  const archived = await dentist("POST", "/api/staff/advice", { ...card, shareToPatient: true });
  await dentist("PATCH", `/api/staff/advice/${archived.body.id}`, { archivedAt: "2025-03-09T08:00:00Z" });
  expect((await read("advice")).body).toEqual([
    {
      id: shared.body.id,
      kind: "post_op",
      titleAr: "ثلج",
      titleEn: "Ice",
      bodyAr: "",
      bodyEn: "Ten minutes",
    },
  ]);

  // The timing contradicts the patient's own frequency text, and the portal answers it as empty.
  // The notes must not appear in the answer at all.
  const line = {
    patientId,
    drugName: "Amoxicillin",
    frequency: "OTHER",
    frequencyText: "one hour before breakfast",
    timing: "after_meals",
    instructions: "With water",
    notes: "ours",
  };
  const { body } = await dentist("POST", "/api/staff/regimens", { ...line, shareToPatient: true });
  await dentist("POST", "/api/staff/regimens", line);
  // It is shared, but a medicine is visible only while its status is "active".
  await dentist("POST", "/api/staff/regimens", { ...line, shareToPatient: true, status: "stopped" });
  expect((await read("regimens")).body).toEqual([
    {
      id: body.id,
      drugName: "Amoxicillin",
      drugNameAr: "",
      strength: "",
      form: "",
      doseQty: "",
      frequency: "OTHER",
      frequencyText: "one hour before breakfast",
      prn: false,
      timing: "",
      route: "",
      duration: "",
      instructionsAr: "",
      instructionsEn: "With water",
      since: body.since,
    },
  ]);
});
