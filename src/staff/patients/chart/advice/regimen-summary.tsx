// How staff read a line of a prescription below the medicine's name.
import type { ReactElement } from "react";
import type { Regimen } from "../../../../data/records/chart.ts";
import {
  REGIMEN_FORMS,
  REGIMEN_FREQUENCIES,
  REGIMEN_ROUTES,
  REGIMEN_TIMINGS,
  timingOf,
  wordsFor,
} from "../../../../data/tables/regimens.ts";
import type { Lang } from "../../../../shell/boot/language.ts";

/** Some parts may be empty. `asNeeded` is what is said of a medicine that is taken only when needed. */
export function regimenSummary(regimen: Regimen, lang: Lang, asNeeded: string): (ReactElement | string)[] {
  const { form, doseQty, frequency, frequencyText, prn, duration, route } = regimen;
  return [
    doseQty && (
      // After an Arabic word, "10 ml" would read "ml 10".
      <>
        {wordsFor(REGIMEN_FORMS, lang, form)} <bdi>{doseQty}</bdi>
      </>
    ),
    frequency === "OTHER"
      ? frequencyText
      : frequency && `${frequency} · ${wordsFor(REGIMEN_FREQUENCIES, lang, frequency)}`,
    prn ? asNeeded : "",
    wordsFor(REGIMEN_TIMINGS, lang, timingOf(regimen)),
    duration,
    route === "PO" ? "" : wordsFor(REGIMEN_ROUTES, lang, route),
  ];
}
