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
/** How long patients wait until they read that no answer came. One that comes later still shows. */
const NOTICE_AFTER_MS = 15_000;

/** `askedAt` is in milliseconds. */
type Reading = { askedAt: number; outcome: "waiting" | "read" | "failed" };

export type HomeReads = ReturnType<typeof useHomeReads>;

export function useHomeReads(home: HomeDataStore, isOccupied: boolean, isChatOpen: boolean) {
  const [reading, setReading] = useState<Reading>({ askedAt: 0, outcome: "waiting" });
  const { askedAt, outcome } = reading;
  const [failure, setFailure] = useState<LoadFailure | null>(null);
  // Readings ask for the latest value, also those that were arranged before a dialog opened.
  const occupied = useRef(isOccupied);
  occupied.current = isOccupied;
  const isDue = useRef(false);
  const newest = useRef(0);

  const read = useCallback(() => {
    isDue.current = false;
    const number = ++newest.current;
    const askedAt = clinicNow();
    setReading({ askedAt, outcome: "waiting" });
    const settle = (failure: LoadFailure | null) => {
      if (number !== newest.current) return;
      setReading({ askedAt, outcome: failure ? "failed" : "read" });
      setFailure(failure);
    };
    home.loadHome().then(
      () => settle(null),
      (error) => {
        const unanswered = isOfflineAfter(clinicNow() - askedAt) ? "offline" : "silent";
        settle(isApiNetworkError(error) ? unanswered : "refused");
      },
    );
  }, [home]);

  const whenFree = useCallback((run: () => void) => {
    if (occupied.current) isDue.current = true;
    else run();
  }, []);

  /** For somebody who asks for it or comes back. When the page reads by itself, the notice of a failure stays. */
  const load = useCallback(() => {
    setFailure(null);
    read();
  }, [read]);

  const isWaiting = outcome === "waiting" && !failure;
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(setFailure, NOTICE_AFTER_MS, "silent");
    return () => clearTimeout(timer);
  }, [isWaiting]);

  useEffect(() => {
    load();
    const loadAgain = () => whenFree(load);
    const stopFollowing = onReturn(loadAgain);
    // Reading keeps the patient signed in, so a page that nobody looks at doesn't.
    const onOnline = () => document.hidden || loadAgain();
    window.addEventListener("online", onOnline);
    return () => {
      stopFollowing();
      window.removeEventListener("online", onOnline);
      home.leave();
    };
  }, [home, load, whenFree]);

  useVisibleInterval(() => {
    const isWhole = outcome === "read" && !home.shown.read()?.failedAlbumReads;
    const isGood = isWhole && clinicNow() - askedAt < GOOD_FOR_MS;
    if (outcome !== "waiting" && !isGood) whenFree(read);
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
    /** Why there is nothing to show yet. */
    failure,
    isReading: outcome === "waiting",
    /** Reads again. */
    load,
  };
}
