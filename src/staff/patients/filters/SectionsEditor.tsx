// Edits the clinic's list of sections. Nothing is saved until the person presses "Save sections".

import { useState } from "react";
import type { EditedSection } from "../../../data/clinic-data/patient-filters.ts";
import { isSame } from "../../../data/is-same.ts";
import { FILTER_TEXTS, type FilterSection, MAX_FILTER_SECTIONS } from "../../../data/records/patients.ts";
import { newClientRef } from "../../../data/requests/client-ref.ts";
import { DEFAULT_FILTER_SECTIONS } from "../../../data/tables/filter-sections.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { moved } from "../../../kit/use-moved-row.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { MoveButtons } from "../../staff-kit/order/MoveButtons.tsx";
import { useWarnWhileOpen } from "../../workspace/drafts.tsx";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./filters.module.css";
import { useProblem } from "./NotSaved.tsx";
import type { PatientFilters } from "./use-patient-filters.ts";
import { useRowFocus } from "./use-row-focus.ts";

/**
 * Takes its data and the save from `pf`, so it has to be rendered with the same hook result that
 * the rest of the screen uses.
 */
type SectionsEditorProps = {
  pf: PatientFilters;
  /** Attributes for the dialog's close button. */
  close: Parameters<typeof LayerFrame>[0]["close"];
  /**
   * Leaves the editor. The back button and Cancel call it without saving, and `save` calls it only
   * after a success.
   */
  onBack: () => void;
};

/**
 * A section that was just added has no `key` yet, so the rows need an `id` of their own by which
 * React can tell them apart.
 */
type Row = EditedSection & { id: string };
/**
 * The key serves as the id, so a section that is read again keeps its row, and with it the focus
 * in its inputs.
 */
const rowsOf = (sections: FilterSection[]): Row[] => sections.map((each) => ({ ...each, id: each.key }));

export function SectionsEditor({ pf, close, onBack }: SectionsEditorProps) {
  const { t, isAr, lang } = useStaff();
  // Until the person changes something, the rows follow the server.
  const [edit, setEdit] = useState<{ before: FilterSection[]; rows: Row[] } | null>(null);
  // `before` has to be the list from which `rows` were made, because mergeSections finds this
  // person's changes by comparing the two.
  const { before, rows } = edit ?? { before: pf.sections, rows: rowsOf(pf.sections) };
  // The first change freezes `before`, and later ones pass the same list on. If it followed the
  // server during an edit, a section that a colleague has just added would look as if this person
  // had deleted it.
  const setRows = (next: Row[]) => setEdit({ before, rows: next });
  // Compared by content, as rowsOf makes new objects at each render. Somebody who types a letter
  // and deletes it again has no unsaved change.
  useWarnWhileOpen(!isSame(rows, rowsOf(before)));
  const { problem, tell } = useProblem();
  const { busy, run } = useOneWrite();
  // Goes onto the fieldset, whose direct children must be the rows: useRowFocus remembers the
  // focused row by its index among them.
  const rowFocus = useRowFocus<HTMLFieldSetElement>();

  // One name is enough, in either language, since inLanguage falls back to the other. An empty
  // list has no nameless row, so it can be saved.
  const isNameless = rows.some(({ label, labelAr }) => !inLanguage(label, labelAr, isAr));
  const canSave = !busy && !isNameless;
  const save = async () => {
    // While a save runs, the button is only marked with `aria-disabled` and can still be clicked,
    // so the second click has to be stopped here.
    if (!canSave) return;
    tell(null);
    try {
      // The rows still carry their `id` here. mergeSections builds each section anew from its key
      // and names, so the `id` doesn't go to the server.
      if (await run(() => pf.saveSections(before, rows))) onBack();
    } catch (error) {
      // The rows stay as they are, so the person can press again. If the first try was saved and
      // only its answer was lost, mergeSections finds the new section by its names and doesn't add
      // it twice.
      tell(whyNotSaved(error, lang, t.pfSectionsError));
    }
  };

  const foot = (
    <div className={styles.foot}>
      {problem && (
        <p role="alert" className={styles.problem} data-role="pf-sections-error">
          {problem}
        </p>
      )}
      {isNameless && (
        <p role="alert" className={styles.problem}>
          {t.pfSectionsNameRequired}
        </p>
      )}
      <button type="button" data-btn="back" disabled={busy} onClick={onBack} data-pf-sections-cancel="">
        {t.cancel}
      </button>
      <button
        type="button"
        data-btn="solid"
        disabled={isNameless}
        // A `disabled` button would lose the focus.
        aria-disabled={busy || undefined}
        onClick={save}
        data-pf-sections-save=""
      >
        {busy ? t.pfSaving : t.pfSectionsSave}
      </button>
    </div>
  );

  // The fieldset is disabled during a save, so the rows can't drift from what was sent. Restoring
  // the defaults replaces the rows but not `before`: a section that was there and isn't among the
  // defaults then counts as deleted by this person, while one that a colleague has added meanwhile
  // stays. A new row has the key undefined and a filter without a section has null, so the strict
  // comparison counts no filters for a new row.
  return (
    <LayerFrame
      title={t.pfSectionsTitle}
      lede={t.pfSectionsLede}
      close={close}
      foot={foot}
      className={styles.body}
      data-role="pf-sections"
    >
      <button
        type="button"
        className={styles.back}
        data-btn="back"
        disabled={busy}
        onClick={(event) => isSecondPress(event) || onBack()}
        data-pf-sections-back=""
      >
        <Icon name="back" /> {t.pfBack}
      </button>
      {rows.length === 0 && (
        <p className={styles.state} data-role="pf-sections-empty">
          {t.pfSectionsEmpty}
        </p>
      )}
      <fieldset {...rowFocus} className={styles.rows} disabled={busy}>
        {rows.map((row, index) => (
          <SectionRow
            key={row.id}
            row={row}
            among={rows}
            filters={pf.filters.filter(({ sectionKey }) => sectionKey === row.key).length}
            onChange={(change) => setRows(rows.with(index, { ...row, ...change }))}
            onMove={(by) => setRows(moved(rows, index, by))}
            onRemove={() => setRows(rows.filter((other) => other !== row))}
          />
        ))}
      </fieldset>
      <div className={styles.more}>
        <button
          type="button"
          data-btn="back"
          disabled={busy || rows.length >= MAX_FILTER_SECTIONS}
          onClick={() => setRows([...rows, { id: newClientRef(), label: "", labelAr: "" }])}
          data-pf-section-add=""
        >
          {t.pfSectionAdd}
        </button>
        <button
          type="button"
          data-btn="back"
          disabled={busy}
          onClick={() => setRows(rowsOf(DEFAULT_FILTER_SECTIONS))}
          data-pf-sections-restore=""
        >
          {t.pfSectionsRestore}
        </button>
      </div>
    </LayerFrame>
  );
}

