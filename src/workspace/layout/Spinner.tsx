// Wherever the workspace waits for itself, on its own ground.
import styles from "./Spinner.module.css";

export const Spinner = ({ isAr }: { isAr: boolean }) => (
  <div role="status" aria-label={isAr ? "جارٍ التحميل" : "Loading"} className={styles.spinner} />
);
