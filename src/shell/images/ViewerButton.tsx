// A button with an icon in a viewer's bars. Its label is also shown to people who rest the mouse on it.
import type { ComponentProps } from "react";
import styles from "./viewer.module.css";

export const ViewerButton = ({ label, ...props }: ComponentProps<"button"> & { label: string }) => (
  <button type="button" className={styles.tool} aria-label={label} title={label} {...props} />
);
