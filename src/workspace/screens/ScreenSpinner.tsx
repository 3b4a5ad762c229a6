/*
 * Draws an ellipsis with a spoken label in the reader's language; the data attribute appears only
 * when given.
 */
import styles from "./screens.module.css";

/** Until a screen is there. */
type ScreenSpinnerProps = { isAr: boolean; "data-offline-route"?: "loading" };

export const ScreenSpinner = ({ isAr, ...mark }: ScreenSpinnerProps) => (
  <p role="status" aria-label={isAr ? "جارٍ التحميل" : "Loading"} className={styles.spinner} {...mark}>
    …
  </p>
);
