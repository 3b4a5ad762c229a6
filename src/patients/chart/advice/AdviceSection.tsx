// The advice that the patient gets from the clinic, by kind.

import { changesOf } from "../../../data/is-same.ts";
import type { Advice } from "../../../data/records/chart.ts";
import type { Id } from "../../../data/records/session.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { SectionAddButton } from "../../../staff-kit/sections/EmptySectionAdd.tsx";
import { useDraftReference } from "../../../workspace/drafts.tsx";
import type { Read } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { type AdviceFields, AdviceForm, NEW_ADVICE } from "./AdviceForm.tsx";
import { ADVICE_KINDS, kindsInOrder } from "./advice-kinds.ts";
import styles from "./Lists.module.css";
import { ShareToggle } from "./ShareToggle.tsx";
import { NEW, useOneForm } from "./use-one-form.ts";

const COPY = {
  en: { noText: "Enter advice text", saved: "Advice saved", removed: "Removed" },
  ar: { noText: "اكتب نص الإرشاد", saved: "تم حفظ الإرشاد", removed: "تمت الإزالة" },
};

/**
 * Shows the advice from the given read and writes changes back into it after the database has
 * answered, so the list needn't be read again. Adding and editing share one form, and sharing and
 * removing act on a row directly.
 */
export function AdviceSection({ patientId, read }: { patientId: Id; read: Read<Advice[]> }) {
  const { db, t, lang, showToast } = useStaff();
  const copy = COPY[lang];
  const { busy, save } = useGuardedWrite();
  const forms = useOneForm<AdviceFields>("advice");
  const reference = useDraftReference("reference of the new advice", !forms.hasNew);
  // Removed advice stays in the read and is only left out here. Before the first answer the list
  // is empty, and the heading stands alone.
  const rows = (read.last ?? []).filter(({ archivedAt }) => !archivedAt);
  /** Also when a colleague has removed meanwhile what is being changed. */
  const isNew = !rows.some(({ id }) => id === forms.open);
  // The filter makes a new array for each kind, so the sort in place doesn't reorder the read
  // itself. Kinds without rows get no heading, and a kind that is missing from kindsInOrder would
  // not be shown at all.
  const groups = kindsInOrder
    .map((kind) => ({
      kind,
      rows: rows.filter((row) => row.kind === kind).sort((one, other) => one.sortOrder - other.sortOrder),
    }))
    .filter((group) => group.rows.length > 0);

  // Runs inside the guarded save. When the patch fails, the line that changes the list isn't
  // reached and the row stays as it was.
  async function change(id: Id, changes: Partial<Advice>): Promise<void> {
    const saved = await db.patchAdvice(id, changes);
    // The later part wins: the old row, then what was sent, then what the database answered. After
    // a removal the row has an archivedAt and so drops out of the shown rows.
    read.change((all) => all.map((row) => (row.id === id ? { ...row, ...changes, ...saved } : row)));
  }

  async function add(fields: AdviceFields): Promise<void> {
    const added = await reference.save(fields, (sent) => db.addAdvice(patientId, sent), db.patchAdvice);
    // An entry with the same id is taken out before the answer is appended, so advice that is
    // already listed can't appear twice: a1, a2 and an answer a1 become a2, a1. Without an answer
    // the list stays as it is.
    if (added) read.change((all) => [...all.filter(({ id }) => id !== added.id), added]);
  }

  // Takes the key and the fields before it waits, so that the form ended afterwards is the one
  // that was saved. When the edited row is no longer among the shown ones, isNew is true and the
  // text is added as new advice instead of patched.
  async function saveForm(): Promise<void> {
    const { open: key, form } = forms;
    if (key === null || !form) return;
    const { fields, from } = form;
    // A text in one of the two languages is enough, and spaces alone don't count. The titles may
    // both be empty.
    if (!fields.body.trim() && !fields.bodyAr.trim()) return showToast(copy.noText);
    // Only what was changed here: a colleague may have changed the rest meanwhile.
    const isSaved = await save(() => (isNew ? add(fields) : change(key, changesOf(from, fields))));
    // The form stays open with what was typed, so that it can be saved again.
    if (!isSaved) return;
    forms.end(key);
    showToast(copy.saved);
  }

  // Tells of the change only when the save has succeeded.
  async function act(id: Id, changes: Partial<Advice>, told: string): Promise<void> {
    if (await save(() => change(id, changes))) showToast(told);
  }

  // Made once and placed in one of two spots: above the groups for new advice, or in the list in
  // place of the row that is being edited.
  const form = forms.form && (
    <AdviceForm
      fields={forms.form.fields}
      onChange={forms.change}
      busy={busy}
      onSave={() => void saveForm()}
      onCancel={forms.cancel}
    />
  );

  return (
    <section className={styles.section}>
      <div className={styles.heading}>
        <h4>{t.advTitle}</h4>
        {forms.open === null && (
          <SectionAddButton
            compact
            role="adv-add"
            label={t.advAdd}
            disabled={busy}
            onClick={() => forms.show(NEW, NEW_ADVICE)}
          />
        )}
      </div>
      {isNew && form}
      {groups.map(({ kind, rows }) => (
        <div key={kind} className={styles.group} data-kind={kind}>
          <h5>{t[ADVICE_KINDS[kind]]}</h5>
          <ul className={styles.rows}>
            {rows.map((row) =>
              row.id === forms.open ? (
                <li key={row.id}>{form}</li>
              ) : (
                <AdviceRow
                  key={row.id}
                  advice={row}
                  busy={busy}
                  onEdit={() => forms.show(row.id, fieldsOf(row))}
                  onShare={() =>
                    void act(
                      row.id,
                      { shareToPatient: !row.shareToPatient },
                      row.shareToPatient ? t.rxHiddenTag : t.rxSharedTag,
                    )
                  }
                  onRemove={() => void act(row.id, { archivedAt: new Date().toISOString() }, copy.removed)}
                />
              ),
            )}
          </ul>
        </div>
      ))}
    </section>
  );
}

