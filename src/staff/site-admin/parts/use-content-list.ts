// A list of the public site's content, and the forms in it: one for a new record, one for the record that is open. Every
// write goes through here: one at a time, then shown, then read again, then told.
import { useEffect, useState } from "react";
import { sendSiteContent } from "../../../data/api/site-content.ts";
import { changesSince, isSame } from "../../../data/is-same.ts";
import type { Id } from "../../../data/records/session.ts";
import type { RevisionEntity } from "../../../data/records/site.ts";
import { changedMeanwhile, withSeen } from "../../../data/seen.ts";
import { withItem } from "../../../data/with-item.ts";
import { toggleEdit } from "../../../kit/toggle-edit.ts";
import { knownIn, useEdits } from "../../staff-kit/sections/use-edits.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { changeAtOnce, changeRecord, type PatchRecord } from "./change-record.ts";
import { changeSiteRead, noteRevised, useSiteRead } from "./site-reads.ts";
import { useAskFirst } from "./UnsavedQuestion.tsx";
import { type Inside, type OnDirtyChange, useInside, useTellDirty } from "./unsaved.ts";
import { useSiteTexts } from "./use-site-texts.ts";
import { useWhyNotSaved } from "./use-why-not-saved.ts";

export type Listed = { id: Id; sortOrder: number };

export type ContentKind<Item extends Listed, Draft extends object> = {
  entity: RevisionEntity;
  /** Under the site's content, such as "/posts". */
  path: string;
  patch: PatchRecord<Item>;
  /** A form in which nothing is typed. */
  empty: Draft;
  draftOf: (item: Item) => Draft;
  /** What is sent. */
  fieldsOf: (draft: Draft) => object;
  /** Whether enough is filled in. */
  isFilled: (draft: Draft, isNew: boolean) => boolean;
  /**
   * An open record stays open when it is saved, and a new one opens. What else stands in the card, such as its pictures,
   * goes when it closes.
   */
  staysOpen?: boolean;
  /** The form for a new record and an open one may stand beside each other. */
  addsBeside?: boolean;
};

/** What the fields of a form need. Nobody can type into it while it is written. */
export type OpenForm<Draft> = {
  draft: Draft;
  change: (changes: Partial<Draft>) => void;
  isSaving: boolean;
};

export type ContentList<Item extends Listed, Draft extends object> = {
  read: Read<Item[]>;
  /** By their order, archived ones too. */
  items: Item[];
  /** Something of the list is being written. */
  busy: boolean;
  isDirty: boolean;
  /** The form for a new record; null while it is closed. */
  added: OpenForm<Draft> | null;
  /** The form of the open record. */
  edited: (OpenForm<Draft> & { id: Id }) | null;
  /** For what is saved by itself in a record's card: give it `inside.tell`, and its unsaved texts count too. */
  inside: Inside;
  /** The record that was made last, so that its place in the list shows. */
  madeId: Id | null;
  /** Opens the form for a new record. */
  add: () => void;
  cancelAdd: () => void;
  /** Opens a record's form, or closes it; both ask before an unsaved text goes. */
  open: (item: Item) => void;
  collapse: () => void;
  /** Opens the form, or closes it and says that a change was not saved. */
  toggle: (item: Item) => void;
  cancelEdit: () => void;
  create: () => Promise<void>;
  /** `also`: what the pressed button changes along with the whole text. `told`: what to say then. */
  save: (also?: Partial<Item>, told?: string) => Promise<void>;
  /** For what is changed by one press. `told`: what to say then; null says nothing. Answers whether it was saved. */
  write: (item: Item, changes: Partial<Item> & { seen?: unknown }, told?: string | null) => Promise<boolean>;
  /** For any other write, unless one runs already. Answers whether it was saved. */
  run: (work: () => Promise<unknown>) => Promise<boolean>;
  /**
   * For a picture that has arrived: its record gets it also while something else is being written. Answers what is known of
   * the record now, and throws what failed.
   */
  attach: (id: Id, changes: Partial<Item>) => Promise<Partial<Item>>;
};

const NEW = "new";

