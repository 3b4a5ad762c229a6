// Edits the lines of a patient's ledger, one at a time. What was typed into a line and not saved stays with that line.
import { useEffect } from "react";
import type { MxByVisit } from "../../data/api/clinic/chart.ts";
import { isPendingId } from "../../data/offline/read-policy.ts";
import { watchServerId } from "../../data/offline/server-id.ts";
import type { MxItem } from "../../data/records/billing.ts";
import type { Visit } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { type FormReference, newFormReference } from "../../workspace/form-reference.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { withChange, withLine } from "./ledger-lines.ts";
import { notifyLedgerChanged } from "./notify-ledger-changed.ts";
import { readPrice } from "./read-price.ts";

const COPY = {
  en: {
    saved: "Saved",
    removed: "Removed",
    price: "Enter the price as a number in thousands of dinars, such as 25 or 7.5",
  },
  ar: {
    saved: "تم الحفظ",
    removed: "تم الحذف",
    price: "اكتب السعر رقماً بآلاف الدنانير، مثل ٢٥ أو ٧٫٥",
  },
};

export const NOT_DELETED = {
  en: "The clinic hasn’t confirmed the deletion. Check the connection and try again.",
  ar: "لم يتأكّد الحذف — تحقّق من الاتصال وأعد المحاولة.",
};

/** The records of one patient that the ledger shows and changes. */
export type Ledger = { patientId: Id; visits: Read<Visit[]>; mx: Read<MxByVisit> };

type Texts = { name: string; cost: string };

export type TypedLine = Texts & {
  /** The texts that it was opened with. */
  from: Texts;
  /** What it was opened on. That stays when a new line gets its id while somebody types on. */
  openedOn: string;
  reference: FormReference;
};

/** By the id of a line, or by the place of a new one. */
type Typed = Record<string, TypedLine>;
type Lines = { open: string | null; typed: Typed };

const NO_LINES: Lines = { open: null, typed: {} };

const isSameText = (one: Texts, other: Texts) => one.name === other.name && one.cost === other.cost;

export const newLineId = (visitId: Id, kind: MxItem["kind"]) => `new:${visitId}:${kind}`;

function placeOfNew(id: string): { visitId: Id; kind: MxItem["kind"] } | null {
  const [, visitId, kind] = /^new:(.+):(procedure|drug)$/.exec(id) ?? [];
  return visitId ? { visitId, kind: kind as MxItem["kind"] } : null;
}

export type MxEditor = ReturnType<typeof useMxEditor>;

