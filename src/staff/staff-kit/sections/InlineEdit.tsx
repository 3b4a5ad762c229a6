// Text is edited where it stands: a field with ✓ and ✕ beside it, or a growing text area with its buttons below.

import {
  type ComponentProps,
  type KeyboardEvent,
  type MouseEvent,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { AutoGrowTextarea } from "../../../kit/AutoGrowTextarea.tsx";
import { afterPress } from "../../../kit/after-press.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useRevealFocusedOnKeyboard } from "../../../kit/keyboard/use-reveal-focused.ts";
import type { Marks } from "../../../kit/marks.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { GlyphButton } from "../../workspace/glyphs/GlyphButton.tsx";
import { glyphField, placeCursor } from "../../workspace/glyphs/glyph-field.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { EditedField, FieldNotice } from "./field-editor.ts";
import styles from "./InlineEdit.module.css";
import "./tap44.css";

const COPY = {
  en: {
    changed: "A colleague has changed this meanwhile:",
    emptied: "A colleague has removed this text meanwhile.",
    replace: "Save again to replace it.",
    replaceNothing: "Save again to keep yours.",
    both: "A colleague has written here too. Both texts are saved: please read them.",
    unsaved: "Not saved yet",
  },
  ar: {
    changed: "عدّل أحد زملائك هذا النص قبل أن تحفظ:",
    emptied: "حذف أحد زملائك هذا النص قبل أن تحفظ.",
    replace: "احفظ مرة أخرى ليحلّ نصّك محلّه.",
    replaceNothing: "احفظ مرة أخرى للإبقاء على نصّك.",
    both: "كتب أحد زملائك هنا أيضاً، وحُفظ النصّان معاً. راجعهما.",
    unsaved: "لم يُحفظ بعد",
  },
};

/** Before the name of a text, for the button that opens its editor. */
export const EDIT = { en: "Edit: ", ar: "تعديل: " };

/** What that button shows while there is no text. */
export const NO_TEXT = {
  en: "Nothing recorded yet — click to add.",
  ar: "لا شيء مُسجّل بعد — اضغط للإضافة.",
};

/** A form hands in the first four; a text that is saved when it is left comes with all of `EditedField`. */
type Editing = Pick<EditedField, "value" | "onChange" | "onSave" | "onCancel"> & Partial<EditedField>;

/** Marks the editor, and tells when somebody has left it. */
export function useLeaving({ name, notice, onFocus, onLeave }: Partial<EditedField>) {
  const latest = useRef(onLeave);
  latest.current = onLeave;
  const look = useCallback(
    (hasRead: boolean) =>
      afterPress(() => {
        // The same field may be open in two places, and the palette of symbols writes into it.
        const place = document.activeElement?.closest<HTMLElement>("[data-editor], #glyph-pop");
        if (!place || (place.dataset.editor ?? name) !== name) latest.current?.(hasRead);
      }),
    [name],
  );
  useEffect(() => (name === undefined ? undefined : () => look(false)), [name, look]);
  return name === undefined ? {} : { "data-editor": name, onFocus, onBlur: () => look(notice !== undefined) };
}

type InlineInputProps = Editing &
  Marks &
  SaveCancelProps &
  Pick<ComponentProps<"input">, "placeholder" | "inputMode" | "type" | "dir" | "list" | "maxLength"> & {
    /** What the field is called. */
    label: string;
  };

/**
 * For the button that saves. The second click of a double click must not replace a colleague's text that came up after the
 * first. While the save runs the button keeps the focus: without it, somebody who is still here would seem to have left.
 */
const saveButton = (save: () => void, busy = false) => ({
  "aria-busy": busy,
  "aria-disabled": busy,
  onClick: (event: MouseEvent) => {
    if (!busy && !isSecondPress(event)) save();
  },
});

const onEscape = (cancel: () => void) => (event: KeyboardEvent) => {
  if (event.key !== "Escape" || event.nativeEvent.isComposing) return;
  event.stopPropagation();
  cancel();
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
  const { value, onChange, onSave, onCancel, busy, notice, label, saveMarks, cancelMarks, ...rest } = props;
  const { name: _name, onFocus: _onFocus, onLeave: _onLeave, autoFocus = true, ...input } = rest;
  const field = useRef<HTMLInputElement>(null);
  const reveal = useRevealFocusedOnKeyboard(field);
  const leaving = useLeaving(props);

  return (
    <span className={styles.inline} {...leaving}>
      <input
        dir="auto"
        {...input}
        {...reveal}
        ref={field}
        data-field=""
        // biome-ignore lint/a11y/noAutofocus: the person has just pressed the text that they want to change
        autoFocus={autoFocus}
        aria-label={label}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={onEnterOrEscape(onSave, onCancel)}
      />
      <SaveCancel busy={busy} onSave={onSave} onCancel={onCancel} {...{ saveMarks, cancelMarks }} />
      <Notice notice={notice} />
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
        {...saveButton(onSave, busy)}
        {...saveMarks}
      >
        <Icon name="tick" />
      </button>
      <button
        type="button"
        className={styles.no}
        aria-label={t.cancel}
        title={t.cancel}
        onClick={onCancel}
        {...cancelMarks}
      >
        <Icon name="cross" />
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
    notice,
    label,
    saveLabel,
    glyphId = "edit",
    minRows = 3,
    autoFocus = true,
    ...rest
  } = props;
  const { saveMarks, cancelMarks, name, onFocus: _onFocus, onLeave: _onLeave, ...area } = rest;
  const { t } = useStaff();
  const leaving = useLeaving(props);
  const field = useRef<HTMLTextAreaElement>(null);
  const [isOpened] = useState(autoFocus);
  // Somebody who opens a text writes on. The browser puts the cursor before it.
  useLayoutEffect(() => {
    if (isOpened && field.current) placeCursor(field.current, field.current.value.length);
  }, [isOpened]);
  return (
    <div className={styles.text} {...leaving}>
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
        onKeyDown={name === undefined ? undefined : onEscape(onCancel)}
      />
      <Notice notice={notice} />
      <div className={styles.buttons}>
        <GlyphButton field={glyphId} />
        <button type="button" data-btn="solid" {...saveButton(onSave, busy)} {...saveMarks}>
          <Icon name="tick" /> {saveLabel ?? t.save}
        </button>
        <button type="button" data-btn="back" onClick={onCancel} {...cancelMarks}>
          {t.cancel}
        </button>
      </div>
    </div>
  );
}

/** Stands beside the editor, so that nobody replaces what they have not read, or takes a text for saved. */
function Notice({ notice }: { notice?: FieldNotice }) {
  const copy = COPY[useStaff().lang];
  if (!notice) return null;
  const { kind } = notice;
  const theirs = kind === "theirs" ? notice.text.trim() : "";
  return (
    <span className={styles.notice} role="alert" data-notice={kind}>
      {kind === "unsaved" && <b>{copy.unsaved}</b>}
      {"why" in notice && notice.why}
      {kind === "both" && copy.both}
      {kind === "theirs" && (theirs ? copy.changed : copy.emptied)}
      {theirs && <strong {...AUTO_DIR}>{theirs}</strong>}
      {kind === "theirs" && (theirs ? copy.replace : copy.replaceNothing)}
    </span>
  );
}