/**
 * Picks only what the form edits. Changes worked out from these fields therefore can't carry the
 * id, the order or the archive date of the row.
 */
const fieldsOf = ({ kind, title, titleAr, body, bodyAr, shareToPatient }: Advice): AdviceFields => ({
  ...{ kind, title, titleAr, body, bodyAr, shareToPatient },
});

type AdviceRowProps = {
  advice: Advice;
  busy: boolean;
  onEdit: () => void;
  onShare: () => void;
  onRemove: () => void;
};

function AdviceRow({ advice, busy, onEdit, onShare, onRemove }: AdviceRowProps) {
  const { t } = useStaff();
  // The Arabic text goes first whatever the language of the screen, and an empty one falls back to
  // the other. Title and body choose separately: with titleAr "" and title "Diet" the row says
  // "Diet", even above an Arabic body. With neither title, no title element is rendered.
  const title = advice.titleAr || advice.title;
  return (
    <li className={styles.row} data-role="adv-row" data-adv-id={advice.id}>
      {title && (
        <strong {...AUTO_DIR} className={styles.name}>
          {title}
        </strong>
      )}
      <p {...AUTO_DIR} className={styles.text}>
        {advice.bodyAr || advice.body}
      </p>
      <div className={styles.actions}>
        <ShareToggle
          shared={advice.shareToPatient}
          dataRole="adv-share-btn"
          disabled={busy}
          onToggle={onShare}
        />
        <button type="button" className={styles.action} data-tap44="" disabled={busy} onClick={onEdit}>
          {t.advEdit}
        </button>
        <button
          type="button"
          className={styles.action}
          data-role="adv-archive"
          data-tap44=""
          disabled={busy}
          onClick={onRemove}
        >
          {t.advArchive}
        </button>
      </div>
    </li>
  );
}
