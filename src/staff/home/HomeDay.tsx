// The chosen day, today at first: its bookings, then what needs attention and the clinic's notes.
import { memo, useCallback, useMemo } from "react";
import { useShellRouter } from "../../shell/routes/router.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";
import { HomeAttention } from "./attention/HomeAttention.tsx";
import { HomeHighlights } from "./attention/HomeHighlights.tsx";
import { HomeDayBoard } from "./HomeDayBoard.tsx";
import { HomeExceptionBoxes } from "./HomeExceptionBoxes.tsx";
import styles from "./HomeVitals.module.css";
import { HomeWeekStrip } from "./HomeWeekStrip.tsx";
import { buildHomeBoard } from "./home-board.ts";
import type { OpenProfile } from "./open-profile.ts";
import type { useHomeBookings } from "./use-home-bookings.ts";
import { WaitingRequests } from "./WaitingRequests.tsx";

/**
 * Taken from what the hook returns, so a field renamed there shows up here as a type error. The
 * two fields left out are not for this component to handle.
 */
type HomeDayProps = Omit<ReturnType<typeof useHomeBookings>, "loaded" | "loadError">;

/** Memoized: a reload without news renders none of it. */
export const HomeDay = memo(function HomeDay(props: HomeDayProps) {
  // For memo to skip a render, each of these must stay the same object while nothing has changed.
  // A new array or function with equal content renders everything again.
  const { reservations, tail, staff, now, finishVisit, finishing, bookings, arriving } = props;
  const { today, selectedKey, chooseDay, ofDay, ofPostponed, isKnown, isWeekComing, dayFailure, retry } =
    props;
  const { t } = useStaff();
  const router = useShellRouter();
  const tz = useClinicZone();
  const isToday = selectedKey === today;
  // One board feeds the columns, the exception boxes and the attention list, so they agree on
  // where a booking belongs. It depends on the time too, and is built anew whenever "now" changes.
  const board = useMemo(
    () => buildHomeBoard(reservations, tz, selectedKey, isToday, now, tail),
    [reservations, tz, selectedKey, isToday, now, tail],
  );

  // Keeps its identity while the router does, so handing it down gives the parts below no new
  // prop. The section is encoded because it goes into the query: "a&b" becomes ?section=a%26b.
  // Without a section there is no query at all.
  const openProfile: OpenProfile = useCallback(
    (patientId, section) =>
      router.push(`/app/profiles/${patientId}${section ? `?section=${encodeURIComponent(section)}` : ""}`),
    [router],
  );

  // When the day is "unknown", the board and the exception boxes are left out, since empty lists
  // would read as "no bookings". While it is "coming" they are there and told so. The week strip
  // stays in any case, because it gets the failure and the retry and lets another day be chosen.
  // Requests and highlights don't depend on the chosen day.
  return (
    <>
      <div className={styles.day} data-screen-section="dayrow">
        <HomeWeekStrip
          {...{ staff, tz, reservations, selectedKey, isKnown, ofDay, dayFailure }}
          isComing={isWeekComing}
          onRetry={retry}
          onOpenProfile={openProfile}
          onSelectDay={chooseDay}
        />
        {ofDay !== "unknown" && (
          <>
            <HomeDayBoard
              {...{ staff, tz, board, ofDay, isToday, selectedKey, finishing, bookings, arriving }}
              onOpenProfile={openProfile}
              onFinishVisit={finishVisit}
            />
            <HomeExceptionBoxes
              {...{ staff, tz, ofDay, ofPostponed }}
              onOpenProfile={openProfile}
              canceled={board.canceled}
              postponed={board.postponed}
            />
          </>
        )}
        <WaitingRequests />
        <HomeAttention
          tz={tz}
          reservations={reservations}
          ofDay={ofDay}
          onRetry={retry}
          areMoreComing={isWeekComing}
          overdue={board.overdue}
          noShows={board.noShows}
          onOpenProfile={openProfile}
        />
      </div>
      <section aria-label={t.homeHighlightsEyebrow} data-screen-section="bands">
        <HomeHighlights onOpenProfile={openProfile} />
      </section>
    </>
  );
});
