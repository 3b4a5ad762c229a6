// Stands in place of content that isn't read yet, or couldn't be. What was read before stays when it can't be read again,
// but may be out of date, so that is said above it.
import type { ReactNode } from "react";
import { Spinner } from "../../../kit/Spinner.tsx";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import type { AnyRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./ContentState.module.css";
import { useSiteTexts } from "./use-site-texts.ts";

type ContentStateProps = {
  read: Omit<AnyRead, "change">;
  /** For content inside a card: how large the spinner is, and how high its place at least. */
  inCard?: { spinner: number; height: number };
  children: ReactNode;
};

export function ContentState({ read, inCard, children }: ContentStateProps) {
  const { isAr } = useStaff();
  const t = useSiteTexts();
  const hasContent = read.value !== undefined;
  const hasFailed = read.failure !== undefined;
  return (
    <>
      {(!hasContent || hasFailed) && (
        <div
          className={inCard ? styles.inCard : `${form.card} ${styles.state}`}
          style={{ minHeight: hasContent ? 0 : inCard?.height }}
          data-is-above={hasContent || undefined}
        >
          {hasFailed ? (
            <div role="alert" className={styles.failure} data-content-failed="">
              <p>{t.webLoadFailed}</p>
              <ReloadButton read={read} />
            </div>
          ) : (
            <Spinner isAr={isAr} size={inCard?.spinner} />
          )}
        </div>
      )}
      {hasContent && children}
    </>
  );
}

/** While it reads, what is said about old content stays: it still may be out of date. */
function ReloadButton({ read }: Pick<ContentStateProps, "read">) {
  const t = useSiteTexts();
  const { busy, run } = useOneWrite();
  return (
    <button
      type="button"
      data-btn="back"
      aria-disabled={busy}
      onClick={() => (read.value === undefined ? read.retry() : void run(read.reload))}
    >
      {t.webReload}
    </button>
  );
}
