// Shown while a screen or the workspace loads.
import styles from "./Spinner.module.css";

const LABEL = { en: "Loading", ar: "جارٍ التحميل" };

export const Spinner = ({ isAr, size }: { isAr: boolean; size?: number }) => (
  <div
    role="status"
    aria-label={LABEL[isAr ? "ar" : "en"]}
    className={styles.spinner}
    style={{ width: size, height: size }}
  />
);