/** The billing desk begins with `isEditedAtFirst`. */
export function useMxEditor({ patientId, visits, mx }: Ledger, isEditedAtFirst = false) {
  const { db, lang, t, showToast, showFailure } = useStaff();
  const [mxEditMode, setEditMode] = useDraft("ledger is edited", isEditedAtFirst);
  const [lines, setLines] = useDraft("ledger lines", NO_LINES);
  const [deleteInvoiceId, setDeleteInvoiceId] = useDraft<Id | null>("invoice to delete", null);
  const { open } = lines;
  const { busy, save } = useGuardedWrite(open ?? "");
  const line = open === null ? undefined : lines.typed[open];

  /** Leaves the open line for another one, or for none. */
  function openOn(next: string | null, from: Texts = { name: "", cost: "" }): void {
    const isLeft = line && open !== next && !isSameText(line, line.from);
    if (isLeft && !busy) showToast(t.editDiscarded);
    setLines(({ open, typed }) => {
      const { [open ?? ""]: left, ...others } = typed;
      const kept =
        open !== null && left && !isSameText(left, left.from) ? { ...others, [open]: left } : others;
      if (next === null) return { open: null, typed: kept };
      const fresh = { ...from, from, openedOn: next, reference: newFormReference() };
      return { open: next, typed: { [next]: fresh, ...kept } };
    });
  }

  const type = (change: Partial<Texts>) =>
    setLines(({ open, typed }) => {
      const now = typed[open ?? ""];
      return open !== null && now
        ? { open, typed: { ...typed, [open]: { ...now, ...change } } }
        : { open, typed };
    });

  const close = (id: string) =>
    setLines(({ open, typed: { [id]: _closed, ...typed } }) => ({ open: open === id ? null : open, typed }));

  /** Somebody may have typed on while the line was being saved: then it stays open, as the line that it is now. */
  const settle = (id: string, sent: Texts, savedId: Id) =>
    setLines(({ open, typed: { [id]: now, ...typed } }) => {
      const isOpen = open === id;
      if (!now || isSameText(now, sent)) return { open: isOpen ? null : open, typed };
      return { open: isOpen ? savedId : open, typed: { ...typed, [savedId]: { ...now, from: sent } } };
    });

  // A line that was added without a network gets its id while it is open.
  useEffect(() => {
    if (open === null || !isPendingId(open)) return;
    return watchServerId(open, (id) =>
      setLines(({ open: now, typed: { [open]: line, ...typed } }) => ({
        open: now === open ? id : now,
        typed: line ? { ...typed, [id]: line } : typed,
      })),
    );
  }, [open, setLines]);

  /** A colleague may have deleted the line or its visit. */
  function readAgain(): void {
    void visits.reload();
    void mx.reload();
  }

  async function saveMx(): Promise<void> {
    if (open === null || !line || busy) return;
    const { reference } = line;
    const sent = { name: line.name, cost: line.cost };
    const cost = readPrice(sent.cost);
    if (cost === null) return showFailure(COPY[lang].price);
    const fields = { name: sent.name.trim(), cost };
    if (!fields.name && !cost) return close(open);
    const place = placeOfNew(open);
    let savedId = open;
    const isSaved = await save(async () => {
      if (place) {
        const added = await reference.save(
          fields,
          (line) => db.addMxItem(place.visitId, place.kind, line),
          (id, changes) => db.updateMxItem(id, changes),
        );
        if (!added) return;
        savedId = added.id;
        mx.change((now) => withLine(now, added));
        // The first line gives the invoice its number.
        const visit = visits.last?.find(({ id }) => id === place.visitId);
        if (visit?.invoiceNo === null) void visits.reload();
      } else {
        await db.updateMxItem(open, fields);
        mx.change((now) => withChange(now, open, (item) => ({ ...item, ...fields })));
      }
    });
    if (!isSaved) return readAgain();
    settle(open, sent, savedId);
    notifyLedgerChanged(patientId);
    showToast(COPY[lang].saved);
  }

  async function deleteMx(id: Id): Promise<void> {
    const isRemoved = await save(
      async () => {
        await db.removeMxItem(id);
        mx.change((now) => withChange(now, id, () => null));
      },
      () => NOT_DELETED[lang],
    );
    if (!isRemoved) return readAgain();
    close(id);
    notifyLedgerChanged(patientId);
    showToast(COPY[lang].removed);
  }

  return {
    mxEditMode,
    toggleMxEdit() {
      openOn(null);
      setEditMode(!mxEditMode);
    },
    /** The line that is being edited. */
    mxEditId: open,
    line,
    setDraftName: (name: string) => type({ name }),
    setDraftCost: (cost: string) => type({ cost }),
    startMxEdit: ({ id, name, cost }: MxItem) => openOn(id, { name: name ?? "", cost: String(cost ?? "") }),
    startMxAdd: (visitId: Id, kind: MxItem["kind"]) => openOn(newLineId(visitId, kind)),
    cancelMx: () => open !== null && close(open),
    saveMx: () => void saveMx(),
    deleteMx: (id: Id) => void deleteMx(id),
    /** The visit whose invoice is to be deleted, until that is confirmed. */
    deleteInvoiceId,
    setDeleteInvoiceId,
    /** The open line is being written. */
    busy,
  };
}
