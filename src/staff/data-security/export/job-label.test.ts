/*
 * Checks how exports read in a list, with the dictionaries that the screens use. Each job in the
 * table is labelled in English and in Arabic, so a change to either wording or to the arrow shows
 * up here. The day on which an export was made is checked apart, since it depends on a zone.
 */
import { expect, test } from "vitest";
import type { Patient } from "../../../data/records/patients.ts";
import { dataSecurity as ar } from "../../workspace/dictionary/ar/data-security.ts";
import { dataSecurity as en } from "../../workspace/dictionary/en/data-security.ts";
import { createdDay, exportJobLabel } from "./job-label.ts";

const patients = [{ id: "sara", fullName: "Sara Ali", fullNameAr: "سارة علي" }] as Patient[];
const job = { scope: "full", patientId: null, from: null, to: null } as const;

test.each([
  [job, "Full clinic", "العيادة كاملة"],
  [{ ...job, scope: "patient", patientId: "sara" }, "Per patient — Sara Ali", "مريض واحد — سارة علي"],
  [{ ...job, scope: "patient", patientId: "gone" }, "Per patient — ", "مريض واحد — "],
  [
    { ...job, scope: "range", from: "2025-03-09", to: "2025-04-01" },
    "Date range — 9 Mar → 1 Apr",
    "فترة محددة — 9 مارس ← 1 أبريل",
  ],
  [{ ...job, scope: "range", to: "2025-04-01" }, "Date range", "فترة محددة"],
] as const)("%o reads as %s", (job, english, arabic) => {
  expect(exportJobLabel(job, { patients, texts: en, lang: "en" })).toBe(english);
  expect(exportJobLabel(job, { patients, texts: ar, lang: "ar" })).toBe(arabic);
});

test("an export was made on the clinic's day", () => {
  // Baghdad is three hours ahead of UTC, so 22:00 on the 9th is already 01:00 on the 10th there.
  expect(createdDay("2025-03-09T22:00:00.000Z", "en", "Asia/Baghdad")).toBe("10 Mar");
  expect(createdDay("", "en", "Asia/Baghdad")).toBe("");
});
