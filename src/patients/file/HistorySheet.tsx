// What the patient told when he first came. What nobody wrote down is named once, below the rest.
import type { Baseline, Narrative } from "../../data/records/patients.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { SkeletonLines, SkeletonScreen } from "../../workspace/kit/skeletons/Skeletons.tsx";
import { type StaffContext, useStaff } from "../../workspace/staff-context.tsx";
import styles from "./HistorySheet.module.css";
import card from "./PatientFile.module.css";

const COPY = {
  en: { nothing: "Nothing recorded yet.", missing: (names: string[]) => `Not recorded: ${names.join(", ")}` },
  ar: { nothing: "لم يُسجَّل شيء بعد.", missing: (names: string[]) => `غير مسجَّل: ${names.join("، ")}` },
};

const fieldsOf = (t: StaffContext["t"]): [keyof Narrative, string][] => [
  ["chiefComplaint", t.n_cc],
  ["duration", t.n_dur],
  ["presentIllness", t.n_pi],
  ["systemsReview", t.n_sr],
  ["pastMedicalSurgical", t.n_pmh],
  ["drugAllergy", t.n_drug],
  ["familyHistory", t.n_fam],
  ["socialHistory", t.n_soc],
];

/** Null while it is being read. */
export function HistorySheet({ sheet }: { sheet: Baseline | null }) {
  const { t } = useStaff();
  return (
    <section className={`${card.card} ${styles.sheet}`} aria-labelledby="history-sheet">
      <h3 id="history-sheet">{t.baselineHistory}</h3>
      {sheet ? (
        <Fields sheet={sheet} />
      ) : (
        <SkeletonScreen label={t.skLoading}>
          <SkeletonLines n={6} />
        </SkeletonScreen>
      )}
    </section>
  );
}

function Fields({ sheet }: { sheet: Baseline }) {
  const { t, lang } = useStaff();
  const fields = fieldsOf(t);
  const written = fields.filter(([name]) => sheet[name]?.trim());
  const missing = fields.filter((field) => !written.includes(field)).map(([, label]) => label);
  return (
    <>
      {written.length > 0 && (
        <dl className={styles.fields}>
          {written.map(([name, label]) => (
            <div key={name}>
              <dt>{label}</dt>
              <dd>
                <bdi {...AUTO_DIR}>{sheet[name]?.trim()}</bdi>
              </dd>
            </div>
          ))}
        </dl>
      )}
      {missing.length > 0 && (
        <p className={styles.missing}>
          {written.length > 0 ? COPY[lang].missing(missing) : COPY[lang].nothing}
        </p>
      )}
    </>
  );
}
