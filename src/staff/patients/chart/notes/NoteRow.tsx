// One note: who wrote it, who sees it, and what may be done to it. Its author changes and deletes it; anybody else can
// only take it off their own list.

import type { CSSProperties, Ref } from "react";
import { isMine } from "../../../../data/clinic-data/note-visibility.ts";
import { isPendingId } from "../../../../data/offline/read-policy.ts";
import type { Note } from "../../../../data/records/chart.ts";
import { fmtClock, fmtDMY } from "../../../../data/tables/dates.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { joinParts } from "../../../../kit/join-parts.tsx";
import { PressTwice } from "../../../../kit/PressTwice.tsx";
import { isSecondPress } from "../../../../kit/second-press.ts";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { noteColor } from "../../../staff-kit/notes/note-color.ts";
import parts from "../../../staff-kit/sections/card-parts.module.css";
import { InlineText } from "../../../staff-kit/sections/InlineEdit.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import styles from "./NotesCard.module.css";
import type { NoteChanges } from "./use-note-changes.ts";

/**
 * The card hands the same changes object to its rows, so busy, the armed deletion and the open
 * edit are common to the whole list.
 */
type NoteRowProps = { note: Note; author: string; isDone: boolean; changes: NoteChanges };

/**
 * Shows either the edit field or the text with its actions. For the actions, a pending id is
 * tested before ownership, so one's own note that still waits to sync gets no buttons. Somebody
 * else's note gets the archive button alone, and a click that isSecondPress recognises is ignored
 * there.
 */
export function NoteRow({ note, author, isDone, changes }: NoteRowProps) {
  const { session, t, lang } = useStaff();
  const zone = useClinicZone();
  const { id, body, createdAt, forReception, sharedWith } = note;
  // The text being typed lives in changes.edits and not in the row, so it doesn't depend on this
  // row staying mounted.
  const { open } = changes.edits;
  // Also written to data-ann-mine, where one's own pending note counts as "1" although it can't be
  // changed yet.
  const isOwn = isMine(note, session.clinician.id);
  // Edits are started under the note's id, so at most one row matches the open edit and shows the
  // field.
  const isEdited = open?.key === id;
  // The Edit button is gone while the field stands in its place. The hook therefore runs here, in
  // the component that stays mounted, and its ref is handed down to OwnActions.
  const editButton = useFocusBack(isEdited);
  return (
    <article
      className={styles.note}
      style={{ "--mark": noteColor(note) } as CSSProperties}
      data-ann-row={id}
      data-ann-mine={isOwn ? "1" : "0"}
    >
      <header className={styles.line}>
        <b {...AUTO_DIR}>{author}</b>
        {forReception && <span className={styles.chip}>{t.noteForReception}</span>}
        {sharedWith?.length > 0 && (
          <span className={styles.chip} dir="ltr">
            +{sharedWith.length}
          </span>
        )}
        {isDone && (
          <span className={styles.done} data-note-done="">
            {t.notifDone}
          </span>
        )}
        <time dateTime={createdAt}>
          {joinParts([fmtDMY(createdAt, zone), fmtClock(lang, createdAt, zone)])}
        </time>
      </header>
      {isEdited ? (
        <InlineText
          label={t.writeNote}
          glyphId={`note:${id}`}
          value={open.fields.body}
          onChange={(text) => changes.edits.type({ body: text })}
          onSave={() => void changes.saveEdit(id, open.fields)}
          onCancel={() => changes.edits.cancel(id)}
          busy={changes.edits.busy}
        />
      ) : (
        <>
          <p className={styles.body} {...AUTO_DIR}>
            {body}
          </p>
          <div className={styles.actions}>
            {isPendingId(id) ? (
              <>
                <Visibility note={note} />
                <span className={styles.waiting}>{t.resWaitingSync}</span>
              </>
            ) : isOwn ? (
              <OwnActions note={note} changes={changes} editButton={editButton} />
            ) : (
              <>
                <Visibility note={note} />
                <button
                  type="button"
                  className={parts.action}
                  disabled={changes.busy}
                  data-ann-dismiss=""
                  onClick={(event) => isSecondPress(event) || void changes.archive(id)}
                >
                  {t.alertArchive}
                </button>
              </>
            )}
          </div>
        </>
      )}
    </article>
  );
}

/**
 * The ref is created in NoteRow, because OwnActions itself is unmounted during an edit.
 */
type OwnActionsProps = Pick<NoteRowProps, "note" | "changes"> & { editButton: Ref<HTMLButtonElement> };

/**
 * The first button shows the present visibility, and a press saves the next one at once, with no
 * question. Edit stays enabled while another write is busy, since opening the field writes
 * nothing. Deleting takes two presses: the first stores this note's id as armed, the second
 * removes the note.
 */
function OwnActions({ note, changes, editButton }: OwnActionsProps) {
  const { t } = useStaff();
  // Since armed holds a single id, arming one note takes the question away from any other.
  const { busy, armed } = changes;
  return (
    <>
      <button
        type="button"
        className={parts.action}
        disabled={busy}
        onClick={() => void changes.changeVisibility(note)}
      >
        <Visibility note={note} /> <Icon name="renew" />
      </button>
      <button ref={editButton} type="button" className={parts.action} onClick={() => changes.edit(note)}>
        {t.editVisit}
      </button>
      <PressTwice
        className={parts.remove}
        isArmed={armed === note.id}
        onArm={() => changes.arm(note.id)}
        onConfirm={() => void changes.remove(note.id)}
        question={t.yesDelete}
        busy={busy}
      >
        {t.delete}
      </PressTwice>
    </>
  );
}

/**
 * Used as plain text where the visibility can't be changed, and as the label of the button where
 * it can.
 */
function Visibility({ note }: { note: Note }) {
  const { t } = useStaff();
  // The key is put together from the value, so "shared" reads t.vis_shared. A visibility without
  // words of its own is shown as private, which is also the value that changeVisibility writes
  // next for a value it doesn't know.
  return <span className={styles.visibility}>{t[`vis_${note.visibility}`] ?? t.vis_private}</span>;
}
