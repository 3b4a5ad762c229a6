// The advice that the patient gets from the clinic, by kind.
import { ADVICE_KINDS, type Advice } from "../../../../data/records/chart.ts";
import type { Id } from "../../../../data/records/session.ts";
import { ADVICE_LABELS } from "../../../../data/tables/advice-kinds.ts";
import parts from "../../../staff-kit/sections/card-parts.module.css";
import { SectionAddButton } from "../../../staff-kit/sections/EmptySectionAdd.tsx";
import { changedIn, type Edit, useEdits } from "../../../staff-kit/sections/use-edits.ts";
import { useWithEdited } from "../../../staff-kit/sections/use-with-edited.ts";
import type { Read } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { type AdviceFields, AdviceForm, NEW_ADVICE } from "./AdviceForm.tsx";
import styles from "./Lists.module.css";
import { ShareToggle } from "./ShareToggle.tsx";

const COPY = {
  en: { noText: "Enter advice text", saved: "Advice saved", removed: "Removed" },
  ar: { noText: "اكتب نص الإرشاد", saved: "تم حفظ الإرشاد", removed: "تمت الإزالة" },
};

/**
 * At most one advice is open in the form, kept by `edits`, while the buttons on the rows write
 * through `rowActions`. Each has its own busy state, so a slow change of a row doesn't block the
 * form. Answers are put straight into the list through `read.change`, without reading it again.
 */
export function AdviceSection({ patientId, read }: { patientId: Id; read: Read<Advice[]> }) {
  const { db, t, lang, showToast } = useStaff();
  const copy = COPY[lang];
  const rowActions = useGuardedWrite();
  const edits = useEdits<AdviceFields>("advice");
  const { open } = edits;
  const isOpen = ({ id }: Advice) => id === open?.key;
  // Empty until the first read has come. It keeps the rows of the last good read when a later one
  // fails.
  const live = (read.last ?? []).filter(({ archivedAt }) => !archivedAt);
  /** Also when a colleague has removed meanwhile what is being changed. */
  const isNew = !live.some(isOpen);
  // `rows` is what gets drawn, while `live` decides above whether saving corrects a row or adds
  // one.
  const rows = useWithEdited(live, open?.key);
  // Groups follow the order of ADVICE_KINDS, and a kind without advice gets no heading. `filter`
  // makes a new array, so sorting leaves the one from the read as it was.
  const groups = ADVICE_KINDS.map((kind) => ({
    kind,
    rows: rows.filter((row) => row.kind === kind).sort((one, other) => one.sortOrder - other.sortOrder),
  })).filter((group) => group.rows.length > 0);

  /** Answers whether it was still there. */
  async function change(id: Id, changes: Partial<Advice>): Promise<boolean> {
    // Null means that the clinic no longer has the advice, so its row is dropped. A failure is
    // thrown to the caller, which runs this inside one of the two `save` functions.
    const saved = await db.patchAdvice(id, changes);
    read.change((all) =>
      saved
        ? all.map((row) => (row.id === id ? { ...row, ...saved } : row))
        : all.filter((row) => row.id !== id),
    );
    return saved !== null;
  }

  async function add({ fields, reference }: Edit<AdviceFields>): Promise<Id | undefined> {
    // The reference belongs to the edit and not to this call, so a second try after a lost answer
    // goes out under the same one.
    const added = await reference.save(fields, (sent) => db.addAdvice(patientId, sent), db.patchAdvice);
    // Takes out a row with this id first, since a read may have brought it already and it would
    // stand there twice.
    if (added) read.change((all) => [...all.filter(({ id }) => id !== added.id), added]);
    return added?.id;
  }

  async function saveOpen(): Promise<void> {
    if (!open) return;
    const { key, fields } = open;
    // Text in one language is enough, and spaces alone don't count. The form stays open with what
    // was typed.
    if (!fields.body.trim() && !fields.bodyAr.trim()) return showToast(copy.noText);
    let newId: Id | undefined;
    const isSaved = await edits.save(async () => {
      // A colleague may have changed the rest meanwhile, or removed it all.
      const isChanged = !isNew && (await change(key, changedIn(open)));
      if (!isChanged) newId = await add(open);
    });
    // When only the answer got lost, the list has it.
    if (!isSaved) return void read.reload();
    // `newId` is set only when a row was added, and stays undefined after a correction.
    edits.saved(key, fields, newId);
    showToast(copy.saved);
  }

  // For the buttons on a row. The message comes only after the clinic has accepted the change;
  // sharing a hidden advice, for example, tells that it is now shown.
  async function act(id: Id, changes: Partial<Advice>, told: string): Promise<void> {
    if (await rowActions.save(() => change(id, changes))) showToast(told);
  }

  // Drawn in one of two places: in the row's own spot when that row is in the list, otherwise
  // above the groups.
  const openForm = open && (
    <AdviceForm
      fields={open.fields}
      onChange={edits.type}
      busy={edits.busy}
      onSave={() => void saveOpen()}
      onCancel={() => edits.cancel(open.key)}
    />
  );

  return (
    <section className={styles.section}>
      <div className={styles.heading}>
        <h4>{t.advTitle}</h4>
        {!open && (
          <SectionAddButton
            compact
            role="adv-add"
            label={t.advAdd}
            onClick={() => edits.start("new", NEW_ADVICE)}
          />
        )}
      </div>
      {!rows.some(isOpen) && openForm}
      {groups.map(({ kind, rows }) => (
        <div key={kind} className={styles.group} data-kind={kind}>
          <h5>{t[ADVICE_LABELS[kind]]}</h5>
          <ul className={styles.rows}>
            {rows.map((row) =>
              isOpen(row) ? (
                <li key={row.id}>{openForm}</li>
              ) : (
                <AdviceRow
                  key={row.id}
                  advice={row}
                  busy={rowActions.busy}
                  onEdit={() => edits.start(row.id, fieldsOf(row))}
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
 * Cuts a row down to the fields of the form, so its id, order and archiving don't enter the draft.
 */
const fieldsOf = ({ kind, title, titleAr, body, bodyAr, shareToPatient }: Advice): AdviceFields => ({
  ...{ kind, title, titleAr, body, bodyAr, shareToPatient },
});

type AdviceRowProps = {
  advice: Advice;
  /**
   * True while a change of any row is under way, since the rows share one guard.
   */
  busy: boolean;
  onEdit: () => void;
  onShare: () => void;
  onRemove: () => void;
};

/**
 * Keeps no state and writes nothing itself; every button hands over to AdviceSection.
 */
function AdviceRow({ advice, busy, onEdit, onShare, onRemove }: AdviceRowProps) {
  const { t } = useStaff();
  // Arabic comes first, and an empty text falls back to the English one. Without either, no title
  // is drawn.
  const title = advice.titleAr || advice.title;
  return (
    <li className={styles.row} data-role="adv-row" data-adv-id={advice.id}>
      {title && (
        <strong className={styles.name}>
          <bdi>{title}</bdi>
        </strong>
      )}
      <p className={styles.text}>
        <bdi>{advice.bodyAr || advice.body}</bdi>
      </p>
      <div className={styles.actions}>
        <ShareToggle
          shared={advice.shareToPatient}
          dataRole="adv-share-btn"
          disabled={busy}
          onToggle={onShare}
        />
        <button type="button" className={parts.action} disabled={busy} onClick={onEdit}>
          {t.advEdit}
        </button>
        <button
          type="button"
          className={parts.remove}
          data-role="adv-archive"
          disabled={busy}
          onClick={onRemove}
        >
          {t.advArchive}
        </button>
      </div>
    </li>
  );
}
