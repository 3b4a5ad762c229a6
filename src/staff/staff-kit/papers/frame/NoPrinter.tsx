// The phone app has no way to print.
import { detectShell } from "../../../../shell/bridges/detect-shell.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./PaperActions.module.css";

const COPY = {
  en: "This app can’t print. Open the paper in a browser, on this phone or on a computer.",
  ar: "لا يمكن الطباعة من هذا التطبيق. افتح الورقة في متصفح على الهاتف أو الحاسوب.",
};

export const canPrint = (): boolean => detectShell() !== "phone";

/** Stands beside a button that prints, and says where it works. */
export function NoPrinter() {
  const { lang } = useStaff();
  if (canPrint()) return null;
  return (
    <p className={styles.hint} role="note">
      {COPY[lang]}
    </p>
  );
}
