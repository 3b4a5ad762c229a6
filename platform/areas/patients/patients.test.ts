/*
 * Runs the patient routes from request to stored row and back. The tests open a fresh clinic, put
 * patients in through the fixture or the routes, and then send requests as one of its seats, so
 * access rules, reading of fields, storage and search all take part. What a request changed is
 * checked by a later request, or in the activity table. Time comes from the platform's clock,
 * which a test can set. One test runs the SQL search against the client's own `isFound`, and
 * another opens two clinics in turn over one folder to imitate a restart.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import type { Patient } from "../../../src/data/records/patients.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { isFound } from "../../../src/data/tables/search-text.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";

/**
 * A complete body for a new file: fields of the header together with fields of the history.
 * `clientRef` marks the request, so sending this body twice gives one patient. A test that wants a
 * second patient has to change it.
 */
const sara = {
  fullName: "Sara Ali",
  mobilePhone: "٠٧٧٠ ١٢٣ ٤٥٦٧",
  sex: "female",
  dentalConditionCategory: "Orthodontics",
  chiefComplaint: "Crowded teeth",
  duration: "2 years",
  presentIllness: "",
  systemsReview: "",
  pastMedicalSurgical: "",
  drugAllergy: "Penicillin",
  familyHistory: "",
  socialHistory: "",
  clientRef: "first",
};

test("a new patient has a file, and the answers are in the history sheet", async () => {
  const { as, platform } = openClinic();
  const reception = as("reception");
  // The spaces around the name have to go and "٣٤" has to become the number 34, while the phone
  // stays in the digits it was typed in.
  const created = await reception("POST", "/api/staff/patients", {
    ...sara,
    fullName: " Sara Ali ",
    age: "٣٤",
  });
  // `toEqual` fails on a surplus field, so this also shows that columns kept for the platform,
  // such as `phoneKey`, are not sent to clients.
  expect(created.body).toEqual({
    id: expect.any(String),
    fullName: "Sara Ali",
    fullNameAr: "",
    age: 34,
    mobilePhone: "٠٧٧٠ ١٢٣ ٤٥٦٧",
    sex: "female",
    dentalConditionCategory: "Orthodontics",
    dentalConditionCategoryAr: "",
    createdAt: expect.stringMatching(/^2025-03-09T08:00:0/),
    firstArrivedAt: null,
    scamRisk: false,
    noShowFlaggedAt: null,
  });
  const path = `/api/staff/patients/${created.body.id}`;
  expect((await reception("GET", path)).body).toEqual(created.body);
  // The same request carried these answers, but they are stored in `baselines` and read by a route
  // of their own.
  expect((await reception("GET", `${path}/baseline`)).body).toMatchObject({
    patientId: created.body.id,
    chiefComplaint: "Crowded teeth",
    drugAllergy: "Penicillin",
  });
  // The list has to match as a whole: opening a file writes one entry, and the history sheet that
  // comes with it adds none.
  expect(platform.store.all("select action, actorId, entityId from activity")).toEqual([
    { action: "patient.create", actorId: seats.reception.id, entityId: created.body.id },
  ]);
});

test("a missed appointment is shown in the patient's record for a week", async () => {
  const { as, platform } = openClinic();
  const noShowFlaggedAt = "2025-03-02T08:00:00.000Z";
  const id = putPatient(platform, { noShowFlaggedAt });
  const reception = as("reception");
  const path = `/api/staff/patients/${id}`;
  // The list, the single file and the answer to a change each build the record separately, so each
  // has to hide an old miss.
  const shown = async () => [
    (await reception("GET", "/api/staff/patients")).body[0].noShowFlaggedAt,
    (await reception("GET", path)).body.noShowFlaggedAt,
    (await reception("PATCH", path, { age: 30 })).body.noShowFlaggedAt,
  ];
  // The miss was at 08:00 on 2 March, so its week ends at 08:00 on 9 March. This is one minute
  // earlier.
  platform.clock.set(Date.parse("2025-03-09T07:59:00.000Z"));
  expect(await shown()).toEqual([noShowFlaggedAt, noShowFlaggedAt, noShowFlaggedAt]);
  // Now the seven days are exactly over. The flag has to be gone at that moment already, not only
  // after it.
  platform.clock.advance(60_000);
  expect(await shown()).toEqual([null, null, null]);
});

