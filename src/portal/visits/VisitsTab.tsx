// The home's first page: a greeting, and the patient's visits with what they can do about each.

import { useState } from "react";
import type { PortalVisit } from "../../data/records/portal.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { Icon } from "../../kit/Icon.tsx";
import { useVisibleInterval } from "../../kit/use-visible-interval.ts";
import { isOld, type Known } from "../as-of/as-of.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppBtnPrimary, ppCard, ppEmpty, ppType } from "../look/style-tokens.ts";
import { formatSentAt } from "../portal-dates.ts";
import { VisitCard } from "./VisitCard.tsx";
import styles from "./VisitsTab.module.css";
import { greeting, type ManageTarget, visitRow } from "./visit-rows.ts";

/**
 * Greets the patient and turns each upcoming visit into a row for its card, or offers a booking
 * when there are none. Its one piece of state is the time, renewed by an interval, so that visits
 * begin on the page without a new answer from the clinic. How fresh the visits are comes from
 * `known`, and becomes the words that replace "Confirmed" on the cards.
 */
const COPY = {
  en: { asOf: "as of {time}", updating: "Updating…" },
  ar: { asOf: "آخر تحديث {time}", updating: "جارٍ التحديث…" },
};

/**
 * Also how late a card may notice that its visit has begun: with ticks at 9:29:40 and 9:30:40, a
 * visit at 9:30 keeps its buttons for 40 seconds too long.
 */
const MINUTE_MS = 60_000;

type VisitsTabProps = {
  isAr: boolean;
  t: PortalTexts;
  /** Of the patient, in the page's language. */
  name: string | undefined;
  /** The title of the progress series that the plan shows. */
  albumLine: string;
  /**
   * The ids must differ, as they are the keys of the list.
   */
  upcoming: PortalVisit[];
  /** The clinic's. */
  timezone: string;
  /**
   * `readAt` is the moment up to which the visits are known; `hasFailed` and its age decide
   * whether "Confirmed" may stand alone.
   */
  known: Known;
  /**
   * Shared by the plus in the head, the button of the empty list and the cards of refused or
   * unanswered visits.
   */
  onBook: () => void;
  onManage: (target: ManageTarget) => void;
};

export function VisitsTab(props: VisitsTabProps) {
  const { isAr, t, name, albumLine, upcoming, timezone, known, onBook, onManage } = props;
  // The function itself is passed, so React calls it for the first render only; later times come
  // from the interval.
  const [now, setNow] = useState(clinicNow);
  useVisibleInterval(() => setNow(clinicNow()), MINUTE_MS);
  const copy = COPY[isAr ? "ar" : "en"];
  // Shown only after a failure, which goes before age: a failed read gives "Confirmed" with this
  // time, even if the visits are old too. Old ones without a failure give "Updating…", and fresh
  // ones an empty text, on which the card shows its tick.
  const asOf = copy.asOf.replace("{time}", formatSentAt(known.readAt, isAr, timezone));
  // Somebody who comes back sees the second one for a moment, until the clinic has answered.
  const unsure = known.hasFailed ? `${t.chipConfirmed} · ${asOf}` : isOld(known) ? copy.updating : "";
  // Each row gets two times. `now` decides whether the visit has begun, `known.readAt` whether a
  // request went unanswered. A request for 9:30 that was read at 9:20 stays "requested" at 9:31,
  // since the clinic may have accepted it in between.
  return (
    <>
      <header className={styles.top}>
        <p style={ppType.eyebrow(isAr)}>{t.journeyTag}</p>
        <h1 style={ppType.display}>{greeting(name, isAr)}</h1>
        {albumLine && (
          <p style={ppType.lead}>
            <bdi>{albumLine}</bdi>
          </p>
        )}
        <p className={styles.soft} style={ppType.small} data-r9-copy="curated">
          {t.curated}
        </p>
      </header>
      <section aria-label={t.upcomingTitle} style={ppCard()} data-clay="">
        <div className={styles.title}>
          <h2 style={ppType.h2}>{t.upcomingTitle}</h2>
          <button
            type="button"
            className={styles.add}
            aria-label={t.bookCta}
            data-btn="solid"
            data-portal-book-new=""
            style={ppBtnPrimary({ minHeight: 44, padding: 0 })}
            onClick={onBook}
          >
            <Icon name="plus" size={20} />
          </button>
        </div>
        {upcoming.length > 0 ? (
          <ul className={styles.visits}>
            {upcoming.map((visit) => (
              <VisitCard
                key={visit.id}
                {...{ isAr, t, unsure, onBook, onManage }}
                visit={visitRow(visit, isAr, now, known.readAt, timezone)}
              />
            ))}
          </ul>
        ) : (
          <div className={styles.empty} style={ppEmpty()}>
            <p style={ppType.body}>{t.upcomingEmpty}</p>
            <button
              type="button"
              data-btn="solid"
              data-portal-book-new-empty=""
              style={ppBtnPrimary()}
              onClick={onBook}
            >
              {t.bookCta}
            </button>
          </div>
        )}
      </section>
    </>
  );
}
