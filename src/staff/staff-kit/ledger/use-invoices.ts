// Every visit is an invoice: a new invoice is a new visit, and to delete one removes its visit.
import type { Id } from "../../../data/records/session.ts";
import { clinicNow } from "../../../data/requests/clinic-clock.ts";
import { useDraft, useDraftReference } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { hideDeletedVisit, showAddedVisit } from "./ledger-visits.ts";
import { useAddVisit } from "./use-add-visit.ts";
import type { Ledger } from "./use-mx-editor.ts";
import { whyNotDeleted } from "./why-not-deleted.ts";

const COPY = {
  en: { added: "New invoice added", deleted: "Invoice deleted" },
  ar: { added: "تمت إضافة فاتورة جديدة", deleted: "تم حذف الفاتورة" },
};

export type Invoices = ReturnType<typeof useInvoices>;

/**
 * Adding and deleting share one guarded write, so `busy` covers both. `Ledger` is passed on to the
 * helpers that change the visits shown.
 */
export function useInvoices(ledger: Ledger) {
  const { patientId, visits } = ledger;
  const { db, lang, showToast } = useStaff();
  const addVisit = useAddVisit(patientId, visits.last);
  const { busy, save } = useGuardedWrite();
  // Pressed again after a lost answer, it is still the same invoice.
  const [isUnsaved, setUnsaved] = useDraft("new invoice", false);
  const reference = useDraftReference("form of the new invoice", !isUnsaved);

  async function addBillingVisit(): Promise<void> {
    // Set before the write and cleared only after it succeeds. A failed attempt leaves it true, so
    // the next press goes out under the same reference and doesn't ask for a second visit.
    setUnsaved(true);
    const fields = { visitType: "follow_up" as const, chiefComplaint: "" };
    const isAdded = await save(async () => {
      // The date is added in the callback, not in `fields`, so what is handed to the reference is
      // the same at every attempt.
      const added = await reference.save(fields, (visit) =>
        addVisit({ ...visit, visitDate: new Date(clinicNow()).toISOString() }),
      );
      if (added) showAddedVisit(ledger, added);
    });
    if (!isAdded) return;
    setUnsaved(false);
    showToast(COPY[lang].added);
  }

  async function deleteInvoice(visitId: Id): Promise<void> {
    const isDeleted = await save(
      async () => {
        // The visit leaves the ledger after the clinic has answered; a rejection skips the hiding
        // and goes to `whyNotDeleted`.
        await db.removeVisit(visitId);
        hideDeletedVisit(ledger, visitId);
      },
      (error) => whyNotDeleted(error, lang),
    );
    // The deletion may have been carried out although its answer was lost, so the visits are read
    // again.
    if (!isDeleted) return void visits.reload();
    showToast(COPY[lang].deleted);
  }

  return {
    busy,
    addBillingVisit: () => void addBillingVisit(),
    deleteInvoice: (visitId: Id) => void deleteInvoice(visitId),
  };
}
