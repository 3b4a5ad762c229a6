// Asks whether to delete something, in the place where it stands.
import { isSecondPress } from "../../kit/second-press.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./DeleteQuestion.module.css";

type DeleteQuestionProps = {
  question: string;
  /** What is deleted with it. */
  more?: string;
  busy?: boolean;
  onYes: () => void;
  onNo: () => void;
};

export function DeleteQuestion({ question, more, busy, onYes, onNo }: DeleteQuestionProps) {
  const { t } = useStaff();
  return (
    <div className={styles.question} role="alertdialog" aria-label={question} data-confirm="danger">
      <p>
        <strong>{question}</strong>
        {more && ` ${more}`}
      </p>
      <div className={styles.buttons}>
        <button
          type="button"
          className={styles.yes}
          data-btn="solid"
          aria-busy={busy}
          disabled={busy}
          // The second click of a double click is no answer to the question.
          onClick={(event) => isSecondPress(event) || onYes()}
        >
          {t.yesDelete}
        </button>
        <button
          type="button"
          data-btn="danger"
          // biome-ignore lint/a11y/noAutofocus: a screen reader reads the question when the focus comes to it
          autoFocus
          onClick={onNo}
        >
          {t.cancel}
        </button>
      </div>
    </div>
  );
}
