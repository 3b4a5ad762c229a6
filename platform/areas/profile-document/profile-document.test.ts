/*
 * The tests export a patient's profile through its HTTP route and read the Word file that comes
 * back as lines of text. Each test opens a clinic with one patient through `openFile`, and
 * `openFullFile` also fills the chart, mostly over the staff's own routes. The clock belongs to
 * the test clinic and is moved by hand, so records written one after another get different times.
 * What was asked, who asked and what the chart holds then decide the status, the lines and the
 * number of pictures.
 */
import { expect, test } from "vitest";
import { PROFILE_DOCX_SECTIONS } from "../../../src/data/tables/profile-sections.ts";
import { openClinic, type Person } from "../../clinic-fixture.ts";
import { countPictures, keepsPicturesWithNext, readDocx } from "../../core/documents/documents-fixture.ts";
import { keepFile } from "../../core/uploads.ts";
import { putBooking, putItem, putPatient, putPhoto, putVisit } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";

/**
 * The keys stand in the order of the table, which is the order in which the full document is
 * expected to show its sections.
 */
const everything = PROFILE_DOCX_SECTIONS.map(({ key }) => key);
/** One pixel. */
const webp = Buffer.from("UklGRhoAAABXRUJQVlA4TA0AAAAvAAAAEAcQERGIiP4HAA==", "base64");

function openFile(row = {}) {
  const clinic = openClinic();
  const { platform, session, fetch } = clinic;
  const patientId = putPatient(platform, row);

  // The bytes are read whatever the status is, but they are only parsed as a Word file after a
  // 200, so a refusal can be checked by its status and has no lines.
  async function exportFile(
    sections: string[],
    lang = "en",
    person: Person = "dentist",
    signal?: AbortSignal,
  ) {
    const request = new Request(`http://localhost:4310/api/staff/patients/${patientId}/profile-docx`, {
      method: "POST",
      headers: { authorization: `Bearer ${session(person).access_token}` },
      body: JSON.stringify({ sections, lang }),
      signal,
    });
    const answer = await fetch(request);
    const bytes = new Uint8Array(await answer.arrayBuffer());
    const isMade = answer.status === 200;
    return { status: answer.status, headers: answer.headers, bytes, lines: isMade ? readDocx(bytes) : [] };
  }

  // The clock moves a second for each picture, so an album filled in a loop has a clear order from
  // oldest to newest. `row` is spread last and can replace the content type, as the PDF in the
  // large album does.
  function putPicture(bytes: Uint8Array, row = {}) {
    const upload = { clinicId: clinics.nakhla.id, purpose: "test", contentType: "image/webp" };
    const uploadKey = keepFile(platform, upload, bytes);
    platform.clock.advance(1000);
    return putPhoto(platform, patientId, { uploadKey, contentType: "image/webp", ...row });
  }
  return { ...clinic, patientId, exportFile, putPicture };
}

/** Everything that a chart can hold, as the staff write it. */
async function openFullFile() {
  const file = openFile({
    dentalConditionCategory: "Orthodontics",
    firstArrivedAt: "2025-01-02T08:00:00.000Z",
  });
  const { as, platform, patientId, putPicture } = file;
  const patient = `/api/staff/patients/${patientId}`;
  // Every write is checked at once, so a step of the setup that is refused fails here and not
  // later as a line missing from the document.
  const write = async (method: string, path: string, body: object, person: Person = "dentist") => {
    platform.clock.advance(1000);
    const answer = await as(person)(method, path, body);
    expect(answer.status).toBe(200);
    return answer.body;
  };
  await write("PATCH", `${patient}/baseline`, {
    chiefComplaint: "Crowded teeth",
    drugAllergy: "Penicillin",
    management: "Review in May",
    specialty: { exam: { intraOral: "Good hygiene" }, ortho: { overjet: "4 mm" } },
  });
  await write("PUT", `${patient}/teeth/16`, { status: "problem", condition: "caries", surfaces: ["M", "O"] });
  const visitId = putVisit(platform, patientId, { notes: "Bonded upper arch" });
  // The slot is 14:00 in UTC and the document is expected to say 5:00 PM: times are shown in the
  // clinic's zone, three hours ahead.
  putBooking(platform, { patientId, chiefComplaint: "Next wire", slotStart: "2025-04-06T14:00:00.000Z" });
  // The cost of an item counts thousands of dinars, while a payment counts single ones. 1234.5 is
  // therefore printed as 1,234,500, and after the payment of 100,250 there remain 1,134,250.
  putItem(platform, visitId, { name: "Crown", cost: 1234.5 });
  const payment = {
    kind: "payment",
    amountIqd: 100_250,
    method: "mixed",
    methodNote: "Card and 250 in cash",
  };
  await write("POST", `${patient}/invoices/${visitId}/payments`, payment);
  const advice = {
    patientId,
    kind: "post_op",
    title: "",
    body: "No hot drinks",
    bodyAr: "بدون مشروبات ساخنة",
  };
  await write("POST", "/api/staff/advice", advice);
  const regimen = {
    patientId,
    drugName: "Amoxicillin",
    strength: "500 mg",
    form: "capsule",
    frequency: "TID",
  };
  // This note goes with the regimen to show that the document leaves it out, while the drug and
  // how often it is taken are printed.
  await write("POST", "/api/staff/regimens", { ...regimen, notes: "Ask her brother" });
  await write("POST", `${patient}/annotations`, { body: "Afraid of needles", visibility: "pinned" });
  await write("POST", `${patient}/plan-steps`, { stage: "next", title: "Retainer", notes: "" });
  putPicture(webp, { caption: "Front view", captionAr: "من الأمام" });
  return { ...file, write, patient };
}

