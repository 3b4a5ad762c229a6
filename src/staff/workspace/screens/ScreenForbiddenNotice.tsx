import { useEffect, useRef } from "react";
import styles from "./screens.module.css";

const TEXT = { en: "You do not have permission for this screen.", ar: "لا صلاحية لهذه الشاشة." };

/** Replaces a screen that the person may not see. `onMount` runs once. */
type ScreenForbiddenNoticeProps = { isAr: boolean; onMount?: () => void };

export function ScreenForbiddenNotice({ isAr, onMount }: ScreenForbiddenNoticeProps) {
  const first = useRef(onMount);
  useEffect(() => void first.current?.(), []);
  return (
    <p className={styles.notice} data-offline-route="forbidden">
      {TEXT[isAr ? "ar" : "en"]}
    </p>
  );
}
