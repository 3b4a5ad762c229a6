// A patient's visits as invoices, newest first. The chart and the billing desk show them.
import { useRef } from "react";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useVisitDentists } from "../use-visit-dentists.ts";
import styles from "./MxInvoices.module.css";
import { useChargedInvoices } from "./use-charged-invoices.ts";
import type { Invoices } from "./use-invoices.ts";
import type { Ledger, MxEditor } from "./use-mx-editor.ts";
import { VisitInvoice } from "./VisitInvoice.tsx";

type MxInvoicesProps = {
  ed: MxEditor;
  ledger: Ledger;
  invoices: Invoices;
  /** The billing desk also shows what the patient came for. */
  variant?: "profile" | "finance";
};

/** Shows nothing until the ledger is read: the card around it says how that goes. */
export function MxInvoices({ ed, ledger, invoices, variant = "profile" }: MxInvoicesProps) {
  const { t } = useStaff();
  const add = useRef<HTMLButtonElement>(null);
  const lostFocus = useLostFocus(add);
  const patientInvoices = useChargedInvoices(ledger);
  // Read together with the visits: names that come later would push the bills down under a finger.
  const dentistOf = useVisitDentists(true);
  const { visits } = ed;
  const mx = ledger.mx.last;
  if (!ledger.visits.last || !mx) return null;
  return (
    <div className={styles.list} {...lostFocus}>
      {ed.mxEditMode && (
        <button
          ref={add}
          type="button"
          className={styles.add}
          data-tap44=""
          aria-busy={invoices.busy}
          // A `disabled` button would lose the focus.
          aria-disabled={invoices.busy || undefined}
          onClick={(event) => isSecondPress(event) || invoices.addBillingVisit()}
        >
          <span aria-hidden="true">+</span> {t.mxNewVisit}
        </button>
      )}
      {visits.map((visit, at) => (
        <VisitInvoice
          key={visit.id}
          ed={ed}
          patientId={ledger.patientId}
          visit={visit}
          number={visits.length - at}
          dentist={dentistOf(visit)}
          mx={mx}
          invoices={patientInvoices}
          onDelete={invoices.deleteInvoice}
          isDeskView={variant === "finance"}
        />
      ))}
      {visits.length === 0 && <p className={styles.none}>{t.mxNoVisits}</p>}
    </div>
  );
}
