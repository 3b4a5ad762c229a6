/*
 * Checks the texts that a prescription or report starts with, by calling the functions of
 * `seeds.ts` on small records and comparing whole strings. The records carry little more than the
 * fields a case needs and are cast to the full types. Where days matter, the zone is Asia/Baghdad,
 * three hours ahead of UTC, and some times lie late in the UTC evening, so that a date taken in
 * UTC would fail.
 */
import { expect, test } from "vitest";
import type { MxByVisit } from "../../../../data/api/clinic/chart.ts";
import type { Reservation } from "../../../../data/records/bookings.ts";
import type { Advice } from "../../../../data/records/chart.ts";
import type { SectionLabel, Visit } from "../../../../data/records/patients.ts";
import type { StaffMember } from "../../../../data/records/session.ts";
import { adviceText, doctorLine, examinationSections, nextVisitText, visitsSection } from "./seeds.ts";

/**
 * The name defaults to the id, so a case without `fullName` is called "noor" in English.
 */
const member = (id: string, fields: Partial<StaffMember> = {}): StaffMember => ({
  ...{ id, fullName: id, fullNameAr: "", role: "clinician", specialty: "", specialtyAr: "" },
  ...fields,
});

/**
 * Booked unless a case says otherwise, as only that status counts for the next visit.
 */
const booking = (slotStart: string, fields: Partial<Reservation> = {}) =>
  ({ slotStart, status: "booked", assignedClinicianId: null, ...fields }) as Reservation;

// "Dragan" begins with the letters of a title, but without a dot or space after them it gets one.
// A blank name gets none, or the line would consist of a bare "Dr.".
test.each([
  [{ fullName: "Noor Adel", specialty: "Orthodontics" }, false, "Dr. Noor Adel — Orthodontics"],
  [{ fullName: "Dr. Noor Adel" }, false, "Dr. Noor Adel"],
  [{ fullName: "Dragan Ilic" }, false, "Dr. Dragan Ilic"],
  [{ fullName: "Noor", fullNameAr: "نور عادل", specialtyAr: "تقويم" }, true, "د. نور عادل — تقويم"],
  [{ fullNameAr: "د.نور عادل" }, true, "د.نور عادل"],
  [{ fullName: " " }, false, ""],
])("%o is named with one title (Arabic: %s): %j", (fields, isAr, line) => {
  expect(doctorLine(member("noor", fields), isAr)).toBe(line);
});

test("only advice for the patient is printed, in their language where it has one", () => {
  const card = (fields: Partial<Advice>) =>
    ({ body: "", bodyAr: "", shareToPatient: true, archivedAt: null, ...fields }) as Advice;
  // The second and third are held back, one as not shared and one as archived; the last has no
  // text and must not leave an empty bullet.
  const advice = [
    card({ body: "Rinse", bodyAr: "تمضمض" }),
    card({ body: "For staff", shareToPatient: false }),
    card({ body: "Old", archivedAt: "2026-01-01T00:00:00.000Z" }),
    card({ bodyAr: "لا تدخّن" }),
    card({}),
  ];
  // The advice that exists only in Arabic is printed on both papers, rather than missing from the
  // English one.
  expect(adviceText(advice, true)).toBe("• تمضمض\n• لا تدخّن");
  expect(adviceText(advice, false)).toBe("• Rinse\n• لا تدخّن");
});

test("the next visit is the earliest one that is still to come, on the clinic's day", () => {
  // Out of order on purpose of the sorting: the earliest that counts stands first, but an earlier
  // one that is over and three with other statuses surround it.
  const bookings = [
    booking("2026-03-20T22:30:00.000Z"),
    booking("2026-03-12T07:00:00.000Z", { status: "canceled" }),
    booking("2026-03-11T07:00:00.000Z", { status: "requested" }),
    booking("2026-03-01T07:00:00.000Z"),
    booking("2026-04-20T07:00:00.000Z"),
    booking("2026-03-09T12:30:00.000Z", { status: "arrived" }),
  ];
  const now = Date.parse("2026-03-09T12:00:00.000Z");
  // 22:30 UTC on the 20th is 01:30 on the 21st in Baghdad. The patient who has arrived has a slot
  // half an hour after `now`, which would win if the status were ignored.
  expect(nextVisitText(bookings, "Asia/Baghdad", now)).toBe("21/03/2026");
  expect(nextVisitText([], "Asia/Baghdad", now)).toBe("");
});

