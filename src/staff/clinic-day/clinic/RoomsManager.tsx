// The list of the clinic's rooms, for those who run the clinic: add one, remove one.

import { useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import { withItem } from "../../../data/with-item.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { openedIntoView } from "../../../kit/into-view.ts";
import { PressTwice } from "../../../kit/PressTwice.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { isWritten, useDraft, useDraftReference } from "../../workspace/drafts.tsx";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useRowChanges } from "../../workspace/reads/use-row-changes.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import type { ClinicNames } from "../use-clinic-names.ts";
import styles from "./RoomsManager.module.css";

const COPY = {
  en: {
    rooms: "Rooms",
    confirm: "Confirm",
    name: "Room name",
    add: "Add room",
    missing: "Room name is required",
    added: "Room added",
    notAdded: "Couldn’t add — try again",
    notRemoved: "Couldn’t remove — try again",
  },
  ar: {
    rooms: "الغرف",
    confirm: "تأكيد",
    name: "اسم الغرفة",
    add: "إضافة غرفة",
    missing: "اسم الغرفة مطلوب",
    added: "تمت إضافة الغرفة",
    notAdded: "تعذّرت الإضافة — أعد المحاولة",
    notRemoved: "تعذّر الحذف — أعد المحاولة",
  },
};

/**
 * Lists the rooms that aren't archived and lets them be added or archived. The text typed for a
 * new room is a draft kept outside this component, while the open state and the armed row are
 * local and start afresh with each mount.
 */
export function RoomsManager({ names }: { names: ClinicNames }) {
  const { db, lang, t, showToast, showFailure, closeFailure } = useStaff();
  const copy = COPY[lang];
  // The room list comes with the names. The rows below derive from this read, and add() changes or
  // reloads the same one, so a new room needs no second list here.
  const { roomRead } = names;
  const { rows, change } = useRowChanges(roomRead, () => db.listClinicRooms(true));
  // Removing a room only gives it an archivedAt, so this filter is what takes it off the list and
  // out of the count in the heading.
  const rooms = rows.filter(({ archivedAt }) => !archivedAt);
  const [name, setName] = useDraft("room", "", isWritten);
  // Only the first render looks at the draft: somebody who comes back to a half-typed name finds
  // the section open, and from then on the toggle alone decides.
  const [isOpen, setOpen] = useState(name !== "");
  // One id for the whole list, so arming the cross of one room disarms that of another.
  const [armed, arm] = useState<Id | null>(null);
  const reference = useDraftReference("room-reference", name === "");
  const { busy, save } = useGuardedWrite();

  async function add(): Promise<void> {
    // A name of nothing but spaces is treated as missing, and the clinic gets the name without
    // spaces around it.
    const typed = name.trim();
    if (!typed) return showFailure(copy.missing);
    const isSaved = await save(
      async () => {
        // The reference gets both the adding and the updating call, so that it can choose between
        // them when the same draft is sent again.
        const added = await reference.save({ name: typed }, db.addClinicRoom, db.updateClinicRoom);
        // Without a room in return, the list and the typed name stay as they are and no success is
        // announced.
        if (!added) return;
        roomRead.change((saved) => withItem(saved, added));
        // Compares with what is in the field now, not with what was there at the start. If "Room
        // 4" was sent, "Room 4 " is cleared, but "Room 5" typed meanwhile stays.
        setName((now) => (now.trim() === typed ? "" : now));
        showToast(copy.added);
      },
      (error) => whyNotSaved(error, lang, copy.notAdded),
    );
    // It may be there although no answer came.
    if (!isSaved) void roomRead.reload();
  }

  // Disarms the row and closes an earlier failure message first, so that a message seen afterwards
  // belongs to this attempt. The row change sets archivedAt by the device's clock. The answer of
  // the archive call isn't used: an empty object is passed on in its place.
  async function remove(id: Id): Promise<void> {
    arm(null);
    closeFailure();
    const { outcome } = await change(id, { archivedAt: new Date().toISOString() }, () =>
      db.archiveClinicRoom(id).then(() => ({})),
    );
    if (outcome !== "ok") showFailure(copy.notRemoved);
  }

  return (
    <section className={styles.manager}>
      <button
        type="button"
        data-btn="disclosure"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        data-ops-rooms-toggle=""
      >
        <strong>
          {copy.rooms} {roomRead.value && `(${rooms.length})`}
        </strong>
        <Icon name="fold" />
      </button>
      {isOpen && (
        <div ref={openedIntoView} className={styles.rooms} data-ops-rooms="">
          <ul>
            {rooms.map(({ id }) => (
              <li key={id} data-ops-room-row={id}>
                <span {...AUTO_DIR}>{names.nameOf(id)}</span>
                <PressTwice
                  className={styles.remove}
                  isArmed={armed === id}
                  onArm={() => arm(id)}
                  onConfirm={() => remove(id)}
                  question={copy.confirm}
                  label={t.delete}
                  data-ops-room-archive=""
                >
                  <Icon name="cross" />
                </PressTwice>
              </li>
            ))}
          </ul>
          <form
            className={styles.add}
            onSubmit={(event) => {
              // Keeps the browser from submitting the form itself, which would reload the page and
              // lose the state of the app.
              event.preventDefault();
              void add();
            }}
          >
            <input
              data-field=""
              {...AUTO_DIR}
              aria-label={copy.name}
              placeholder={copy.name}
              value={name}
              onChange={({ target }) => setName(target.value)}
              data-ops-room-name=""
            />
            <button type="submit" data-btn="solid" aria-disabled={busy || undefined} data-ops-room-add="">
              {copy.add}
            </button>
          </form>
        </div>
      )}
    </section>
  );
}