test("another patient's phone number is refused unless staff insist", async () => {
  const { as, platform } = openClinic();
  const reception = as("reception");
  // A file in another clinic must not count as a duplicate: the first request below goes through,
  // and the count after it is 1.
  putPatient(platform, { clinicId: clinics.dhifaf.id });
  const first = await reception("POST", "/api/staff/patients", sara);
  // The same number as in `sara`, written with the country code and other digits, so the two match
  // only by their phone keys. The new `clientRef` keeps the request from passing as a repeat of
  // the first.
  const brother = { ...sara, fullName: "Omar Ali", mobilePhone: "+964 770 123 4567", clientRef: "second" };

  expect(await reception("POST", "/api/staff/patients", brother)).toMatchObject({
    status: 409,
    body: { error: "duplicate_phone", duplicateOf: first.body.id, duplicateCount: 1 },
  });
  const second = await reception("POST", "/api/staff/patients", { ...brother, createAnyway: true });
  expect(second.body.fullName).toBe("Omar Ali");
  // There are two files with the number by now. The count rises to 2, but `duplicateOf` still
  // names the oldest.
  expect((await reception("POST", "/api/staff/patients", { ...brother, clientRef: "third" })).body).toEqual({
    error: "duplicate_phone",
    duplicateOf: first.body.id,
    duplicateCount: 2,
  });

  // A request that is sent again because its answer was lost is no duplicate.
  expect((await reception("POST", "/api/staff/patients", sara)).body).toEqual(first.body);
  // Patients without a phone are no duplicates of each other.
  for (const clientRef of ["fourth", "fifth"]) {
    const answer = await reception("POST", "/api/staff/patients", { ...sara, mobilePhone: "", clientRef });
    expect(answer.status).toBe(200);
  }
});

test.each([
  ["POST", "fullName", "  "],
  ["POST", "sex", undefined],
  ["PATCH", "fullName", " "],
  ["PATCH", "age", "old"],
  ["PATCH", "age", -1],
  ["PATCH", "firstArrivedAt", "yesterday"],
])("%s with the %s %j is refused", async (method, field, value) => {
  const { as, platform } = openClinic();
  // A change needs a patient that exists, so only PATCH puts one into the clinic first.
  const path = method === "POST" ? "/api/staff/patients" : `/api/staff/patients/${putPatient(platform)}`;
  // For POST the rest of the body is valid, which leaves the replaced field as the one possible
  // cause. PATCH sends that field alone.
  const body = { ...(method === "POST" ? sara : {}), [field]: value };
  expect(await as("reception")(method, path, body)).toMatchObject({ status: 400, body: { detail: field } });
});

test("the file's header changes field by field, and the new phone finds the patient", async () => {
  const { as, platform } = openClinic();
  const reception = as("reception");
  const path = `/api/staff/patients/${putPatient(platform, { age: 30 })}`;
  const before = (await reception("GET", path)).body;

  // The arrival is given with Baghdad's offset and comes back in UTC: 09:00+03:00 is 06:00Z.
  const changes = { mobilePhone: "0780 000 1111", firstArrivedAt: "2025-03-01T09:00:00+03:00" };
  const changed = await reception("PATCH", path, changes);
  // Spreading `before` shows that the fields that weren't sent, the age of 30 among them, stay as
  // they were.
  expect(changed.body).toEqual({ ...before, ...changes, firstArrivedAt: "2025-03-01T06:00:00.000Z" });
  // Search reads the phone key and not the phone, so this holds only if the change has renewed
  // both the key and the search table.
  expect((await reception("GET", "/api/staff/patients?q=0780000")).body).toHaveLength(1);
  expect((await reception("GET", "/api/staff/patients?q=0770")).body).toHaveLength(0);

  // Persian digits are read as a number, a fraction is rounded down, 0 is a real age, and an empty
  // text makes the age unknown.
  for (const [typed, age] of [
    ["۴۲", 42],
    [7.5, 7],
    [0, 0],
    ["", null],
  ]) {
    expect((await reception("PATCH", path, { age: typed })).body.age).toBe(age);
  }
  expect((await reception("PATCH", path, { firstArrivedAt: null })).body.firstArrivedAt).toBeNull();
});

