// Sends a short message to one patient's app, or to all of them. Closed by a slip, it shows again what was typed.
import { useId, useState } from "react";
import type { PatientNotice } from "../../data/api/clinic/alerts.ts";
import type { Patient } from "../../data/records/patients.ts";
import { newClientRef } from "../../data/requests/client-ref.ts";
import { AutoGrowTextarea } from "../../kit/AutoGrowTextarea.tsx";
import { Layer } from "../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../kit/layers/LayerFrame.tsx";
import { isSecondPress } from "../../kit/second-press.ts";
import { useIsHere } from "../../kit/use-is-here.ts";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { PatientChoice } from "../../staff-kit/patient-picker/PatientChoice.tsx";
import { DraftKeeper, useDraft } from "../../workspace/drafts.tsx";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ButtonChoice } from "../ButtonChoice.tsx";
import footStyles from "../sheet-foot.module.css";
import styles from "./NotifyPatientsDialog.module.css";

/**
 * Used when the answer is a count of 0. The call itself worked, but this text stands as a fault
 * and the dialog stays open with the draft, where a count of 3 would give a toast and close it.
 */
const COPY = {
  en: { nobody: "Nobody got this alert: it only reaches patients who use the patient app." },
  ar: { nobody: "لم يصل التنبيه إلى أحد، فهو يصل فقط إلى من يستخدم تطبيق المريض." },
};

/**
 * Holds for each of the two texts on its own, so one notice can carry 2000 characters of Arabic
 * and 2000 of English.
 */
const LONGEST = 2000;

/**
 * The target and the patient must agree: send reads the recipients from the patient, so "all" has
 * to go with a null patient. Either text may stay blank, but not both.
 */
type Draft = {
  kind: PatientNotice["kind"];
  target: "one" | "all";
  patient: Pick<Patient, "id" | "fullName" | "fullNameAr" | "mobilePhone"> | null;
  body: string;
  bodyAr: string;
};

/**
 * The starting draft is also what a successful send puts back, so both moments show the same empty
 * form.
 */
const AT_FIRST: Draft = { kind: "note", target: "one", patient: null, body: "", bodyAr: "" };

type NotifyPatientsDialogProps = { onClose: () => void };

export function NotifyPatientsDialog(props: NotifyPatientsDialogProps) {
  // The draft's hooks run inside NoticeDialog, beneath the keeper, which is why the dialog is
  // split in two components.
  return (
    <DraftKeeper name="notice to patients" placeOf={() => 0}>
      <NoticeDialog {...props} />
    </DraftKeeper>
  );
}

