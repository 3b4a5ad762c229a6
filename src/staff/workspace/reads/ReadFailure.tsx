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
  /** On the button, in place of "Retry". */
  retryText?: string;
  /**
   * Names its parts: "data-ops" gives them the attributes "data-ops-error" and "data-ops-retry", and "rx" the roles "rx-error"
   * and "rx-retry".
   */
  mark: string;
};

/** Nothing while all could be read. */
export function ReadFailure({ reads, children, retryText, mark }: ReadFailureProps) {
  const copy = COPY[useStaff().lang];
  const failed = reads.filter(({ failure }) => failure !== undefined);
  if (failed.length === 0) return null;
  const marked = (part: "error" | "retry") =>
    mark.startsWith("data-") ? { [`${mark}-${part}`]: "" } : { "data-role": `${mark}-${part}` };
  return (
    <div role="alert" className={styles.cached} data-compact="" {...marked("error")}>
      <span>{children ?? copy.old}</span>
      <button
        type="button"
        className={styles.retry}
        data-btn="back"
        onClick={() => {
          for (const { retry } of failed) retry();
        }}
        {...marked("retry")}
      >
        {retryText ?? copy.retry}
      </button>
    </div>
  );
}
