// What was done and given at each visit, what it costs, and what was paid. The dentist sees the same ledger on the chart.

import card from "../../../kit/card.module.css";
import { MxEditPill } from "../../staff-kit/ledger/MxEditPill.tsx";
import { MxInvoices } from "../../staff-kit/ledger/MxInvoices.tsx";
import { useInvoices } from "../../staff-kit/ledger/use-invoices.ts";
import { type Ledger, useMxEditor } from "../../staff-kit/ledger/use-mx-editor.ts";
import { WhenRead } from "../../staff-kit/sections/SectionCard.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./LedgerCard.module.css";

export function LedgerCard({ ledger }: { ledger: Ledger }) {
  const { t } = useStaff();
  const ed = useMxEditor(ledger, true);
  const invoices = useInvoices(ledger);
  return (
    <section className={`${card.card} ${styles.ledger}`} data-fin-ledger="">
      <header className={styles.head}>
        <h3>{t.mxTitle}</h3>
        <MxEditPill ed={ed} />
        <p>{t.mxHint}</p>
      </header>
      <WhenRead reads={[ledger.visits, ledger.mx]}>{null}</WhenRead>
      {/* Reads the payments from the start, not after the ledger. */}
      <MxInvoices {...{ ed, ledger, invoices }} variant="finance" />
    </section>
  );
}