type SectionRowProps = {
  row: Row;
  /**
   * All rows in their present order, this one included.
   */
  among: Row[];
  /** How many filters are in the section. */
  filters: number;
  /**
   * Takes only the fields that change. The editor lays them over the row and keeps the rest, such
   * as its `id`.
   */
  onChange: (change: Partial<Row>) => void;
  onMove: (by: 1 | -1) => void;
  /**
   * Takes out the row only. A filter that still names the deleted section is shown by
   * groupFiltersBySection in the general group.
   */
  onRemove: () => void;
};

function SectionRow({ row, among, filters, onChange, onMove, onRemove }: SectionRowProps) {
  const { t, isAr } = useStaff();
  const name = inLanguage(row.label, row.labelAr, isAr);
  // Decides where the focus goes when the row appears: into the Arabic input for somebody who
  // works in Arabic, otherwise into the English one. React looks at `autoFocus` only on mounting,
  // so it doesn't matter that this turns false with the first letter. Saved and default sections
  // have a key and never take the focus.
  const isNew = !row.key && !name;
  return (
    <div
      className={`${styles.row} ${styles.section}`}
      data-role="pf-section-row"
      data-pf-section-key={row.key ?? ""}
    >
      <div className={styles.buttons}>
        <MoveButtons
          item={row}
          among={among}
          onMove={onMove}
          look="button"
          names={{ up: t.pfMoveUp, down: t.pfMoveDown }}
          upMarks={{ "data-pf-section-up": "" }}
          downMarks={{ "data-pf-section-down": "" }}
        />
      </div>
      <div className={styles.names}>
        <input
          data-field=""
          // biome-ignore lint/a11y/noAutofocus: the person has just asked for the row
          autoFocus={isNew && isAr}
          dir="rtl"
          lang="ar"
          maxLength={FILTER_TEXTS.section}
          aria-label={t.pfSectionArLabel}
          placeholder={t.pfSectionNameArPh}
          value={row.labelAr}
          onChange={(event) => onChange({ labelAr: event.target.value })}
          data-pf-section-ar=""
        />
        <input
          data-field=""
          // biome-ignore lint/a11y/noAutofocus: as above
          autoFocus={isNew && !isAr}
          dir="ltr"
          lang="en"
          maxLength={FILTER_TEXTS.section}
          aria-label={t.pfSectionEnLabel}
          placeholder={t.pfSectionNamePh}
          value={row.label}
          onChange={(event) => onChange({ label: event.target.value })}
          data-pf-section-en=""
        />
        {filters > 0 && <p data-role="pf-section-inuse">{t.pfSectionInUse(filters)}</p>}
      </div>
      <div className={styles.buttons}>
        <button
          type="button"
          data-btn="back"
          aria-label={t.pfSectionRemoveAria.replace("{label}", () => name)}
          onClick={(event) => isSecondPress(event) || onRemove()}
          data-pf-section-remove=""
        >
          <Icon name="bin" />
        </button>
      </div>
    </div>
  );
}
