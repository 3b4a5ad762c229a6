// Asks whether a sum was typed in thousands of dinars, as the ledger has them, or in dinars: about a large price there, and
// about a small amount where dinars are typed.
import { useEffect, useRef } from "react";
import { fmtIqd, fmtQty, inDinars } from "../../../data/tables/money.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./PriceQuestion.module.css";

const COPY = {
  en: { ask: (more: string, less: string) => `${more} or ${less} dinars?` },
  ar: { ask: (more: string, less: string) => `${more} أم ${less} دينار؟` },
};

type PriceQuestionProps = {
  /** Where several prices can be typed. */
  about?: string;
  /** The number that was typed, taken for thousands. So are the answers. */
  price: number;
  takesFocus?: boolean;
  onAnswer: (price: number) => void;
};

export function PriceQuestion({ about, price, takesFocus = true, onAnswer }: PriceQuestionProps) {
  const { lang, isAr } = useStaff();
  const box = useRef<HTMLDivElement>(null);
  // Not one of the answers: a second press of Enter would choose it unread.
  useEffect(() => {
    if (takesFocus) box.current?.focus();
  }, [takesFocus]);
  const [more, less] = [price, price / 1000].map((each) => fmtQty(inDinars(each), isAr)) as [string, string];
  const question = COPY[lang].ask(more, less);
  return (
    <div ref={box} className={styles.question} role="alertdialog" aria-label={question} tabIndex={-1}>
      {about && <span {...AUTO_DIR}>{about}</span>}
      <strong>{question}</strong>
      {[price, price / 1000].map((each) => (
        <button
          key={each}
          type="button"
          data-btn="back"
          onClick={(event) => isSecondPress(event) || onAnswer(each)}
        >
          {fmtIqd(inDinars(each), isAr)}
        </button>
      ))}
    </div>
  );
}
