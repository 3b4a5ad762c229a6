// What a reader of the analytics can ask for: a period, and which visits and items count.
import {
  ANALYTICS_RANGES,
  type AnalyticsRange,
  PAYMENT_FILTERS,
  type PaymentFilter,
} from "../../../src/data/records/analytics-filter.ts";
import { clinicToday } from "../../core/clinic-time.ts";
import { listOf, oneOf, optional, type Reader, readFields, text, WrongValue } from "../../core/fields.ts";
import type { Call } from "../../core/route.ts";
import type { Staff } from "../staff/staff-access.ts";
import { monthOfDay, monthsFrom, shiftMonth } from "./months.ts";

export type Question = {
  range: AnalyticsRange | "months";
  /** In order. Chosen months may leave gaps. */
  months: string[];
  /** The same number of months, right before the first one. */
  monthsBefore: string[];
  /** Null counts everything, here and in the next three fields. */
  procdrug: string | null;
  chief: string | null;
  /** A seat's id, or "shared". */
  clinician: string | null;
  patient: string | null;
  paymentStatus: PaymentFilter;
};

const month: Reader<string> = (value) => {
  if (/^20\d\d-(0[1-9]|1[0-2])$/.test(String(value))) return String(value);
  throw new WrongValue();
};

const chosenMonths: Reader<string[]> = (value) => {
  const months = listOf(month, 1, 120)(text()(value).split(","));
  return [...new Set(months)].sort();
};

const choice: Reader<string | null> = (value) => {
  const chosen = optional(text(), "")(value);
  return chosen === "all" ? null : chosen || null;
};

export function readQuestion({ platform, who, query }: Call<Staff>): Question {
  const asked = readFields(Object.fromEntries(query), {
    months: optional(chosenMonths, null),
    range: optional(oneOf(...ANALYTICS_RANGES), "6m" as const),
    procdrug: choice,
    chief: choice,
    clinician: choice,
    patient: choice,
    paymentStatus: optional(oneOf(...PAYMENT_FILTERS), "all" as const),
  });
  const thisMonth = monthOfDay(clinicToday(platform, who.clinicId));
  const months = asked.months ?? monthsOfRange(asked.range, thisMonth);
  return {
    ...asked,
    range: asked.months ? "months" : asked.range,
    months,
    monthsBefore: monthsFrom(shiftMonth(months[0] as string, -months.length), months.length),
    // The screen filters by only one of the two at a time.
    chief: asked.procdrug === null ? asked.chief : null,
  };
}

function monthsOfRange(range: AnalyticsRange, thisMonth: string): string[] {
  const count = range === "ytd" ? Number(thisMonth.slice(5)) : Number.parseInt(range, 10);
  return monthsFrom(shiftMonth(thisMonth, 1 - count), count);
}
