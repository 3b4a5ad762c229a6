// After a restore: the colleagues whom only the archive knew. They can't sign in until the owner invites them.

import { inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { ReadFailure } from "../../workspace/reads/ReadFailure.tsx";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./SignInsPanel.module.css";

const COPY = {
  en: "The list of colleagues could not be read. Some may be unable to sign in.",
  ar: "تعذّرت قراءة قائمة الزملاء، وقد لا يستطيع بعضهم تسجيل الدخول.",
};

/** Begins to read when it is shown, because the restore has brought people back. */
export function SignInsPanel() {
  const { isAr, lang } = useStaff();
  const texts = useDataSecurityTexts();
  const read = useClinicRead("getSeats");
  const seats = read.value;
  if (!seats) {
    return (
      <ReadFailure reads={[read]} mark="data-ds-signins">
        {COPY[lang]}
      </ReadFailure>
    );
  }
  const names = (seats.roster ?? [])
    // The seat of an owner who has left waits for a successor.
    .filter(({ linked, isOwner }) => linked === false && !isOwner)
    .map(({ fullName, fullNameAr }) => inLanguage(fullName, fullNameAr, isAr))
    .filter(Boolean);
  return (
    <div className={styles.panel} data-ds-signins-restore={names.length ? "pending" : "clear"}>
      {names.length ? (
        <>
          <strong>{texts.dsSignInsRestoreTitle}</strong>
          <p data-ds-signins-names="">{names.join(isAr ? "، " : ", ")}</p>
          <p>{texts.dsSignInsRestoreNote}</p>
        </>
      ) : (
        <p className={styles.clear} data-ds-signins-clear="">
          <Icon name="tick" /> {texts.dsSignInsAllGood}
        </p>
      )}
      <p>{texts.dsSignInsPatients}</p>
    </div>
  );
}
