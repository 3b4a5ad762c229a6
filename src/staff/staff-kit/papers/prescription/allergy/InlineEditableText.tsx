// A text that is edited in the middle of a sentence, and wraps with it. What is typed is one line of plain text.
import { useLayoutEffect, useRef } from "react";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import styles from "./InlineEditableText.module.css";

type InlineEditableTextProps = { value: string; onChange: (value: string) => void; label: string };

export function InlineEditableText({ value, onChange, label }: InlineEditableTextProps) {
  const { isAr } = useStaff();
  const run = useRef<HTMLSpanElement>(null);

  // Only for a text from elsewhere. To write what was just typed would move the caret and forget what can be undone.
  useLayoutEffect(() => {
    if (run.current && run.current.textContent !== value) run.current.textContent = value;
  }, [value]);

  return (
    // biome-ignore lint/a11y/useSemanticElements: a field can't wrap with the sentence around it
    <span
      ref={run}
      className={styles.run}
      role="textbox"
      tabIndex={0}
      aria-label={label}
      dir={value.trim() ? "auto" : isAr ? "rtl" : "ltr"}
      contentEditable
      suppressContentEditableWarning
      onInput={(event) => onChange(event.currentTarget.textContent ?? "")}
      onKeyDown={(event) => {
        if (event.key === "Enter") event.preventDefault();
      }}
      onPaste={(event) => {
        event.preventDefault();
        const pasted = event.clipboardData.getData("text/plain").replace(/\s*[\r\n]+\s*/g, " ");
        // The only way to insert a text that can be undone.
        document.execCommand("insertText", false, pasted);
      }}
      data-rx-edit="1"
    />
  );
}
