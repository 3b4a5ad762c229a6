// For how long a medicine is taken, in Arabic. Staff often type it in English: "5 days".
import { counted } from "./counted.ts";
import { readTime, type TimeUnit, withoutFor } from "./typed-duration.ts";

/** They read right after «لمدة» and alone. */
const COUNTED: Record<TimeUnit, (n: number) => string> = {
  hour: counted("ar", { one: "ساعة واحدة", two: "ساعتين", few: "{n} ساعات", other: "{n} ساعة" }),
  day: counted("ar", {
    one: "يوم واحد",
    two: "يومين",
    few: "{n} أيام",
    many: "{n} يوماً",
    other: "{n} يوم",
  }),
  week: counted("ar", {
    one: "أسبوع واحد",
    two: "أسبوعين",
    few: "{n} أسابيع",
    many: "{n} أسبوعاً",
    other: "{n} أسبوع",
  }),
  month: counted("ar", {
    one: "شهر واحد",
    two: "شهرين",
    few: "{n} أشهر",
    many: "{n} شهراً",
    other: "{n} شهر",
  }),
};

/** "5 days", "for 5 days" and "5–7 days". What is in Arabic already, and anything else, stays as it was typed. */
export function arabicDuration(typed: string): string {
  const time = readTime(typed);
  if (!time || time.more || /\p{Script=Arabic}/u.test(withoutFor(typed))) return typed;
  const count = COUNTED[time.unit];
  return time.from === null ? count(time.to) : `${count(time.from)} إلى ${count(time.to)}`;
}
