// When the home is read: at once, whenever somebody comes back to it or to the network, and every few minutes while it is on
// the screen, or sooner if something couldn't be read. The questions are read every half minute while they are on the
// screen. While the patient fills in a form or sends a question, all that waits.
import { useCallback, useEffect, useRef, useState } from "react";
import { isApiNetworkError } from "../../data/requests/api-fetch.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { onReturn } from "../../kit/on-return.ts";
import { everyWhileVisible, useVisibleInterval } from "../../kit/use-visible-interval.ts";
import { isOfflineAfter } from "../provider/offline.ts";
import type { LoadFailure } from "./HomeSkeleton.tsx";
import type { HomeDataStore } from "./home-data.ts";

const CHAT_POLL_MS = 30_000;
const LOOK_MS = 30_000;
/** Soon enough that nothing is old before the next answer comes. */
const GOOD_FOR_MS = 4 * 60_000;

/** `askedAt` is in milliseconds. */
type Reading = { askedAt: number; outcome: "waiting" | "read" | LoadFailure };

export type HomeReads = ReturnType<typeof useHomeReads>;

export function useHomeReads(home: HomeDataStore, isOccupied: boolean, isChatOpen: boolean) {
  const [reading, setReading] = useState<Reading>({ askedAt: 0, outcome: "waiting" });
  const { askedAt, outcome } = reading;
  // Readings ask for the latest value, also those that were arranged before a dialog opened.
  const occupied = useRef(isOccupied);
  occupied.current = isOccupied;
  const isDue = useRef(false);
  const newest = useRef(0);

  const load = useCallback(() => {
    isDue.current = false;
    const number = ++newest.current;
    const askedAt = clinicNow();
    setReading({ askedAt, outcome: "waiting" });
    const settle = (outcome: "read" | LoadFailure) => {
      if (number === newest.current) setReading({ askedAt, outcome });
    };
    home.loadHome().then(
      () => settle("read"),
      (error) => {
        const unanswered = isOfflineAfter(clinicNow() - askedAt) ? "offline" : "silent";
        settle(isApiNetworkError(error) ? unanswered : "refused");
      },
    );
  }, [home]);

  const loadAgain = useCallback(() => {
    if (occupied.current) isDue.current = true;
    else load();
  }, [load]);

  useEffect(() => {
    load();
    const stopFollowing = onReturn(loadAgain);
    // Reading keeps the patient signed in, so a page that nobody looks at doesn't.
    const onOnline = () => document.hidden || loadAgain();
    window.addEventListener("online", onOnline);
    return () => {
      stopFollowing();
      window.removeEventListener("online", onOnline);
      home.leave();
    };
  }, [home, load, loadAgain]);

  useVisibleInterval(() => {
    const isWhole = outcome === "read" && !home.shown.read()?.failedAlbumReads;
    const isGood = isWhole && clinicNow() - askedAt < GOOD_FOR_MS;
    if (outcome !== "waiting" && !isGood) loadAgain();
  }, LOOK_MS);

  useEffect(() => {
    if (!isOccupied && isDue.current) load();
  }, [isOccupied, load]);

  useEffect(() => {
    if (!isChatOpen) return;
    const poll = () => {
      if (!document.hidden && !occupied.current) home.pollChat().catch(() => {});
    };
    poll();
    return everyWhileVisible(poll, CHAT_POLL_MS);
  }, [home, isChatOpen]);

  return {
    /** Why the newest reading failed. */
    failure: outcome === "waiting" || outcome === "read" ? null : outcome,
    isReading: outcome === "waiting",
    /** Reads again. */
    load,
  };
}
