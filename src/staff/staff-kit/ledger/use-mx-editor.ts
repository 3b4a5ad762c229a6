// Edits the lines of a patient's ledger. Whoever leaves a line saves it, wherever they go: nobody may take money or print a
// bill without a charge that they have typed. The next line can be typed while the clinic answers.
import { useEffect, useRef, useState } from "react";
import type { MxByVisit } from "../../../data/api/clinic/chart.ts";
import type { Charge } from "../../../data/offline/writes/policy/charges.ts";
import { asUnderWay } from "../../../data/offline/writes/under-way.ts";
import type { MxItem } from "../../../data/records/billing.ts";
import type { Baseline, Patient, Visit } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { newClientRef } from "../../../data/requests/client-ref.ts";
import { isGone } from "../../../data/requests/request-errors.ts";
import { UNTITLED_ITEM } from "../../../data/tables/invoice-words.ts";
import { isDoubtfulPrice, readPrice } from "../../../data/tables/typed-number.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { type Read, useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { useAllergyCheck } from "../present-allergies.ts";
import { changedIn, type Edit, useEdits } from "../sections/use-edits.ts";
import { useTellAbout } from "../sections/use-tell-about.ts";
import { useWithEdited } from "../sections/use-with-edited.ts";
import { isDrug } from "./ledger-lines.ts";
import { useDeletedVisits } from "./ledger-visits.ts";
import { showCharges } from "./notify-ledger-changed.ts";
import { useAmountQuestion } from "./use-amount-question.ts";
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

const UNFINISHED = {
  en: "This charge isn’t on the bill yet. Check its name and price, then save it.",
  ar: "لم يُضَف هذا البند إلى الفاتورة بعد. راجع الاسم والسعر ثم احفظه.",
};

/** The records of one patient that the ledger shows and changes. */
export type Ledger = {
  patientId: Id;
  patient: Read<Patient>;
  baseline: Read<Baseline>;
  visits: Read<Visit[]>;
  mx: Read<MxByVisit>;
};

type Texts = { name: string; cost: string; visitId: Id };

export type TypedLine = Edit<Texts>;

/** About a price that may be meant in dinars. */
type Question = {
  /** What the person wanted to do after the save. */
  next: () => void;
  /** They are busy elsewhere by now. */
  isLeft?: boolean;
};

/** Begins the keys of new lines, of which there may be several. */
export const newLineAt = (visitId: Id, kind: MxItem["kind"]) => `new:${visitId}:${kind}:`;

function placeOfNew(key: string): { visitId: Id; kind: MxItem["kind"] } | null {
  const [, visitId, kind] = /^new:(.+):(procedure|drug):/.exec(key) ?? [];
  return visitId ? { visitId, kind: kind as MxItem["kind"] } : null;
}

const asItIs = () => {};

const NONE: Visit[] = [];

export type MxEditor = ReturnType<typeof useMxEditor>;

