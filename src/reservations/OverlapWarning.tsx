// Staff may book over other bookings, but not without knowing it: the first press shows them, the second one books.
import { useState } from "react";
import type { Reservation } from "../data/records/bookings.ts";
import type { Id, Iso } from "../data/records/session.ts";
import { fmtClock } from "../data/tables/dates.ts";
import { inLanguage } from "../data/tables/in-language.ts";
import type { Marks } from "../kit/marks.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { useBoard } from "./board.ts";
import styles from "./OverlapWarning.module.css";

const COPY = {
  en: { taken: "This time is already taken", somebody: "another appointment" },
  ar: { taken: "هذا الوقت محجوز بالفعل", somebody: "موعد آخر" },
};

const MOST = 4;

export type Overlaps = {
  /** The bookings that people were warned of, for this very time; null without a warning. */
  found: Reservation[] | null;
  /** True if nobody else has the time, or if people have been warned. Otherwise the warning shows now. */
  mayBook: () => Promise<boolean>;
};

/** `own`: the booking that is moved or replaced, which is not in its own way. */
export function useOverlaps(slotStart: Iso, minutes: number, own?: Id | null): Overlaps {
  const { db } = useStaff();
  const [warned, warn] = useState<{ slotStart: Iso; bookings: Reservation[] } | null>(null);
  const found = warned?.slotStart === slotStart ? warned.bookings : null;
  const mayBook = async () => {
    if (found) return true;
    // It is only a warning, so staff can book without it.
    const others = await db.listOverlaps(slotStart, minutes).catch(() => []);
    const bookings = others.filter(({ id }) => id !== own);
    warn(bookings.length > 0 ? { slotStart, bookings } : null);
    return bookings.length === 0;
  };
  return { found, mayBook };
}

/** `again` says what to press. */
export function OverlapWarning({
  found,
  again,
  ...marks
}: Marks & { found: Reservation[] | null; again: string }) {
  const { lang, isAr } = useStaff();
  const { zone } = useBoard();
  if (!found) return null;
  return (
    <div role="alert" className={styles.warning} {...marks}>
      <strong>{COPY[lang].taken}</strong>
      <ul>
        {found.slice(0, MOST).map(({ id, slotStart, name, nameAr }) => (
          <li key={id}>
            {fmtClock(lang, slotStart, zone)} · {inLanguage(name, nameAr, isAr) || COPY[lang].somebody}
          </li>
        ))}
      </ul>
      <p>{again}</p>
    </div>
  );
}
