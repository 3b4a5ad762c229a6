// The hours of one week, the clinic's or a doctor's: each day is closed, or open from one time to another.
import { useState } from "react";
import { WEEKDAYS, type Weekday } from "../../../data/tables/booking-hours.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { COPY } from "./copy.ts";
import styles from "./DayRows.module.css";
import { type Days, type OpenWeek, toggleDay } from "./hours-draft.ts";

type DayRowsProps = {
  /** "clinic", or the doctor's `teamId`. */
  scope: string;
  week: OpenWeek;
  times: string[];
  /** Of the clinic's days: the doctors who have hours of their own on it. */
  whoIsOpen?: (day: Weekday) => string;
  onChange: (change: Partial<OpenWeek>) => void;
};

export function DayRows({ scope, week, times, whoIsOpen, onChange }: DayRowsProps) {
  const t = COPY[useStaff().lang];
  const { days, coming } = week;
  const [justClosed, noteClosed] = useState<Weekday[]>([]);
  const change = (key: Weekday, hours: Days[Weekday]) => onChange({ days: { ...days, [key]: hours } });
  function toggle(key: Weekday): void {
    if (days[key]) noteClosed([...justClosed, key]);
    onChange(toggleDay(week, key));
  }
  return WEEKDAYS.map((key) => {
    const hours = days[key];
    const name = t.days[key];
    const visits = justClosed.includes(key) ? coming?.[key] : undefined;
    const stillOpen = whoIsOpen?.(key);
    return (
      <div key={key} className={styles.day} data-av-day={key} data-av-scope={scope}>
        <span className={styles.name}>{name}</span>
        {hours && (
          <>
            <TimeChoice
              caption={t.from}
              aria-label={`${name} — ${t.from}`}
              data-av-open={key}
              value={hours.open}
              times={times}
              onChoose={(open) => change(key, { ...hours, open })}
            />
            <TimeChoice
              caption={t.to}
              aria-label={`${name} — ${t.to}`}
              data-av-close={key}
              value={hours.close}
              times={times}
              onChoose={(close) => change(key, { ...hours, close })}
            />
          </>
        )}
        <label className={styles.closed}>
          <input
            type="checkbox"
            aria-label={`${name} — ${t.closed}`}
            data-av-closed={key}
            checked={!hours}
            onChange={() => toggle(key)}
          />
          {t.closed}
        </label>
        {!hours && (visits !== undefined || stillOpen) && (
          <div role="status" className={styles.notes}>
            {visits !== undefined && <p>{t.coming(name, visits)}</p>}
            {stillOpen && <p>{t.stillBooked(stillOpen)}</p>}
          </div>
        )}
      </div>
    );
  });
}

type TimeChoiceProps = {
  caption: string;
  "aria-label": string;
  value: string;
  times: string[];
  onChoose: (time: string) => void;
  [mark: `data-${string}`]: string;
};

function TimeChoice({ caption, times, onChoose, ...select }: TimeChoiceProps) {
  return (
    <span className={styles.time}>
      <span aria-hidden>{caption}</span>
      <select data-field="" dir="ltr" {...select} onChange={(event) => onChoose(event.target.value)}>
        {times.map((time) => (
          <option key={time}>{time}</option>
        ))}
      </select>
    </span>
  );
}
