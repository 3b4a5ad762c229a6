// Says since when a page, or a part of it, is known, and offers to ask the clinic again.
import { ppBtnGhost, ppInset, ppType } from "../look/style-tokens.ts";
import { formatSentAt } from "../portal-dates.ts";
import styles from "./AsOfLine.module.css";

const COPY = {
  en: { asOf: "As of {time}. It may have changed since.", again: "Update", reading: "Updating…" },
  ar: { asOf: "آخر تحديث: {time}. ربما تغيّر شيء بعد ذلك.", again: "تحديث", reading: "جارٍ التحديث…" },
};

type AsOfLineProps = {
  isAr: boolean;
  /** In milliseconds. */
  readAt: number;
  /** The clinic's. */
  timezone: string;
  isReading: boolean;
  onReadAgain: () => void;
};

export function AsOfLine({ isAr, readAt, timezone, isReading, onReadAgain }: AsOfLineProps) {
  const copy = COPY[isAr ? "ar" : "en"];
  return (
    <div className={styles.line} style={ppInset(ppType.small)} data-portal-as-of="">
      <p role="status">{copy.asOf.replace("{time}", formatSentAt(readAt, isAr, timezone))}</p>
      <button
        type="button"
        data-btn="ghost"
        aria-disabled={isReading}
        style={ppBtnGhost()}
        onClick={() => isReading || onReadAgain()}
      >
        {isReading ? copy.reading : copy.again}
      </button>
    </div>
  );
}
