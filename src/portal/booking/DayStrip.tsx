// The next 14 days, of which one is chosen. A day without a free time can't be; one that couldn't be read is read again.
import { useLayoutEffect, useRef } from "react";
import { noonOf } from "../../data/tables/day-keys.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { dayChipParts, formatDayLong } from "../portal-dates.ts";
import { choiceLook } from "./choice-look.ts";
import styles from "./DayStrip.module.css";
import { type BookingDay, hasFreeTime } from "./free-times.ts";

const COPY = {
  en: { retry: "Retry", unread: "times could not be loaded, retry" },
  ar: { retry: "أعد المحاولة", unread: "تعذّر تحميل المواعيد، أعد المحاولة" },
};

type DayStripProps = {
  isAr: boolean;
  t: PortalTexts;
  days: BookingDay[];
  chosen: BookingDay | undefined;
  onChoose: (day: BookingDay) => void;
  onReadAgain: () => void;
};

export function DayStrip({ isAr, t, days, chosen, onChoose, onReadAgain }: DayStripProps) {
  const copy = COPY[isAr ? "ar" : "en"];
  const strip = useRef<HTMLDivElement>(null);
  // The first day with a free time may lie far along the strip, also after the last time of another day was taken.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the chip is found by its state
  useLayoutEffect(() => {
    const chip = strip.current?.querySelector('[aria-pressed="true"]');
    if (!strip.current || !chip) return;
    const [around, own] = [strip.current.getBoundingClientRect(), chip.getBoundingClientRect()];
    if (own.left < around.left || own.right > around.right)
      strip.current.scrollLeft += (own.left + own.right - around.left - around.right) / 2;
  }, [chosen?.dateKey]);

  return (
    <div className={styles.strip} ref={strip}>
      {days.map((day) => {
        const isOpen = hasFreeTime(day);
        const isClosed = !isOpen && !day.failure;
        const { dow, day: date, mon } = dayChipParts(noonOf(day.dateKey), isAr);
        const press = () => {
          onChoose(day);
          if (day.failure && !day.isReading) onReadAgain();
        };
        return (
          <button
            key={day.offset}
            type="button"
            data-btn="ghost"
            data-day={day.dateKey}
            disabled={isClosed}
            aria-disabled={isClosed || undefined}
            aria-pressed={isClosed ? undefined : day === chosen}
            aria-busy={day.isReading}
            aria-label={day.failure && `${formatDayLong(day.dateKey, isAr)} — ${copy.unread}`}
            className={styles.chip}
            style={choiceLook(day === chosen ? "chosen" : isOpen ? "free" : "closed")}
            onClick={press}
          >
            <span>{dow}</span>
            <strong>{date}</strong>
            <span>{isOpen ? mon : isClosed ? t.closed : day.isReading ? "…" : copy.retry}</span>
          </button>
        );
      })}
    </div>
  );
}
