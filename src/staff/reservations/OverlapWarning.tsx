// Says who already has a time. Staff may book over them, but not by mistake: the first press warns, the second one books.
import type { Reservation } from "../../data/records/bookings.ts";
import { fmtClock } from "../../data/tables/dates.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { joinParts } from "../../kit/join-parts.tsx";
import type { Marks } from "../../kit/marks.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./OverlapWarning.module.css";

const COPY = {
  en: {
    taken: "This time is already taken",
    other: "another appointment",
    more: (count: number) => `${count} more`,
  },
  ar: { taken: "هذا الوقت محجوز بالفعل", other: "موعد آخر", more: (count: number) => `\u200e+${count}` },
};

const MOST_SHOWN = 4;

type OverlapWarningProps = Marks & {
  /** Nothing shows without any. */
  others: Reservation[];
  zone: string;
  /** What to press to take the time all the same. */
  again: string;
};

export function OverlapWarning({ others, zone, again, ...marks }: OverlapWarningProps) {
  const { lang, isAr } = useStaff();
  const copy = COPY[lang];
  if (others.length === 0) return null;
  return (
    <div role="alert" className={styles.warning} {...marks}>
      <strong>{copy.taken}</strong>
      <ul>
        {others.slice(0, MOST_SHOWN).map(({ id, slotStart, name, nameAr }) => (
          <li key={id}>
            {joinParts([fmtClock(lang, slotStart, zone), inLanguage(name, nameAr, isAr) || copy.other])}
          </li>
        ))}
        {others.length > MOST_SHOWN && <li>{copy.more(others.length - MOST_SHOWN)}</li>}
      </ul>
      <p>{again}</p>
    </div>
  );
}
