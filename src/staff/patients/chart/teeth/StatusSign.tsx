// The sign of a tooth's status beside its name, as on the tooth itself.
import { TOOTH_STATUSES, type ToothStatus } from "../../../../data/tables/chart-constants.ts";
import styles from "./StatusSign.module.css";

export const StatusSign = ({ status }: { status: ToothStatus }) => (
  <svg className={styles.sign} viewBox="-6 -6 12 12" aria-hidden="true">
    <path d={TOOTH_STATUSES.find(({ id }) => id === status)?.sign} />
  </svg>
);
