// Where the clinic's bookings stand around today, and what wants attention: the screen on which a clinician starts.
import { useMemo, useState } from "react";
import type { DayKey } from "../data/records/session.ts";
import { todayKeyInTz } from "../data/tables/clinic-days.ts";
import { fmtBytes } from "../data/tables/sizes.ts";
import { useShellRouter } from "../shell/routes/router.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";
import { HomeAttention } from "./attention/HomeAttention.tsx";
import { HomeHighlights } from "./attention/HomeHighlights.tsx";
import { Greeting } from "./Greeting.tsx";
import { HomeDayBoard } from "./HomeDayBoard.tsx";
import { HomeExceptionBoxes } from "./HomeExceptionBoxes.tsx";
import { HomeSkeleton } from "./HomeSkeleton.tsx";
import styles from "./HomeVitals.module.css";
import { HomeWeekStrip } from "./HomeWeekStrip.tsx";
import { buildHomeBoard } from "./home-board.ts";
import type { OpenProfile } from "./open-profile.ts";
import { useHomeBookings } from "./use-home-bookings.ts";
import { useStorageUsage } from "./use-storage-usage.ts";
import { WaitingRequests } from "./WaitingRequests.tsx";

/**
 * Holds the chosen day and hands the same bookings, zone and `openProfile` to the parts below it.
 * `useHomeBookings` does the reading; `buildHomeBoard` sorts its result for one day, and the
 * board, the exception boxes and the attention panel each take their share of that.
 */
export function HomeVitals() {
  const { t } = useStaff();
  const router = useShellRouter();
  const bookings = useHomeBookings();
  const { reservations, tail, staff, loaded, now } = bookings;
  // Null leaves out the line about storage, while its box in the header stays.
  const storage = useStorageUsage();
  // Null means "today", whichever day that is, so nothing has to be reset at midnight.
  const [chosenKey, setChosenKey] = useState<DayKey | null>(null);

  const tz = useClinicZone();
  // Day keys are written like 2026-03-05, so comparing them as strings compares the dates. If the
  // 6th is chosen on the 5th, it stays selected through the 6th; from the 7th on, `selectedKey` is
  // today's again.
  const today = todayKeyInTz(tz);
  // a day that is over has left the strip, and the home is about today again
  const selectedKey = chosenKey && chosenKey > today ? chosenKey : today;
  const isToday = selectedKey === today;
  // This relies on `useHomeBookings` keeping unchanged lists the same objects, and on `now` moving
  // only when `hasMovedOn` says so. With a new array or time at each reload, the board would be
  // built again every half minute.
  const board = useMemo(
    () => buildHomeBoard(reservations, tz, selectedKey, isToday, now, tail),
    [reservations, tz, selectedKey, isToday, now, tail],
  );

  // The section is encoded because it stands in a query: "a&b" becomes `?section=a%26b` instead of
  // starting a second parameter. Without a section there is no query at all.
  const openProfile: OpenProfile = (patientId, section) =>
    router.push(`/app/profiles/${patientId}${section ? `?section=${encodeURIComponent(section)}` : ""}`);

  // Must stay below all the hooks, since React needs the same ones in the same order at each
  // render. `loaded` is also true after a failed read, so the skeleton gives way to the error
  // message.
  if (!loaded) return <HomeSkeleton />;
  // The week strip, the day board and the exception boxes wait for `isKnown`, because empty ones
  // would claim that there are no bookings. The requests and highlights appear regardless, and the
  // attention panel is told through its `loaded`.
  return (
    <div className={styles.screen}>
      {bookings.loadError && (
        <div role="status" className={styles.error} data-role="home-load-error">
          <p>{t.staffLoadFailed}</p>
          <button type="button" data-btn="danger" data-role="home-load-retry" onClick={bookings.reload}>
            {t.staffRetry}
          </button>
        </div>
      )}
      <div className={styles.head} data-screen-section="headrow">
        <Greeting data-screen-section="greeting" />
        <div className={styles.storage}>
          {storage && (
            <p data-role="home-storage-strip">
              {t.arStorageWord} <bdi dir="ltr">{fmtBytes(storage.usedBytes)}</bdi>
            </p>
          )}
        </div>
      </div>
      <div className={styles.day} data-screen-section="dayrow">
        {bookings.isKnown && (
          <>
            <HomeWeekStrip
              {...{ staff, tz, reservations, selectedKey }}
              onOpenProfile={openProfile}
              onSelectDay={setChosenKey}
            />
            <HomeDayBoard
              {...{ staff, tz, board, isToday, selectedKey }}
              onOpenProfile={openProfile}
              onFinishVisit={bookings.finishVisit}
              finishing={bookings.finishing}
            />
            <HomeExceptionBoxes
              {...{ staff, tz }}
              onOpenProfile={openProfile}
              canceled={board.canceled}
              postponed={board.postponed}
              postponedPartial={bookings.postponedPartial}
            />
          </>
        )}
        <WaitingRequests />
        <HomeAttention
          tz={tz}
          reservations={reservations}
          loaded={bookings.isKnown}
          overdue={board.overdue}
          noShows={board.noShows}
          onOpenProfile={openProfile}
        />
      </div>
      <section aria-label={t.homeHighlightsEyebrow} data-screen-section="bands">
        <HomeHighlights onOpenProfile={openProfile} />
      </section>
    </div>
  );
}
