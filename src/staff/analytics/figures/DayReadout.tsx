// The day under the pointer or finger. It lies over the chart and keeps the day itself, so that nothing else renders
// when the pointer moves.
import { type MouseEvent, useState } from "react";
import { fmtMoneyParts } from "../../../data/tables/money.ts";
import { Money } from "../../staff-kit/payments/Money.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./DayReadout.module.css";
import { dayLabel, needsYear } from "./date-labels.ts";
import { type Days, placeOf } from "./revenue-lines.ts";

export function DayReadout({ days, ceiling }: { days: Days; ceiling: number }) {
  const [index, setIndex] = useState(-1);
  const clear = () => setIndex(-1);
  function follow({ clientX, currentTarget }: MouseEvent) {
    if (days.length < 2) return;
    const { left, width } = currentTarget.getBoundingClientRect();
    const share = Math.min(1, Math.max(0, (clientX - left) / width));
    setIndex(Math.round(share * (days.length - 1)));
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only follows the pointer
    <div
      className={styles.ground}
      onPointerDown={follow}
      onPointerMove={follow}
      onPointerLeave={clear}
      // After a tap, browsers send the mouse there: the day stays until the next tap.
      onMouseMove={follow}
      onMouseLeave={clear}
    >
      {/* A report that came since may have fewer days. */}
      {days[index] && <Day days={days} index={index} ceiling={ceiling} />}
    </div>
  );
}

function Day({ days, index, ceiling }: { days: Days; index: number; ceiling: number }) {
  const { lang, isAr } = useStaff();
  const { key = "", revenue } = days[index] ?? {};
  const { x, y } = placeOf(days, index, ceiling);
  const beside =
    index <= days.length / 2 ? { left: `calc(${x}% + 6px)` } : { right: `calc(${100 - x}% + 6px)` };
  return (
    <>
      <span className={styles.line} style={{ left: `${x}%` }} />
      <span className={styles.dot} style={{ left: `${x}%`, top: `${y}%` }} />
      <span className={styles.box} style={beside} dir={isAr ? "rtl" : "ltr"} data-anx-hover="">
        <b>
          <Money parts={fmtMoneyParts(lang, revenue)} plain />
        </b>{" "}
        <bdi>{dayLabel(lang, key, needsYear(key, days))}</bdi>
      </span>
    </>
  );
}
