import { usePortal } from "../portal-context.ts";
import styles from "./Ring.module.css";

const LOADING = { en: "Loading…", ar: "جارٍ التحميل…" };

/** In the middle of the screen, while there is nothing else to show. */
export const Ring = () => (
  <div className={styles.place} role="status" aria-label={LOADING[usePortal().lang]}>
    <span className={styles.ring} />
  </div>
);
