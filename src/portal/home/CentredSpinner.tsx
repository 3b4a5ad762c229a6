// In the middle of the screen, while there is nothing else to show.
import { Spinner } from "../../kit/Spinner.tsx";
import { usePortal } from "../portal-context.ts";
import styles from "./CentredSpinner.module.css";

export const CentredSpinner = () => (
  <div className={styles.place}>
    <Spinner isAr={usePortal().isAr} size={34} />
  </div>
);