test("a report has every examination with findings, also those under the clinic's own labels", () => {
  // The part after `::` is cut off to find the section, and `_visit` goes before the number in the
  // key: hence "Visit 3" for `ortho::v2`. Blank values give no line, and an examination without
  // lines is dropped.
  const specialty = {
    "ortho::v2": { _visit: "3", overjet: "2 mm" },
    ortho: { overbite: " ", overjet: "4 mm", aligner: "No. 7" },
    exam: { intraOral: "" },
    gone: { text: "x" },
  };
  // The clinic's own fields follow those of the section, so "Aligner" comes after "Overjet".
  const labels = [
    { sectionKey: "ortho", fieldKey: "aligner", label: "Aligner", sortOrder: 1 },
  ] as SectionLabel[];
  const sections = examinationSections({ specialty }, labels, false);
  expect(sections.map(({ label, texts }) => [label, ...texts.map(({ text }) => text)])).toEqual([
    ["Orthodontics · Visit 3", "Overjet: 2 mm"],
    ["Orthodontics", "Overjet: 4 mm\nAligner: No. 7"],
  ]);
});

test("the visits of a report stand in their order, each with its own text and exact sums", () => {
  const visit = (id: string, visitDate: string, fields: Partial<Visit> = {}) =>
    ({ id, visitDate, createdAt: visitDate, ...fields }) as Visit;
  // Given with the newer one first, to show the sorting. 22:00 UTC on 31 January is already 1
  // February at the clinic.
  const visits = [
    visit("b", "2026-03-09T07:00:00.000Z", {
      chiefComplaint: " Pain ",
      presentIllness: "2 days",
      notes: "Anxious",
    }),
    visit("a", "2026-01-31T22:00:00.000Z"),
  ];
  // Costs are in thousands of dinars: 1234.5 gives 1,234,500, and with 12.25 the total is
  // 1,246,750. Visit "a" has no entry and adds nothing.
  const mx = {
    b: {
      procedures: [{ name: "Implant", cost: 1234.5 }],
      drugs: [{ name: "Gel", cost: 12.25 }],
    },
  } as unknown as MxByVisit;
  const ofB = [
    "09/03/2026 — Pain",
    "  PI: 2 days",
    "  Notes: Anxious",
    "  · Implant: 1,234,500 IQD",
    "  · Gel: 12,250 IQD",
  ];
  expect(visitsSection(visits, mx, false, "Asia/Baghdad")).toEqual({
    id: "visits",
    label: "Visits · 2",
    texts: [
      { name: "visits:a", label: "Visit 01/02/2026", text: "01/02/2026" },
      { name: "visits:b", label: "Visit 09/03/2026", text: ofB.join("\n") },
      { name: "visits", label: "Total", text: "Total: 1,246,750 IQD" },
    ],
  });
  // Without costs the sum is 0 and the total is left out, so just the two visits remain.
  expect(visitsSection(visits, {}, false, "Asia/Baghdad")?.texts).toHaveLength(2);
  expect(visitsSection([], mx, false, "Asia/Baghdad")).toBeNull();
});

test("what is written in another language than the paper can't change the order of the sums around it", () => {
  const visit = {
    ...{ id: "a", visitDate: "2026-03-09T07:00:00.000Z", chiefComplaint: "ألم", presentIllness: "منذ أمس" },
  } as Visit;
  const mx = { a: { procedures: [{ name: "Implant", cost: 50 }], drugs: [] } } as unknown as MxByVisit;
  const textIn = (isAr: boolean) =>
    visitsSection([visit], mx, isAr, "Asia/Baghdad")?.texts[0]?.text.split("\n");
  // Only lines with Arabic text get the marks: a left-to-right mark at the start, and an isolate
  // around what staff wrote. The line with "Implant" stays bare.
  expect(textIn(false)).toEqual([
    "\u200e09/03/2026 — \u2068ألم\u2069",
    "\u200e  PI: \u2068منذ أمس\u2069",
    "  · Implant: 50,000 IQD",
  ]);
  // Here it is the other way round: the Latin name is isolated, after a right-to-left mark.
  expect(textIn(true)).toEqual([
    "09/03/2026 — ألم",
    "  الحالة الحاضرة: منذ أمس",
    "\u200f  · \u2068Implant\u2069: ٥٠٬٠٠٠ د.ع",
  ]);
});
