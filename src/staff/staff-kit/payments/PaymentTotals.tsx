// What an invoice costs, what was paid of it, and what is left.

import { fmtIqdParts } from "../../../data/tables/money.ts";
import type { Settlement } from "../../../data/tables/settlement.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { Money } from "./Money.tsx";
import styles from "./PaymentTotals.module.css";
import { paymentTexts } from "./payment-texts.ts";

/**
 * Draws sums that were settled elsewhere and computes none itself. The data attributes carry the
 * raw numbers, so a credit is still negative there.
 */
export function PaymentTotals({ sums }: { sums: Settlement }) {
  const { isAr } = useStaff();
  const t = paymentTexts(isAr);
  const { totalIqd, paidIqd, remainingIqd, state } = sums;
  // A negative remainder is money the patient has too much at the clinic. With a total of 50,000
  // and 60,000 paid it is −10,000, shown as a credit of 10,000: the label takes over the sign.
  const cells = [
    ["total", t.total, totalIqd],
    ["paid", t.paid, paidIqd],
    ["remaining", remainingIqd < 0 ? t.credit : t.remaining, Math.abs(remainingIqd)],
  ] as const;
  // With neither a cost nor a payment the list of amounts is left out. The state gets a line
  // unless it is "open", and its name is also the key of its text.
  return (
    <div
      className={styles.totals}
      data-inv-pay-totals=""
      data-inv-pay-state-value={state}
      data-inv-pay-remaining={remainingIqd}
      data-inv-pay-paid={paidIqd}
    >
      {(totalIqd !== 0 || paidIqd !== 0) && (
        <dl>
          {cells.map(([cell, label, amount]) => (
            <div key={cell} data-inv-pay-cell={cell} data-none={amount === 0 || undefined}>
              <dt>{label}</dt>
              <dd>
                <Money parts={fmtIqdParts(amount, isAr)} />
              </dd>
            </div>
          ))}
        </dl>
      )}
      {state !== "open" && (
        <p data-inv-pay-state={state}>
          {state === "settled" && <Icon name="tick" />} {t[state]}
        </p>
      )}
    </div>
  );
}
