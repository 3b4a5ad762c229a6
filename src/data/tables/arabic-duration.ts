// For how long a medicine is taken, in Arabic. Staff often type it in English: "5 days".
import { counted } from "./counted.ts";
import { withoutFor } from "./regimens.ts";

type Unit = "hour" | "day" | "week" | "month";

/** They read right after «لمدة» and alone. */
const COUNTED: Record<Unit, (n: number) => string> = {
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

const IN_ENGLISH = /^\s*(?:(\d+)\s*[-–]\s*)?(\d+)\s*(hour|day|week|month)s?\s*$/i;

/** "5 days", "for 5 days" and "5–7 days". Anything else stays as it was typed. */
export function arabicDuration(typed: string): string {
  const [, from, to, unit] = IN_ENGLISH.exec(withoutFor(typed)) ?? [];
  if (!to || !unit) return typed;
  const count = COUNTED[unit.toLowerCase() as Unit];
  return from ? `${count(Number(from))} إلى ${count(Number(to))}` : count(Number(to));
}
