// The frame of the card's two forms: a grid of fields, and the buttons below it.

import type { ReactNode } from "react";
import { Icon } from "../../../../kit/Icon.tsx";
import { openedIntoView } from "../../../../kit/into-view.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./Form.module.css";

type FrameProps = { busy: boolean; onSave: () => void; onCancel: () => void };

export type FormOf<Fields> = FrameProps & {
  fields: Fields;
  onChange: (changes: Partial<Fields>) => void;
};

type FormProps = FrameProps & { saveLabel: string; saveRole: string; children: ReactNode };

export function Form({ busy, onSave, onCancel, saveLabel, saveRole, children }: FormProps) {
  const { t } = useStaff();
  return (
    // Disabled during a save, because the form closes after it.
    <fieldset ref={openedIntoView} className={styles.form} disabled={busy}>
      <div className={styles.fields}>{children}</div>
      <div className={styles.buttons}>
        <button type="button" data-btn="solid" data-role={saveRole} aria-busy={busy} onClick={onSave}>
          <Icon name="tick" /> {saveLabel}
        </button>
        <button type="button" data-btn="back" onClick={onCancel}>
          {t.cancel}
        </button>
      </div>
    </fieldset>
  );
}
