// How staff read a line of a prescription below the medicine's name.
import type { ReactElement } from "react";
import type { Regimen } from "../../../data/records/chart.ts";
import {
  REGIMEN_FORMS,
  REGIMEN_FREQUENCIES,
  REGIMEN_ROUTES,
  REGIMEN_TIMINGS,
  type Words,
} from "../../../data/tables/regimens.ts";
import type { Lang } from "../../../shell/boot/language.ts";

/** Some parts may be empty. `asNeeded` is what is said of a medicine that is taken only when needed. */
export function regimenSummary(regimen: Regimen, lang: Lang, asNeeded: string): (ReactElement | string)[] {
  const { form, doseQty, frequency, frequencyText, prn, timing, duration, route } = regimen;
  const label = (words: Partial<Record<string, Words>>, code: string) => words[code]?.[lang] ?? "";
  return [
    doseQty && (
      // After an Arabic word, "10 ml" would read "ml 10".
      <>
        {label(REGIMEN_FORMS, form)} <bdi>{doseQty}</bdi>
      </>
    ),
    frequency === "OTHER"
      ? frequencyText
      : frequency && `${frequency} · ${label(REGIMEN_FREQUENCIES, frequency)}`,
    prn ? asNeeded : "",
    label(REGIMEN_TIMINGS, timing),
    duration,
    route === "PO" ? "" : label(REGIMEN_ROUTES, route),
  ];
}
