import styles from "./ClinicMark.module.css";
import type { Letterhead } from "./use-letterhead.ts";

/** The clinic's logo, or its first letter. */
export const ClinicMark = ({ letterhead }: { letterhead: Letterhead }) => (
  <span className={styles.mark} data-clinic-mark={letterhead.logo ? "logo" : "letter"}>
    {letterhead.logo ? (
      <img src={letterhead.logo} alt="" onError={letterhead.onLogoError} />
    ) : (
      letterhead.letter
    )}
  </span>
);
