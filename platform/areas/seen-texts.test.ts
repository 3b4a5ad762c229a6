/*
 * The tests write to fields that a colleague may have changed meanwhile and check what is kept. A
 * change can carry seen, which lists for a field the values that its sender knows. Allergies and
 * notes keep unseen lines beside the new ones, while other texts and whole examinations are
 * refused with 409. A change whose sender has seen the present value replaces it.
 */
import { expect, test } from "vitest";
import { openClinic } from "../clinic-fixture.ts";
import { putPatient, putVisit } from "../records-fixture.ts";

/**
 * The dentist's text is stored first and without seen. The owner's change then meets it, and its
 * answer holds the text that came out of both.
 */
const allergy = async (seen: string[], present: string, sent: string) => {
  const { as, platform } = openClinic();
  const path = `/api/staff/patients/${putPatient(platform)}/baseline`;
  await as("dentist")("PATCH", path, { drugAllergy: present });
  const change = { drugAllergy: sent, seen: { drugAllergy: seen } };
  return (await as("owner")("PATCH", path, change)).body.drugAllergy;
};

// Sent lines come first, then the present lines that the sender hadn't seen. In the first case
// "Penicilin" was seen and is gone from the present text, so it is dropped from what was sent:
// "Latex" stays, and the unseen "Penicillin" follows. In the third, ٥٠٠ equals 500 and the sent
// spelling stands, but "Aspirin 100 mg" and "Aspirin" are different lines. In the last, the seen
// "Latex" goes and the unseen "Penicillin" stays.
test.each([
  [
    "a corrected line doesn't come back",
    ["Penicilin"],
    "Penicillin",
    "Penicilin\nLatex",
    "Latex\nPenicillin",
  ],
  [
    "what was sent without an answer counts as seen",
    ["Asthma", "Asthma\nLatex"],
    "Asthma\nAspirin",
    "Asthma\nLatex\nIodine",
    "Asthma\nLatex\nIodine\nAspirin",
  ],
  [
    "the same line in other digits stands once",
    [""],
    "Aspirin\nAmoxicillin 500",
    "Aspirin 100 mg\nAmoxicillin ٥٠٠",
    "Aspirin 100 mg\nAmoxicillin ٥٠٠\nAspirin",
  ],
  ["a text that was seen is replaced", ["Latex"], "Latex ", "None", "None"],
  ["somebody empties the text that they saw", ["Latex"], "Latex\nPenicillin", "", "Penicillin"],
])("two allergies written side by side: %s", async (_name, seen, present, sent, stored) => {
  expect(await allergy(seen, present, sent)).toBe(stored);
});

test("other texts are refused with what the clinic has, and nothing of the change is stored", async () => {
  const { as, platform } = openClinic();
  const id = putPatient(platform, { fullName: "Noor Hadi" });
  const path = `/api/staff/patients/${id}`;
  await as("reception")("PATCH", path, { fullName: "Noor Hadi Ali" });
  // The dentist knows only the name from before the reception's change. The phone number has no
  // conflict of its own, but is refused along with the name.
  const refused = await as("dentist")("PATCH", path, {
    fullName: "Nour Hadi",
    mobilePhone: "07701234567",
    seen: { fullName: ["Noor Hadi"] },
  });
  expect(refused).toMatchObject({
    status: 409,
    body: { error: "changed_meanwhile", present: { id, fullName: "Noor Hadi Ali" } },
  });
  // The record reads the same as in the refusal, so the phone number wasn't stored either.
  expect((await as("dentist")("GET", path)).body).toEqual(refused.body.present);
  // It is enough that the present name is among the seen ones.
  const seenNow = { fullName: "Nour Hadi", seen: { fullName: ["Noor Hadi", "Noor Hadi Ali"] } };
  expect((await as("dentist")("PATCH", path, seenNow)).body.fullName).toBe("Nour Hadi");
});

