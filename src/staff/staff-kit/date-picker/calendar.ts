// How the date picker names days and months.
import { formatsIn } from "../../../data/tables/date-formats.ts";
import { isDayKey, noonOf } from "../../../data/tables/day-keys.ts";
import type { Lang } from "../../../shell/boot/language.ts";

const DAY_FORMATS = formatsIn({ weekday: "short", day: "numeric", month: "short", year: "numeric" });
const MONTH_FORMATS = formatsIn({ month: "long", year: "numeric" });

/** Empty when the text is no day. */
export const dayLabel = (day: string, lang: Lang): string =>
  isDayKey(day) ? DAY_FORMATS[lang].format(noonOf(day)) : "";

export const monthLabel = (month: string, lang: Lang): string =>
  MONTH_FORMATS[lang].format(noonOf(`${month}-01`));
