// Text is edited where it stands: a field with ✓ and ✕ beside it, or a growing text area with its buttons below.
import { type ComponentProps, type KeyboardEvent, type MouseEvent, useLayoutEffect, useRef } from "react";
import { AutoGrowTextarea } from "../../kit/AutoGrowTextarea.tsx";
import { useRevealFocusedOnKeyboard } from "../../kit/keyboard/use-reveal-focused.ts";
import type { Marks } from "../../kit/marks.ts";
import { isSecondPress } from "../../kit/second-press.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { GlyphButton } from "../../workspace/glyphs/GlyphButton.tsx";
import { glyphField, placeCursor } from "../../workspace/glyphs/glyph-field.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./InlineEdit.module.css";
import "./tap44.css";

const COPY = {
  en: {
    changed: "A colleague has changed this meanwhile:",
    emptied: "A colleague has removed this text meanwhile.",
    replace: "Save again to replace it.",
    replaceNothing: "Save again to keep yours.",
  },
  ar: {
    changed: "عدّل أحد زملائك هذا النص قبل أن تحفظ:",
    emptied: "حذف أحد زملائك هذا النص قبل أن تحفظ.",
    replace: "احفظ مرة أخرى ليحلّ نصّك محلّه.",
    replaceNothing: "احفظ مرة أخرى للإبقاء على نصّك.",
  },
};

/** Before the name of a text, for the button that opens its editor. */
export const EDIT = { en: "Edit: ", ar: "تعديل: " };

/** What that button shows while there is no text. */
export const NO_TEXT = {
  en: "Nothing recorded yet — click to add.",
  ar: "لا شيء مُسجّل بعد — اضغط للإضافة.",
};

type Editing = {
  value: string;
  onChange: (text: string) => void;
  onSave: () => void;
  onCancel: () => void;
  /** It is being saved. */
  busy?: boolean;
  /** What a colleague has written meanwhile. The next save replaces it. */
  theirs?: string;
};

type InlineInputProps = Editing &
  Marks &
  SaveCancelProps &
  Pick<ComponentProps<"input">, "placeholder" | "inputMode" | "type" | "dir" | "list" | "maxLength"> & {
    /** What the field is called. */
    label: string;
  };

/** The second click of a double click must not replace a colleague's text that came up after the first. */
const onOnePress = (save: () => void) => (event: MouseEvent) => {
  if (!isSecondPress(event)) save();
};

/** For the key presses of a field of one line. */
export const onEnterOrEscape = (save: () => void, cancel: () => void) => (event: KeyboardEvent) => {
  if (event.nativeEvent.isComposing || event.repeat) return;
  if (event.key === "Enter") save();
  else if (event.key === "Escape") cancel();
  else return;
  event.preventDefault();
  event.stopPropagation();
};

/** Enter saves and Escape cancels. */
export function InlineInput(props: InlineInputProps) {
  const { value, onChange, onSave, onCancel, busy, theirs, label, saveMarks, cancelMarks, ...input } = props;
  const field = useRef<HTMLInputElement>(null);
  const reveal = useRevealFocusedOnKeyboard(field);

  return (
    <span className={styles.inline}>
      <input
        dir="auto"
        {...input}
        {...reveal}
        ref={field}
        data-field=""
        // biome-ignore lint/a11y/noAutofocus: the person has just pressed the text that they want to change
        autoFocus
        aria-label={label}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={onEnterOrEscape(onSave, onCancel)}
      />
      <SaveCancel busy={busy} onSave={onSave} onCancel={onCancel} {...{ saveMarks, cancelMarks }} />
      <ColleaguesText text={theirs} />
    </span>
  );
}

type SaveCancelProps = Pick<Editing, "onSave" | "onCancel" | "busy"> & {
  /** Data attributes of the two buttons. */
  saveMarks?: Marks;
  cancelMarks?: Marks;
};

/** ✓ and ✕, beside the field or fields that they are for. */
export function SaveCancel({ onSave, onCancel, busy, saveMarks, cancelMarks }: SaveCancelProps) {
  const { t } = useStaff();
  return (
    <>
      <button
        type="button"
        className={styles.yes}
        aria-label={t.save}
        title={t.save}
        aria-busy={busy}
        disabled={busy}
        onClick={onOnePress(onSave)}
        {...saveMarks}
      >
        ✓
      </button>
      <button
        type="button"
        className={styles.no}
        aria-label={t.cancel}
        title={t.cancel}
        onClick={onCancel}
        {...cancelMarks}
      >
        ✕
      </button>
    </>
  );
}

type InlineTextProps = Editing &
  Marks & {
    label: string;
    placeholder?: string;
    minRows?: number;
    /** The word on the button that saves; "Save" when left out. */
    saveLabel?: string;
    /** False when a field before it takes the focus. */
    autoFocus?: boolean;
    /** Has to be unique on the screen. "edit" is the chart's one editor. */
    glyphId?: string;
    saveMarks?: Marks;
    cancelMarks?: Marks;
  };

export function InlineText(props: InlineTextProps) {
  const {
    value,
    onChange,
    onSave,
    onCancel,
    busy,
    theirs,
    label,
    saveLabel,
    glyphId = "edit",
    minRows = 3,
    autoFocus = true,
    ...rest
  } = props;
  const { saveMarks, cancelMarks, ...area } = rest;
  const { t } = useStaff();
  const field = useRef<HTMLTextAreaElement>(null);
  // Somebody who opens a text writes on. The browser puts the cursor before it.
  useLayoutEffect(() => {
    if (autoFocus && field.current) placeCursor(field.current, field.current.value.length);
  }, [autoFocus]);
  return (
    <div className={styles.text}>
      <AutoGrowTextarea
        ref={field}
        dir="auto"
        {...area}
        {...glyphField(glyphId)}
        data-field=""
        autoFocus={autoFocus}
        aria-label={label}
        minRows={minRows}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
      <ColleaguesText text={theirs} />
      <div className={styles.buttons}>
        <GlyphButton field={glyphId} />
        <button
          type="button"
          data-btn="solid"
          aria-busy={busy}
          disabled={busy}
          onClick={onOnePress(onSave)}
          {...saveMarks}
        >
          ✓ {saveLabel ?? t.save}
        </button>
        <button type="button" data-btn="danger" onClick={onCancel} {...cancelMarks}>
          {t.cancel}
        </button>
      </div>
    </div>
  );
}

/** Stands beside the editor, so that nobody replaces what they have not read. */
function ColleaguesText({ text }: { text?: string }) {
  const copy = COPY[useStaff().lang];
  if (text === undefined) return null;
  const isEmpty = text.trim() === "";
  return (
    <span className={styles.theirs} role="alert">
      {isEmpty ? copy.emptied : copy.changed}
      {!isEmpty && <strong {...AUTO_DIR}>{text}</strong>}
      {isEmpty ? copy.replaceNothing : copy.replace}
    </span>
  );
}
