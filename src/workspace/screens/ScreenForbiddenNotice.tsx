import { useEffect, useRef } from "react";
import styles from "./screens.module.css";

/** In place of a screen that the person may not see. `onMount` runs once. */
type ScreenForbiddenNoticeProps = { isAr: boolean; onMount?: () => void };

export function ScreenForbiddenNotice({ isAr, onMount }: ScreenForbiddenNoticeProps) {
  const first = useRef(onMount);
  useEffect(() => void first.current?.(), []);
  return (
    <p className={styles.notice} data-offline-route="forbidden">
      {isAr ? "لا صلاحية لهذه الشاشة." : "You do not have permission for this screen."}
    </p>
  );
}
