// How much the patient sees now, and what the last change did to that.
import { useState } from "react";
import { isSame } from "../../../../data/is-same.ts";
import type { PatientView } from "../../../../data/records/portal.ts";
import { useViewCopy } from "./copy.ts";
import styles from "./SeenNow.module.css";

type Counts = PatientView["counts"];

const ORDER = ["advice", "gallery", "reports", "regimens"] as const;

/**
 * The differences compare two complete readings. For a partial one they are left out, and a
 * section that could not be read shows a question mark instead of a number.
 */
export function SeenNow({ view: { counts, partial, partialSections } }: { view: PatientView }) {
  const copy = useViewCopy();
  const before = useCountsBefore(counts, !partial);
  return (
    <footer className={styles.seen} data-pv-footer="">
      <span>{copy.seenNow}:</span>
      {ORDER.map((name) => {
        // If `gallery` goes from 5 to 3, this is -2 and gets `data-fewer`; from 3 to 5 it is 2,
        // with the plus sign added below. Before the first change `before` is null and the result
        // 0, which shows nothing.
        const difference = before && !partial ? counts[name] - before[name] : 0;
        return (
          <span key={name} className={styles.count} data-pv-count={name}>
            {partialSections.includes(name) ? `${copy.sections[name]}: ?` : copy.counts[name](counts[name])}
            {difference !== 0 && (
              <b dir="ltr" data-fewer={difference < 0 ? "" : undefined}>
                {difference > 0 && "+"}
                {difference}
              </b>
            )}
          </span>
        );
      })}
    </footer>
  );
}

/** The counts before they last changed, here or by a colleague; null until they do. */
function useCountsBefore(counts: Counts, areKnown: boolean): Counts | null {
  const [shown, setShown] = useState<{ now: Counts | null; before: Counts | null }>({
    now: null,
    before: null,
  });
  // Set during render, so React renders again at once with the new pair. The comparison ends that
  // loop. First counts A give now A, before null; later counts B give now B, before A.
  if (areKnown && !isSame(counts, shown.now)) setShown({ now: counts, before: shown.now });
  return shown.before;
}
