// Spins in a solid button while it works. The button itself tells screen readers so, with `aria-busy`.
import { Spinner } from "../../../kit/Spinner.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./BusySign.module.css";

export const BusySign = () => (
  <span aria-hidden="true" className={styles.sign}>
    <Spinner isAr={useStaff().isAr} size={18} />
  </span>
);
