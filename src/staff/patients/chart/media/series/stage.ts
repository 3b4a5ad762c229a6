// What a photo of a progress series is called: the stage of the treatment, and the day on which it was taken.
import type { ProgressImage } from "../../../../../data/records/media.ts";
import type { DayKey } from "../../../../../data/records/session.ts";
import { formatsIn } from "../../../../../data/tables/date-formats.ts";
import { inLanguage } from "../../../../../data/tables/in-language.ts";
import type { Lang } from "../../../../../shell/boot/language.ts";

/** Empty when nobody has named it. */
export const stageOf = (
  { stageLabel, stageLabelAr }: Pick<ProgressImage, "stageLabel" | "stageLabelAr">,
  lang: Lang,
): string => inLanguage(stageLabel, stageLabelAr, lang === "ar");

const DAY = { day: "numeric", month: "short", year: "numeric" } as const;
const DATE_FORMATS = {
  ...formatsIn(DAY),
  // With Arabic digits, like the photo's place in the series beside it.
  ar: new Intl.DateTimeFormat("ar-u-nu-arab", { timeZone: "UTC", ...DAY }),
};

/** "5 Mar 2024" */
export function captureDay(day: DayKey, lang: Lang): string {
  const date = new Date(day);
  return Number.isNaN(date.getTime()) ? day : DATE_FORMATS[lang].format(date);
}
