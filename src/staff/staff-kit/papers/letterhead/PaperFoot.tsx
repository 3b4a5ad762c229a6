// The foot of an invoice or a receipt: who signs for the money, and when it was printed.
import { fmtDMY } from "../../../../data/tables/dates.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import styles from "./PaperFoot.module.css";

const COPY = { en: { printed: "Printed" }, ar: { printed: "طُبع" } };

type PaperFootProps = {
  /** Whoever is signed in when absent. An empty name leaves an empty line. */
  signedBy?: string;
  thanks: string;
};

export function PaperFoot({ signedBy, thanks }: PaperFootProps) {
  const { t, lang, isAr, session } = useStaff();
  const zone = useClinicZone();
  const { fullName, fullNameAr } = session.clinician;
  return (
    <footer className={styles.foot} data-print-whole="">
      <div className={styles.line}>
        <div>
          <span>{t.invReceivedBy}</span>
          <p className={styles.signature}>
            <bdi>{signedBy ?? (inLanguage(fullName, fullNameAr, isAr) || "—")}</bdi>
          </p>
        </div>
        <div className={styles.thanks}>
          <strong>{thanks}</strong>
          <p>
            {COPY[lang].printed} <span dir="ltr">{fmtDMY(Date.now(), zone)}</span>
          </p>
        </div>
      </div>
    </footer>
  );
}
