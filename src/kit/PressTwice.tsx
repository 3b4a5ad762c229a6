// A button that removes something: the first press only asks, the second one removes.
import type { ReactNode } from "react";
import type { Marks } from "./marks.ts";
import { useAskingButton } from "./use-asking-button.ts";

type PressTwiceProps = Marks & {
  /** It has been pressed once. Who shows several such buttons lets only one of them ask. */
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
  const button = useAskingButton(isArmed, isArmed ? onConfirm : onArm);
  return (
    <button
      {...button}
      type="button"
      className={className}
      aria-label={isArmed ? undefined : label}
      title={isArmed ? undefined : label}
      aria-busy={isArmed && busy}
      disabled={busy}
      data-armed={isArmed || undefined}
      {...marks}
    >
      {isArmed ? question : children}
    </button>
  );
}
