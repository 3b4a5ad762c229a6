// Saves each text of a patient's file as soon as somebody leaves its field: nobody may take a text for saved that only
// this page has. What can't be saved stays in its field and says so.
import { useRef } from "react";
import { onBackOnline } from "../../../data/offline/back-online.ts";
import { withinLimit } from "../../../data/offline/writes/answer-limit.ts";
import { inTurn } from "../../../data/offline/writes/in-turn.ts";
import { untilForgotten } from "../../../data/page-memory.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import { useOnHidden } from "../../../kit/use-on-hidden.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { UNDO } from "../../workspace/undo.ts";
import type { FieldEditor, FieldNotice } from "./field-editor.ts";
import { useTellAbout } from "./use-tell-about.ts";

const COPY = {
  en: {
    saved: "Saved",
    both: "Saved. A colleague has written there too: please read both texts.",
    theirs: "Not saved yet: a colleague has changed this text meanwhile.",
  },
  ar: {
    saved: "تم الحفظ",
    both: "تم الحفظ. كتب أحد زملائك في الحقل نفسه أيضاً، فراجع النصّين.",
    theirs: "لم يُحفظ بعد: عدّل أحد زملائك هذا النص في هذه الأثناء.",
  },
};

/** The texts that a screen lets people edit, by the keys of their fields. */
export type StoredTexts = {
  /** What the person sees of it; undefined while its record isn't read. */
  textOf: (key: string) => string | undefined;
  /** Why the text can't be stored in this field; null when it can. With `isUseless` the stored text comes back. */
  faultOf: (key: string, text: string) => { why: string; isUseless?: boolean } | null;
  /**
   * `known`: the texts that the person knows. Answers null, what to tell them in place of "Saved", or what to tell them of a
   * colleague's text.
   */
  save: (key: string, text: string, known: readonly string[]) => Promise<FieldNotice | string | null>;
};

type Field = {
  /** What was typed, or proposed. Without it the field shows the stored text. */
  text?: string;
  /** What the field said before that or when it was last saved, and what was sent since without success. */
  known: readonly string[];
  /** Typed on since it was last sent. */
  isTyped?: boolean;
  isLeft?: boolean;
  isSaving?: boolean;
  /** No answer came. It is sent again once the clinic can be reached. */
  isUnsent?: boolean;
  notice?: FieldNotice;
};

const NOT_SAVED = { kind: "unsaved", why: "" } as const;
const NONE: Readonly<Record<string, Field>> = {};

