// The update row in the account menu: its button looks for an update, and then installs it.
import { Icon } from "../../kit/Icon.tsx";
import { useDocIsArabic } from "../boot/use-doc-is-arabic.ts";
import type { UpdateCheckResult } from "./check-for-update.ts";
import { type UpdateCopy, updateActionText, updateCopy, updateOutcomeText } from "./update-copy.ts";
import styles from "./updates.module.css";
import { useUpdateAction, useUpdateCheck } from "./use-update.ts";

/**
 * One button serves both steps: it runs the check until an update is found, and then the action
 * for that result. Without `onOpenSettings` the link to the settings is left out.
 */
export function UpdateRow({ onOpenSettings }: { onOpenSettings?: () => void }) {
  const isArabic = useDocIsArabic();
  const t = updateCopy(isArabic);
  const { phase, result, check } = useUpdateCheck();
  const { busy, outcome, run } = useUpdateAction(result);

  // Only a finished check counts. During a new one `answer` is null, so the button goes back to
  // the check's label and is disabled by its phase.
  const answer = phase === "done" ? result : null;
  const isOffered = answer?.status === "update-available";
  // While the action runs, the downloading text takes the place of an outcome.
  const outcomeText = busy ? t.downloading : updateOutcomeText(outcome, t);

  return (
    <div className={styles.row} data-update-row="">
      <button
        type="button"
        className={styles.rowButton}
        disabled={phase === "checking" || busy !== null}
        onClick={isOffered ? run : check}
        data-account-update=""
      >
        <RefreshSymbol />
        <span>
          <span className={isOffered ? styles.call : undefined}>
            {isOffered ? updateActionText(answer.shell, t) : t.check}
          </span>
          <span role="status" className={styles.rowStatus} data-update-state={answer?.status}>
            {phase === "checking" ? t.checking : answer && statusLine(answer, t)}
          </span>
        </span>
      </button>
      <div role="status">
        {outcomeText && (
          <p className={styles.rowOutcome} data-update-outcome="">
            {outcomeText}
          </p>
        )}
      </div>
      {answer && onOpenSettings && (
        <button type="button" className={styles.rowLink} onClick={onOpenSettings}>
          {t.title} <Icon name="go" />
        </button>
      )}
    </div>
  );
}

/**
 * Puts an answer into one line. An update with the version 1.6.19 gets that number after a dash,
 * but a browser's check always has `available` null, so there the text stands alone. Whatever is
 * neither an update nor up to date is a failed check, and only the unknown desktop version has
 * words of its own.
 */
function statusLine({ status, shell, available, reason }: UpdateCheckResult, t: UpdateCopy): string {
  if (status === "update-available") return available ? `${t.available} — ${available}` : t.available;
  if (status === "up-to-date") return shell === "web" ? t.upToDateWeb : t.upToDate;
  return reason === "shell-version-unstamped" ? t.unstamped : t.failed;
}

const RefreshSymbol = () => <Icon name="renew" />;
