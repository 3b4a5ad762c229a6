// Edits the lines of a patient's ledger.
import type { MxByVisit } from "../../data/api/clinic/chart.ts";
import type { Charge } from "../../data/offline/writes/policy/charges.ts";
import type { MxItem } from "../../data/records/billing.ts";
import type { Visit } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { readPrice } from "../../data/tables/typed-number.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { changedIn, type Edit, useEdits } from "../sections/use-edits.ts";
import { showCharges } from "./notify-ledger-changed.ts";
import { whyNotDeleted } from "./why-not-deleted.ts";

const COPY = {
  en: {
    saved: "Saved",
    removed: "Removed",
  },
  ar: {
    saved: "تم الحفظ",
    removed: "تم الحذف",
  },
};

export const NO_PRICE = {
  en: "Enter the price as a number in thousands of dinars, such as 25 or 7.5",
  ar: "اكتب السعر رقماً بآلاف الدنانير، مثل ٢٥ أو ٧٫٥",
};

/** The records of one patient that the ledger shows and changes. */
export type Ledger = { patientId: Id; visits: Read<Visit[]>; mx: Read<MxByVisit> };

type Texts = { name: string; cost: string };

export type TypedLine = Edit<Texts>;

export const newLineId = (visitId: Id, kind: MxItem["kind"]) => `new:${visitId}:${kind}`;

function placeOfNew(id: string): { visitId: Id; kind: MxItem["kind"] } | null {
  const [, visitId, kind] = /^new:(.+):(procedure|drug)$/.exec(id) ?? [];
  return visitId ? { visitId, kind: kind as MxItem["kind"] } : null;
}

export type MxEditor = ReturnType<typeof useMxEditor>;

/** The billing desk begins with `isEditedAtFirst`. */
export function useMxEditor({ patientId, visits, mx }: Ledger, isEditedAtFirst = false) {
  const { db, lang, showToast, showFailure } = useStaff();
  const [mxEditMode, setEditMode] = useDraft("ledger is edited", isEditedAtFirst);
  const [deleteInvoiceId, setDeleteInvoiceId] = useDraft<Id | null>("invoice to delete", null);
  /** By the id of a line, or by the place of a new one. */
  const edits = useEdits<Texts>("ledger lines");
  const { open } = edits;
  const deletion = useGuardedWrite();
  const busy = edits.busy || deletion.busy;

  /** A colleague may have deleted the line or its visit. */
  function readAgain(): void {
    void visits.reload();
    void mx.reload();
  }

  async function saveMx(): Promise<void> {
    if (!open || busy) return;
    const { key, fields: typed, reference } = open;
    const cost = readPrice(typed.cost);
    if (cost === null) return showFailure(NO_PRICE[lang]);
    const fields = { name: typed.name.trim(), cost };
    const place = placeOfNew(key);
    const changed = changedIn(open);
    const isUntouched = !place && Object.keys(changed).length === 0;
    if (isUntouched || (!fields.name && !cost)) return edits.forget(key);
    let savedId = key;
    const charges: Charge[] = [];
    const isSaved = await edits.save(async () => {
      if (place) {
        const added = await reference.save(
          fields,
          (line) => db.addMxItem(place.visitId, place.kind, line),
          (id, changes) => db.updateMxItem(id, changes),
        );
        if (!added) return;
        savedId = added.id;
        // The ledger may have the line from an earlier attempt, as it was sent then.
        charges.push({ id: added.id, added }, { id: added.id, changes: added });
        // The first line gives the invoice its number.
        const visit = visits.last?.find(({ id }) => id === place.visitId);
        if (visit?.invoiceNo === null) void visits.reload();
      } else {
        const changes = {
          ...("name" in changed && { name: fields.name }),
          ...("cost" in changed && { cost }),
        };
        await db.updateMxItem(key, changes);
        charges.push({ id: key, changes });
      }
    });
    if (!isSaved) return readAgain();
    edits.saved(key, typed, savedId);
    showCharges(patientId, charges);
    showToast(COPY[lang].saved);
  }

  async function deleteMx(id: Id): Promise<void> {
    const isRemoved = await deletion.save(
      () => db.removeMxItem(id),
      (error) => whyNotDeleted(error, lang),
    );
    if (!isRemoved) return readAgain();
    edits.forget(id);
    showCharges(patientId, [{ id }]);
    showToast(COPY[lang].removed);
  }

  return {
    mxEditMode,
    toggleMxEdit() {
      edits.leave();
      setEditMode(!mxEditMode);
    },
    /** The line that is being edited. */
    mxEditId: open?.key ?? null,
    line: open,
    setDraftName: (name: string) => edits.type({ name }),
    setDraftCost: (cost: string) => edits.type({ cost }),
    startMxEdit: ({ id, name, cost }: MxItem) =>
      edits.start(id, { name: name ?? "", cost: String(cost ?? "") }),
    startMxAdd: (visitId: Id, kind: MxItem["kind"]) =>
      edits.start(newLineId(visitId, kind), { name: "", cost: "" }),
    cancelMx: () => open && edits.cancel(open.key),
    saveMx: () => void saveMx(),
    deleteMx: (id: Id) => void deleteMx(id),
    /** The visit whose invoice is to be deleted, until that is confirmed. */
    deleteInvoiceId,
    setDeleteInvoiceId,
    /** The open line is being written, or one is being deleted. */
    busy,
  };
}
