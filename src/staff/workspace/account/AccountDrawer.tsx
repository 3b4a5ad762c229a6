// The signed-in person's drawer: their name, photo and colour, the owner's lens, the screens that are not on the
// navigation bar, and the sign-out.

import { type FormEvent, type ReactNode, useRef, useState } from "react";
import type { Role } from "../../../data/records/session.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { changeInLanguage, inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import type { ScreenKey } from "../screens/screen-table.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./AccountDrawer.module.css";
import { AccountRows } from "./AccountRows.tsx";
import { BadgeEditor } from "./BadgeEditor.tsx";
import { LensButtons } from "./LensButtons.tsx";
import type { OwnPhoto } from "./use-own-photo.ts";

type AccountDrawerProps = {
  onClose: () => void;
  /** Also closes the drawer. */
  goTo: (screen: ScreenKey) => void;
  switchLens: (role: Role) => void;
  /**
   * Not part of the form: a changed photo is stored at once, so Cancel doesn't bring the old one
   * back.
   */
  photo: OwnPhoto;
};

const COPY = {
  en: { nameless: "Name is required", saved: "Profile updated" },
  ar: { nameless: "الاسم مطلوب", saved: "تم تحديث الملف" },
};

/** The drawer can't be closed while it saves, so a save without an answer ends after this time. */
const SAVE_MS = 15_000;

/** Open while it is mounted. Unsaved changes are lost when it closes. Name and specialty are those of the app's language. */
export function AccountDrawer({ onClose, goTo, switchLens, photo }: AccountDrawerProps) {
  const { t, lang, isAr, db, session, role, refreshSession, showToast, showFailure } = useStaff();
  const { clinician } = session;
  // Kept from the first render, also when the session is read again meanwhile. `save` compares
  // with it to tell what the person has changed. The colour is an empty text while none was
  // chosen.
  const [first] = useState(() => ({
    name: inLanguage(clinician.fullName, clinician.fullNameAr, isAr),
    specialty: inLanguage(clinician.specialty, clinician.specialtyAr, isAr),
    avatar: clinician.avatar ?? "",
  }));
  const [form, setForm] = useState(first);
  // Merges into the latest form, so a change to one field can't undo another made just before it.
  const change = (fields: Partial<typeof form>) => setForm((before) => ({ ...before, ...fields }));
  const { busy, run } = useOneWrite();
  const nameField = useRef<HTMLInputElement>(null);

  function submit(event: FormEvent) {
    // Otherwise the browser would send the form itself and load the page anew.
    event.preventDefault();
    void run(save);
  }
  async function save() {
    // "  Sara Ali " is saved as "Sara Ali", and a name of nothing but spaces counts as missing.
    // The specialty may be empty.
    const [name, specialty] = [form.name.trim(), form.specialty.trim()];
    if (!name) {
      nameField.current?.focus();
      return showToast(COPY[lang].nameless);
    }
    try {
      // A name or specialty goes along only if it differs from `first`; spreading `false` adds
      // nothing. `changeInLanguage` picks the field: a new name typed in the Arabic app goes to
      // `fullNameAr`, and `fullName` isn't sent. The colour is always sent.
      const saved = db.updateClinician(clinician.id, {
        ...(name !== first.name && changeInLanguage("fullName", clinician, name, isAr)),
        ...(specialty !== first.specialty && changeInLanguage("specialty", clinician, specialty, isAr)),
        avatar: form.avatar,
      });
      await withinTime(saved, SAVE_MS);
    } catch {
      // Returns with the drawer open and the form untouched, so the person can press again without
      // typing anew.
      return showFailure(t.pwChangeFailed);
    }
    // The profile is saved by now, so a failure to read the session again isn't reported as a
    // failed save. With both limits, a save takes at most about 30 seconds: 15 for the write and
    // 15 for this.
    await withinTime(refreshSession(), SAVE_MS).catch(() => {});
    // The person may have gone to another page meanwhile, where something else is open.
    if (nameField.current) onClose();
    // Shown also when the drawer is already gone, because the change was saved all the same.
    showToast(COPY[lang].saved);
  }

  // The form's submit handler serves both the button and Enter in a field; Cancel is a plain
  // button, so it doesn't submit. The lens depends on `isSuperAdmin` and not on `role`: an owner
  // who looks at the app as a receptionist needs it to switch back.
  return (
    <Layer kind="drawer" onClose={onClose} busy={busy} data-role="account-drawer">
      <LayerFrame
        title={t.account}
        close={{ "aria-label": t.alertClose }}
        className={styles.body}
        onSubmit={submit}
        foot={
          <>
            <button type="submit" data-btn="solid" disabled={busy}>
              {t.saveChanges}
            </button>
            <button type="button" data-btn="back" disabled={busy} onClick={onClose}>
              {t.cancel}
            </button>
          </>
        }
      >
        <BadgeEditor
          name={form.name}
          avatar={form.avatar}
          onPick={(avatar) => change({ avatar })}
          photo={photo}
        />
        <RoleChip />
        {session.isSuperAdmin && <LensButtons current={role} onPick={switchLens} />}
        <Field label={t.displayName}>
          <input
            ref={nameField}
            data-field=""
            {...AUTO_DIR}
            autoComplete="name"
            placeholder={t.fullNamePh}
            value={form.name}
            onChange={(event) => change({ name: event.target.value })}
          />
        </Field>
        <Field label={t.specialty}>
          <input
            data-field=""
            {...AUTO_DIR}
            placeholder={t.specialtyPh}
            value={form.specialty}
            onChange={(event) => change({ specialty: event.target.value })}
          />
        </Field>
        <AccountRows goTo={goTo} onClose={onClose} />
      </LayerFrame>
    </Layer>
  );
}

/**
 * The label encloses its control, which ties the two together without an id.
 */
const Field = ({ label, children }: { label: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children
  <label className={styles.field}>
    <span>{label}</span>
    {children}
  </label>
);

function RoleChip() {
  const { t, role, isOwnerView } = useStaff();
  // The owner's view goes before the role, as "owner" isn't a role of its own. An owner who has
  // switched to the receptionist's lens gets that role's name here.
  const shown = isOwnerView ? "owner" : role;
  const names = { owner: t.superAdmin, receptionist: t.roleReceptionist, clinician: t.roleDentist };
  return (
    <p className={styles.role} data-role-chip={shown}>
      <Icon name="star" isFilled /> {names[shown]}
    </p>
  );
}
