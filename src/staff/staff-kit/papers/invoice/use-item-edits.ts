// Corrects the names and prices of a patient's ledger on the paper, all in one table, and saves them together.
import { startTransition, useEffect, useEffectEvent, useState } from "react";
import type { MxByVisit, MxFields } from "../../../../data/api/clinic/chart.ts";
import type { Invoice, MxItem } from "../../../../data/records/billing.ts";
import type { Id } from "../../../../data/records/session.ts";
import { isDoubtfulPrice, readPrice } from "../../../../data/tables/typed-number.ts";
import { useWarnWhileOpen } from "../../../workspace/drafts.tsx";
import type { Read } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { wordsOfRefusal } from "../../../workspace/words-of-refusal.ts";
import { allLinesOf } from "../../ledger/ledger-lines.ts";
import { showCharges } from "../../ledger/notify-ledger-changed.ts";
import { NO_PRICE } from "../../ledger/use-mx-editor.ts";

const FIELDS = ["name", "cost"] as const;
export type ItemField = (typeof FIELDS)[number];

/** Null is a text that is no price. */
const READ = { name: (text: string) => text.trim(), cost: readPrice };
type Value = ReturnType<(typeof READ)[ItemField]>;

/** `stored`: what the ledger said when somebody began to type, and what was sent without success. It may say any of it. */
type TypedText = { text: string; stored: Value[] };
/** Only what somebody has typed into. Other fields show what the ledger says, also when a colleague changes it. */
type Typed = Record<Id, { [Field in ItemField]?: TypedText }>;
type Changes = { [Field in ItemField]?: Value };
type Change = { item: MxItem; fields: Changes };

function changedIn(typed: Typed[Id] = {}): Changes {
  const changed = FIELDS.flatMap((field) => {
    const { text, stored } = typed[field] ?? { text: "", stored: [] };
    const value = READ[field](text);
    return stored.some((known) => known !== value) ? [[field, value]] : [];
  });
  return Object.fromEntries(changed);
}

const hasAny = (fields: object) => Object.keys(fields).length > 0;

const changesOf = (typed: Typed, mx: MxByVisit): Change[] =>
  Object.keys(mx)
    .flatMap((visitId) => allLinesOf(mx, visitId))
    .map((item) => ({ item, fields: changedIn(typed[item.id]) }))
    .filter(({ fields }) => hasAny(fields));

function withText(typed: Typed | null, item: MxItem, field: ItemField, text: string): Typed {
  const stored = typed?.[item.id]?.[field]?.stored ?? [item[field]];
  return { ...typed, [item.id]: { ...typed?.[item.id], [field]: { text, stored } } };
}

/** What somebody has typed since it was sent is kept. */
function afterSending(typed: Typed, { item, fields }: Change, isStored: boolean): Typed {
  const rest = { ...typed[item.id] };
  for (const field of FIELDS) {
    const [entry, sent] = [rest[field], fields[field]];
    if (!entry || sent === undefined) continue;
    if (!isStored) rest[field] = { ...entry, stored: [...entry.stored, sent] };
    else if (READ[field](entry.text) === sent) delete rest[field];
    else rest[field] = { ...entry, stored: [sent] };
  }
  return { ...typed, [item.id]: rest };
}

type Edited = {
  patientId: Id;
  mx: Read<MxByVisit>;
  invoices: Read<Invoice[]>;
  /** Called with the visit of an item that can't be saved as it is. */
  showVisit: (visitId: Id) => void;
};

export function useItemEdits({ patientId, mx, invoices, showVisit }: Edited) {
  const { db, lang, t, showToast, showFailure } = useStaff();
  const { busy, save } = useGuardedWrite();
  /** Null while nothing is edited. */
  const [typed, setTyped] = useState<Typed | null>(null);
  const [isReadAgain, setReadAgain] = useState(true);
  /** The change whose price may be meant in dinars. */
  const [asked, ask] = useState<Change | null>(null);
  /** The prices that were confirmed, by item. */
  const [confirmed, confirm] = useState<Record<Id, Value>>({});
  const changesIn = (typed: Typed | null) => (typed && mx.value ? changesOf(typed, mx.value) : []);
  const changes = changesIn(typed);
  useWarnWhileOpen(changes.length > 0);
  // The browser's Back closes the paper without asking.
  const tellIfLost = useEffectEvent(() => {
    if (changes.length > 0 && !busy) showFailure(t.editDiscarded);
  });
  useEffect(() => () => tellIfLost(), []);
  const doubtful = changes.find(
    ({ item, fields }) => item.id === asked?.item.id && fields.cost === asked.fields.cost,
  );

  async function saveItems(changes: Change[], meant: typeof confirmed): Promise<void> {
    if (busy || changes.length === 0) return;
    const wrong = changes.find(({ fields }) => fields.cost === null);
    if (wrong) {
      showVisit(wrong.item.visitId);
      return showFailure(NO_PRICE[lang]);
    }
    const doubtful = changes.find(
      ({ item, fields }) => isDoubtfulPrice(Number(fields.cost ?? 0)) && fields.cost !== meant[item.id],
    );
    ask(doubtful ?? null);
    if (doubtful) return showVisit(doubtful.item.visitId);
    const stored: Change[] = [];
    const write = async () => {
      for (const change of changes) {
        await db.updateMxItem(change.item.id, change.fields as MxFields);
        stored.push(change);
      }
    };
    const areSaved = await save(write, (error) => wordsOfRefusal(error, lang) ?? t.printEditFailed);
    const [failed] = changes.slice(stored.length);
    setTyped((now) => {
      if (!now) return now;
      const rest = stored.reduce((all, change) => afterSending(all, change, true), now);
      if (failed) return afterSending(rest, failed, false);
      return Object.values(rest).some((item) => hasAny(changedIn(item))) ? rest : null;
    });
    if (areSaved) showToast(t.printEditSaved);
    // Also after a failure: the clinic may have stored the change, or a colleague may have deleted the item.
    showCharges(
      patientId,
      stored.map(({ item, fields }) => ({ id: item.id, changes: fields as MxFields })),
    );
    setReadAgain(false);
    await Promise.all([mx.reload(), invoices.reload()]);
    // Reads show their answers in a transition, too, so the new price is on the paper by then.
    startTransition(() => setReadAgain(true));
  }

  /** The price that was meant, in thousands. */
  function answer(price: number): void {
    if (!doubtful) return;
    const { item } = doubtful;
    const now = withText(typed, item, "cost", String(price));
    const meant = { ...confirmed, [item.id]: price };
    setTyped(now);
    confirm(meant);
    void saveItems(changesIn(now), meant);
  }

  return {
    isEditing: typed !== null,
    busy,
    /** Something was typed that the clinic doesn't have yet. */
    isUnsaved: busy || changes.length > 0,
    /** False from a change until ledger and invoices have been read again, with what colleagues have changed. */
    isReadAgain,
    start: () => setTyped({}),
    /** Drops what was typed. */
    leave: () => setTyped(null),
    /** Tells somebody who wants to print or close the paper. */
    refuse: () => showFailure(t.printSaveFirst),
    textOf: (item: MxItem, field: ItemField) => typed?.[item.id]?.[field]?.text ?? String(item[field] ?? ""),
    type: (item: MxItem, field: ItemField, text: string) =>
      setTyped((now) => withText(now, item, field, text)),
    save: () => void saveItems(changes, confirmed),
    /** Whether this price is meant in thousands is being asked. */
    question: doubtful && { about: doubtful.item.name, price: Number(doubtful.fields.cost), answer },
  };
}

export type ItemEdits = ReturnType<typeof useItemEdits>;
