// Says on a slow line that the chart is this device's copy. It comes and goes with every answer, so it stands in the free
// space above the chart and moves nothing.
import { useLasting } from "../../../kit/use-lasting.ts";
import { SLOW_MS } from "../../workspace/reads/ListReadState.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./CopyNotice.module.css";

const COPY = {
  en: "Slow connection — saved copy, updating…",
  ar: "الاتصال بطيء — نسخة محفوظة ويجري تحديثها…",
};

export function CopyNotice({ isCopy }: { isCopy: boolean }) {
  const { lang } = useStaff();
  const isSlow = useLasting(isCopy, SLOW_MS);
  if (!isSlow) return null;
  return (
    <p role="status" className={styles.notice} data-list-read="chart:cached" data-kept-clear="">
      {COPY[lang]}
    </p>
  );
}
