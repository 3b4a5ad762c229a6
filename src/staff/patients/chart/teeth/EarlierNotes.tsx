// What was written about the teeth before there was a tooth chart. It can only be read.
import { legacyChartingNotes } from "../../../../data/tables/legacy-charting.ts";
import { titleOf } from "../../../../data/tables/section-instances.ts";
import { SPECIALTY_SECTIONS } from "../../../../data/tables/specialty-sections.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import styles from "./EarlierNotes.module.css";

export function EarlierNotes() {
  const { records } = useChart();
  const { t, isAr } = useStaff();
  // Without a baseline record, `last` is missing and undefined is passed on.
  const notes = legacyChartingNotes(records.baseline.last?.specialty);
  if (notes.length === 0) return null;
  // The definition serves only the headings, which `titleOf` makes from it and the number of the
  // visit. Were there no section "exam", the headings would be empty and the texts still shown. It
  // is looked up after the early return, as it is needed only when there are notes.
  const exam = SPECIALTY_SECTIONS.find(({ id }) => id === "exam");
  return (
    <section className={styles.notes} data-tooth-legacy="" data-tooth-legacy-count={notes.length}>
      <h4>{t.toothLegacy}</h4>
      {notes.map(({ instKey, visitNo, text }) => (
        <div key={instKey} data-tooth-legacy-inst={instKey}>
          <h5>{exam && titleOf({ def: exam, visitNo }, isAr, t.spVisitNo)}</h5>
          <p dir="auto">{text}</p>
        </div>
      ))}
    </section>
  );
}
