// Beside what is shown all the same: says what of it could not be read, and tries again. Instead of a list that isn't known
// at all stands `ListReadState`.
import { useStaff } from "../staff-context.tsx";
import styles from "./ListReadState.module.css";
import type { AnyRead } from "./use-read.ts";

type ReadFailureProps = {
  reads: AnyRead[];
  children: string;
  /** Names the list in the data attributes. */
  scope: string;
};

/** Nothing while all could be read. */
export function ReadFailure({ reads, children, scope }: ReadFailureProps) {
  const { t } = useStaff();
  const failed = reads.filter(({ failure }) => failure !== undefined);
  if (failed.length === 0) return null;
  return (
    <div role="status" className={styles.cached} data-compact="" data-read-failure={scope}>
      <span>{children}</span>
      <button
        type="button"
        className={styles.retry}
        data-btn="back"
        onClick={() => {
          for (const { retry } of failed) retry();
        }}
      >
        {t.chatRetry}
      </button>
    </div>
  );
}
