// The hours of one week, the clinic's or a doctor's: each day is closed, or open from one time to another.
import { useState } from "react";
import { isSame } from "../../../data/is-same.ts";
import { WEEKDAYS, type Weekday } from "../../../data/tables/booking-hours.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { COPY } from "./copy.ts";
import styles from "./DayRows.module.css";
import { type Days, type OpenWeek, toggleDay, visitsOutside } from "./hours-draft.ts";

type DayRowsProps = {
  /** "clinic", or the doctor's `teamId`. */
  scope: string;
  week: OpenWeek;
  /**
   * Has to contain the times that the week already has, or a select could not show its own value.
   */
  times: string[];
  /** Of the clinic's days: the doctors who can be booked outside its hours, by hours of their own. */
  whoIsOpen?: (day: Weekday) => string;
  /**
   * Gets just the parts of the week that change; the owner lays them over the rest.
   */
  onChange: (change: Partial<OpenWeek>) => void;
};

/**
 * The hours belong to the owner of the week, and changes go up through `onChange`. Just the memory
 * of earlier hours lives here, so it is gone when the rows are taken off the page, as when a
 * doctor's row is folded.
 */
export function DayRows({ scope, week, times, whoIsOpen, onChange }: DayRowsProps) {
  const t = COPY[useStaff().lang];
  const { days, coming } = week;
  /** The hours that days had before they were first changed here. */
  const [before, noteBefore] = useState<Partial<Days>>({});
  function edit(key: Weekday, changed: Partial<OpenWeek>): void {
    // `before` is spread last, so the first note of a day wins. If Monday goes from 17:00 to 14:30
    // and then to 14:00, 17:00 stays noted.
    noteBefore({ [key]: days[key], ...before });
    onChange(changed);
  }
  const change = (key: Weekday, hours: Days[Weekday]) => edit(key, { days: { ...days, [key]: hours } });

  /** Who still comes when the clinic, or the doctor, is closed. */
  function notesOn(key: Weekday): string[] {
    const name = t.days[key];
    // Asks for the key and not the value, because a day that was closed at first is noted as null.
    const isChanged = key in before;
    const stillOpen = whoIsOpen?.(key);
    if (!days[key]) {
      // A day that was closed all along gets no count. Undefined means that the number isn't known
      // and says nothing, while 0 is worth telling to somebody who closes the day.
      const visits = isChanged ? coming?.[key] : undefined;
      return [
        ...(visits === undefined ? [] : [t.coming(name, visits)]),
        ...(stillOpen ? [t.stillBooked(stillOpen)] : []),
      ];
    }
    // Hours that are typed back to the first ones count as unchanged, so their notes go away.
    if (!isChanged || isSame(days[key], before[key])) return [];
    // A visit counts if part of it lies outside: one from 13:45 to 14:15 does when the day ends at
    // 14:00, and one that ends at 14:00 doesn't.
    const visits = visitsOutside(week, key);
    return [
      ...(stillOpen ? [t.bookedOutside(stillOpen)] : []),
      ...(visits > 0 ? [t.comingOutside(name, visits)] : []),
    ];
  }

  // A closed day has null for its hours, which hides both time fields and ticks the box.
  return WEEKDAYS.map((key) => {
    const hours = days[key];
    const name = t.days[key];
    const notes = notesOn(key);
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
            onChange={() => edit(key, toggleDay(week, key))}
          />
          {t.closed}
        </label>
        {notes.length > 0 && (
          <div role="status" className={styles.notes}>
            {notes.map((note) => (
              <p key={note}>{note}</p>
            ))}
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
  /**
   * Lets the `data-` marks through to the select without naming them one by one.
   */
  [mark: `data-${string}`]: string;
};

/**
 * The visible caption is hidden from screen readers, because the select's `aria-label` already
 * says both the day and which time it is.
 */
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