test("the document has the chosen sections in their order, each with what the chart shows of it", async () => {
  const { exportFile } = await openFullFile();
  const { status, headers, bytes, lines } = await exportFile(everything);
  expect(status).toBe(200);
  expect(headers.get("content-disposition")).toBe('attachment; filename="Patient profile Sara Ali.docx"');
  expect(countPictures(bytes)).toBe(1);
  const expected = [
    ...["Nakhla Dental Clinic", "Patient profile", "09/03/2025", "Sara Ali", "Orthodontics"],
    ...["Baseline history & examination", "Crowded teeth", "Penicillin", "Good hygiene"],
    ...["16", "Problem, Caries, Mesial (M), Occlusal (O)"],
    ...["Specialty history", "Overjet", "4 mm"],
    ...["Visits", "06/04/2025 · 5:00 PM", "Visit 1 · 09/03/2025", "Bonded upper arch"],
    ...["Procedures ledger", "Crown", "1,234,500", "1,234,500 IQD"],
    ...[
      "Billing ledger",
      "1,134,250",
      "100,250 IQD",
      "1,134,250 IQD",
      "Payment · Mixed",
      "Card and 250 in cash",
      "100,250",
    ],
    ...["Advice & prescriptions", "Post-op", "No hot drinks", "Cap. Amoxicillin 500 mg", "three times daily"],
    ...["Active", "since 09/03/2025"],
    ...["Clinical notes & queries", "Afraid of needles"],
    ...["Treatment plan & summary", "Next planned", "Retainer", "Review in May"],
    ...["Media album", "Front view · 09/03/2025"],
  ];
  // Each text is looked for after the place of the one before it, so the loop checks the order and
  // not just the presence. The `toContain` has to come first: if the text were missing, `indexOf`
  // would give -1 and the search would start again from the top.
  let place = 0;
  for (const text of expected) {
    expect(lines.slice(place)).toContain(text);
    place = lines.indexOf(text, place) + 1;
  }
  expect(lines.join()).not.toContain("Ask her brother");

  // The media album is the last section of the full document but the first one asked for here, so
  // the titles show that the order of the request counts. Comparing the filtered lines with the
  // whole list also proves that each title stands there just once.
  const arabic = await exportFile(["media", "mx", "advice"], "ar");
  const titles = ["ألبوم الوسائط", "سجل الإجراءات", "الإرشادات والوصفات"];
  expect(arabic.lines.filter((line) => titles.includes(line))).toEqual(titles);
  const inArabic = [
    "سارة علي",
    "من الأمام · 09/03/2025",
    "١٬٢٣٤٬٥٠٠ د.ع",
    "بدون مشروبات ساخنة",
    "ثلاث مرات يومياً",
  ];
  expect(arabic.lines).toEqual(expect.arrayContaining(inArabic));
  expect(arabic.lines).not.toContain("الزيارات");
});

test("a visit names its dentist, and not the clinic's owner if any dentist may have seen the patient", async () => {
  const { platform, patientId, exportFile } = openFile();
  putVisit(platform, patientId);
  // The visit carries the owner's id, yet `fromSharedBooking` wins over it: the line ends with the
  // shared pool instead of a name.
  putVisit(platform, patientId, { clinicianId: seats.owner.id, fromSharedBooking: true });
  const { lines } = await exportFile(["visits"]);
  expect(lines).toEqual(
    expect.arrayContaining(["Follow-up · Shared pool", `1st visit · ${seats.dentist.fullName}`]),
  );
});

test("nobody gets notes that they may not see, and nothing that was removed", async () => {
  const { as, exportFile, write, patient, patientId } = await openFullFile();
  await write("POST", `${patient}/annotations`, { body: "Only for me" });
  const advice = { patientId, kind: "routine", title: "Old", body: "Old advice" };
  const { id } = await write("POST", "/api/staff/advice", advice);
  await write("PATCH", `/api/staff/advice/${id}`, { archivedAt: "2025-03-09T09:00:00.000Z" });
  const [photo] = (await as("dentist")("GET", `${patient}/media`)).body;
  await write("DELETE", `/api/staff/media/${photo.id}`, {});

  // The dentist who wrote the note finds it in his own export. Without this check, its absence
  // from the other person's document below would prove little.
  expect((await exportFile(["notes"])).lines).toContain("Only for me");
  const { lines, bytes } = await exportFile(everything, "en", "secure");
  expect(lines).toContain("Afraid of needles");
  for (const text of ["Only for me", "Old advice"]) expect(lines).not.toContain(text);
  expect(countPictures(bytes)).toBe(0);
  // This owner belongs to another clinic, so the patient can't be found for him, whatever sections
  // he names.
  expect((await exportFile(everything, "en", "secondOwner")).status).toBe(404);
});

