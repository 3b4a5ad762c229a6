// Asked when somebody closes the dialog over a reason that they have typed.
import { isSecondPress } from "../../kit/second-press.ts";
import { TwoButtons } from "../dialogs/TwoButtons.tsx";
import { ppType } from "../look/style-tokens.ts";
import styles from "./LeaveQuestion.module.css";

const COPY = {
  en: {
    question: "Close without sending? Your text will be lost.",
    stay: "Keep writing",
    leave: "Close",
  },
  ar: {
    question: "هل تريد الإغلاق دون إرسال الطلب؟ سيضيع ما كتبته.",
    stay: "متابعة الكتابة",
    leave: "إغلاق",
  },
};

type LeaveQuestionProps = { isAr: boolean; onStay: () => void; onLeave: () => void };

export function LeaveQuestion({ isAr, onStay, onLeave }: LeaveQuestionProps) {
  const copy = COPY[isAr ? "ar" : "en"];
  return (
    <div role="alertdialog" aria-label={copy.question} className={styles.question} data-portal-book-leave="">
      <p style={ppType.body}>{copy.question}</p>
      <TwoButtons
        takesFocus
        yes={copy.stay}
        no={copy.leave}
        onYes={onStay}
        // The second click of a double click is no answer to the question.
        onNo={(event) => isSecondPress(event) || onLeave()}
      />
    </div>
  );
}
