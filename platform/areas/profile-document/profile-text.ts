// What a patient's profile says as a document, in one language: the chosen sections with what the chart shows of them.
import { fmtDMY } from "../../../src/data/tables/dates.ts";
import { inLanguage } from "../../../src/data/tables/in-language.ts";
import { formatPhoneDisplay } from "../../../src/data/tables/phones.ts";
import { PROFILE_DOCX_SECTIONS, type ProfileSection } from "../../../src/data/tables/profile-sections.ts";
import { texts as arabic } from "../../../src/staff/workspace/dictionary/ar.ts";
import { texts as arabicScreens } from "../../../src/staff/workspace/dictionary/ar-screens.ts";
import { texts as english } from "../../../src/staff/workspace/dictionary/en.ts";
import { texts as englishScreens } from "../../../src/staff/workspace/dictionary/en-screens.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Fact, Paper } from "../../core/documents/paper.ts";
import type { Call } from "../../core/route.ts";
import { letterheadOf } from "../clinic/letterhead.ts";
import { patientRecords, readBaseline } from "../patients/patients.ts";
import type { Staff } from "../staff/staff-access.ts";
import { advice, notes, summary, visits } from "./care-sections.ts";
import { baseline, specialty } from "./history-sections.ts";
import { billing, ledger } from "./money-sections.ts";
import type { Part, PatientFile } from "./parts.ts";

const COPY = {
  en: { title: "Patient profile", patient: "Patient", age: "Age", phone: "Phone" },
  ar: { title: "ملف المريض", patient: "المريض", age: "العمر", phone: "الهاتف" },
};

/**
 * It reaches the thread as a message, so it may hold only what can be cloned, such as strings,
 * numbers, arrays and the bytes of pictures. A function in a part would make the sending fail.
 */
export type ProfileText = Paper & {
  /** A section without parts has nothing to say yet. */
  sections: { title: string; parts: Part[] }[];
};

/** The pictures of the album take time, so they are made elsewhere. */
const READERS: Record<Exclude<ProfileSection, "media">, (file: PatientFile) => Part[]> = {
  baseline,
  specialty,
  visits,
  mx: ledger,
  billing,
  advice,
  notes,
  summary,
};

/**
 * The patient is looked up for the caller first, and the history sheet is read only with the id of
 * the patient found. In `t` the texts of the screens are spread last, so they win where both
 * dictionaries have the same key. The route must have an `:id` in its path, which the type of
 * `call` asks for.
 */
export function openFile(call: Call<Staff, `${string}/:id/${string}`>, lang: Paper["lang"]): PatientFile {
  const { platform, who, path } = call;
  const isAr = lang === "ar";
  const t = isAr ? { ...arabic, ...arabicScreens } : { ...english, ...englishScreens };
  const patient = patientRecords.own(call, path.id);
  const sheet = readBaseline(platform, patient.id);
  return { call, patient, sheet, lang, isAr, t, zone: clinicZone(platform, who.clinicId) };
}

/**
 * The sections come out in the order of `chosen`, which must not be empty of duplicates by chance:
 * the caller removes them, or a section would be printed twice. The album is handed in because the
 * other readers answer at once, while its pictures have to be waited for. The mark is today's date
 * in the clinic's zone, which near midnight can differ from the date in UTC.
 */
export async function readProfile(
  file: PatientFile,
  chosen: ProfileSection[],
  album: Part[],
): Promise<ProfileText> {
  const { call, patient, lang, isAr, zone } = file;
  const { platform, who } = call;
  const letterhead = await letterheadOf(platform, who.clinicId, lang);
  const name = inLanguage(patient.fullName, patient.fullNameAr, isAr);
  return {
    ...letterhead,
    title: COPY[lang].title,
    mark: fmtDMY(platform.clock.now(), zone),
    patient: name,
    facts: factsOf(file, name),
    sections: chosen.map((key) => ({
      title: PROFILE_DOCX_SECTIONS.find((section) => section.key === key)?.[lang] ?? "",
      parts: key === "media" ? album : READERS[key](file),
    })),
  };
}

/**
 * All six facts are kept even when they have no value, unlike those that go through `filled`, and
 * an empty one shows a dash. The age is compared with null and turned into a string because a
 * baby's 0 is a value: it becomes "0", which `||` keeps, while null ends as the dash.
 */
function factsOf({ patient, lang, isAr, t, zone }: PatientFile, name: string): Fact[] {
  const copy = COPY[lang];
  const { age, sex, mobilePhone, dentalConditionCategory, dentalConditionCategoryAr, firstArrivedAt } =
    patient;
  return [
    { name: copy.patient, value: name },
    { name: copy.phone, value: formatPhoneDisplay(mobilePhone) },
    { name: t.sex, value: t[sex] },
    { name: t.category, value: inLanguage(dentalConditionCategory, dentalConditionCategoryAr, isAr) },
    { name: t.since, value: fmtDMY(firstArrivedAt, zone) },
    { name: copy.age, value: age === null ? "" : String(age) },
  ].map((fact) => ({ ...fact, value: fact.value || "—" }));
}
