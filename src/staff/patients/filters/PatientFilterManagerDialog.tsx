// The dialog in which staff manage the clinic's saved filters and their sections.

import { type Ref, useState } from "react";
import { changesOf } from "../../../data/is-same.ts";
import type { PatientFilter } from "../../../data/records/patients.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { inOrder } from "../../staff-kit/order/places.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { FilterForm } from "./FilterForm.tsx";
import { FilterRow } from "./FilterRow.tsx";
import styles from "./filters.module.css";
import { SectionsEditor } from "./SectionsEditor.tsx";
import type { PatientFilters } from "./use-patient-filters.ts";
import { useRowFocus } from "./use-row-focus.ts";

type PatientFilterManagerDialogProps = {
  /** From the screen that opened the dialog, so that its chips show each change at once. */
  pf: PatientFilters;
  onClose: () => void;
};

/**
 * Keeps one layer open and swaps its content between the filters and the section editor. Each swap
 * unmounts the other side: unsaved sections are dropped on going back, and an open filter form or
 * question is dropped on going to the sections. What has been saved lives in `pf`, which both
 * sides share.
 */
export function PatientFilterManagerDialog({ pf, onClose }: PatientFilterManagerDialogProps) {
  const { t } = useStaff();
  const [isInSections, showSections] = useState(false);
  // Held here and not in `SectionsButton`, which is unmounted while the sections are shown and
  // couldn't remember that the focus belongs to it.
  const sectionsButton = useFocusBack(isInSections);
  // Both contents get the same props for their close button, so its name and marks don't change
  // when the content is swapped.
  const close = { "aria-label": t.cancel, "data-pf-close": "", "data-first-focus": "" };
  return (
    <Layer
      kind="dialog"
      className={styles.panel}
      aria-labelledby="pf-manager-title"
      onClose={onClose}
      data-role="pf-manager"
    >
      {isInSections ? (
        <SectionsEditor pf={pf} close={close} onBack={() => showSections(false)} />
      ) : (
        <LayerFrame title={t.pfManageTitle} lede={t.pfManageLede} close={close} className={styles.body}>
          {pf.status === "ready" && !pf.migrationPending && (
            <SectionsButton ref={sectionsButton} onOpen={() => showSections(true)} />
          )}
          <Filters pf={pf} />
        </LayerFrame>
      )}
    </Layer>
  );
}

/**
 * A press that `isSecondPress` recognises is ignored. The button stands where the section editor's
 * controls were a moment ago, so a double click there could otherwise open the editor again.
 */
function SectionsButton({ ref, onOpen }: { ref: Ref<HTMLButtonElement>; onOpen: () => void }) {
  const { t } = useStaff();
  return (
    <button
      ref={ref}
      type="button"
      className={styles.sections}
      data-btn="disclosure"
      onClick={(event) => isSecondPress(event) || onOpen()}
      data-pf-sections-open=""
    >
      <Icon name="gear" />
      {t.pfSectionsTitle}
      <Icon name="onward" />
    </button>
  );
}

/**
 * Shows the state of the list and, once it is ready, its rows. The edited filter, the asked one
 * and the new one are kept apart, so a form, a question and the form of a new filter can be open
 * together, but no more than one of each.
 */
function Filters({ pf }: { pf: PatientFilters }) {
  const { t } = useStaff();
  // The whole filter as it was when editing began, not just its id. It is what changes are
  // measured against, and it can still be shown when the list no longer has it.
  const [edited, setEdited] = useState<PatientFilter | null>(null);
  const [askedId, setAskedId] = useState<string | null>(null);
  const [isCreating, setCreating] = useState(false);
  // Shared by the edit form and the form of a new filter: while one is being saved, both are busy.
  const { busy, run } = useOneWrite();
  const createButton = useFocusBack(isCreating);
  const rowFocus = useRowFocus<HTMLUListElement>();
  const form = { sections: pf.sections, showSectionPicker: !pf.migrationPending, busy };
  const isReady = pf.status === "ready";

  // If a colleague deletes the edited filter, its form stays with all that was typed, and says so.
  const isDeleted = edited !== null && !pf.filters.some(({ id }) => id === edited.id);
  // Puts the deleted filter back in its old place for as long as its form is open. With a and c in
  // the list and b being edited, the rows are a, b, c.
  const filters = isDeleted ? inOrder([...pf.filters, edited]) : pf.filters;

  return (
    <>
      {pf.reorderFailures.length > 0 && (
        <div role="alert" className={styles.alert} data-role="pf-reorder-failed">
          <p>
            {t.pfReorderFailed} ({pf.reorderFailures.length})
          </p>
          <button type="button" data-btn="back" onClick={pf.clearReorderFailures}>
            {t.pfDismiss}
          </button>
        </div>
      )}
      {pf.status === "loading" && (
        <div role="status" className={styles.state} data-role="pf-loading">
          <span className={styles.spinner} />
          {t.pfLoading}
        </div>
      )}
      {pf.status === "error" && (
        <div role="alert" className={styles.state} data-role="pf-error">
          {t.pfLoadError}
          <button type="button" data-btn="solid" onClick={() => pf.reload()} data-pf-retry="">
            {t.pfRetry}
          </button>
        </div>
      )}
      {isReady && (
        <ul {...rowFocus} className={styles.rows} data-role="pf-list">
          {filters.length === 0 && !isCreating && (
            <li className={styles.state} data-role="pf-empty">
              {t.pfEmpty}
            </li>
          )}
          {filters.map((filter) => (
            <FilterRow
              key={filter.id}
              pf={pf}
              filter={filter}
              isEdited={filter.id === edited?.id}
              isAsked={filter.id === askedId}
              onEdit={() => setEdited(filter)}
              onAsk={() => setAskedId(filter.id)}
              onAnswered={() => setAskedId((asked) => (asked === filter.id ? null : asked))}
            >
              <FilterForm
                {...form}
                filter={filter}
                isDeleted={isDeleted}
                onCancel={() => setEdited(null)}
                save={async (fields) => {
                  // Sends only the fields that differ from the filter as it was when the form was
                  // opened. If just the name was changed, just `label` goes out, and a section
                  // that a colleague has set meanwhile is not overwritten.
                  const saved = await run(() => pf.update(filter.id, changesOf(edited ?? filter, fields)));
                  // Another row may have been opened for editing while this one was being saved.
                  // The form closes only if it still belongs to this filter, so saving a doesn't
                  // close the form of b. After a failure it stays open with what was typed.
                  if (saved) setEdited((last) => (last?.id === filter.id ? null : last));
                }}
              />
            </FilterRow>
          ))}
        </ul>
      )}
      {isCreating ? (
        <FilterForm
          {...form}
          onCancel={() => setCreating(false)}
          save={async (fields, reference) => {
            // The reference comes from the form, which stays mounted after a failure. Pressing
            // save again therefore repeats the same reference, and the filter isn't created twice
            // if the first request did arrive.
            if (await run(() => reference.save(fields, pf.create, pf.update))) setCreating(false);
          }}
        />
      ) : (
        isReady && (
          <button
            ref={createButton}
            type="button"
            className={styles.create}
            data-btn="solid"
            onClick={() => setCreating(true)}
            data-pf-create-open=""
          >
            <Icon name="plus" /> {t.pfCreate}
          </button>
        )
      )}
    </>
  );
}
