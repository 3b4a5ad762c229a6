/*
 * Swaps one button that opens the fields for a pair that saves or drops what was typed, with a
 * hint below. The state lives in the `medicines` object the caller hands in, so a list given the
 * same object follows at once. `goToFields` changes that state first and then moves the focus into
 * the list.
 */
import { flushSync } from "react-dom";
import { Icon } from "../../../../../kit/Icon.tsx";
import { useFocusBack } from "../../../../../kit/use-focus-back.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { PaperChoice, PaperChoices, PaperHint } from "../../frame/PaperActions.tsx";
import type { Medicines } from "./use-medicines.ts";

/** For the card above the paper: opens the fields of the medicines, and saves what was changed in them. */
export function MedicinesBar({ medicines }: { medicines: Medicines }) {
  const { t } = useStaff();
  const { isEdited, isPending, isSaving, startEditing, finishEditing, save } = medicines;
  // Indications and instructions can be typed while the fields are closed, and those changes need
  // the save button too.
  const isOpen = isEdited || isPending;
  const opener = useFocusBack(isOpen);

  /** On a phone the fields are out of sight, far below the button. */
  function goToFields(): void {
    // The inputs exist only once this state is rendered; without the flush the query below would
    // find none to focus.
    flushSync(startEditing);
    document.querySelector<HTMLElement>("[data-rx-med-field]")?.focus();
  }

  if (!isOpen) {
    return (
      <PaperChoices>
        <PaperChoice ref={opener} onPress={goToFields} data-rx-edit-meds="">
          <Icon name="pencil" /> {t.rxEditMeds}
        </PaperChoice>
      </PaperChoices>
    );
  }
  return (
    <>
      <PaperChoices>
        <button
          type="button"
          data-btn="solid"
          data-rx-meds-save=""
          disabled={!isPending || isSaving}
          aria-busy={isSaving}
          onClick={() => void save()}
        >
          <Icon name="tick" /> {isSaving ? t.printEditSaving : t.printEditSave}
        </button>
        <button
          type="button"
          data-btn="back"
          data-rx-meds-cancel=""
          disabled={isSaving}
          onClick={finishEditing}
        >
          {t.cancel}
        </button>
      </PaperChoices>
      <PaperHint>{t.rxEditMedsHint}</PaperHint>
    </>
  );
}
