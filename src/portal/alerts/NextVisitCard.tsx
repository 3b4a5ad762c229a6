/*
 * Renders the reminder of one visit as a single sentence: its title, day and time between two
 * pieces of the dictionary's text, with a line below on whose visit it is. It decides nothing
 * about whether the visit is near; the caller passes one that `nextVisitSoon` has picked. Title
 * and time sit in `bdi`, so that text of the other direction doesn't reorder the sentence.
 */
import type { PortalVisit } from "../../data/records/portal.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { Icon } from "../../kit/Icon.tsx";
import { asWritten } from "../../kit/text-language.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppCard, ppType } from "../look/style-tokens.ts";
import { formatClockTime, formatDayLong } from "../portal-dates.ts";
import { whoseVisit } from "../visits/visit-rows.ts";
import { WhoseVisit } from "../visits/WhoseVisit.tsx";
import styles from "./NextVisitCard.module.css";

/**
 * Stands in mid-sentence for a missing title, hence the small letter.
 */
const COPY = { en: { visit: "your visit" }, ar: { visit: "موعدك" } };

type NextVisitCardProps = { isAr: boolean; t: PortalTexts; visit: PortalVisit };

export function NextVisitCard({ isAr, t, visit }: NextVisitCardProps) {
  // `||` and not `??`, so that an empty title falls back too.
  const title = inLanguage(visit.titleEn, visit.titleAr, isAr) || COPY[isAr ? "ar" : "en"].visit;
  return (
    <div role="status" className={styles.card} style={ppCard()}>
      <span className={styles.sign}>
        <Icon name="clock" size={22} />
      </span>
      <div>
        <p style={ppType.eyebrow(isAr)}>{t.alertReminder}</p>
        <p style={ppType.body}>
          {t.vSoonPre} <bdi {...asWritten(title)}>{title}</bdi> · {formatDayLong(visit.dateKey, isAr)} ·{" "}
          <bdi>{formatClockTime(visit.time, isAr)}</bdi> — {t.vSoonPost}
        </p>
        <WhoseVisit isAr={isAr} visit={whoseVisit(visit, isAr)} />
      </div>
    </div>
  );
}
