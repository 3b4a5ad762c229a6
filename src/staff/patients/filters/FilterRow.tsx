// A saved filter in the dialog. Its row can also show the edit form, or ask before it is deleted.

import type { ReactNode } from "react";
import type { PatientFilter } from "../../../data/records/patients.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { moved } from "../../../kit/use-moved-row.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { MoveButtons } from "../../staff-kit/order/MoveButtons.tsx";
import { DeleteQuestion } from "../../staff-kit/sections/DeleteQuestion.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./filters.module.css";
import { sectionName } from "./group-filters.ts";
import { NotSaved, useProblem } from "./NotSaved.tsx";
import type { PatientFilters } from "./use-patient-filters.ts";

/**
 * Keyed by the `lang` that `useStaff` gives. `Deletion` shows it only when the removal comes back
 * as `false`.
 */
const NOT_DELETED = {
  en: "Not deleted — check your connection and try again",
  ar: "لم يُحذف — تحقّق من الاتصال وأعد المحاولة",
};

type FilterRowProps = {
  pf: PatientFilters;
  filter: PatientFilter;
  isEdited: boolean;
  /** The row asks whether to delete the filter. */
  isAsked: boolean;
  onEdit: () => void;
  onAsk: () => void;
  /**
   * Called when the question is turned down. After a deletion nothing is called: the filter leaves
   * `pf.filters`, and the row goes with it.
   */
  onAnswered: () => void;
  /** The edit form. */
  children: ReactNode;
};

/**
 * Shows one of three contents in the same list item, and the parent decides which. The rest
 * parameter `on` gathers the three callbacks, so a new prop that isn't named here ends up in `on`
 * too.
 */
export function FilterRow({ pf, filter, isEdited, isAsked, children, ...on }: FilterRowProps) {
  const { t, isAr } = useStaff();
  const { busy, run } = useOneWrite();
  // Both hooks stand above the early returns, because React needs the same hooks in each render.
  // The row itself stays mounted while its buttons are replaced by the form or the question, so it
  // can hand the focus back afterwards.
  const editButton = useFocusBack(isEdited);
  const deleteButton = useFocusBack(isAsked);

  // A move sends the order of the whole list, not just of this row. With a, b, c, moving c up
  // takes index 2 and -1, and `reorder` gets a, c, b.
  const ids = pf.filters.map(({ id }) => id);
  const move = (by: 1 | -1) => run(() => pf.reorder(moved(ids, ids.indexOf(filter.id), by)));

  // Finds nothing when the filter has no section, and also when its key belongs to no section in
  // the list. Both get the general badge.
  const section = pf.sections.find(({ key }) => key === filter.sectionKey);
  // The replacement is a function because `replace` gives `$&` and the like a meaning in a plain
  // string, and a label may contain them.
  const named = (text: string) => text.replace("{label}", () => filter.label);
  const row = { "data-role": "pf-row", "data-pf-id": filter.id };
  // The form comes before the question: with both flags set, the form is shown.
  if (isEdited) return <li {...row}>{children}</li>;
  if (isAsked) {
    return (
      <li {...row}>
        <Deletion pf={pf} filter={filter} onCancel={on.onAnswered} />
      </li>
    );
  }
  return (
    <li {...row} className={styles.row}>
      <div className={styles.buttons}>
        <MoveButtons
          item={filter}
          among={pf.filters}
          isResting={busy}
          onMove={move}
          look="button"
          names={{ up: t.pfMoveUp, down: t.pfMoveDown }}
          upMarks={{ "data-pf-up": "" }}
          downMarks={{ "data-pf-down": "" }}
        />
      </div>
      <div className={styles.text}>
        <div className={styles.name}>
          <strong dir="auto" title={filter.label}>
            {filter.label}
          </strong>
          {!pf.migrationPending && (
            <span className={styles.badge} data-role="pf-row-section">
              {section ? sectionName(section, isAr) : t.sectionGeneral}
            </span>
          )}
        </div>
        <p>
          <bdi>{filter.keywords.join(" · ")}</bdi>
        </p>
      </div>
      <div className={styles.buttons}>
        <button
          ref={editButton}
          type="button"
          data-btn="back"
          aria-label={named(t.pfEditAria)}
          onClick={on.onEdit}
          data-pf-edit=""
        >
          <Icon name="pencil" />
        </button>
        <button
          ref={deleteButton}
          type="button"
          data-btn="back"
          aria-label={named(t.pfDeleteAria)}
          onClick={on.onAsk}
          data-pf-delete=""
        >
          <Icon name="bin" />
        </button>
      </div>
    </li>
  );
}

type DeletionProps = { pf: PatientFilters; filter: PatientFilter; onCancel: () => void };

/** Disappears together with the row when the filter is deleted. Otherwise it says that this failed, and stays. */
function Deletion({ pf, filter, onCancel }: DeletionProps) {
  const { t, lang } = useStaff();
  // Separate from the `busy` of the row, whose move buttons are not on the screen while this is
  // shown.
  const { busy, run } = useOneWrite();
  const { problem, tell } = useProblem();
  const remove = async () => {
    // Takes the last alert away before a new try, so that a second failure puts up a new one,
    // which is announced and scrolled to again.
    tell(null);
    // Only an exact `false` counts as a failure. Other results, `undefined` included, leave the
    // question without an alert.
    if ((await run(() => pf.remove(filter.id))) === false) tell(NOT_DELETED[lang]);
  };
  // The sentence is cut at the placeholder so that the label can stand in a `bdi`. A label in the
  // other writing direction then doesn't disturb the words around it.
  const [before, after] = t.pfDeleteConfirm.split("{label}");
  return (
    <div className={styles.deletion}>
      {problem && <NotSaved text={problem} />}
      <DeleteQuestion
        question={
          <>
            {before}
            <bdi>{filter.label}</bdi>
            {after}
          </>
        }
        yes={busy ? t.pfSaving : t.pfDeleteYes}
        busy={busy}
        onYes={() => void remove()}
        onNo={onCancel}
        data-role="pf-delete-confirm"
        yesMarks={{ "data-pf-delete-yes": "" }}
        noMarks={{ "data-pf-delete-cancel": "" }}
      />
    </div>
  );
}