test("the history sheet keeps fields that are not sent, and replaces an examination as a whole", async () => {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const path = `/api/staff/patients/${patientId}/baseline`;
  // The fixture's patient has no row in `baselines` yet. The answer is then the id alone, not an
  // error.
  expect((await as("dentist")("GET", path)).body).toEqual({ patientId });

  // Two examinations, so that the later change, which sends one of them with a single field, has
  // something to remove.
  const ortho = { ortho: { overjet: "6 mm", crowding: "mild" }, "ortho::v2": { _visit: "2" } };
  const first = { treatment: "Braces", specialty: ortho, specialtyOn: ["ortho"] };
  const written = await as("dentist")("PATCH", path, first);
  expect(written.body).toMatchObject({ ...first, chiefComplaint: "" });
  // `treatment` is not among the fields that the intake route reads, so it is dropped without an
  // error and "Braces" stays.
  const intake = { patientId, drugAllergy: "Latex", treatment: "not the desk's" };
  await as("reception")("POST", "/api/staff/baselines/intake", intake);
  const changed = await as("dentist")("PATCH", path, { specialty: { ortho: { overjet: "4 mm" } } });

  expect(changed.body).toMatchObject({
    patientId,
    drugAllergy: "Latex",
    treatment: "Braces",
    specialtyOn: ["ortho"],
  });
  // `crowding` and the whole of "ortho::v2" are gone, because the examinations that are sent
  // replace the stored ones and are not merged with them.
  expect(changed.body.specialty).toEqual({ ortho: { overjet: "4 mm" } });
  expect((await as("reception")("GET", path)).body).toEqual(changed.body);
});

test("an examination that no chart could show is refused, and one that only another version knows is kept", async () => {
  const { as, platform } = openClinic();
  const path = `/api/staff/patients/${putPatient(platform)}/baseline`;
  const send = (specialty: unknown) => as("dentist")("PATCH", path, { specialty });
  // Section and field names are free, even empty ones. Only the shape is checked: texts within
  // sections.
  const unknown = { "": {}, sleep: { "": "Snores", apnoea: "" } };
  expect((await send(unknown)).body.specialty).toEqual(unknown);
  // Each of the 1001 entries would be valid by itself, so only their number can be the reason for
  // refusing them.
  const endless = Object.fromEntries(Array.from({ length: 1001 }, (_, visit) => [`ortho::v${visit}`, {}]));
  for (const wrong of [
    { ortho: null },
    { ortho: "mild" },
    { ortho: { overjet: null } },
    { ortho: [] },
    [],
    endless,
  ]) {
    // The value stands beside the status so that a failure shows which one was let through.
    expect([wrong, (await send(wrong)).status]).toEqual([wrong, 400]);
  }
  // The refused requests have left the examination from the start of the test untouched.
  expect((await as("dentist")("GET", path)).body.specialty).toEqual(unknown);
});

test("the reception adds and corrects entries of the history, but can't clear one or turn an allergy into none", async () => {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const write = (fields: object) =>
    as("reception")("POST", "/api/staff/baselines/intake", { patientId, ...fields });
  // The order matters, because each value is judged against the one stored before it: from nothing
  // to no known allergy, to an allergy, to a longer list. None of these steps takes a recorded
  // allergy away.
  for (const drugAllergy of ["", "NKDA", "Penicillin", "Penicillin, aspirin"]) {
    expect((await write({ drugAllergy, familyHistory: "" })).body).toMatchObject({ drugAllergy });
  }
  for (const [drugAllergy, messageEn] of [
    ["لا توجد حساسية", /^Removing a recorded drug allergy/],
    [" ", /not clear it/],
  ] as const) {
    // A harmless field goes along with the refused one. The empty `familyHistory` further down
    // shows that nothing of such a request is stored.
    const refused = await write({ familyHistory: "Diabetes", drugAllergy });
    expect(refused).toMatchObject({
      status: 409,
      body: { messageAr: expect.stringMatching(/الطبيب/), messageEn: expect.stringMatching(messageEn) },
    });
  }
  const path = `/api/staff/patients/${patientId}/baseline`;
  const { body } = await as("dentist")("GET", path);
  expect(body).toMatchObject({ drugAllergy: "Penicillin, aspirin", familyHistory: "" });
  // Nor on the patient's chart.
  const none = { drugAllergy: "NKDA" };
  // The chart's own route has the same rule for the reception, while the dentist may make this
  // change.
  expect((await as("reception")("PATCH", path, none)).status).toBe(409);
  expect((await as("dentist")("PATCH", path, none)).body).toMatchObject(none);
});

