// Beside what is shown all the same: says what of it could not be read, and tries it again. Instead of a list that isn't known
// at all stands `ListReadState`.
import { useStaff } from "../staff-context.tsx";
import styles from "./ListReadState.module.css";
import type { AnyRead } from "./use-read.ts";

const COPY = {
  en: { retry: "Retry", old: "This could not be read again, and may have changed." },
  ar: { retry: "إعادة المحاولة", old: "تعذّر تحديث هذه البيانات، وقد تكون تغيّرت." },
};

type ReadFailureProps = {
  reads: Pick<AnyRead, "failure" | "retry">[];
  /** Without it, that what is shown may be old. */
  children?: string;
  /** Begins its attributes: "data-ops" makes "data-ops-error" and "data-ops-retry". */
  mark: `data-${string}`;
};

/** Nothing while all could be read. */
export function ReadFailure({ reads, children, mark }: ReadFailureProps) {
  const copy = COPY[useStaff().lang];
  const failed = reads.filter(({ failure }) => failure !== undefined);
  if (failed.length === 0) return null;
  return (
    <div role="alert" className={styles.cached} data-compact="" {...{ [`${mark}-error`]: "" }}>
      <span>{children ?? copy.old}</span>
      <button
        type="button"
        className={styles.retry}
        data-btn="back"
        onClick={() => {
          for (const { retry } of failed) retry();
        }}
        {...{ [`${mark}-retry`]: "" }}
      >
        {copy.retry}
      </button>
    </div>
  );
}
