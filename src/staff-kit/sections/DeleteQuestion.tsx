// Asks whether to delete something, in the place where it stands.
import type { Marks } from "../../kit/marks.ts";
import { isSecondPress } from "../../kit/second-press.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./DeleteQuestion.module.css";

type DeleteQuestionProps = {
  question: string;
  /** What is deleted with it. */
  more?: string;
  /** The word on the button that deletes; "Yes, delete" when left out. */
  yes?: string;
  busy?: boolean;
  onYes: () => void;
  onNo: () => void;
  /** Data attributes of the two buttons. */
  yesMarks?: Marks;
  noMarks?: Marks;
};

export function DeleteQuestion(props: DeleteQuestionProps) {
  const { question, more, yes, busy, onYes, onNo, yesMarks, noMarks } = props;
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
          {...yesMarks}
        >
          {yes ?? t.yesDelete}
        </button>
        <button
          type="button"
          data-btn="danger"
          // biome-ignore lint/a11y/noAutofocus: a screen reader reads the question when the focus comes to it
          autoFocus
          onClick={onNo}
          {...noMarks}
        >
          {t.cancel}
        </button>
      </div>
    </div>
  );
}
