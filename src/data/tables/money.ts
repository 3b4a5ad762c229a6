// Quantities and money as people read them. Costs of treatment are in thousands of dinars and shown short, with K, M
// and B; invoices and payments are in whole dinars.

const COPY = {
  en: { dinars: "IQD", thousand: "K", million: "M", billion: "B" },
  ar: { dinars: "د.ع", thousand: " ألف", million: " مليون", billion: " مليار" },
};

export type MoneyParts = { amount: string; unit: string };

const arabicNumbers = new Intl.NumberFormat("ar-IQ");
const englishNumbers = new Intl.NumberFormat("en-GB");

export function fmtQty(value: number, isAr: boolean): string {
  try {
    return (isAr ? arabicNumbers : englishNumbers).format(value);
  } catch {
    return String(value);
  }
}

export const iqdUnit = (isAr: boolean): string => COPY[isAr ? "ar" : "en"].dinars;

export const joinMoney = ({ amount, unit }: MoneyParts): string => `${amount} ${unit}`;

const toOneDecimal = (value: number) => Math.round(value * 10) / 10;

const BILLION = { divisor: 1_000_000, word: "billion" } as const;
const MILLION = { divisor: 1000, word: "million" } as const;
const THOUSAND = { divisor: 1, word: "thousand" } as const;

const scaleOf = (thousands: number) =>
  [BILLION, MILLION].find(({ divisor }) => Math.abs(thousands) >= divisor) ?? THOUSAND;

/** Rounded to one decimal. What is not a number counts as 0. */
export function fmtMoneyParts(lang: string, thousands: unknown): MoneyParts {
  const isAr = lang === "ar";
  const value = toOneDecimal(Number(thousands) || 0);
  const copy = COPY[isAr ? "ar" : "en"];
  if (value === 0) return { amount: fmtQty(0, isAr), unit: copy.dinars };
  const { divisor, word } = scaleOf(value);
  return { amount: fmtQty(toOneDecimal(value / divisor), isAr) + copy[word], unit: copy.dinars };
}

export const fmtMoney = (lang: string, thousands: unknown): string =>
  joinMoney(fmtMoneyParts(lang, thousands));

export const fmtMoneyIqdParts = (lang: string, dinars: unknown): MoneyParts =>
  fmtMoneyParts(lang, Number(dinars) / 1000);

export const fmtMoneyIqd = (lang: string, dinars: unknown): string =>
  joinMoney(fmtMoneyIqdParts(lang, dinars));

/** A cost in whole dinars. Sums are made of these, item by item, as the clinic does it. */
export function inDinars(thousands: unknown): number {
  const dinars = (Number(thousands) || 0) * 1000;
  return Math.sign(dinars) * Math.round(Math.abs(dinars));
}

/** Whole dinars, written out. */
export function fmtIqdParts(dinars: unknown, isAr: boolean): MoneyParts {
  const whole = Math.round(Number(dinars) || 0) || 0; // -0 becomes 0
  return { amount: fmtQty(whole, isAr), unit: iqdUnit(isAr) };
}

export const fmtIqd = (dinars: unknown, isAr: boolean): string => joinMoney(fmtIqdParts(dinars, isAr));

/** For sums that people collect: short only where that is exact, such as "57.5K IQD" but "1,250,000 IQD". */
export function fmtExactMoneyParts(lang: string, thousands: unknown): MoneyParts {
  const dinars = inDinars(thousands);
  const isShortExact = dinars % (scaleOf(dinars / 1000).divisor * 100) === 0;
  return isShortExact ? fmtMoneyIqdParts(lang, dinars) : fmtIqdParts(dinars, lang === "ar");
}

export const fmtExactMoney = (lang: string, thousands: unknown): string =>
  joinMoney(fmtExactMoneyParts(lang, thousands));

/** The text as it stands, with Arabic digits in Arabic. */
export function num(lang: string, value: string | number): string {
  const text = String(value);
  return lang === "ar" ? text.replace(/[0-9]/g, (digit) => "٠١٢٣٤٥٦٧٨٩".charAt(Number(digit))) : text;
}
