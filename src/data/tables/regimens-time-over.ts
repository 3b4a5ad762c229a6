// Whether the time that was written for a medicine is over, and how staff read that.
import { dayKeyInTz, type Time } from "./clinic-days.ts";
import { fmtDMY } from "./dates.ts";
import { addDays } from "./day-keys.ts";
import type { Lang } from "./in-language.ts";
import { MEANS_AS_NEEDED, withoutFor } from "./regimens.ts";
import { type Taken, takenSince } from "./regimens-taken-since.ts";
import { foldText } from "./search-text.ts";

const COPY = {
  en: { since: "since", started: "started", over: ", duration over" },
  ar: { since: "منذ", started: "بدأ في", over: " وانتهت مدته" },
};

/** In days, by the words that `foldText` makes of what staff write after a number. */
const UNITS = new Map([
  ...["hour", "hours", "ساعه", "ساعات"].map((word) => [word, 1 / 24] as const),
  ...["d", "day", "days", "يوم", "يوما", "ايام"].map((word) => [word, 1] as const),
  ...["wk", "wks", "week", "weeks", "اسبوع", "اسبوعا", "اسابيع"].map((word) => [word, 7] as const),
  ...["month", "months", "شهر", "شهرا", "اشهر", "شهور"].map((word) => [word, 31] as const),
]);

/** From three on, as `foldText` leaves them. */
const NUMBER_WORDS = new Map(
  [
    ...["three ثلاث ثلاثه", "four اربع اربعه", "five خمس خمسه", "six ست سته"],
    ...["seven سبع سبعه", "eight ثمان ثماني ثمانيه", "nine تسع تسعه", "ten عشر عشره"],
  ].flatMap((words, place) => words.split(" ").map((word) => [word, place + 3] as const)),
);

const NUMBER = ["\\d{1,3}", ...NUMBER_WORDS.keys()].join("|");
/** "5 days", "5-7 days" or "five to seven days". */
const LENGTH = new RegExp(`^(?:(${NUMBER}) ?(?:\\p{Pd}|to|الي) ?)?(${NUMBER}) ?(\\p{L}+)$`, "u");

const numberOf = (text: string): number => NUMBER_WORDS.get(text) ?? Number(text);

/** Null for everything but a number or range and a unit: nobody knows when "5 days, then as needed" is over. */
function daysOf(duration: string): number | null {
  const text = foldText(withoutFor(duration)).trim();
  const [, from = "0", to, counted = ""] = LENGTH.exec(text) ?? [];
  // Arabic says one and two without a number.
  const [, alone = "", two] = /^(يوم|اسبوع|شهر)(?: واحد|(ين|ان))?$/.exec(text) ?? [];
  const unit = UNITS.get(counted || alone);
  const count = to ? Math.max(numberOf(from), numberOf(to)) : two ? 2 : 1;
  return unit ? Math.ceil(unit * count) : null;
}

/**
 * Whether the written time was over on the clinic's day of `at`. Who begins in the evening takes the last dose a day later,
 * so 5 days from the 1st are over on the 7th.
 */
export function isTimeOver(regimen: Taken, zone: string, at: Time = Date.now()): boolean {
  const { duration = "", prn, frequencyText = "" } = regimen;
  const since = Date.parse(takenSince(regimen));
  const days = daysOf(duration);
  const isAsNeeded = prn || MEANS_AS_NEEDED.some((words) => foldText(frequencyText).includes(words));
  if (Number.isNaN(since) || days === null || isAsNeeded) return false;
  return dayKeyInTz(at, zone) > addDays(dayKeyInTz(since, zone), days);
}

/** For staff: "since 03/06/2025", or "started 03/06/2025, duration over". Empty while nobody knows. */
export function sinceText(regimen: Taken, lang: Lang, zone: string, at?: Time): string {
  const day = fmtDMY(takenSince(regimen), zone);
  if (!day) return "";
  const { since, started, over } = COPY[lang];
  if (regimen.status !== "active") return `${started} ${day}`;
  return isTimeOver(regimen, zone, at) ? `${started} ${day}${over}` : `${since} ${day}`;
}
