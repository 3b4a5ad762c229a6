// Gives staff a patient's profile as a Word document, with the sections that they choose.

import { useState } from "react";
import type { Id } from "../../../../data/records/session.ts";
import { PROFILE_DOCX_SECTIONS, type ProfileSection } from "../../../../data/tables/profile-sections.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { Layer } from "../../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../../kit/layers/LayerFrame.tsx";
import { useIsHere } from "../../../../kit/use-is-here.ts";
import { useOneWrite } from "../../../../kit/use-one-write.ts";
import { usePhoneTier } from "../../../../kit/use-phone-tier.ts";
import { FileDeliveryError } from "../../../../shell/files/deliver-file.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { exportProfileDocx } from "./export-profile.ts";
import styles from "./ProfileDocxExportButton.module.css";

/**
 * The order of the document. `toggle` filters this list instead of adding to the chosen one, so a
 * choice keeps this order however it was made.
 */
const ALL: ProfileSection[] = PROFILE_DOCX_SECTIONS.map(({ key }) => key);
/** Pictures make the file large. */
const AT_FIRST = ALL.filter((key) => key !== "media");

/** Stands in the cluster of the papers, which gives it its look. */
export function ProfileDocxExportButton({ patientId }: { patientId: Id }) {
  // `showFailure` is for errors that can no longer be shown inside the dialog.
  const { t, lang, showToast, showFailure } = useStaff();
  const { isPhone } = usePhoneTier();
  const isHere = useIsHere();
  // `run` wraps the whole of `generate`, so `busy` lasts from the press until the file is
  // delivered or has failed. Meanwhile the dialog and its buttons are locked.
  const { busy, run } = useOneWrite();
  const [isOpen, setOpen] = useState(false);
  // Held here and not in the dialog, which is unmounted on closing. Whoever opens it again finds
  // the sections as they left them.
  const [chosen, choose] = useState<ProfileSection[]>(AT_FIRST);
  // The text to show, with "" for none. The dialog also compares it with `t.pvExportNone` to know
  // whether the message has been settled by choosing a section.
  const [error, setError] = useState("");
  const close = () => setOpen(false);

  // Ends in one of four ways: nothing chosen, cancelled, delivered or failed. Only delivery closes
  // the dialog; after the others the choice can be changed and tried again.
  async function generate(): Promise<void> {
    // The button stays pressable with no section chosen, so the empty case has to be caught here,
    // before a request is made.
    if (chosen.length === 0) return setError(t.pvExportNone);
    // Takes away the message of an earlier attempt, which would otherwise stand beside the new one
    // while it runs.
    setError("");
    try {
      const delivery = await exportProfileDocx(patientId, chosen, lang, t.fileChooseFolder);
      // Closing the folder chooser is the person's own decision, so it brings neither a success
      // nor an error message.
      if (delivery.cancelled) return;
      showToast(t.pvExportReady);
      close();
    } catch (error) {
      // A `FileDeliveryError` means that the file could not be saved; anything else, such as a
      // refused request or changes still waiting to be sent, gets the general text. This `error`
      // hides the state of the same name.
      const text = error instanceof FileDeliveryError ? t.fileSaveFailed : t.pvExportError;
      // The request may end after the person has gone elsewhere. The dialog is gone by then, so
      // the failure is told outside it.
      if (isHere.current) setError(text);
      else showFailure(text);
    }
  }

  return (
    <>
      <button
        type="button"
        data-btn="bar"
        data-tap44=""
        data-role="pv-export-word"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        title={t.pvExportWord}
        onClick={() => {
          // The message is kept when the dialog closes, so it is cleared on opening.
          setError("");
          setOpen(true);
        }}
      >
        <Icon name="paper" /> {isPhone ? t.pvExportShort : t.pvExportWord}
      </button>
      {isOpen && (
        <Layer
          kind="dialog"
          aria-labelledby="pv-export-title"
          className={styles.dialog}
          busy={busy}
          onClose={close}
        >
          <LayerFrame
            title={t.pvExportTitle}
            lede={t.pvExportHint}
            close={{ "aria-label": t.cancel }}
            className={styles.body}
            foot={
              <>
                <button
                  type="button"
                  data-btn="solid"
                  data-role="pv-export-generate"
                  aria-busy={busy}
                  disabled={busy}
                  // A press on it says why.
                  aria-disabled={chosen.length === 0}
                  onClick={() => void run(generate)}
                >
                  {busy ? t.pvExportBusy : t.pvExportGenerate}
                </button>
                <button type="button" data-btn="back" disabled={busy} onClick={close}>
                  {t.cancel}
                </button>
              </>
            }
          >
            <SectionChoice chosen={chosen} onChoose={choose} busy={busy} />
            {error && (
              // Its place stays once a section is chosen, so that none moves away from under a finger.
              <p
                role="alert"
                className={styles.error}
                data-is-over={(error === t.pvExportNone && chosen.length > 0) || undefined}
              >
                {error}
              </p>
            )}
          </LayerFrame>
        </Layer>
      )}
    </>
  );
}

type SectionChoiceProps = {
  /** In the order of the document. */
  chosen: ProfileSection[];
  /**
   * Gets the complete new choice, not just the section that changed.
   */
  onChoose: (sections: ProfileSection[]) => void;
  busy: boolean;
};

/**
 * Keeps no state: each press hands a new list up, and the boxes are drawn from the `chosen` that
 * comes back.
 */
function SectionChoice({ chosen, onChoose, busy }: SectionChoiceProps) {
  const { t, lang } = useStaff();
  // Keeps a section if exactly one of the two holds: it was chosen, or it is the one pressed. With
  // only visits chosen, pressing baseline keeps both, baseline first; pressing visits gives false
  // for it (true !== true) and leaves an empty list.
  const toggle = (key: ProfileSection) =>
    onChoose(ALL.filter((other) => chosen.includes(other) !== (other === key)));
  return (
    <>
      <div className={styles.tools}>
        {/* `disabled` would take the focus away from the one that was pressed. */}
        <button
          type="button"
          disabled={busy}
          aria-disabled={chosen.length === ALL.length}
          onClick={() => onChoose(ALL)}
        >
          {t.pvExportSelectAll}
        </button>
        <span aria-hidden="true">·</span>
        <button
          type="button"
          disabled={busy}
          aria-disabled={chosen.length === 0}
          onClick={() => onChoose([])}
        >
          {t.pvExportSelectNone}
        </button>
      </div>
      <div className={styles.scroll}>
        <fieldset className={styles.sections} disabled={busy} aria-labelledby="pv-export-title">
          {PROFILE_DOCX_SECTIONS.map((section, place) => (
            <label key={section.key}>
              <input
                type="checkbox"
                checked={chosen.includes(section.key)}
                data-first-focus={place === 0 || undefined}
                onChange={() => toggle(section.key)}
              />
              {section[lang]}
            </label>
          ))}
        </fieldset>
      </div>
    </>
  );
}
