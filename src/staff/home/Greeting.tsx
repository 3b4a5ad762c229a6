import { inLanguage } from "../../data/tables/in-language.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./Greeting.module.css";

const HELLO = { en: "Hello, ", ar: "مرحباً، " };

/** Stands in the skeleton and on the loaded home; `mark` says in which. */
export function Greeting(mark: { [mark: `data-${string}`]: string }) {
  const { session, lang, isAr } = useStaff();
  const { fullName, fullNameAr } = session.clinician;
  return (
    <h1 className={styles.greeting} {...mark}>
      {HELLO[lang]}
      <bdi {...AUTO_DIR}>{inLanguage(fullName, fullNameAr, isAr).replace("Dr. ", "Dr ")}</bdi>
    </h1>
  );
}
