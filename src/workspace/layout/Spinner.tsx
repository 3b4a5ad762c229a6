// Wherever the workspace waits for itself, on its own ground.
import styles from "./Spinner.module.css";

const LABEL = { en: "Loading", ar: "جارٍ التحميل" };

export const Spinner = ({ isAr }: { isAr: boolean }) => (
  <div role="status" aria-label={LABEL[isAr ? "ar" : "en"]} className={styles.spinner} />
);
