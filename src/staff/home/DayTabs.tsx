// The strip of seven days. A day is chosen by a tap or with the arrow keys, and the panel below shows it.
import { type CSSProperties, Fragment, type KeyboardEvent } from "react";
import type { DayKey } from "../../data/records/session.ts";
import { DAY_ABBR_AR, DAY_ABBR_EN } from "../staff-kit/board/days.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./DayTabs.module.css";
import type { DayCell } from "./week-days.ts";

/**
 * Read out for a day whose bookings are "unknown". One that is still "coming" says that it is
 * loading instead.
 */
const COPY = { en: "Bookings not known", ar: "الحجوزات غير معروفة" };

type DayTabsProps = {
  /**
   * Must start with today, because the cell at place 0 is the one marked as today.
   */
  days: DayCell[];
  selectedKey: DayKey;
  onSelectDay: (day: DayKey) => void;
  /** Id of the panel that shows the chosen day. */
  panelId: string;
};

/**
 * The key handler finds a tab's button by this id, so the button and the handler must both build
 * it here. With the panel's id in front, the same day in another strip gets another id.
 */
export const dayTabId = (panelId: string, day: DayKey): string => `${panelId}-${day}`;

export function DayTabs({ days, selectedKey, onSelectDay, panelId }: DayTabsProps) {
  const { lang, isAr, t } = useStaff();
  // It is -1 when the chosen day isn't in the strip, and then no tab is marked as selected.
  const selected = days.findIndex(({ key }) => key === selectedKey);

  // Moving the focus also chooses the day, so the panel follows the arrow keys without a further
  // press.
  function onKeyDown(event: KeyboardEvent<HTMLDivElement>): void {
    // In Arabic the days run from right to left, so the left arrow leads to the next day. With day
    // 2 selected, ArrowLeft gives 2 - (-1) = 3.
    const onward = isAr ? -1 : 1;
    const places: Record<string, number | undefined> = {
      ArrowRight: selected + onward,
      ArrowLeft: selected - onward,
      Home: 0,
      End: days.length - 1,
    };
    const place = places[event.key];
    // The arrows go round at both ends. Of seven days, place 7 becomes 7 % 7 = 0, the first; place
    // -1 stays -1, which at() counts from the end, so it is the last. Other keys have no place and
    // keep what they do in the browser.
    const day = place !== undefined && days.at(place % days.length);
    if (!day) return;
    // Otherwise the arrows, Home and End would scroll the page as well.
    event.preventDefault();
    onSelectDay(day.key);
    // The button is there already, as every day is drawn whichever is chosen. Its tabIndex may
    // still be -1, which doesn't keep a script from focusing it.
    document.getElementById(dayTabId(panelId, day.key))?.focus();
  }

  // Only the selected tab can be reached with Tab; the arrows lead to the others. The dividers on
  // both sides of it are dimmed: with day 2 selected, those before places 2 and 3. A known day
  // without bookings shows no count, so that it differs from a day not yet read, which has a mark
  // of its own.
  return (
    <div className={styles.strip} data-role="home-day-strip">
      <div
        role="tablist"
        aria-label={t.navRes}
        className={styles.days}
        style={{ "--selected": selected } as CSSProperties}
        onKeyDown={onKeyDown}
      >
        <span className={styles.thumb} aria-hidden="true" data-role="home-day-thumb" />
        {days.map((day, place) => (
          <Fragment key={day.key}>
            {place > 0 && (
              <span
                className={styles.divider}
                aria-hidden="true"
                data-role="home-day-divider"
                data-dim={place === selected || place === selected + 1 ? "1" : undefined}
              />
            )}
            <button
              type="button"
              role="tab"
              id={dayTabId(panelId, day.key)}
              className={styles.day}
              aria-selected={place === selected}
              aria-controls={panelId}
              tabIndex={place === selected ? 0 : -1}
              onClick={() => onSelectDay(day.key)}
              data-role="home-day-cell"
              data-daykey={day.key}
              data-selected={place === selected ? "1" : undefined}
              data-today={place === 0 ? "1" : undefined}
            >
              <span data-role="home-day-cell-label">{(isAr ? DAY_ABBR_AR : DAY_ABBR_EN)[day.weekday]}</span>
              <span data-role="home-day-cell-num">{day.dayOfMonth}</span>
              {day.knowledge !== "known" && (
                <span
                  role="img"
                  aria-label={day.knowledge === "coming" ? t.skLoading : COPY[lang]}
                  data-role="home-day-cell-unread"
                >
                  {day.knowledge === "unknown" && t.unknownMark}
                </span>
              )}
              {day.knowledge === "known" && day.count > 0 && (
                <span data-role="home-day-cell-count" data-arrivals={day.hasArrivals ? "1" : undefined}>
                  {day.count}
                </span>
              )}
            </button>
          </Fragment>
        ))}
      </div>
    </div>
  );
}
