// A button that removes something: the first press only asks, the second one removes.
import type { ReactNode } from "react";
import type { Marks } from "./marks.ts";
import { isSecondPress } from "./second-press.ts";
import { useRestOnceAsking } from "./use-rest-once-asking.ts";

type PressTwiceProps = Marks & {
  /** It has been pressed once. The list keeps this, so that only one of its buttons asks. */
  isArmed: boolean;
  onArm: () => void;
  onConfirm: () => void;
  /** What it shows before and after the first press. */
  children: ReactNode;
  question: ReactNode;
  /** For a button that shows only a sign. */
  label?: string;
  busy?: boolean;
  /** In place of `busy`, where the button has to keep the focus. */
  "aria-disabled"?: boolean;
  className?: string;
};

export function PressTwice(props: PressTwiceProps) {
  const { isArmed, onArm, onConfirm, children, question, label, busy, className, ...marks } = props;
  const button = useRestOnceAsking(isArmed);
  return (
    <button
      ref={button}
      type="button"
      className={className}
      aria-label={isArmed ? undefined : label}
      title={isArmed ? undefined : label}
      aria-busy={isArmed && busy}
      disabled={busy}
      data-armed={isArmed || undefined}
      // The second click of a double click is no answer to the question.
      onClick={(event) => (isArmed ? isSecondPress(event) || onConfirm() : onArm())}
      {...marks}
    >
      {isArmed ? question : children}
    </button>
  );
}
