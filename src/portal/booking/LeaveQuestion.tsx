// Asked when somebody closes the dialog over a reason that they have typed.
import { isSecondPress } from "../../kit/second-press.ts";
import { ppBtnGhost, ppBtnPrimary, ppType } from "../look/style-tokens.ts";
import styles from "./LeaveQuestion.module.css";

const COPY = {
  en: { question: "Close this form? What you typed will be lost.", stay: "Keep writing", leave: "Close" },
  ar: { question: "إغلاق النموذج؟ سيضيع ما كتبته.", stay: "متابعة الكتابة", leave: "إغلاق" },
};

type LeaveQuestionProps = { isAr: boolean; onStay: () => void; onLeave: () => void };

export function LeaveQuestion({ isAr, onStay, onLeave }: LeaveQuestionProps) {
  const copy = COPY[isAr ? "ar" : "en"];
  return (
    <div role="alertdialog" aria-label={copy.question} data-portal-book-leave="">
      <p style={ppType.body}>{copy.question}</p>
      <div className={styles.buttons}>
        <button
          type="button"
          className={styles.stay}
          data-btn="solid"
          // biome-ignore lint/a11y/noAutofocus: a screen reader reads the question when the focus comes to it
          autoFocus
          style={ppBtnPrimary()}
          onClick={onStay}
        >
          {copy.stay}
        </button>
        <button
          type="button"
          data-btn="ghost"
          style={ppBtnGhost({ minHeight: 48 })}
          // The second click of a double click is no answer to the question.
          onClick={(event) => isSecondPress(event) || onLeave()}
        >
          {copy.leave}
        </button>
      </div>
    </div>
  );
}