function NoticeDialog({ onClose }: NotifyPatientsDialogProps) {
  const { t } = useStaff();
  const { draft, change, fault, isArmed, busy, send } = useNotice(onClose);
  const id = useId();

  // While a send is under way the button is only marked aria-disabled, which doesn't stop clicks
  // as disabled would. Those clicks still reach send, which turns them away itself.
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
        type="button"
        data-btn="solid"
        data-notify-send=""
        data-armed={isArmed || undefined}
        aria-busy={busy}
        aria-disabled={busy}
        // The second click of a double click hasn't read the question.
        onClick={(event) => (isArmed && isSecondPress(event)) || void send()}
      >
        {busy ? t.notifySending : isArmed ? t.notifyTargetAll : t.notifySend}
      </button>
    </div>
  );

  // The form is inert during a send, so the fields can't drift from what is being sent. Choosing
  // "all" also clears the patient in the same change; with the patient left in the draft, the
  // notice would go to that one person.
  return (
    <Layer kind="sheet" onClose={onClose} busy={busy} data-notify-dialog="">
      <LayerFrame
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
            onChange={(target) => change({ target, ...(target === "all" && { patient: null }) })}
          />
          {draft.target === "one" && (
            <PatientChoice
              chosen={draft.patient}
              onPick={({ id, fullName, fullNameAr, mobilePhone }) =>
                change({ patient: { id, fullName, fullNameAr, mobilePhone } })
              }
              onDrop={() => change({ patient: null })}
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
                  maxLength={LONGEST}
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

/**
 * Holds the draft and takes it through the send. A notice to one patient goes out at the first
 * press. One to all takes two: the first press only arms the button and brings up the question,
 * the second sends.
 */
function useNotice(onClose: () => void) {
  const { db, lang, t, showToast, showFailure } = useStaff();
  const [draft, setDraft] = useDraft("notice", AT_FIRST);
  /** By what was sent: after a lost answer the same notice is sent with the same name, and arrives only once. */
  const [names, setNames] = useDraft<Record<string, string>>("notice: names", {});
  // Plain state and not part of the draft, so a dialog that is opened again has to ask again. A
  // failed send leaves it set, and the next try to all needs just one press.
  const [isArmed, arm] = useState(false);
  /** Why it wasn't sent. It stands above the button, where a toast would cover the question. */
  const [fault, say] = useState("");
  const isHere = useIsHere();
  const { busy, run } = useOneWrite();

  function change(changes: Partial<Draft>): void {
    // The yes was given for the old target. Without this, going from "all" to "one" and back would
    // send to everybody without asking.
    if ("target" in changes) arm(false);
    say("");
    setDraft((now) => ({ ...now, ...changes }));
  }

  async function send(): Promise<void> {
    // Needed because the button stays clickable while busy.
    if (busy) return;
    say("");
    const { kind, target, patient } = draft;
    // Trimmed before the checks, so a text of nothing but spaces counts as blank. The draft keeps
    // what was typed.
    const texts = { kind, body: draft.body.trim(), bodyAr: draft.bodyAr.trim() };
    if (!texts.body && !texts.bodyAr) return say(t.notifyNoBody);
    // Without this stop, a missing patient would turn into a notice to all a few lines below.
    if (target === "one" && !patient) return say(t.notifyPick);
    if (target === "all" && !isArmed) return arm(true);

    // The patient decides and not the target: a patient with the id "p1" gives patientIds ["p1"],
    // null gives all: true.
    const notice = { ...texts, ...(patient ? { patientIds: [patient.id] } : { all: true as const }) };
    // The properties are put together in the same order each time, so equal notices give equal
    // keys. A space added at the end of a text is trimmed away and keeps the key; another kind,
    // patient or wording makes a new one.
    const key = JSON.stringify(notice);
    const clientRef = names[key] ?? newClientRef();
    // Stored before the request starts, so the name is there for the next try even if this one
    // never gets an answer.
    setNames((now) => ({ ...now, [key]: clientRef }));
    // Whoever has left the dialog wouldn't see a text above its button, so the fault is then shown
    // outside it.
    const fail = (text: string) => (isHere.current ? say(text) : showFailure(text));
    await run(async () => {
      let reached: number | null;
      try {
        reached = await db.notifyPatients({ ...notice, clientRef });
      } catch (error) {
        // The names stay as they are here. The request may have arrived although it failed on this
        // side, and the next try must carry the same name.
        return fail(whyNotSaved(error, lang, t.notifyFailed));
      }
      // Null counts as a failure and keeps the names too. It has to be told apart from 0, which is
      // an answer.
      if (reached === null) return fail(t.notifyFailed);
      // An answer has come, so this notice is settled. The same words sent later on are a new
      // notice and need a new name, also when nobody was reached.
      setNames({});
      if (reached === 0) return fail(COPY[lang].nobody);
      showToast(t.notifySentTo(reached));
      // Each change makes a new draft object, so the comparison holds only if nothing was changed
      // since the send began. A newer draft is left alone.
      setDraft((now) => (now === draft ? AT_FIRST : now));
      if (isHere.current) onClose();
    });
  }

  return { draft, change, fault, isArmed, busy, send };
}