/** The billing desk begins with `isEditedAtFirst`. */
export function useMxEditor({ patientId, patient, baseline, visits, mx }: Ledger, isEditedAtFirst = false) {
  const { db, lang, t, showToast, showFailure } = useStaff();
  const { tellAbout, closeFailure } = useTellAbout(patient);
  /** The line of the last message. */
  const toldKey = useRef<string>(null);
  const isHere = useIsHere();
  const [mxEditMode, setEditMode] = useDraft("ledger is edited", isEditedAtFirst);
  const [deleteInvoiceId, setDeleteInvoiceId] = useDraft<Id | null>("invoice to delete", null);
  /** By the id of a line, or by the place of a new one. */
  const edits = useEdits<Texts>("ledger lines");
  const { open } = edits;
  const shownVisits = useWithEdited(visits.last ?? NONE, open?.fields.visitId);
  useDeletedVisits((id) => open?.fields.visitId === id && edits.forget(open.key));
  const allergies = useAllergyCheck(patientId, patient, baseline);
  const deletion = useGuardedWrite();
  // Read with the ledger, so that the device has it when the network is lost.
  const prices = useClinicRead("getPriceList");
  const thousands = useAmountQuestion(`${open?.key} ${open?.fields.cost}`);
  const [question, noteQuestion] = useState<Question>({ next: asItIs });
  /** What they want to do once the open line has been saved as it stands now. */
  const [waiting, wait] = useState<{ next: () => void } | null>(null);

  useEffect(() => {
    if (!waiting || edits.busy) return;
    wait(null);
    saveMx(waiting.next);
  });

  /** A colleague may have deleted the line or its visit. */
  function readAgain(): void {
    void visits.reload();
    void mx.reload();
  }

  function ask(about: Question): void {
    noteQuestion(about);
    thousands.ask();
  }

  /** Whether the open line has a new price that may be meant in dinars, and nobody has said so. */
  const isDoubtful = (price: number) =>
    open !== null && "cost" in changedIn(open) && isDoubtfulPrice(price) && !thousands.isConfirmed;

  /** Saves the open line, and goes on with `next` at once. A line that can't be saved as it is stays open. */
  function saveMx(next = asItIs) {
    if (!open) return next();
    const { key, fields: typed } = open;
    const cost = readPrice(typed.cost);
    if (cost === null) return showFailure(NO_PRICE[lang]);
    const changed = changedIn(open);
    if (isDoubtful(cost)) return ask({ next });
    const isUntouched = !placeOfNew(key) && Object.keys(changed).length === 0;
    if (isUntouched || (!typed.name.trim() && !cost)) edits.forget(key);
    else if (!edits.busy) void writeLine(open, cost);
    else if (!edits.isSent()) return wait({ next });
    next();
  }

  /**
   * Somebody has gone on with something else: a payment, a paper, perhaps another patient. What they haven't finished stays
   * open, and they are told.
   */
  function leaveMx() {
    if (!open || !edits.isOpen(open.key) || edits.isSent()) return;
    if (Object.keys(changedIn(open)).length === 0 || (waiting && isHere.current)) return;
    const { name, cost } = open.fields;
    const price = readPrice(cost);
    const isFinished = price !== null && !isDoubtful(price) && name.trim() !== "" && cost.trim() !== "";
    // What was typed on while the line is being saved can only be sent by a screen that is still there.
    if (isFinished && (isHere.current || !edits.busy)) return saveMx(edits.leave);
    if (price !== null && isDoubtful(price) && !thousands.isAsked) {
      ask({ next: edits.leave, isLeft: true });
    }
    toldKey.current = open.key;
    tellAbout(name || UNTITLED_ITEM[lang], (price === null ? NO_PRICE : UNFINISHED)[lang]);
  }

  async function writeLine(line: TypedLine & { key: string }, cost: number): Promise<void> {
    const { key, fields: typed, reference } = line;
    if (toldKey.current === key) closeFailure();
    const fields = { name: typed.name.trim(), cost };
    const place = placeOfNew(key);
    const changed = changedIn(line);
    let savedId = key;
    const charges: Charge[] = [];
    const tell = (error: unknown) => {
      toldKey.current = key;
      tellAbout(fields.name || UNTITLED_ITEM[lang], whyNotSaved(error, lang, t.staffSaveFailed));
      return null;
    };
    const write = async () => {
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
    };
    /** Nothing is left to save when a colleague has deleted the line or its visit. */
    const writeOrForget = () =>
      write().catch((error) => {
        if (isGone(error)) edits.forget(key);
        throw error;
      });
    const isMedicine = place ? place.kind === "drug" : "name" in changed && isDrug(mx.last, key);
    const isSaved = await edits.save(
      // Papers and payments wait for the charge from now on.
      () => (isMedicine ? asUnderWay(() => allergies.check().then(writeOrForget)) : writeOrForget()),
      tell,
    );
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

  const start = (key: string, fields: Texts) => saveMx(() => edits.start(key, fields));

  return {
    /** Newest first, with the one in which a line is open even if a colleague has deleted it. */
    visits: shownVisits,
    mxEditMode,
    toggleMxEdit() {
      if (!mxEditMode) return setEditMode(true);
      saveMx(() => {
        edits.leave();
        setEditMode(false);
      });
    },
    /** The line that is being edited. */
    mxEditId: open?.key ?? null,
    line: open,
    /** Lines that were left and aren't saved yet, or couldn't be, by key. */
    leftLines: edits.left,
    /** What the clinic's price list offers for drugs and materials. */
    prices: prices.value ?? [],
    /** The patient's history sheet, which has the allergies. */
    history: baseline,
    setDraftName: (name: string) => edits.type({ name }),
    setDraftCost: (cost: string) => edits.type({ cost }),
    startMxEdit({ id, visitId, name, cost }: MxItem) {
      setEditMode(true);
      start(id, { visitId, name: name ?? "", cost: String(cost ?? "") });
    },
    /** `key`: of a new line that was left. */
    startMxAdd(visitId: Id, kind: MxItem["kind"], key = newLineAt(visitId, kind) + newClientRef()) {
      setEditMode(true);
      start(key, { visitId, name: "", cost: "" });
    },
    cancelMx: () => open && edits.cancel(open.key),
    saveMx: () => saveMx(),
    leaveMx,
    /** Whether the open line's price is meant in thousands is being asked. */
    priceQuestion: thousands.isAsked ? question : null,
    answerPrice(cost: string) {
      edits.type({ cost });
      thousands.settle(`${open?.key} ${cost}`);
      wait({ next: question.next });
    },
    deleteMx: (id: Id) => void deleteMx(id),
    /** The visit whose invoice is to be deleted, until that is confirmed. */
    deleteInvoiceId,
    setDeleteInvoiceId,
    /** The open line is being written. */
    isSaving: edits.busy,
    /** That, or a line is being deleted. */
    busy: edits.busy || deletion.busy,
  };
}
