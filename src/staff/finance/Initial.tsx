import type { Patient } from "../../data/records/patients.ts";
import { nameInitial } from "../../kit/name-initial.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./Initial.module.css";

/** The first letter of the patient's name on a small tile. */
export const Initial = ({ patient: { fullName, fullNameAr, sex } }: { patient: Patient }) => (
  <span className={styles.tile} data-sex={sex} aria-hidden="true">
    {nameInitial(fullNameAr, fullName, useStaff().isAr, "?")}
  </span>
);
