// The patient's prescription. Its lines can be shown to the patient, stopped and removed also without a network.

import { patchRegimenDurable } from "../../../../data/clinic-data/durable-writes.ts";
import type { Regimen } from "../../../../data/records/chart.ts";
import type { Id } from "../../../../data/records/session.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { timingOf, withStrength } from "../../../../data/tables/regimens.ts";
import { sinceText } from "../../../../data/tables/regimens-time-over.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { joinParts } from "../../../../kit/join-parts.tsx";
import { PenicillinWarning } from "../../../staff-kit/PenicillinWarning.tsx";
import { useAllergyCheck } from "../../../staff-kit/present-allergies.ts";
import parts from "../../../staff-kit/sections/card-parts.module.css";
import { SectionAddButton } from "../../../staff-kit/sections/EmptySectionAdd.tsx";
import { type Edit, useEdits } from "../../../staff-kit/sections/use-edits.ts";
import { whyNotSaved } from "../../../workspace/form-reference.ts";
import type { Read } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { UNDO } from "../../../workspace/undo.ts";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { useChart } from "../chart-context.tsx";
import styles from "./Lists.module.css";
import { NEW_REGIMEN, type RegimenFields, RegimenForm } from "./RegimenForm.tsx";
import { regimenSummary } from "./regimen-summary.tsx";
import { ShareToggle } from "./ShareToggle.tsx";

/**
 * Lists the prescription lines that are not archived, with a form for a new one above them. A
 * press in a row goes through `act`, which saves under one guard for the whole list, and on to
 * `change`, which patches the line and puts the result into `read`, so the list redraws without a
 * reload. A new line goes another way: its text lives in `edits`, `saveOpen` checks it, and `add`
 * sends it and appends the answer. On both ways the allergy check comes before a line is added or
 * set to active.
 */
const COPY = {
  en: {
    noName: "Enter a drug name",
    added: "Drug added",
    removed: "Removed",
    restored: "The drug is back on the prescription",
    status: "Status",
  },
  ar: {
    noName: "اكتب اسم الدواء",
    added: "تمت إضافة الدواء",
    removed: "تمت الإزالة",
    restored: "أُعيد الدواء إلى الوصفة",
    status: "الحالة",
  },
};

/**
 * Gives for each status the key of its text in `t`. The chip, the menu and the message after a
 * change all read it, and the menu offers the statuses in this order. A status without an entry
 * here could not be chosen, and its chip would find no text.
 */
const STATUSES = { active: "rxActive", completed: "rxCompleted", stopped: "rxStopped" } as const;

