// The foot of a dialog that asks: one button does it, the other leaves everything as it is.
import type { Marks } from "../../kit/marks.ts";
import { ppBtnGhost, ppBtnPrimary } from "../look/style-tokens.ts";
import styles from "./TwoButtons.module.css";

type TwoButtonsProps = {
  /** Left out where there is nothing to confirm. */
  yes: string | false | null;
  no: string;
  busy: boolean;
  /** Something has to be chosen first. */
  canSay?: boolean;
  /** It can't be taken back. */
  isGrave?: boolean;
  onYes: () => void;
  onNo: () => void;
  yesMarks?: Marks;
  noMarks?: Marks;
};

export function TwoButtons(props: TwoButtonsProps) {
  const { yes, no, busy, canSay = true, isGrave, onYes, onNo, yesMarks, noMarks } = props;
  return (
    <div className={styles.buttons}>
      {yes && (
        <button
          type="button"
          className={styles.yes}
          data-btn="solid"
          aria-disabled={busy || !canSay}
          style={ppBtnPrimary({
            ...(busy && { opacity: 0.7 }),
            ...(isGrave && { background: "var(--danger)" }),
          })}
          onClick={() => busy || !canSay || onYes()}
          {...yesMarks}
        >
          {yes}
        </button>
      )}
      <button
        type="button"
        data-btn="ghost"
        aria-disabled={busy || undefined}
        style={ppBtnGhost({ minHeight: 48 })}
        onClick={() => busy || onNo()}
        {...noMarks}
      >
        {no}
      </button>
    </div>
  );
}