export function useContentList<Item extends Listed, Draft extends object>(
  kind: ContentKind<Item, Draft>,
  onDirtyChange?: OnDirtyChange,
): ContentList<Item, Draft> {
  const { path, entity, patch, empty, draftOf, fieldsOf, isFilled, staysOpen, addsBeside } = kind;
  const { t: words, showToast, showFailure } = useStaff();
  const t = useSiteTexts();
  const read = useSiteRead<Item[]>(path);
  const edits = useEdits<Draft>(`edited ${path}`);
  const adds = useEdits<Draft>(`added ${path}`);
  const quick = useGuardedWrite();
  const askFirst = useAskFirst();
  const inside = useInside();
  const tell = useWhyNotSaved();
  const [madeId, noteMade] = useState<Id | null>(null);
  const items = [...(read.value ?? [])].sort((one, other) => one.sortOrder - other.sortOrder);
  const busy = quick.busy || edits.busy || adds.busy;
  const isEditDirty = isUnsaved(edits.open);
  const isAddDirty = isUnsaved(adds.open);
  const left = [...Object.values(edits.left), ...Object.values(adds.left)];
  const isDirty = isEditDirty || isAddDirty || left.some(isUnsaved) || inside.isDirty;
  /** Closing the open record would lose something. */
  const isCardDirty = (isEditDirty && !edits.busy) || (staysOpen === true && inside.isDirty);

  /** A text that is being written is kept until it is saved. */
  const closeEdit = () => {
    if (staysOpen) inside.discard();
    if (edits.busy) edits.leave();
    else if (edits.open) edits.forget(edits.open.key);
  };
  const closeAdd = () => (adds.busy ? adds.leave() : adds.forget(NEW));

  const discard = () => {
    closeEdit();
    closeAdd();
    inside.discard();
    for (const key of Object.keys(edits.left)) edits.forget(key);
  };
  useTellDirty(isDirty, discard, onDirtyChange);

  // An open form in which nothing is typed follows its record, as when an earlier version was brought back.
  const opened = items.find(({ id }) => id === edits.open?.key);
  const standing = opened && JSON.stringify(draftOf(opened));
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a change of the record matters
  useEffect(() => {
    if (!opened || isEditDirty || edits.busy) return;
    edits.forget(opened.id);
    edits.start(opened.id, draftOf(opened));
  }, [standing]);

  /** Answers the record as it is stored. */
  const change = async (id: Id, changes: object, isAtOnce = false): Promise<Item> => ({
    ...(items.find((item) => item.id === id) as Item),
    ...(await (isAtOnce ? changeAtOnce : changeRecord)<Item>({ path, entity, patch, id }, changes)),
  });

  async function run(work: () => Promise<unknown>): Promise<boolean> {
    if (busy) return false;
    const isSaved = await quick.save(work, tell);
    // Perhaps only the answer was lost.
    if (!isSaved) void read.reload();
    return isSaved;
  }

  async function write(
    item: Item,
    changes: Partial<Item> & { seen?: unknown },
    told: string | null = t.webSaved,
  ): Promise<boolean> {
    const isSaved = await run(() => changeAtOnce<Item>({ path, entity, patch, id: item.id }, changes));
    if (isSaved && told !== null) showToast(told);
    return isSaved;
  }

  async function attach(id: Id, changes: Partial<Item>): Promise<Partial<Item>> {
    try {
      return await changeAtOnce<Item>({ path, entity, patch, id }, changes);
    } catch (error) {
      void read.reload();
      throw error;
    }
  }

  async function save(also?: Partial<Item>, told = t.webSaved): Promise<void> {
    const { open } = edits;
    if (!open || busy) return;
    if (!isFilled(open.fields, false)) return showFailure(t.webSaveFailed);
    const known = knownIn(open).map(fieldsOf);
    const fields = fieldsOf(open.fields);
    // Whoever publishes a text has read all of it. So it is refused if a colleague has changed any part meanwhile.
    const sent = also ? fields : changesSince(known, fields);
    const changes = { ...withSeen(sent, known), ...also };
    let stored = open.fields;
    const isSaved = await edits.save(async () => {
      if (Object.keys(sent).length === 0) return;
      try {
        stored = draftOf(await change(open.key, changes, also !== undefined));
      } catch (error) {
        throw asDraft(error, draftOf);
      }
    }, tell);
    // Perhaps only the answer was lost, and the button has to do the opposite now.
    if (!isSaved && also) void read.reload();
    if (!isSaved) return;
    const wasLeft = !edits.isOpen(open.key);
    edits.forget(open.key);
    if (staysOpen && !wasLeft) edits.start(open.key, stored);
    showToast(told);
  }

  async function create(): Promise<void> {
    const { open } = adds;
    if (!open || busy) return;
    if (!isFilled(open.fields, true)) return showFailure(t.webSaveFailed);
    let made: Item | null = null;
    const isSaved = await adds.save(async () => {
      made = await open.reference.save(
        fieldsOf(open.fields),
        (fields) => sendSiteContent<Item>("POST", path, fields),
        change,
      );
      if (!made) throw new Error(`POST ${path} → no answer`);
      const item = made;
      changeSiteRead<Item[]>(path, (all) => withItem(all, item));
      noteRevised(entity);
    }, tell);
    if (!isSaved || !made) return;
    const { id } = made as Item;
    const wasLeft = !adds.isOpen(NEW);
    adds.forget(NEW);
    noteMade(id);
    if (staysOpen && !wasLeft) edits.start(id, draftOf(made));
    showToast(t.webSaved);
  }

  const start = (item: Item) =>
    askFirst(isCardDirty || (!addsBeside && isAddDirty && !adds.busy), () => {
      closeEdit();
      if (!addsBeside) closeAdd();
      edits.start(item.id, draftOf(item));
    });

  return {
    read,
    items,
    busy,
    isDirty,
    inside,
    madeId,
    added: adds.open && { draft: adds.open.fields, change: adds.type, isSaving: adds.busy },
    edited: edits.open && {
      id: edits.open.key,
      draft: edits.open.fields,
      change: edits.type,
      isSaving: edits.busy,
    },
    add: () =>
      askFirst(!addsBeside && isCardDirty, () => {
        if (!addsBeside) closeEdit();
        adds.start(NEW, empty);
      }),
    cancelAdd: closeAdd,
    open: start,
    collapse: () => askFirst(isCardDirty, closeEdit),
    toggle: (item) =>
      toggleEdit({
        alreadyOpen: edits.open?.key === item.id,
        dirty: isEditDirty && !edits.busy,
        close: closeEdit,
        open: () => start(item),
        notifyDiscarded: () => showToast(words.editDiscarded),
      }),
    cancelEdit: closeEdit,
    create,
    save,
    write,
    run,
    attach,
  };
}

const isUnsaved = (edit: { fields: object; from: object } | null) =>
  edit !== null && !isSame(edit.fields, edit.from);

/** A colleague was faster. The form compares what they wrote with what stands in it, so it needs that in its own terms. */
function asDraft<Item, Draft extends object>(error: unknown, draftOf: (item: Item) => Draft): unknown {
  const present = changedMeanwhile<Item>(error);
  if (!present) return error;
  const { cause, message } = error as Error & { cause: object };
  return new Error(message, { cause: { ...cause, present: draftOf(present) } });
}
