// Says whose bookings take the time of this one too, and leads to the form that moves it.
import type { Clash } from "../../../data/records/bookings.ts";
import type { Id } from "../../../data/records/session.ts";
import { fmtClock } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import styles from "./SameTime.module.css";

const COPY = { en: "At the same time", ar: "في الوقت نفسه" };

/** Some clinics book everybody for the hour at which the dentist comes. */
const MOST_SHOWN = 3;

type SameTimeProps = { id: Id; others: Clash[]; canMove: boolean };

export function SameTime({ id, others, canMove }: SameTimeProps) {
  const { lang, isAr, t } = useStaff();
  const { zone, open } = useBoard();
  const who = others.slice(0, MOST_SHOWN).map(({ name, nameAr, slotStart }) => (
    <>
      <bdi>{inLanguage(name, nameAr, isAr) || t.rbUnnamed}</bdi> ({fmtClock(lang, slotStart, zone)})
    </>
  ));
  const more = others.length - MOST_SHOWN;
  const rest = more > 0 ? <bdi dir="ltr">+{more}</bdi> : null;
  return (
    <p className={styles.line} data-role="res-same-time">
      <span>
        {COPY[lang]}: {joinParts([...who, rest])}
      </span>
      {canMove && (
        <button type="button" onClick={() => open({ what: "edit", id, isToMove: true })}>
          {t.resReschedule}
        </button>
      )}
    </p>
  );
}
