/*
 * A toggle for the ledger's edit mode that keeps no state of its own: it reads `mxEditMode` from
 * the editor it is given and calls `toggleMxEdit`, so the icon, the label and `data-on` change
 * together.
 */
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "../sections/pill.module.css";
import "../sections/tap44.css";
import type { MxEditor } from "./use-mx-editor.ts";

const COPY = { en: { edit: "Edit", done: "Done" }, ar: { edit: "تعديل", done: "تم" } };

/** Shows and hides what changes the ledger. */
export function MxEditPill({ ed }: { ed: MxEditor }) {
  const { lang } = useStaff();
  return (
    <button
      type="button"
      className={styles.pill}
      data-tap44=""
      data-on={ed.mxEditMode || undefined}
      onClick={ed.toggleMxEdit}
    >
      <Icon name={ed.mxEditMode ? "tick" : "pencil"} /> {ed.mxEditMode ? COPY[lang].done : COPY[lang].edit}
    </button>
  );
}
