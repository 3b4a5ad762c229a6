// What several screens show and the frame reads for them: who is signed in, notifications, notes, and how many booking
// requests wait for an answer. All of it is read again when somebody comes back to the page. When the browser is idle, also
// what the home and patient screens need first, and once a day again: a desk's page may stay open for weeks.
import { useEffect } from "react";
import { notesStore } from "../../../data/clinic-data/notes-store.ts";
import { onBackOnline } from "../../../data/offline/back-online.ts";
import { reservationsWindow } from "../../../data/tables/reservations-window.ts";
import { onReturn } from "../../../kit/on-return.ts";
import { everyWhileVisible } from "../../../kit/use-visible-interval.ts";
import { whenIdle } from "../../../shell/boot/when-idle.ts";
import { reportWaitingRequests } from "../../../shell/services/waiting-requests.ts";
import { askAhead, firstQuestions } from "../reads/first-reads.ts";
import { followRefusals } from "../reads/follow-refusals.ts";
import { createFreshness } from "../reads/freshness.ts";
import { followRestores } from "../reads/read-clinic-anew.ts";
import { onReloadScreen } from "../reads/use-read.ts";
import { useStaff } from "../staff-context.tsx";
import { useToday } from "../use-chosen-day.ts";
import { useClinicZone } from "../use-clinic-zone.ts";

/** Not everybody gets pushes, and a colleague's warning can't wait until somebody comes back. */
const NEWS_EVERY_MS = 120_000;

export function useSharedReads(): void {
  const { db, refreshSession, refreshNotifications } = useStaff();
  useEffect(() => {
    let isHere = true;
    const countWaiting = async () => {
      if (document.hidden) return;
      const count = await db.countRequestedReservations().catch(() => null);
      if (isHere) reportWaitingRequests(count);
    };
    const freshness = createFreshness();
    const readAll = async () => {
      freshness.noteAsked();
      const notes = notesStore.refreshShown(db);
      await Promise.all([countWaiting(), refreshSession(), refreshNotifications(), notes]);
      freshness.noteEnd(true);
    };
    void countWaiting();
    const ends = [
      everyWhileVisible(() => {
        void countWaiting();
        void refreshNotifications();
      }, NEWS_EVERY_MS),
      onBackOnline(readAll),
      onReloadScreen(readAll),
      onReturn(() => void (freshness.isFresh() || readAll())),
      followRestores(),
      followRefusals(),
    ];
    return () => {
      isHere = false;
      for (const end of ends) end();
      reportWaitingRequests(0); // the next person may work at another clinic
    };
  }, [db, refreshSession, refreshNotifications]);
}

export function useWarmReads(): void {
  const { db } = useStaff();
  const zone = useClinicZone();
  const today = useToday();
  // biome-ignore lint/correctness/useExhaustiveDependencies: every day needs new copies for when the network is away
  useEffect(() => {
    if (!navigator.onLine) return;
    return whenIdle(() =>
      askAhead(db, [
        ...firstQuestions("reservations", zone),
        ...firstQuestions("profiles", zone),
        // The rest of both, for when the network is away.
        ["listReservations", reservationsWindow(0, zone)],
        ["listPatients", ""],
        // A patient who is added without a network has a chart too.
        ["getToothNumbering"],
        ["listSectionLabels"],
      ]),
    );
  }, [db, zone, today]);
}