test("the list has the patients who match text and days, newest file first", async () => {
  const { as, platform } = openClinic();
  // The phone is passed as its own key, so the numbers below are written in full with their
  // country code.
  const file = (fullName: string, fullNameAr: string, phone: string, createdAt: string) =>
    putPatient(platform, { fullName, fullNameAr, mobilePhone: phone, phoneKey: phone, createdAt });
  // One millisecond before midnight in Baghdad, so this file belongs to 1 March. The next one, at
  // 21:00 UTC, is the first of 2 March.
  const şêrko = file("Şêrko Aziz", "شێركۆ عزيز", "9647701112222", "2025-03-01T20:59:59.999Z");
  file("Sara [A*] Ali", "سارة علي", "9647703334444", "2025-03-01T21:00:00.000Z");
  file("Noor Hassan", "نور حسن", "31612345678", "2025-03-02T21:00:00.000Z");
  putPatient(platform, { clinicId: clinics.dhifaf.id, createdAt: "2025-03-02T00:00:00.000Z" });
  // An account for one patient only. The lists below must still show those without one, and the
  // last check expects its username.
  platform.store.insert("portalUsers", {
    id: "account",
    clinicId: clinics.nakhla.id,
    patientId: şêrko,
    username: "sherko7",
    status: "active",
    createdAt: platform.clock.iso(),
  });

  const found = async (query: Record<string, string>) => {
    const list = await as("reception")("GET", `/api/staff/patients?${new URLSearchParams(query)}`);
    return list.body.map((patient: Patient) => patient.fullName.split(" ")[0]);
  };
  const all = ["Noor", "Sara", "Şêrko"];
  expect(await found({})).toEqual(all);
  // "a?a" would find "ara" if the question mark were a wildcard, and "44" is too short to be taken
  // for part of a phone number. A filter that doesn't exist, or a section without filters, finds
  // nobody rather than everybody.
  const cases: [Record<string, string>, string[]][] = [
    [{ q: "  sARA " }, ["Sara"]],
    [{ q: "şÊRKO az" }, ["Şêrko"]],
    [{ q: "حسن" }, ["Noor"]],
    [{ q: "[a*]" }, ["Sara"]],
    [{ q: "*" }, ["Sara"]],
    [{ q: "a?a" }, []],
    // Digits are found anywhere in the number, or at its beginning as dialled here or from abroad.
    [{ q: "٠٧٧٠" }, ["Sara", "Şêrko"]],
    [{ q: "07701" }, ["Şêrko"]],
    [{ q: "+964 770 333" }, ["Sara"]],
    [{ q: "0031 6" }, ["Noor"]],
    [{ q: "4444" }, ["Sara"]],
    [{ q: "44" }, []],
    // Midnight in Baghdad is 21:00 UTC.
    [{ from: "2025-03-02", to: "2025-03-02" }, ["Sara"]],
    [{ from: "2025-03-02" }, ["Noor", "Sara"]],
    [{ to: "2025-03-02", q: "0770" }, ["Sara", "Şêrko"]],
    [{ limit: "2" }, ["Noor", "Sara"]],
    [{ limit: "1", q: "0770" }, ["Sara"]],
    [{ filterId: "unknown" }, []],
    [{ sectionKey: "-" }, []],
  ];
  for (const [query, names] of cases) expect(await found(query), JSON.stringify(query)).toEqual(names);

  const [patient] = (await as("reception")("GET", "/api/staff/patients?q=aziz")).body;
  expect(patient).toMatchObject({ id: şêrko, username: "sherko7" });
});