/** `part` names the draft where a screen has another editor too. */
export function useFieldEditor(
  patientId: Id,
  patient: Read<Patient>,
  texts: StoredTexts,
  part = "field",
): FieldEditor {
  const { lang, t, showToast } = useStaff();
  const [fields, setFields, read] = useDraft(part, NONE, (all) => !Object.values(all).every(isDone));
  const { tellAbout, closeFailure } = useTellAbout(patient);
  /** Whether the last message named texts that aren't saved. */
  const isToldUnsaved = useRef(false);
  /** For saves that begin after a newer render. */
  const latest = useRef(texts);
  latest.current = texts;

  const change = (key: string, changes: Partial<Field>) =>
    setFields((now) => (now[key] ? { ...now, [key]: { ...now[key], ...changes } } : now));
  const close = (key: string) => setFields(({ [key]: _closed, ...others }) => others);
  const storedText = (key: string) => latest.current.textOf(key) ?? "";
  /** Nobody types over a text that isn't read: such a field opens once it is. */
  const isOpen = (key: string) =>
    key in fields && (fields[key]?.text !== undefined || texts.textOf(key) !== undefined);

  function open(key: string, field?: Field): void {
    for (const other of Object.keys(read())) if (other !== key) leave(other);
    setFields((now) => ({ ...now, [key]: field ?? { ...(now[key] ?? { known: [] }), isLeft: false } }));
  }

  function type(key: string, text: string): void {
    const { text: before, known = [] } = read()[key] ?? {};
    const seen = before === undefined ? [storedText(key)] : known;
    change(key, { text, known: seen, isTyped: true, isLeft: false });
  }

  /**
   * What nobody has typed since stays: a proposal, or a text that wasn't saved. `hasRead`: the person was in the field when
   * it gave its notice.
   */
  function leave(key: string, hasRead = false): void {
    const field = read()[key];
    if (!field) return;
    if (field.isTyped) finish(key);
    else if (field.isSaving) change(key, { isLeft: true });
    else if (!isDone(field)) change(key, { isLeft: true, notice: field.notice ?? NOT_SAVED });
    else if (hasRead || !field.notice) close(key);
  }

  /** What is typed while the text is being saved, and left, is saved when that has ended. */
  function finish(key: string, isLeft = true): void {
    const { isSaving, isTyped } = read()[key] ?? {};
    change(key, { isTyped: false, isLeft, isSaving: true });
    if (!isSaving || isTyped) void inTurn(`text ${patientId} ${key}`, () => save(key));
  }

  /** For "Save" alone: whoever only leaves the field may not have read the colleague's text that it shows. */
  function replaceTheirs(key: string): void {
    const { notice, known = [] } = read()[key] ?? {};
    if (notice?.kind === "theirs") change(key, { known: [...known, notice.text] });
    finish(key);
  }

  /** One message replaces another, so each names all texts that aren't saved. */
  function tellUnsaved(why: string): void {
    const now = read();
    const typed = unsavedIn(now).map((key) => now[key]?.text ?? "");
    tellAbout(typed, why);
    isToldUnsaved.current = true;
  }

  /** Once all texts are saved or dropped, that message doesn't hold any more. */
  function untellUnsaved(): void {
    if (isToldUnsaved.current && unsavedIn(read()).length === 0) closeFailure();
  }

  async function save(key: string): Promise<void> {
    const field = read()[key];
    if (!field) return;
    const { text, known } = field;
    if (text === undefined || isDone(field)) return close(key);
    const fault = latest.current.faultOf(key, text);
    if (fault) {
      const { why, isUseless } = fault;
      change(key, { isSaving: false, notice: { kind: isUseless ? "refused" : "unsaved", why } });
      tellUnsaved(why);
      if (isUseless) change(key, { text: undefined });
      return;
    }
    change(key, { isSaving: true, isUnsent: false, notice: undefined });
    try {
      const saving = latest.current.save(key, text, known);
      const answer = await withinLimit(saving, "the text was not saved in time");
      if (typeof answer === "string") settle(key, text, null, answer);
      else settle(key, text, answer);
    } catch (error) {
      const isUnsent = isRetryable(statusOf(error));
      change(key, { isSaving: false, isUnsent, known: [...known, text], notice: NOT_SAVED });
      if (isUnsent) sendAgainLater(key);
      tellUnsaved(whyNotSaved(error, lang, t.staffSaveFailed));
    }
  }

  function settle(key: string, sent: string, notice: FieldNotice | null, told = COPY[lang].saved): void {
    const { text, isLeft } = read()[key] ?? {};
    const isTypedOn = text !== sent;
    if (notice?.kind === "theirs") {
      change(key, { isSaving: false, notice });
      tellUnsaved(COPY[lang].theirs);
      return;
    }
    untellUnsaved();
    if (notice) {
      tellAbout(sent, COPY[lang].both);
      isToldUnsaved.current = false;
    } else showToast(told);
    if (isTypedOn) change(key, { isSaving: false, known: [sent] });
    else if (notice) change(key, { isSaving: false, notice, text: undefined });
    else if (isLeft) close(key);
    else change(key, { isSaving: false, known: [sent] });
  }

  /** Also when the file has been left. */
  function sendAgainLater(key: string): void {
    const end = onBackOnline(() => {
      end();
      const { isUnsent, isLeft } = read()[key] ?? {};
      if (isUnsent) finish(key, isLeft);
    });
    untilForgotten().addEventListener("abort", end);
  }

  function cancel(key: string): void {
    const field = read()[key];
    close(key);
    untellUnsaved();
    if (!field || isDone(field) || (field.isSaving && !field.isTyped)) return;
    const run = () => open(key, { ...field, isSaving: false, isLeft: false });
    showToast(t.editDiscarded, { label: UNDO[lang], run });
  }

  useOnHidden(() => {
    // Somebody who has emptied a field may be about to write it anew.
    for (const [key, { isTyped, text }] of Object.entries(read()))
      if (isTyped && text?.trim()) finish(key, false);
  });

  return {
    editing: isOpen,
    unsaved: unsavedIn(fields),
    startEdit: open,
    toggleEditField: (key) => (key in fields ? cancel(key) : open(key)),
    fillIn: (key, text) => open(key, { text, known: [storedText(key)] }),
    forget: close,
    field: (key) => ({
      name: key,
      value: fields[key]?.text ?? storedText(key),
      busy: fields[key]?.isSaving ?? false,
      autoFocus: !fields[key]?.isLeft,
      notice: fields[key]?.notice,
      onChange: (text) => type(key, text),
      onSave: () => replaceTheirs(key),
      onCancel: () => cancel(key),
      onFocus: () => change(key, { isLeft: false }),
      onLeave: (hasRead) => leave(key, hasRead),
    }),
  };
}

/** The clinic has this text, as far as this page knows. */
const isDone = ({ text, known }: Field): boolean =>
  text === undefined || (known.length === 1 && known[0] === text);

const unsavedIn = (fields: Readonly<Record<string, Field>>): string[] =>
  Object.keys(fields).filter((key) => fields[key]?.notice && !isDone(fields[key]));
