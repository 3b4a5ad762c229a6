// For how long a medicine is taken, as staff type it: "5 days", "x 5-7 days", «لمدة خمسة أيام».
import { foldText } from "./search-text.ts";

export type TimeUnit = "hour" | "day" | "week" | "month";

/** By the words that `foldText` makes of what staff write after a number. */
const UNITS = new Map<string, TimeUnit>([
  ...["hour", "hours", "ساعه", "ساعات"].map((word) => [word, "hour"] as const),
  ...["d", "day", "days", "يوم", "يوما", "ايام"].map((word) => [word, "day"] as const),
  ...["wk", "wks", "week", "weeks", "اسبوع", "اسبوعا", "اسابيع"].map((word) => [word, "week"] as const),
  ...["month", "months", "شهر", "شهرا", "اشهر", "شهور"].map((word) => [word, "month"] as const),
]);

/** From three on, as `foldText` leaves them. */
const NUMBER_WORDS = new Map(
  [
    ...["three ثلاث ثلاثه", "four اربع اربعه", "five خمس خمسه", "six ست سته"],
    ...["seven سبع سبعه", "eight ثمان ثماني ثمانيه", "nine تسع تسعه", "ten عشر عشره"],
  ].flatMap((words, place) => words.split(" ").map((word) => [word, place + 3] as const)),
);

const NUMBER = ["\\d{1,3}", ...NUMBER_WORDS.keys()].join("|");
const UNIT = [...UNITS.keys()].join("|");
/** A number or a range, a unit, and whatever follows. */
const TIME = new RegExp(`^(?:(${NUMBER}) ?(?:\\p{Pd}|to|الي) ?)?(${NUMBER}) ?(${UNIT})(?!\\p{L})(.*)$`, "u");

const numberOf = (text: string): number => NUMBER_WORDS.get(text) ?? Number(text);

/** Staff also write "for 5 days", "x 5 days" or "لمدة: ٥ أيام". */
export function withoutFor(duration: string): string {
  const [start = "", word = ""] = /^\s*([\p{L}\p{M}\p{Cf}×]+)[\s:]*/u.exec(duration) ?? [];
  return ["for", "x", "×", "لمده"].includes(foldText(word)) ? duration.slice(start.length) : duration;
}

/** `from` is the first number of a range. `more` is what was typed after the time, such as "then as needed". */
export type TypedTime = { from: number | null; to: number; unit: TimeUnit; more: string };

/** Null when the text doesn't begin with a time. */
export function readTime(duration: string): TypedTime | null {
  // On Arabic keyboards «ـ» is at hand where others have a dash: "5ـ7".
  const typed = withoutFor(duration).replace(/(\p{Nd} ?)ـ/gu, "$1-");
  const text = foldText(typed)
    .trim()
    .replace(/[.,،]$/, "");
  // Arabic says one and two without a number.
  const [, alone = "", two] = /^(يوم|اسبوع|شهر)(?: واحد|(ين|ان))?$/.exec(text) ?? [];
  const [, from, to = two ? "2" : "1", counted = alone, more = ""] = TIME.exec(text) ?? [];
  const unit = UNITS.get(counted);
  return unit ? { from: from ? numberOf(from) : null, to: numberOf(to), unit, more } : null;
}
