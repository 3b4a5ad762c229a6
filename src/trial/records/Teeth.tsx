// The tooth chart: choose a tooth, and one press marks it, together with what else was filled in.
import { useState } from "react";
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import type { ToothRecord } from "../../data/records/chart.ts";
import type { Id } from "../../data/records/session.ts";
import {
  dentitionForAge,
  FDI_PERMANENT_LOWER,
  FDI_PERMANENT_UPPER,
  FDI_PRIMARY_LOWER,
  FDI_PRIMARY_UPPER,
  sortSurfaces,
  TOOTH_CONDITIONS,
  TOOTH_PROCEDURE_STATUSES,
  TOOTH_SURFACES,
  toothLabel,
} from "../../data/tables/teeth.ts";
import { Choice, Field, Form } from "./Form.tsx";
import { useRecordsPage } from "./page-context.ts";
import { ReadState } from "./ReadState.tsx";
import styles from "./records.module.css";
import { useClinicRead } from "./use-read.ts";

/**
 * The keys ok, watch and problem are also the values of a tooth's status, so t[status] words both
 * a tooth's spoken label and the form's buttons.
 */
const COPY = {
  en: {
    title: "Teeth",
    ok: "Sound",
    watch: "Watch",
    problem: "Problem",
    unmarked: "Not marked",
    choose: "Choose a tooth.",
    tooth: "Tooth",
    condition: "Condition",
    procedure: "Procedure",
    surfaces: "Surfaces",
    none: "None",
    note: "Note",
    clear: "Clear",
  },
  ar: {
    title: "الأسنان",
    ok: "سليم",
    watch: "متابعة",
    problem: "مشكلة",
    unmarked: "بلا علامة",
    choose: "اختر سنّاً.",
    tooth: "السن",
    condition: "الحالة",
    procedure: "الإجراء",
    surfaces: "السطوح",
    none: "لا شيء",
    note: "ملاحظة",
    clear: "مسح",
  },
};

/**
 * The order here is the order of the buttons in the form. The action "clear" is kept out of the
 * list, because it is no status and takes a path of its own in send.
 */
const STATUSES = ["ok", "watch", "problem"] as const;
/**
 * The upper arch comes first, as it is drawn on top. Each arch is later cut at its middle, so one
 * of 16 teeth becomes two halves of 8.
 */
const PERMANENT = [FDI_PERMANENT_UPPER, FDI_PERMANENT_LOWER];
/**
 * The primary rows stand between the permanent ones, so each primary arch lies next to the
 * permanent arch of the same jaw.
 */
const MIXED = [FDI_PERMANENT_UPPER, FDI_PRIMARY_UPPER, FDI_PRIMARY_LOWER, FDI_PERMANENT_LOWER];

/**
 * The chart and the form share one read of the patient's teeth. A press on a tooth only sets which
 * one is chosen, and nothing is written until the form is sent.
 */
export function Teeth({ patientId, age }: { patientId: Id; age: number | null }) {
  const { lang, session } = useRecordsPage();
  const teeth = useClinicRead("getTeeth", patientId);
  // Numbering changes the names on show, never the codes: the keys, the chosen tooth and the
  // writes keep the code from the tables.
  const numbering = useClinicRead("getToothNumbering").value ?? "fdi";
  const [chosen, setChosen] = useState<string | null>(null);
  const t = COPY[lang];
  // Undefined has two causes: the teeth are not read, or this tooth has no record. The buttons are
  // disabled in the first case, so only the second reaches the form.
  const recordOf = (tooth: string) => teeth.value?.find((record) => record.tooth === tooth);
  // Others see the chart with its buttons disabled. As only those buttons choose a tooth, the form
  // does not open for them, and the hint to choose one is left out.
  const mayChart = session.role === "clinician" || session.isSuperAdmin;
  return (
    <section className={styles.card}>
      <h3>{t.title}</h3>
      <ReadState read={teeth} scope="records-teeth" isPart />
      {(dentitionForAge(age) === "permanent" ? PERMANENT : MIXED).map((arch) => (
        // from the patient's right to their left, in every language
        <div key={arch[0]} className={styles.arch} dir="ltr">
          {[arch.slice(0, arch.length / 2), arch.slice(arch.length / 2)].map((half) => (
            <div key={half[0]}>
              {half.map((tooth) => {
                // For a tooth without a record this is undefined, and React then leaves the
                // data-status attribute out.
                const status = recordOf(tooth)?.status;
                const name = toothLabel(tooth, numbering);
                return (
                  <button
                    key={tooth}
                    type="button"
                    aria-label={`${t.tooth} ${name}: ${status ? t[status] : t.unmarked}`}
                    aria-pressed={tooth === chosen}
                    data-status={status}
                    disabled={!teeth.value || !mayChart}
                    onClick={() => setChosen(tooth)}
                  >
                    {name}
                  </button>
                );
              })}
            </div>
          ))}
        </div>
      ))}
      {chosen && teeth.value ? (
        <ToothForm
          key={chosen}
          patientId={patientId}
          tooth={chosen}
          name={toothLabel(chosen, numbering)}
          record={recordOf(chosen)}
          onCleared={() => setChosen(null)}
        />
      ) : (
        mayChart && <p className={styles.quiet}>{t.choose}</p>
      )}
    </section>
  );
}

