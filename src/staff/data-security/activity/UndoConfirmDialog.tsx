// Asks before an entry of the activity log is undone.
import type { ActivityEntry } from "../../../data/records/administration.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ACTIVITY_TEXTS } from "./activity-texts.ts";
import { describeActivity, type StaffNames } from "./describe-activity.ts";
import { withIsolated } from "./isolated-text.tsx";
import styles from "./UndoConfirmDialog.module.css";

/**
 * A fixed id is enough because the card shows at most one of these dialogs at a time.
 */
const TITLE_ID = "activity-undo-title";

type UndoConfirmDialogProps = {
  entry: ActivityEntry;
  names: StaffNames;
  /** While the entry is being undone, the dialog stays. */
  busy: boolean;
  /**
   * Only reports the press. The caller sends the undo and removes the dialog once the outcome is
   * known.
   */
  onConfirm: () => void;
  onCancel: () => void;
};

/**
 * Builds the sentence just as the row does, so people confirm the change in the words they have
 * read. An entry with lacksNumbers gets one more line, saying that the price and the duration stay
 * as they are.
 */
export function UndoConfirmDialog({ entry, names, busy, onConfirm, onCancel }: UndoConfirmDialogProps) {
  const { lang } = useStaff();
  const texts = ACTIVITY_TEXTS[lang];
  // The heading takes the first focus, for which it needs the tabIndex. While busy, both buttons
  // are disabled, so a second press can't confirm again.
  return (
    <Layer
      kind="dialog"
      className={styles.panel}
      aria-labelledby={TITLE_ID}
      onClose={onCancel}
      busy={busy}
      data-activity-undo-confirm=""
    >
      <h2 id={TITLE_ID} tabIndex={-1} data-first-focus="">
        {texts.undoConfirmTitle}
      </h2>
      <p className={styles.sentence}>{withIsolated(describeActivity(entry, lang, names).sentence)}</p>
      <p>{texts.undoConfirmBody}</p>
      {entry.lacksNumbers && <p data-activity-undo-partly="">{texts.undoLacksNumbers}</p>}
      <div className={styles.buttons}>
        <button
          type="button"
          data-btn="solid"
          disabled={busy}
          onClick={onConfirm}
          data-activity-undo-confirm-go=""
        >
          {busy ? texts.undoing : texts.undoConfirmGo}
        </button>
        <button type="button" data-btn="back" disabled={busy} onClick={onCancel} data-activity-undo-cancel="">
          {texts.undoConfirmCancel}
        </button>
      </div>
    </Layer>
  );
}
