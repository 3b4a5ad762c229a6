// One visit as an invoice: its treatments, its drugs, their sum, and the payments.

import type { MxByVisit } from "../../../data/api/clinic/chart.ts";
import type { Invoice } from "../../../data/records/billing.ts";
import type { Visit } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { fmtExactMoney } from "../../../data/tables/money.ts";
import { hasText } from "../../../data/tables/visit-texts.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { InvoicePaymentsForVisit } from "../payments/InvoicePaymentsForVisit.tsx";
import { DeleteQuestion } from "../sections/DeleteQuestion.tsx";
import "../sections/tap44.css";
import badge from "../sections/badge.module.css";
import { sumOf } from "./ledger-lines.ts";
import { MxLines } from "./MxLines.tsx";
import type { MxEditor } from "./use-mx-editor.ts";
import styles from "./VisitInvoice.module.css";

/**
 * `first`, `follow_up` and `new_category` are looked up by the visit's tag, so these keys must
 * keep the tag's spelling. `visit` is put right before the number, "V3" for instance, which is why
 * the Arabic word ends in a space.
 */
const COPY = {
  en: {
    visit: "V",
    noDate: "No date",
    noComplaint: "No chief complaint",
    first: "1st visit",
    follow_up: "Follow-up",
    new_category: "New category",
    alsoText: "What was written about this visit is deleted too: complaint, history and notes.",
    alsoPayments: "Any payments recorded on it are deleted too.",
  },
  ar: {
    visit: "زيارة ",
    noDate: "بدون تاريخ",
    noComplaint: "بدون شكوى",
    first: "أول زيارة",
    follow_up: "متابعة",
    new_category: "فئة جديدة",
    alsoText: "سيُحذف أيضاً كل ما كُتب عن هذه الزيارة: الشكوى والتاريخ المرضي والملاحظات.",
    alsoPayments: "وستُحذف دفعات الفاتورة أيضاً، إن وُجدت.",
  },
};

type VisitInvoiceProps = {
  /**
   * Its `deleteInvoiceId` holds a single visit, so asking about another invoice takes the question
   * away from this one.
   */
  ed: MxEditor;
  patientId: Id;
  visit: Visit;
  /** Counted from the patient's first visit, which is 1. */
  number: number;
  /** Whose it is. Empty where nobody has to ask. */
  dentist: string;
  mx: MxByVisit;
  /**
   * Handed on as it is, together with the visit's id, to the payments below. Nothing in this
   * component waits for it.
   */
  invoices: Read<Invoice[]>;
  onDelete: (visitId: Id) => void;
  /**
   * Adds the chief complaint to the heading and changes nothing else.
   */
  isDeskView: boolean;
};

/**
 * Keeps no state of its own: edit mode and the open question live in `ed`, and the lines come from
 * `mx`. Both `MxLines` get the same `mx` and differ only in `kind`, so treatments and drugs share
 * one editor and at most one of their lines is open in it.
 */
export function VisitInvoice(props: VisitInvoiceProps) {
  const { ed, patientId, visit, number, dentist, mx, invoices, onDelete, isDeskView } = props;
  const { t, lang, session } = useStaff();
  const zone = useClinicZone();
  const copy = COPY[lang];
  // The hook is told whether this visit's question is open, and its ref sits on the bin button
  // that opened it.
  const trash = useFocusBack(ed.deleteInvoiceId === visit.id);
  // Serves twice: it is shown under the lines when it is above 0, and it helps to decide what the
  // delete question warns about.
  const sum = sumOf(mx, visit.id);
  // A cautious guess that doesn't look at `invoices`, which may not have been read yet. A visit
  // with an invoice number counts even if its lines add up to 0, and so does one without a number
  // whose lines cost something. Only a visit with neither is spared the warning about payments.
  const mayHavePayments = visit.invoiceNo !== null || sum !== 0;
  // The number goes before the stored type: visit 1 is tagged as the first even if its `visitType`
  // is `follow_up`. From visit 2 on, whatever isn't a follow-up counts as a new category, a
  // missing type included.
  const tag = number === 1 ? "first" : visit.visitType === "follow_up" ? "follow_up" : "new_category";
  return (
    <section className={styles.visit} data-mx-visit={visit.id}>
      <header className={styles.head}>
        <h4>{copy.visit + number}</h4>
        <span className={styles.date}>{visit.visitDate ? fmtDMY(visit.visitDate, zone) : copy.noDate}</span>
        {dentist && <bdi className={styles.dentist}>{dentist}</bdi>}
        {isDeskView && (
          <span className={styles.complaint} {...AUTO_DIR}>
            {visit.chiefComplaint.trim() || copy.noComplaint}
          </span>
        )}
        <span className={badge.visit} data-type={tag}>
          {copy[tag]}
        </span>
        {ed.mxEditMode && (
          <button
            ref={trash}
            type="button"
            className={styles.trash}
            data-tap44=""
            aria-label={`${t.deleteInvoice}: ${copy.visit}${number}`}
            title={t.deleteInvoice}
            onClick={() => ed.setDeleteInvoiceId(visit.id)}
          >
            <Icon name="bin" />
          </button>
        )}
      </header>
      <div className={styles.body}>
        {ed.deleteInvoiceId === visit.id && (
          <DeleteQuestion
            question={t.deleteInvoiceConfirm}
            more={[
              ...(hasText(visit) ? [copy.alsoText] : []),
              // The clinic lets nobody else delete payments.
              ...(session.isSuperAdmin && mayHavePayments ? [copy.alsoPayments] : []),
            ].join(" ")}
            onYes={() => {
              // Closes the question before the deletion starts, so it can't be answered a second
              // time while that runs.
              ed.setDeleteInvoiceId(null);
              onDelete(visit.id);
            }}
            onNo={() => ed.setDeleteInvoiceId(null)}
          />
        )}
        <div className={styles.columns}>
          <MxLines ed={ed} visitId={visit.id} kind="procedure" mx={mx} />
          <MxLines ed={ed} visitId={visit.id} kind="drug" mx={mx} />
        </div>
        {sum > 0 && (
          <p className={styles.sum}>
            {t.mxSubtotal} <strong data-role="mx-visit-total">{fmtExactMoney(lang, sum)}</strong>
          </p>
        )}
        <div data-role="mx-visit-billing" data-visit-id={visit.id}>
          <InvoicePaymentsForVisit patientId={patientId} visitId={visit.id} invoices={invoices} />
        </div>
      </div>
    </section>
  );
}
