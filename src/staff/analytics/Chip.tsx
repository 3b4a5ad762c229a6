// A small button of a filter, drawn filled while it is in force.
import type { ComponentProps } from "react";
import styles from "./Chip.module.css";

type ChipProps = ComponentProps<"button"> & { isFilled: boolean; [mark: `data-${string}`]: unknown };

export const Chip = ({ isFilled, ...button }: ChipProps) => (
  <button type="button" className={styles.chip} data-filled={isFilled || undefined} {...button} />
);
