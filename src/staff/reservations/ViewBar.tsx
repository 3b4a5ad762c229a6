// Three weeks or a month, and on wide windows the calendar above the day's list or beside it.
import { Icon } from "../../kit/Icon.tsx";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import type { CalendarView } from "./use-book.ts";
import styles from "./ViewBar.module.css";

type ViewBarProps = {
  /** Null while the calendar and the list show it. */
  showToday: (() => void) | null;
  /**
   * Held by the parent, as is `isSplit`: a press only reports, and the bar changes when the new
   * value comes back.
   */
  view: CalendarView;
  onView: (view: CalendarView) => void;
  /**
   * The kept choice, not the present layout. It can be true on a window too narrow for two
   * columns, where its button isn't drawn.
   */
  isSplit: boolean;
  onSplit: (isSplit: boolean) => void;
};

export function ViewBar({ showToday, view, onView, isSplit, onSplit }: ViewBarProps) {
  const { t } = useStaff();
  const { isWide } = usePhoneTier();
  // The first of each pair serves as key, as the value compared with `view` and as what `onView`
  // receives; the second is only its label. The order here is the order of the buttons.
  const views: [CalendarView, string][] = [
    ["3week", t.threeWeek],
    ["month", t.month],
  ];
  return (
    <div className={styles.bar}>
      <div className={styles.views}>
        {views.map(([each, label]) => (
          <button
            key={each}
            type="button"
            aria-pressed={each === view}
            onClick={() => onView(each)}
            data-role="res-tab"
          >
            {label}
          </button>
        ))}
      </div>
      {showToday && (
        <button type="button" className={styles.today} onClick={showToday} data-role="res-today">
          {t.homeTodayWord}
        </button>
      )}
      {isWide && (
        <button
          type="button"
          className={styles.split}
          aria-pressed={isSplit}
          title={isSplit ? t.resCompressOn : t.resCompressOff}
          onClick={() => onSplit(!isSplit)}
          data-role="res-compress"
        >
          <Icon name="beside" /> {t.resCompress}
        </button>
      )}
    </div>
  );
}