export function RegimenSection({ patientId, read }: { patientId: Id; read: Read<Regimen[]> }) {
  const { db, t, lang, showToast, showFailure } = useStaff();
  const copy = COPY[lang];
  // One guard for all rows: while one row is being written, `busy` disables the controls of the
  // others too.
  const rowActions = useGuardedWrite();
  const { patient, baseline } = useChart().records;
  const allergies = useAllergyCheck(patientId, patient, baseline);
  const edits = useEdits<RegimenFields>("prescription");
  const { open } = edits;
  // Before the first read `last` is undefined, which gives an empty list. An archived line is only
  // filtered out here and stays in `read`, which is what lets `restore` bring it back by clearing
  // one field.
  const rows = (read.last ?? []).filter(({ archivedAt }) => !archivedAt);

  // Used by `act`, by `restore` and, through `add`, by the form's reference. It doesn't catch a
  // failure: each caller handles that itself.
  async function change(id: Id, changes: Partial<Regimen>): Promise<Regimen | null> {
    const saved = await patchRegimenDurable(db, id, changes);
    // The later spread wins: the old row, then what was asked for, then what came back. When
    // `saved` is null its spread adds nothing, so an active row with the change `{ status:
    // "stopped" }` still shows as stopped. If the patch throws, this step isn't reached and the
    // row stays as it was.
    read.change((all) => all.map((row) => (row.id === id ? { ...row, ...changes, ...saved } : row)));
    return saved;
  }

  async function act(id: Id, changes: Partial<Regimen>, told: string): Promise<void> {
    // The check and the patch run inside one guarded save, so a failure of either ends in
    // `isSaved` being false, and no success message follows.
    const isSaved = await rowActions.save(async () => {
      // Has to come before `change`: if the check throws, the patch is not sent. Stopping, sharing
      // and removing don't start a medicine, so they skip it.
      if (changes.status === "active") await allergies.check();
      await change(id, changes);
    });
    if (!isSaved) return;
    // Only a removal sets `archivedAt`, so only its message carries the undo button. A change of
    // status or sharing passes undefined and gets plain text.
    showToast(told, changes.archivedAt ? { label: UNDO[lang], run: () => void restore(id) } : undefined);
  }

  /** Its button goes with the message, so it doesn't wait for another row's write as the buttons of the rows do. */
  async function restore(id: Id): Promise<void> {
    // This write runs outside `rowActions`, so a failure has to be caught and told here.
    try {
      // Null passes the filter of `rows`, so the line shows again at its old place if `read` still
      // holds it.
      await change(id, { archivedAt: null });
      showToast(copy.restored);
    } catch (error) {
      showFailure(whyNotSaved(error, lang, t.staffSaveFailed));
    }
  }

  async function add({ fields, reference }: Edit<RegimenFields>): Promise<void> {
    // The timing is worked out from the fields at the moment of saving and overrides a `timing`
    // that the fields may carry.
    const line = { ...fields, timing: timingOf(fields) };
    const added = await reference.save(line, (sent) => db.addRegimen(patientId, sent), change);
    if (added) read.change((all) => [...all.filter(({ id }) => id !== added.id), added]);
  }

  async function saveOpen(): Promise<void> {
    if (!open) return;
    // A name of spaces only counts as empty. The form stays open and nothing is sent. The trimmed
    // text serves only this test; the fields go on as typed.
    if (!open.fields.drugName.trim()) return showToast(copy.noName);
    // When only the answer got lost, the list has the line, and nobody prescribes the drug again.
    const isSaved = await edits.save(async () => {
      // Runs inside the save and before `add`, so a check that throws keeps the new line from
      // being sent.
      await allergies.check();
      await add(open);
    });
    if (!isSaved) return void read.reload();
    // `open` is the edit as it stood when this call began, not what may have been typed while the
    // save was running.
    edits.saved(open.key, open.fields);
    showToast(copy.added);
  }

  return (
    <section className={styles.section}>
      <div className={styles.heading}>
        <h4>{t.rxTitle}</h4>
        {!open && (
          <SectionAddButton
            compact
            role="rx-add"
            label={t.rxAdd}
            onClick={() => edits.start("new", NEW_REGIMEN)}
          />
        )}
      </div>
      {open && (
        <RegimenForm
          fields={open.fields}
          onChange={edits.type}
          busy={edits.busy}
          onSave={() => void saveOpen()}
          onCancel={() => edits.cancel(open.key)}
        />
      )}
      {rows.length > 0 && (
        <ul className={styles.rows}>
          {rows.map((row) => (
            <RegimenRow
              key={row.id}
              regimen={row}
              busy={rowActions.busy}
              act={(...given) => void act(row.id, ...given)}
            />
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * The row doesn't pass its own id to `act`: the section has already bound it. `busy` is that of
 * the whole list, not of this row.
 */
type RegimenRowProps = {
  regimen: Regimen;
  busy: boolean;
  /** Saves a change and then tells it. */
  act: (changes: Partial<Regimen>, told: string) => void;
};

function RegimenRow({ regimen, busy, act }: RegimenRowProps) {
  const { t, lang } = useStaff();
  const { baseline } = useChart().records;
  const zone = useClinicZone();
  const { id, drugName, drugNameAr, strength, instructions, instructionsAr, notes, status, shareToPatient } =
    regimen;
  // Decides three things below: whether the penicillin warning is looked for, whether the line
  // counts as shared, and whether sharing can be changed.
  const isActive = status === "active";
  const told = inLanguage(instructions, instructionsAr, lang === "ar");
  return (
    <li className={styles.row} data-role="rx-row" data-rx-id={id} data-rx-status={status}>
      <div className={styles.top}>
        <strong className={styles.name} dir="ltr" data-role="rx-drug">
          {withStrength(drugName, strength)}
        </strong>
        <span className={styles.status} data-rx-status-chip={status}>
          {t[STATUSES[status]]}
        </span>
      </div>
      {isActive && <PenicillinWarning history={baseline} medicine={`${drugName} ${drugNameAr}`} />}
      <p className={styles.summary}>
        {joinParts([...regimenSummary(regimen, lang, t.rxPrn), sinceText(regimen, lang, zone)], "—")}
      </p>
      {told && (
        <p className={styles.text}>
          <Icon name="onward" /> <bdi>{told}</bdi>
        </p>
      )}
      {notes && (
        <p className={styles.note} data-role="rx-private-note">
          {t.rxNotesTag} · <bdi>{notes}</bdi>
        </p>
      )}
      <div className={styles.actions}>
        <ShareToggle
          // Patients never see a medicine that was stopped or is finished.
          shared={shareToPatient && isActive}
          dataRole="rx-share-btn"
          disabled={busy || !isActive}
          onToggle={() =>
            act({ shareToPatient: !shareToPatient }, shareToPatient ? t.rxHiddenTag : t.rxSharedTag)
          }
        />
        <select
          className={styles.choice}
          data-field=""
          data-role="rx-status-sel"
          aria-label={`${COPY[lang].status}: ${drugName}`}
          disabled={busy}
          value={status}
          onChange={(event) => {
            // The cast holds because the options are made from the keys of `STATUSES`.
            const chosen = event.target.value as Regimen["status"];
            // Choosing "stopped" sends `{ status: "stopped" }` and, once saved, tells
            // `t.rxStopped`. The menu takes its value from `regimen`, so it moves only when
            // `change` has updated the list, and a failed save leaves the old status standing.
            // `shareToPatient` is not part of the patch.
            act({ status: chosen }, t[STATUSES[chosen]]);
          }}
        >
          {Object.entries(STATUSES).map(([code, label]) => (
            <option key={code} value={code}>
              {t[label]}
            </option>
          ))}
        </select>
        <button
          type="button"
          className={parts.remove}
          data-role="rx-archive"
          disabled={busy}
          onClick={() => act({ archivedAt: new Date().toISOString() }, COPY[lang].removed)}
        >
          {t.advArchive}
        </button>
      </div>
    </li>
  );
}