type ToothFormProps = {
  patientId: Id;
  tooth: string;
  name: string;
  /**
   * Absent for an unmarked tooth: the form then starts blank and offers no "clear" button.
   */
  record?: ToothRecord;
  onCleared: () => void;
};

/**
 * The parent keys this form by tooth, so choosing another mounts a new one. The checkboxes need
 * that, since defaultChecked counts only at mounting.
 */
function ToothForm({ patientId, tooth, name, record, onCleared }: ToothFormProps) {
  const { lang, isAr } = useRecordsPage();
  const t = COPY[lang];
  // The empty first option matches no id in the tables, which is how send turns "None" into null.
  const choices = <Id extends string>(rows: readonly { id: Id; ar: string; en: string }[]) => [
    ["", t.none] as const,
    ...rows.map((row) => [row.id, isAr ? row.ar : row.en] as const),
  ];

  // The first argument has one string for each name, but the surface checkboxes all share a name,
  // so they are read from the form data with getAll.
  async function send(
    { action, note, condition, procedure }: Record<string, string>,
    _reference: unknown,
    data: FormData,
  ) {
    // Clearing ignores whatever else is filled in. The choice is dropped only after the write
    // succeeded; if it fails, the form stays open.
    if (action === "clear") {
      await getClinicData().clearTooth(patientId, tooth);
      return onCleared();
    }
    // Ids are looked up in their tables, not cast. Pressing "watch" with no condition chosen sends
    // the status "watch" and the condition null.
    return getClinicData().putTooth(patientId, tooth, {
      status: STATUSES.find((status) => status === action),
      note,
      condition: TOOTH_CONDITIONS.find(({ id }) => id === condition)?.id ?? null,
      procedureStatus: TOOTH_PROCEDURE_STATUSES.find(({ id }) => id === procedure)?.id ?? null,
      surfaces: sortSurfaces(data.getAll("surface")),
    });
  }
  return (
    <Form
      action={[
        ...STATUSES.map((status) => [status, t[status]] as const),
        ...(record ? [["clear", t.clear] as const] : []),
      ]}
      keeps
      send={send}
    >
      <h4>
        {t.tooth} <bdi>{name}</bdi>
      </h4>
      <Choice
        label={t.condition}
        name="condition"
        value={record?.condition ?? ""}
        options={choices(TOOTH_CONDITIONS)}
      />
      <fieldset className={styles.row}>
        <legend>{t.surfaces}</legend>
        {TOOTH_SURFACES.map(({ id, ar, en }) => (
          <label key={id}>
            <input type="checkbox" name="surface" value={id} defaultChecked={record?.surfaces.includes(id)} />{" "}
            {isAr ? ar : en}
          </label>
        ))}
      </fieldset>
      <Choice
        label={t.procedure}
        name="procedure"
        value={record?.procedureStatus ?? ""}
        options={choices(TOOTH_PROCEDURE_STATUSES)}
      />
      <Field label={t.note} name="note" value={record?.note} />
    </Form>
  );
}
