// The ledger on a patient's chart: what was done and given on each visit, and what it costs.
import { fmtExactMoney } from "../../../data/tables/money.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { EmptySectionAdd } from "../sections/EmptySectionAdd.tsx";
import { SectionCard, type SectionFold } from "../sections/SectionCard.tsx";
import { grandTotal } from "./ledger-lines.ts";
import styles from "./MxCard.module.css";
import { MxEditPill } from "./MxEditPill.tsx";
import { MxInvoices } from "./MxInvoices.tsx";
import { useInvoices } from "./use-invoices.ts";
import { type Ledger, useMxEditor } from "./use-mx-editor.ts";

/**
 * The parent owns whether the section is open and passes it in `fold`. Edit mode belongs to `ed`
 * and adding a visit to `invoices`, and both are built from the same `ledger`.
 */
export function MxCard({ ledger, ...fold }: SectionFold & { ledger: Ledger }) {
  const { t, lang } = useStaff();
  const ed = useMxEditor(ledger);
  const invoices = useInvoices(ledger);
  const { visits, mx } = ledger;

  // `visits.last` has to be there first, so a list that is still being read isn't taken for an
  // empty one.
  if (visits.last && ed.visits.length === 0) {
    const addFirst = () => {
      // Both steps are toggles, so each looks at the present state first: a section that is
      // already open would otherwise be closed by the press.
      if (!fold.open) fold.onToggleSection();
      if (!ed.mxEditMode) ed.toggleMxEdit();
      invoices.addBillingVisit();
    };
    return <EmptySectionAdd sectionId="mx" role="empty-add-mx" label={t.emptyAddMx} onClick={addFirst} />;
  }
  // Stays 0 until both reads have arrived, and a total of 0 shows no badge.
  const total = visits.last && mx.last ? grandTotal(mx.last, visits.last) : 0;
  return (
    <SectionCard
      {...fold}
      title={t.mxTitle}
      badge={
        total > 0 && (
          <span className={styles.total} data-testid="mx-grand">
            {fmtExactMoney(lang, total)}
          </span>
        )
      }
      controls={fold.open && <MxEditPill ed={ed} />}
      reads={[visits, mx]}
      data-role="mx-card"
    >
      <MxInvoices ed={ed} ledger={ledger} invoices={invoices} />
    </SectionCard>
  );
}
