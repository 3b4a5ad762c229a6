import { Icon } from "../../../kit/Icon.tsx";
import styles from "./OwnerOnlyNotice.module.css";

const TEXT = {
  en: "This card belongs to the clinic owner alone — website-editing seats are granted and revoked from their account.",
  ar: "هذه البطاقة لمالك العيادة وحده — منح مقاعد تحرير الموقع وسحبها يتم من حسابه.",
};

/** Stands in place of what only the clinic's owner decides. `text`, an agreed name, replaces its words. */
export const OwnerOnlyNotice = ({ isAr, text }: { isAr: boolean; text?: string }) => (
  <p role="status" className={styles.notice} data-siteadmin-no-access="">
    <Icon name="lock" />
    {text ?? TEXT[isAr ? "ar" : "en"]}
  </p>
);
