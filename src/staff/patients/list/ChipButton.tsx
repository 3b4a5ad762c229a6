// A filter above the patient list. It stays pressed while it is on.
import type { ComponentProps } from "react";
import { isSecondPress } from "../../../kit/second-press.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import styles from "./ChipButton.module.css";

type ChipButtonProps = Omit<ComponentProps<"button">, "onClick"> & {
  isPressed: boolean;
  onClick: () => void;
  [data: `data-${string}`]: string;
};

/**
 * A press that isSecondPress recognises is dropped, since onClick would switch the filter straight
 * back. The remaining props are spread last, so an attribute given by the caller wins over the
 * fixed ones.
 */
export const ChipButton = ({ isPressed, onClick, children, ...button }: ChipButtonProps) => (
  <button
    type="button"
    className={styles.chip}
    aria-pressed={isPressed}
    onClick={(event) => void (isSecondPress(event) || onClick())}
    data-seg="1"
    {...button}
  >
    <span {...AUTO_DIR}>{children}</span>
  </button>
);
