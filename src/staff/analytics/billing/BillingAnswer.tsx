// What one of the two billing reads has answered. Each fails and loads in its own place, while the other one stays.
import { type ReactNode, useRef } from "react";
import { SkeletonBlock } from "../../../kit/skeletons/Skeletons.tsx";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import styles from "./BillingAnswer.module.css";

type BillingAnswerProps<Answer> = {
  name: "ledger" | "items";
  read: Pick<Read<Answer>, "value" | "failure">;
  onRetry: () => void;
  children: (answer: Answer) => ReactNode;
};

export function BillingAnswer<Answer>({ name, read, onRetry, children }: BillingAnswerProps<Answer>) {
  const t = useAnalyticsTexts();
  const place = useRef<HTMLDivElement>(null);
  const lostFocus = useLostFocus(place);
  const { value, failure } = read;
  return (
    <div ref={place} className={styles.place} tabIndex={-1} {...lostFocus}>
      {failure !== undefined && (
        <div role="status" className={styles.failure} {...{ [`data-ah-${name}-error`]: "" }}>
          <p>{t.anLoadFailBody}</p>
          <button type="button" data-btn="back" onClick={onRetry} {...{ [`data-ah-${name}-retry`]: "" }}>
            {t.anRetry}
          </button>
        </div>
      )}
      {/* What is known stays when it could not be read again. */}
      {value !== undefined && children(value)}
      {value === undefined && failure === undefined && (
        <div className={styles[name]} aria-hidden="true">
          <SkeletonBlock h="100%" />
          <SkeletonBlock h="100%" />
          <SkeletonBlock h="100%" />
        </div>
      )}
    </div>
  );
}
