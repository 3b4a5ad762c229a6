// Asked when somebody closes the dialog over a reason that they have typed.
import { isSecondPress } from "../../kit/second-press.ts";
import { TwoButtons } from "../dialogs/TwoButtons.tsx";
import { ppType } from "../look/style-tokens.ts";
import styles from "./LeaveQuestion.module.css";

const COPY = {
  en: {
    question: "Close without sending? Your text will be lost.",
    unclear: "Close? The clinic may have your request. If it does, you will see it under your visits.",
    stay: "Keep writing",
    leave: "Close",
  },
  ar: {
    question: "هل تريد الإغلاق دون إرسال الطلب؟ سيضيع ما كتبته.",
    unclear: "هل تريد الإغلاق؟ ربما استلمت العيادة طلبك، وعندها سيظهر ضمن زياراتك.",
    stay: "متابعة الكتابة",
    leave: "إغلاق",
  },
};

type LeaveQuestionProps = {
  isAr: boolean;
  /** The clinic may have the request although no answer said so. */
  isUnclear: boolean;
  onStay: () => void;
  onLeave: () => void;
};

export function LeaveQuestion({ isAr, isUnclear, onStay, onLeave }: LeaveQuestionProps) {
  const copy = COPY[isAr ? "ar" : "en"];
  const question = isUnclear ? copy.unclear : copy.question;
  return (
    <div role="alertdialog" aria-label={question} className={styles.question} data-portal-book-leave="">
      <p style={ppType.body}>{question}</p>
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
