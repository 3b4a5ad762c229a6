// One choice above the patient list; it stays pressed while it is made.
import type { ComponentProps } from "react";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import styles from "./ChipButton.module.css";

type ChipButtonProps = ComponentProps<"button"> & { isPressed: boolean; [data: `data-${string}`]: string };

export const ChipButton = ({ isPressed, children, ...button }: ChipButtonProps) => (
  <button type="button" className={styles.chip} aria-pressed={isPressed} data-seg="1" {...button}>
    <span {...AUTO_DIR}>{children}</span>
  </button>
);
