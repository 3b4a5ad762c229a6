/*
 * Pins the phrases that patients read for a prescription line, in English and Arabic. Most cases
 * go through the whole formatter and compare the joined phrases; the two long tables look at the
 * duration alone, since it is free text and takes the most forms. The Arabic and English tables
 * differ on purpose: Arabic rewrites a length of time, while English keeps the words as typed.
 */
import { expect, test } from "vitest";
import type { SharedRegimen } from "../records/portal.ts";
import { formatRegimen } from "./regimens-for-patients.ts";

const AMOXICILLIN: Partial<SharedRegimen> = {
  drugName: "Amoxicillin",
  strength: "500 mg",
  form: "capsule",
  doseQty: "1",
  frequency: "TID",
  timing: "after_meals",
  route: "PO",
  duration: "5 days",
};

/** What the patient reads below the medicine's name. */
function told(regimen: Partial<SharedRegimen>, arabic = false): string {
  // Medicine, strength and instructions are left out here, so tests that concern them call the
  // formatter directly.
  const { dose, schedule, timing, route, duration } = formatRegimen(regimen, arabic);
  // Empty phrases are dropped before joining, so a field with nothing to say leaves no stray
  // separator.
  return [dose, schedule, timing, route, duration].filter(Boolean).join(" · ");
}

test("a line is told in whole phrases, and the medicine's name stays as it is", () => {
  // The route PO adds no phrase, which is why nothing stands between the meals and the duration.
  expect(told(AMOXICILLIN)).toBe("1 capsule · three times daily · after meals · for 5 days");
  expect(told(AMOXICILLIN, true)).toBe("1 كبسولة · ثلاث مرات يومياً · بعد الطعام · لمدة 5 أيام");
  expect(formatRegimen(AMOXICILLIN, true)).toMatchObject({ drug: "Amoxicillin", strength: "500 mg" });
});

// An empty regimen gives an empty line, and a form without a quantity isn't mentioned. The tick
// for "as needed" adds words only if the free text doesn't say so in the reader's language: "1 as
// needed" stays as it is, but an Arabic text gets the English words added for an English reader. A
// free-text frequency also keeps the chosen timing out, so "before breakfast" isn't followed by
// "after meals".
test.each<[Partial<SharedRegimen>, string]>([
  [{}, ""],
  [{ form: "capsule", timing: "anytime", route: "other" }, ""],
  [{ doseQty: "2", form: "other" }, "2"],
  [{ doseQty: "2", form: "" }, "2"],
  [{ frequency: "OTHER", frequencyText: " at noon ", prn: true }, "at noon as needed"],
  [{ frequency: "OTHER", frequencyText: " ", prn: true }, "as needed"],
  [{ frequency: "OTHER", frequencyText: "1 as needed", prn: true }, "1 as needed"],
  [{ frequency: "OTHER", frequencyText: "حبة عند اللزوم", prn: true }, "حبة عند اللزوم as needed"],
  [{ frequency: "OTHER", frequencyText: "before breakfast", timing: "after_meals" }, "before breakfast"],
  [{ route: "oral_rinse", duration: " As Needed " }, "as a mouth rinse · as needed"],
  [{ duration: "Until finished" }, "until finished"],
  [
    { doseQty: "1–2", form: "tablet", frequency: "QID", prn: true, timing: "anytime", duration: "as needed" },
    "1–2 tablet · four times daily as needed · as needed",
  ],
])("%j is told as %j", (regimen, text) => {
  expect(told(regimen)).toBe(text);
});

// A leading "for" in either language is taken off before the text is judged, so it isn't doubled
// before a length of time and disappears before "once" or "as needed". Text that is no length of
// time, such as "for pain", comes back whole, with its "for".
test.each([
  ["2 Weeks", "لمدة أسبوعين"],
  ["1 day", "لمدة يوم واحد"],
  ["14days", "لمدة 14 يوماً"],
  ["٣ أيام", "لمدة ٣ أيام"],
  ["1-2 weeks", "لمدة أسبوع واحد إلى أسبوعين"],
  ["5 days, then stop", "لمدة 5 days, then stop"],
  ["Until finished ", "حتى انتهائها"],
  ["مرة واحدة", "مرة واحدة"],
  ["PRN", "عند الحاجة"],
  [" ", ""],
  ["لمدة ٥ أيام", "لمدة ٥ أيام"],
  ["لمده أسبوع", "لمدة أسبوع"],
  ["for 5 days", "لمدة 5 أيام"],
  ["حبة كل يوم لمدة ٥ أيام", "حبة كل يوم لمدة ٥ أيام"],
  ["لمدة مرة واحدة", "مرة واحدة"],
  ["عند اللزوم", "عند اللزوم"],
  ["لمدة عند اللزوم", "عند اللزوم"],
  ["عند اللزوم فقط", "عند اللزوم فقط"],
  ["لمدة: ٥ أيام", "لمدة ٥ أيام"],
  ["ولمدة ٥ أيام", "ولمدة ٥ أيام"],
  ["خمسة أيام ثم عند اللزوم", "لمدة خمسة أيام ثم عند اللزوم"],
  ["لحين انتهاء العلاج", "لحين انتهاء العلاج"],
  ["عند الألم", "عند الألم"],
  ["for pain", "for pain"],
  ["five to seven days", "لمدة 5 أيام إلى 7 أيام"],
])("the duration %j in Arabic", (duration, text) => {
  expect(formatRegimen({ duration }, true).duration).toBe(text);
});

// A number keeps the form in which it was typed: "For five days " becomes "for five days", not
// "for 5 days". Where "for" already stands inside the text, or the text isn't understood as a
// time, as with "forty days" or "x3 daily", it is only trimmed.
test.each([
  ["for 5 days", "for 5 days"],
  ["For five days ", "for five days"],
  ["x 5 days", "for 5 days"],
  ["twice a day for 5 days", "twice a day for 5 days"],
  ["PRN for pain", "PRN for pain"],
  ["عند اللزوم", "as needed"],
  ["forty days", "forty days"],
  ["a week", "for a week"],
  ["until the pain stops", "until the pain stops"],
  ["5 days for the pain", "5 days for the pain"],
  ["x3 daily", "x3 daily"],
  ["X-ray first", "X-ray first"],
])("the duration %j in English", (duration, text) => {
  expect(formatRegimen({ duration }, false).duration).toBe(text);
});

test("a patient reads once that a medicine is taken as needed, also when it was both written and ticked", () => {
  // The same regimen read in English does get "as needed" added, as a row of the first table
  // shows.
  const given = { frequency: "OTHER", frequencyText: "حبة عند اللزوم", prn: true } as const;
  expect(told(given, true)).toBe("حبة عند اللزوم");
});

test("instructions come in the patient's language, or else in the other", () => {
  const both = { instructionsAr: "مع الماء", instructionsEn: "With water" };
  const said = (given: Partial<SharedRegimen>, arabic: boolean) => formatRegimen(given, arabic).instructions;
  expect([said(both, true), said(both, false)]).toEqual(["مع الماء", "With water"]);
  // An empty text counts as missing, so the other language steps in instead of a blank.
  expect(said({ ...both, instructionsAr: "" }, true)).toBe("With water");
  expect(said({ ...both, instructionsEn: "" }, false)).toBe("مع الماء");
});
