// What the patient told at the first visit. The fields that are empty are named together below the others.
import type { Baseline } from "../../data/records/patients.ts";
import { SkeletonLines, SkeletonScreen } from "../../kit/skeletons/Skeletons.tsx";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { NARRATIVE } from "../narrative.ts";
import styles from "./HistorySheet.module.css";

/**
 * Each language brings its own separator: two labels A and B give "Not recorded: A, B" in English,
 * and are joined with the Arabic comma in Arabic.
 */
const COPY = {
  en: { nothing: "Nothing recorded yet.", missing: (names: string[]) => `Not recorded: ${names.join(", ")}` },
  ar: { nothing: "لم يُسجَّل شيء بعد.", missing: (names: string[]) => `غير مسجَّل: ${names.join("، ")}` },
};

/** Null while it is being read. */
export function HistorySheet({ sheet }: { sheet: Baseline | null }) {
  const { t } = useStaff();
  return (
    <section className={styles.sheet} aria-labelledby="history-sheet">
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

/**
 * Sorts the fields into written and missing ones, both in the order of `NARRATIVE`.
 */
function Fields({ sheet }: { sheet: Baseline }) {
  const { t, lang } = useStaff();
  // `key` finds the translated label and `name` finds the text in the sheet. A field that is
  // absent gives undefined and one with only spaces gives an empty string; both count as missing
  // below.
  const fields = NARRATIVE.map(([key, name]) => ({ name, label: t[`n_${key}`], text: sheet[name]?.trim() }));
  const written = fields.filter(({ text }) => text);
  const missing = fields.filter(({ text }) => !text).map(({ label }) => label);
  // With one field written, the others are named in one line. With none written, the short
  // sentence replaces a list of every label.
  return (
    <>
      {written.length > 0 && (
        <dl className={styles.fields}>
          {written.map(({ name, label, text }) => (
            <div key={name}>
              <dt>{label}</dt>
              <dd>
                <bdi {...AUTO_DIR}>{text}</bdi>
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
