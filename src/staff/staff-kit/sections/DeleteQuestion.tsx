// Asks whether to delete something, or to do something else that can't simply be taken back, in the place where it stands.
import { type ReactNode, useId } from "react";
import type { Marks } from "../../../kit/marks.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./DeleteQuestion.module.css";

type DeleteQuestionProps = Marks & {
  question: ReactNode;
  /** What is deleted with it, or what follows from the answer. */
  more?: ReactNode;
  /** Nothing is lost by a yes. */
  isHarmless?: boolean;
  /** The word on the button that deletes; "Yes, delete" when left out. */
  yes?: string;
  /** The word on the other one; "Cancel" when left out. */
  no?: string;
  busy?: boolean;
  onYes: () => void;
  onNo: () => void;
  /** Data attributes of the parts. */
  questionMarks?: Marks;
  moreMarks?: Marks;
  yesMarks?: Marks;
  noMarks?: Marks;
};

/** The second click of a double click is no answer to the question. */
export function DeleteQuestion(props: DeleteQuestionProps) {
  const { question, more, isHarmless = false, yes, no, busy, onYes, onNo, ...rest } = props;
  const { questionMarks, moreMarks, yesMarks, noMarks, ...marks } = rest;
  const { t } = useStaff();
  const questionId = useId();
  return (
    <div
      className={isHarmless ? `${styles.question} ${styles.harmless}` : styles.question}
      role="alertdialog"
      aria-labelledby={questionId}
      data-confirm={isHarmless ? "harmless" : "danger"}
      {...marks}
    >
      <p>
        <strong id={questionId} {...questionMarks}>
          {question}
        </strong>
        {more && <span {...moreMarks}> {more}</span>}
      </p>
      <div className={styles.buttons}>
        <button
          type="button"
          className={isHarmless ? undefined : styles.yes}
          data-btn="solid"
          aria-busy={busy}
          // A `disabled` button would lose the focus.
          aria-disabled={busy}
          onClick={(event) => busy || isSecondPress(event) || onYes()}
          {...yesMarks}
        >
          {yes ?? t.yesDelete}
        </button>
        <button
          type="button"
          data-btn="back"
          // biome-ignore lint/a11y/noAutofocus: a screen reader reads the question when the focus comes to it
          autoFocus
          onClick={(event) => isSecondPress(event) || onNo()}
          {...noMarks}
        >
          {no ?? t.cancel}
        </button>
      </div>
    </div>
  );
}
