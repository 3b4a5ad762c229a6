// The card of the settings screen: which version runs here, and whether there is a newer one.
import { useDocIsArabic } from "../boot/use-doc-is-arabic.ts";
import { knownInstalledVersion } from "./check-for-update.ts";
import { updateActionText, updateCopy, updateOutcomeText } from "./update-copy.ts";
import styles from "./updates.module.css";
import { useUpdateAction, useUpdateCheck } from "./use-update.ts";

/**
 * Two hooks share the work: `useUpdateCheck` gives the result, and `useUpdateAction` acts on that
 * same result. What the card says about a check comes from `answer`, while the version line also
 * works without one.
 */
export function UpdateCard() {
  const isArabic = useDocIsArabic();
  const t = updateCopy(isArabic);
  const { phase, result, check } = useUpdateCheck();
  const { busy, outcome, run } = useUpdateAction(result);

  // Before a check, a browser or desktop app can already name its version. On a phone
  // `knownInstalledVersion` gives null, so the line is missing until a result has a version.
  const installed = result?.installed ?? knownInstalledVersion();
  // Null in every phase but "done", which hides the answer, the notes and the action button
  // together.
  const answer = phase === "done" ? result : null;
  const isOffered = answer?.status === "update-available";
  // A desktop app that doesn't know its own version can't compare, so its check fails. That
  // failure still carries the address of the published installer, and therefore the action button
  // is shown for it too.
  const isUnstamped = answer?.reason === "shell-version-unstamped";
  const installsHere = isOffered && answer.shell === "phone";
  // False, undefined or the text in the page's language. The first two draw nothing, so an update
  // without notes leaves no empty paragraph.
  const notes = isOffered && answer.notes?.[isArabic ? "ar" : "en"];
  const outcomeText = updateOutcomeText(outcome, t);

  return (
    <section className={styles.card} data-update-card="">
      <h3>{t.title}</h3>
      {installed && (
        <p className={styles.version} data-update-version="">
          {t.installed}: <bdi>{installed}</bdi>
          {result?.available && (
            <>
              {"  ·  "}
              {t.latest}: <bdi>{result.available}</bdi>
            </>
          )}
        </p>
      )}
      <button
        type="button"
        disabled={phase === "checking"}
        onClick={check}
        data-btn="back"
        data-update-check-btn=""
      >
        {phase === "checking" ? t.checking : t.check}
      </button>
      <div role="status">
        {answer && (
          <div className={styles.answer} data-update-state={answer.status}>
            {answer.status === "up-to-date" && <p>{answer.shell === "web" ? t.upToDateWeb : t.upToDate}</p>}
            {answer.status === "check-failed" && <p>{isUnstamped ? t.unstamped : t.failed}</p>}
            {isOffered && (
              <p>
                <strong>{t.available}</strong>
                {answer.available && (
                  <>
                    {" — "}
                    <bdi>{answer.available}</bdi>
                  </>
                )}
              </p>
            )}
            {notes && <p className={styles.notes}>{notes}</p>}
            {installsHere && <p className={styles.hint}>{t.confirmHint}</p>}
          </div>
        )}
      </div>
      {(isOffered || isUnstamped) && (
        <button
          type="button"
          disabled={busy !== null}
          onClick={run}
          data-btn="solid"
          data-update-action-btn=""
        >
          {busy ? t.downloading : updateActionText(answer.shell, t)}
        </button>
      )}
      <div role="status">{outcomeText && <p data-update-outcome="">{outcomeText}</p>}</div>
    </section>
  );
}
