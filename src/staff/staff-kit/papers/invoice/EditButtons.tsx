// In the card above the invoice: begins and ends the correction of its items.

import { flushSync } from "react-dom";
import { Icon } from "../../../../kit/Icon.tsx";
import { isSecondPress } from "../../../../kit/second-press.ts";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { PriceQuestion } from "../../ledger/PriceQuestion.tsx";
import { PaperChoice, PaperChoices, PaperHint } from "../frame/PaperActions.tsx";
import styles from "./InvoiceSheet.module.css";
import type { ItemEdits } from "./use-item-edits.ts";

/**
 * Shows either the pencil or the pair that saves and cancels, by `edits.isEditing`. The fields
 * themselves stand in the invoice's table and share the same `edits`.
 */
export function EditButtons({ edits }: { edits: ItemEdits }) {
  const { t } = useStaff();
  // The pencil leaves the page while items are edited, so this ref gets a new element when editing
  // ends.
  const opener = useFocusBack(edits.isEditing);

  function goToFields(): void {
    // Without flushSync the fields wouldn't be on the page yet when the next line looks for them,
    // and nothing would get the focus.
    flushSync(edits.start);
    // The first match is the name of the first item. An invoice without items has no such field,
    // and the focus stays where it is.
    document.querySelector<HTMLElement>("[data-inv-edit-name]")?.focus();
  }

  if (!edits.isEditing) {
    return (
      <PaperChoices>
        <PaperChoice ref={opener} onPress={goToFields} data-inv-edit-toggle="">
          <Icon name="pencil" /> {t.printEdit}
        </PaperChoice>
      </PaperChoices>
    );
  }
  // Saving needs a change, and both buttons are locked while it runs. A press that isSecondPress
  // recognises never reaches `leave`.
  return (
    <div className={styles.editing}>
      <button
        type="button"
        data-btn="solid"
        data-inv-edit-save=""
        disabled={edits.busy || !edits.isUnsaved}
        aria-busy={edits.busy}
        onClick={edits.save}
      >
        <Icon name="tick" /> {edits.busy ? t.printEditSaving : t.printEditSave}
      </button>
      <button
        type="button"
        data-btn="danger"
        data-inv-edit-cancel=""
        disabled={edits.busy}
        onClick={(event) => isSecondPress(event) || edits.leave()}
      >
        {t.cancel}
      </button>
      {edits.question && (
        <PriceQuestion
          about={edits.question.about}
          price={edits.question.price}
          onAnswer={edits.question.answer}
        />
      )}
      <PaperHint data-inv-edit-hint="">{t.invEditHint}</PaperHint>
    </div>
  );
}
