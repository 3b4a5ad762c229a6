/*
 * Checks the printed form of a prescription line: which words each language uses, in which order
 * the parts stand, and what is left out when a code has no word. Each case changes a few fields of
 * a blank line, so that the printed text shows the effect of those fields alone.
 */
import { expect, test } from "vitest";
import type { Regimen } from "../records/chart.ts";
import { composeSigLine } from "./regimens-on-paper.ts";

/**
 * The cast is needed because the empty codes and the absent fields don't make up a full regimen.
 */
const BLANK = {
  ...{ drugName: "Amoxicillin", strength: "", form: "", doseQty: "", duration: "", prn: false },
  ...{ frequency: "", frequencyText: "", timing: "", route: "" },
} as Regimen;

/** A line as it is read: form and name, then what to do, then the route. */
function printed(regimen: Partial<Regimen>, lang: "en" | "ar" = "en"): string[] {
  const { form, name, sig, route } = composeSigLine({ ...BLANK, ...regimen }, lang);
  return [`${form} ${name}`.trim(), sig.join(" · "), route];
}

test("a line is printed in the language of the paper, with the medicine's Latin name", () => {
  const line = { form: "tablet", strength: "500 mg", drugNameAr: "أموكسيسيلين", doseQty: "1" } as const;
  const taken = { frequency: "TID", timing: "after_meals", duration: "5 days", route: "PO" } as const;
  const given = { ...line, ...taken };
  expect(printed(given)).toEqual([
    "Tab. Amoxicillin 500 mg",
    "1 · three times daily · after meals · 5 days",
    "",
  ]);
  // "As needed" stands between frequency and timing. The route now has a word, unlike PO above.
  expect(printed({ ...given, prn: true, route: "IM" }, "ar")).toEqual([
    "قرص Amoxicillin 500 mg",
    "1 · ثلاث مرات يومياً · عند الحاجة · بعد الطعام · 5 أيام",
    "عضلي",
  ]);
});

test("an Arabic paper says for how long in Arabic, however it was typed", () => {
  const printedTimes = ["for 5 days", "x 5 days", "ten days", "لمدة ٥ أيام"].map(
    (duration) => printed({ duration }, "ar")[1],
  );
  // A duration that already has the Arabic "for" keeps it and its digits, while the others are
  // reworded.
  expect(printedTimes).toEqual(["5 أيام", "5 أيام", "10 أيام", "لمدة ٥ أيام"]);
});

test("the strength isn't torn apart by an Arabic name before it", () => {
  const [name] = printed({ drugName: "أموكسيسيلين", strength: "500 mg" });
  // The left-to-right mark keeps "500" before "mg" when the text around it runs from right to
  // left.
  expect(name).toBe("أموكسيسيلين \u200e500 mg");
});

// The last row has codes outside the type, as stored data might. "toString" is also the name of a
// method that plain objects inherit, so a careless lookup would find a function instead of no
// word.
test.each<[Partial<Regimen>, string]>([
  [{ form: "other", timing: "anytime", route: "other" }, ""],
  [{ frequency: "OTHER", frequencyText: "at noon", timing: "after_meals" }, "at noon"],
  [{ frequency: "OTHER", frequencyText: " ", prn: true }, "PRN"],
  [{ frequency: "TID", frequencyText: "at noon" }, "three times daily"],
  [{ form: "toString", frequency: "Q5H" } as unknown as Partial<Regimen>, ""],
])("%j is printed as %j", (regimen, sig) => {
  expect(printed(regimen)).toEqual(["Amoxicillin", sig, ""]);
});