test("a section without anything says so", async () => {
  const { exportFile } = openFile();
  const { lines } = await exportFile(everything);
  // The album counts too: with no pictures it has no parts, and gets the same line as the other
  // sections.
  expect(lines.filter((line) => line === "Nothing recorded yet.")).toHaveLength(everything.length);
});

test.each([
  { what: "no section", body: { sections: [], lang: "en" } },
  { what: "an unknown section", body: { sections: ["teeth"], lang: "en" } },
  { what: "an unknown language", body: { sections: ["visits"], lang: "fr" } },
])("$what is refused", async ({ body }) => {
  const { exportFile } = openFile();
  expect((await exportFile(body.sections, body.lang)).status).toBe(400);
});

test("any text fits into the document, and any name into that of the file", async () => {
  const { exportFile, as, patientId } = openFile({ fullName: 'سارة "علي"' });
  // The text has what XML can't carry or would take for markup. The expected lines show what
  // becomes of it: the null character vanishes, the vertical tab starts a new line, the lone
  // surrogate turns into a replacement character, and the tag and the entity stay as typed. The
  // 25,000 characters at the end are more than a page can hold.
  const management = `first\u0000 line\u000b\ud800second <b>&amp; 🦷\r\n${"long ".repeat(5000)}`;
  await as("dentist")("PATCH", `/api/staff/patients/${patientId}/baseline`, { management });
  const { headers, lines } = await exportFile(["summary"]);
  // The plain `filename` leaves out the Arabic name and keeps the phone number, and `filename*`
  // carries the whole name percent-encoded.
  expect(headers.get("content-disposition")).toBe(
    `attachment; filename="Patient profile 07701234567.docx"; filename*=UTF-8''${encodeURIComponent('Patient profile سارة "علي" 07701234567.docx')}`,
  );
  expect(lines).toEqual(expect.arrayContaining(["first line", "\ufffdsecond <b>&amp; 🦷"]));
});

test("of a large album the newest pictures are shown, and what a document can't show is listed", async () => {
  const { exportFile, putPicture } = openFile();
  putPicture(webp, { caption: "The oldest" });
  // With the oldest one these make 50 good pictures, and the damaged one is the 51st; the PDF
  // doesn't count as a picture. The newest 50 leave out the oldest, and the damaged one among them
  // can't be drawn, so 49 are in the document.
  for (let number = 1; number < 50; number++) putPicture(webp, { caption: `Photo ${number}` });
  putPicture(Buffer.from("RIFF damaged"), { caption: "Damaged" });
  putPicture(webp, { type: "pdf", contentType: "application/pdf", caption: "Report" });
  const { bytes, lines } = await exportFile(["media"]);
  expect(countPictures(bytes)).toBe(49);
  expect(keepsPicturesWithNext(bytes)).toBe(false);
  expect(lines).toContain(
    "The album has 51 pictures. The newest 50 are shown here, the others are listed below.",
  );
  // Only the lines from this heading on are searched, so a caption under a picture can't pass for
  // an entry of the list.
  const others = lines.slice(lines.indexOf("Other files in the album"));
  for (const name of ["The oldest · WebP", "Damaged · WebP", "Report · PDF"]) expect(others).toContain(name);
});

test("a very long profile keeps no other clinic waiting for its own", async () => {
  const { platform, patientId, as, exportFile } = openFile();
  // This makes 1,500,000 characters, enough work for the short document of the other clinic to
  // overtake it.
  putVisit(platform, patientId, { notes: "كلام ".repeat(300_000) });
  const path = `/api/staff/patients/${putPatient(platform, { clinicId: clinics.dhifaf.id })}/profile-docx`;
  const exportElsewhere = () => as("secondOwner")("POST", path, { sections: ["visits"], lang: "en" });
  // The first ones also wait for their threads to start.
  await Promise.all([exportFile(["baseline"]), exportElsewhere()]);

  const made: string[] = [];
  await Promise.all([
    exportFile(["visits"]).then(() => made.push("the long one")),
    exportElsewhere().then(() => made.push("the other clinic's")),
  ]);
  // The long export was asked for first and still ends last, which would not happen if both
  // clinics waited in one queue.
  expect(made).toEqual(["the other clinic's", "the long one"]);
});

test("no pictures are made for somebody who has gone", async () => {
  const { exportFile, putPicture } = openFile();
  putPicture(webp);
  // The signal is aborted before the request is sent, so the export has to notice it and answer
  // 408 instead of a document.
  expect((await exportFile(["media"], "en", "dentist", AbortSignal.abort())).status).toBe(408);
});
