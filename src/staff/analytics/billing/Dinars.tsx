// A sum that somebody pays by, so it is never rounded.
import { fmtExactMoneyParts } from "../../../data/tables/money.ts";
import type { Marks } from "../../../kit/marks.ts";
import { Money } from "../../staff-kit/payments/Money.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";

type DinarsProps = {
  /** Whole dinars. */
  sum: number;
  /** With "+" in front, unless the sum is below 0. */
  isSigned?: boolean;
} & Marks;

export function Dinars({ sum, isSigned = false, ...marks }: DinarsProps) {
  const { lang } = useStaff();
  const { amount, unit } = fmtExactMoneyParts(lang, Math.abs(sum) / 1000);
  const plus = isSigned ? "+" : "";
  return <Money {...marks} parts={{ amount: (sum < 0 ? "−" : plus) + amount, unit }} />;
}
