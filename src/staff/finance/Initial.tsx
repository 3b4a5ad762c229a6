import type { Patient } from "../../data/records/patients.ts";
import styles from "./Initial.module.css";

/** The first Latin letter of the patient's name on a small tile, or the first one at all. */
export const Initial = ({ patient: { fullName, sex } }: { patient: Patient }) => (
  <span className={styles.tile} data-sex={sex} aria-hidden="true">
    {(/[a-z]/i.exec(fullName) ?? /\p{L}/u.exec(fullName))?.[0].toUpperCase() ?? "?"}
  </span>
);