test("visits, plan steps and teeth keep the notes of both", async () => {
  const { as, platform } = openClinic();
  const [dentist, colleague] = [as("dentist"), as("owner")];
  const patientId = putPatient(platform);
  const visit = `/api/staff/visits/${putVisit(platform, patientId)}`;
  const steps = `/api/staff/patients/${patientId}/plan-steps`;
  const step = (await dentist("POST", steps, { stage: "current", title: "Crown", notes: "" })).body;
  // 13 characters 38 times, less the last space, make 493. With "Old root filling" and a line
  // break above them, the merged note has 510.
  const long = "Deep caries. ".repeat(38).trim();
  for (const [method, path, field] of [
    ["PATCH", visit, "notes"],
    ["PATCH", `/api/staff/plan-steps/${step.id}`, "notes"],
    ["PUT", `/api/staff/patients/${patientId}/teeth/16`, "note"],
  ] as const) {
    await dentist(method, path, { [field]: long });
    // The colleague has seen an empty note, so the dentist's text is unseen and is kept below the
    // new line.
    const saved = await colleague(method, path, { [field]: "Old root filling", seen: { [field]: [""] } });
    expect([path, saved.body[field]]).toEqual([path, `Old root filling\n${long}`]);
    const shorter = `Root filling\n${long}`;
    // Now the merged text is the seen one, so the shorter note replaces it and "Old" doesn't come
    // back.
    const seen = { [field]: [saved.body[field]] };
    expect((await colleague(method, path, { [field]: shorter, seen })).body[field]).toBe(shorter);
  }
  // A referral is not merged like notes: the visit doesn't hold the seen "Dr Ali", so the change
  // is refused.
  const refused = await colleague("PATCH", visit, { referral: "Dr Saad", seen: { referral: ["Dr Ali"] } });
  expect(refused.status).toBe(409);
});

test("whole examinations are compared as values", async () => {
  const { as, platform } = openClinic();
  const path = `/api/staff/patients/${putPatient(platform)}/baseline`;
  const [dentist, colleague] = [as("dentist"), as("owner")];
  const first = { specialty: { ortho: { overjet: "4 mm" } }, seen: { specialty: [{}] } };
  expect((await dentist("PATCH", path, first)).status).toBe(200);
  // Overjet and overbite are different entries, but the examination is compared whole. It is no
  // longer the seen {}, so the second change is refused and not merged.
  const second = { specialty: { ortho: { overbite: "deep" } }, seen: { specialty: [{}] } };
  const refused = await colleague("PATCH", path, second);
  expect(refused).toMatchObject({ status: 409, body: { present: { specialty: first.specialty } } });
});

test("the reception can't turn a colleague's unseen allergy into none", async () => {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const path = `/api/staff/patients/${patientId}/baseline`;
  await as("dentist")("PATCH", path, { drugAllergy: "Penicillin" });
  const drugAllergy = "No known drug allergy";
  // The form was opened while the field was still empty, so "Penicillin" is unseen.
  const intake = { patientId, drugAllergy, seen: { drugAllergy: [""] } };
  const saved = await as("reception")("POST", "/api/staff/baselines/intake", intake);
  expect(saved.body.drugAllergy).toBe(`${drugAllergy}\nPenicillin`);
});

test("the activity log keeps the text that was replaced, and every allergy", async () => {
  const { as, platform } = openClinic();
  const path = `/api/staff/patients/${putPatient(platform)}/baseline`;
  for (const drugAllergy of ["Penicillin", "Latex"]) await as("dentist")("PATCH", path, { drugAllergy });
  const rows = (await as("owner")("GET", "/api/staff/activity?action=patient.history_change")).body.rows;
  // The newest change comes first. The older one has null as before, since no allergy was stored
  // yet.
  expect(rows.map(({ changes }: { changes: object }) => changes)).toEqual([
    { drug_allergy: { before: "Penicillin", after: "Latex" } },
    { drug_allergy: { before: null, after: "Penicillin" } },
  ]);
});
