// Sends a short message to one patient's app, or to all of them.
import { useId } from "react";
import { LONGEST_NOTICE } from "../../../data/records/messages.ts";
import { AutoGrowTextarea } from "../../../kit/AutoGrowTextarea.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useAskingButton } from "../../../kit/use-asking-button.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { PatientChoice } from "../../staff-kit/patient-picker/PatientChoice.tsx";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ButtonChoice } from "../ButtonChoice.tsx";
import footStyles from "../sheet-foot.module.css";
import styles from "./NotifyPatientsDialog.module.css";
import { useNotice } from "./use-notice.ts";

type NotifyPatientsDialogProps = { onClose: () => void };

/**
 * The dialog is a component of its own so that its hooks run inside `DraftKeeper`. Called here,
 * `useNotice` would run outside it.
 */
export function NotifyPatientsDialog(props: NotifyPatientsDialogProps) {
  return (
    <DraftKeeper name="notice to patients" placeOf={() => 0}>
      <NoticeDialog {...props} />
    </DraftKeeper>
  );
}

/**
 * Only lays out what `useNotice` holds. The fields report each edit through `change` or `choose`,
 * and the new draft comes back as their values. `onClose` goes to the layer for closing by hand,
 * and to `useNotice` as well.
 */
function NoticeDialog({ onClose }: NotifyPatientsDialogProps) {
  const { t } = useStaff();
  const { frame, draft, patient, change, choose, fault, isArmed, busy, send } = useNotice(onClose);
  // Joined with "body" or "bodyAr" it gives each text field an id of its own, which its label
  // points to. Two fields with the same id would break that link.
  const id = useId();
  // Brings the button's press handling, which is why the button below has no `onClick`. It has to
  // know `isArmed`, because a press then answers the question instead of raising it.
  const sendButton = useAskingButton(isArmed, send);

  // The fault and the question are alerts, so screen readers announce them when they appear. While
  // sending, the button is marked as disabled for assistive technology only, since a truly
  // disabled one could lose the focus. Its words follow the state, and busy comes before armed: a
  // confirmed notice to everybody shows that it is being sent, not the target.
  const foot = (
    <div className={footStyles.foot}>
      {fault && (
        <p role="alert" className={footStyles.fault} data-notify-fault="">
          {fault}
        </p>
      )}
      {isArmed && (
        <p role="alert" className={styles.question} data-notify-all-confirm="">
          {t.notifyAllConfirm}
        </p>
      )}
      <button
        {...sendButton}
        type="button"
        data-btn="solid"
        data-notify-send=""
        data-armed={isArmed || undefined}
        aria-busy={busy}
        aria-disabled={busy}
      >
        {busy ? t.notifySending : isArmed ? t.notifyTargetAll : t.notifySend}
      </button>
    </div>
  );

  // The form is inert while busy, so the draft can't be edited during sending. The patient picker
  // is there only for the target "one". Both texts share one piece of markup, and their names
  // double as keys of the draft: typing in the Arabic field calls `change` with `bodyAr` alone.
  // Renaming a key means changing that list too.
  return (
    <Layer kind="dialog" onClose={onClose} busy={busy} data-notify-dialog="">
      <LayerFrame
        ref={frame}
        title={t.notifyTitle}
        lede={t.notifyLede}
        close={{ "aria-label": t.cancel, disabled: false, "data-first-focus": "" }}
        foot={foot}
      >
        <div className={styles.form} inert={busy}>
          <ButtonChoice
            label={t.notifyKind}
            words={{ urgent: t.notifyKindUrgent, note: t.notifyKindNote, update: t.notifyKindUpdate }}
            value={draft.kind}
            mark="data-notify-kind"
            onChange={(kind) => change({ kind })}
          />
          <ButtonChoice
            label={t.notifyTarget}
            words={{ one: t.notifyTargetOne, all: t.notifyTargetAll }}
            value={draft.target}
            mark="data-notify-target"
            onChange={(target) => change({ target })}
          />
          {draft.target === "one" && (
            <PatientChoice
              chosen={patient}
              onPick={choose}
              onDrop={() => choose(null)}
              label={t.notifySearchPh}
              dropLabel={t.notifyClear}
              attr="data-notify"
            />
          )}
          <div className={styles.texts}>
            {(["bodyAr", "body"] as const).map((name) => (
              <div key={name} className={styles.field}>
                <label htmlFor={id + name}>{name === "body" ? t.notifyBodyEn : t.notifyBodyAr}</label>
                <AutoGrowTextarea
                  id={id + name}
                  data-field=""
                  minRows={2}
                  {...AUTO_DIR}
                  maxLength={LONGEST_NOTICE}
                  placeholder={t.notifyBodyPh}
                  value={draft[name]}
                  onChange={(event) => change({ [name]: event.target.value })}
                />
              </div>
            ))}
            <p className={styles.hint}>{t.notifyBodyHint}</p>
          </div>
        </div>
      </LayerFrame>
    </Layer>
  );
}