test("the platform and a device without a network find the same patients by all that can be typed", async () => {
  const { as, platform } = openClinic();
  const people = [
    ['Sara "Susu" Ali', "سارة علي", "07701234567"],
    ["100% Ali_2 (A*) AND OR NOT", "أحمد إبراهيم", "+31 6 1234 5678"],
    ["إسراء  مُحَمَّد", "", "99"],
    ["José O'Neil \\ names : x", "هدى", "0096478099"],
    ["Abdullah Al-Rubaie 😀", "عبد الله الربيعي", "+964 (770) 123-9876"],
    ["Dr. Chasib", "چاسب گاطع", "07801112233"],
  ].map(([fullName = "", fullNameAr = "", mobilePhone = ""]) => ({ fullName, fullNameAr, mobilePhone }));
  // The key is stored along with the phone as written, because the SQL search compares keys only.
  for (const person of people) putPatient(platform, { ...person, phoneKey: phoneKey(person.mobilePhone) });

  const reception = as("reception");
  const texts = people.flatMap(({ fullName, fullNameAr, mobilePhone }) => [
    fullName,
    fullNameAr,
    mobilePhone,
  ]);
  // Lengths of 1 and 2 are below the three letters that the index needs, and 3, 5 and 9 can use
  // it. The starts put the parts at the beginning and in the middle of a text.
  const parts = texts.flatMap((text) =>
    [1, 2, 3, 5, 9].flatMap((length) => [0, 4, 7].map((start) => text.slice(start, start + length))),
  );
  // words too short for the index, beside long ones
  const mixed = texts.flatMap((text) => [
    `${text.slice(4, 6)} ${text.slice(0, 4)}`,
    `${text.slice(-5)} ${text.slice(0, 1)}`,
    `${text.slice(0, 3)} ${text.slice(-3)} ${text.slice(0, 2)}`,
    `${text.slice(0, 4)} z`,
  ]);
  // Signs with a meaning in `like`, `glob` or a full-text query have to be taken as plain text.
  // The others try folding, joined words, punctuation and very long input.
  const others = [
    "%",
    "_",
    "a%",
    "*",
    '"',
    '""',
    '"a',
    "a\u0000b",
    "names : sara",
    "sara OR jose",
    "ـ",
    "٠٠٣١",
    "009",
    "000",
    "عبدالله",
    "الربيعي عبد",
    "al rubaie",
    "-",
    "😀",
    "a ".repeat(5000),
    "د. عبدالله",
    "dr.",
    "الربيعي، عبد",
    "،",
    // one letter that stands for four words
    "ﷺ".repeat(200),
    "[",
    "[^a]li",
    "a]",
    "s?ra",
    "sara*ali",
  ];
  // Many parts of short texts are equal or empty. The set sends each of them once.
  for (const typed of new Set([...parts, ...mixed, ...others, "محمد".repeat(500)])) {
    const { body } = await reception("GET", `/api/staff/patients?${new URLSearchParams({ q: typed })}`);
    const names = body.map((patient: Patient) => patient.fullName).sort();
    const expected = people
      .filter((person) => isFound(person, typed.trim()))
      .map((person) => person.fullName);
    // Both sides are sorted, since only the choice of patients is compared here and not their
    // order.
    expect(names, JSON.stringify(typed)).toEqual(expected.sort());
  }
  // The name is stored with چ and گ and typed with ج and ك. The array has to match in length too,
  // so nobody else may be found.
  const { body } = await reception("GET", `/api/staff/patients?${new URLSearchParams({ q: "جاسب كاطع" })}`);
  expect(body).toMatchObject([{ fullNameAr: "چاسب گاطع" }]);
});

test("patients are found after a restart, and renamed ones only by their new name", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-search-"));
  try {
    const earlier = openClinic({ dataFolder });
    const id = putPatient(earlier.platform, { fullName: "فاطمة" });
    // The first clinic is closed before the second opens the same folder, which then has to
    // rebuild the search table from the stored patients.
    await earlier.close();
    const { as, close } = openClinic({ dataFolder });
    const found = async (typed: string) =>
      (await as("reception")("GET", `/api/staff/patients?q=${encodeURIComponent(typed)}`)).body.length;
    // The name is stored with ة and typed with ه, so the rebuilt table must hold folded texts. The
    // other search has two letters, too few for the index.
    expect([await found("فاطمه"), await found("زي")]).toEqual([1, 0]);
    // The change goes through the route, so the new name gets into the search table by its trigger
    // and without another restart.
    await as("reception")("PATCH", `/api/staff/patients/${id}`, { fullName: "زينب" });
    expect([await found("فاطمه"), await found("زي")]).toEqual([0, 1]);
    await close();
  } finally {
    // Runs after a failed check as well, so no folder is left behind.
    rmSync(dataFolder, { recursive: true });
  }
});

test("another clinic's patient is not found", async () => {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  // A seat of another clinic, with the full rights of an owner there. The refusals below come from
  // the clinic and not from the role.
  const stranger = as("secondOwner");
  for (const [method, path, body] of [
    ["GET", `patients/${patientId}`],
    ["PATCH", `patients/${patientId}`, { age: 3 }],
    ["GET", `patients/${patientId}/baseline`],
    ["PATCH", `patients/${patientId}/baseline`, { treatment: "" }],
    ["POST", "baselines/intake", { patientId, drugAllergy: "" }],
  ] as const) {
    // The answer is 404, as for an id that doesn't exist, so it doesn't tell that the patient is
    // in another clinic. The intake route takes the id from the body and needs the same check.
    expect((await stranger(method, `/api/staff/${path}`, body)).status, path).toBe(404);
  }
  expect((await stranger("GET", "/api/staff/patients")).body).toEqual([]);
});
