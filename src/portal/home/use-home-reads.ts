// When the home is read: at once, whenever somebody comes back to it or to the network, and every few minutes while it is on
// the screen, or sooner if something couldn't be read. The questions are read every half minute while they are on the
// screen. While the patient is doing something in a dialog or sends a question, all that waits.
import { useCallback, useEffect, useRef, useState } from "react";
import { ApiNetworkError, isApiNetworkError } from "../../data/requests/api-fetch.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { withinTime } from "../../data/requests/within-time.ts";
import { onReturn } from "../../kit/on-return.ts";
import { everyWhileVisible, useVisibleInterval } from "../../kit/use-visible-interval.ts";
import { isOld } from "../as-of/use-as-of.ts";
import type { LoadFailure } from "./HomeSkeleton.tsx";
import type { HomeDataStore } from "./home-data.ts";

const CHAT_POLL_MS = 30_000;
const LOOK_MS = 30_000;
/** After a phone has slept, a request may get no answer at all. One that comes later is still shown. */
const ANSWER_MS = 30_000;

type Reading = {
  /** In milliseconds, as `failedAt`. */
  askedAt: number;
  outcome: "waiting" | "read" | LoadFailure;
  /** When the clinic was last asked in vain. Null once it has answered. */
  failedAt: number | null;
};

export type HomeReads = ReturnType<typeof useHomeReads>;

export function useHomeReads(home: HomeDataStore, isOccupied: boolean, isChatOpen: boolean) {
  const [reading, setReading] = useState<Reading>({ askedAt: 0, outcome: "waiting", failedAt: null });
  const { askedAt, outcome, failedAt } = reading;
  // Readings ask for the latest value, also those that were arranged before a dialog opened.
  const occupied = useRef(isOccupied);
  occupied.current = isOccupied;
  const isDue = useRef(false);
  const newest = useRef(0);

  const load = useCallback(() => {
    isDue.current = false;
    const number = ++newest.current;
    const askedAt = clinicNow();
    setReading(({ failedAt }) => ({ askedAt, outcome: "waiting", failedAt }));
    const settle = (outcome: "read" | LoadFailure) => {
      if (number === newest.current)
        setReading({ askedAt, outcome, failedAt: outcome === "read" ? null : askedAt });
    };
    const noAnswer = () => new ApiNetworkError("/api/portal", false, "no answer in time");
    withinTime(home.loadHome(), ANSWER_MS, noAnswer).then(
      () => settle("read"),
      (error) => settle(isApiNetworkError(error) ? "offline" : "refused"),
    );
  }, [home]);

  const loadAgain = useCallback(() => {
    if (occupied.current) isDue.current = true;
    else load();
  }, [load]);

  useEffect(() => {
    load();
    const stopFollowing = onReturn(loadAgain);
    window.addEventListener("online", loadAgain);
    return () => {
      stopFollowing();
      window.removeEventListener("online", loadAgain);
      home.leave();
    };
  }, [home, load, loadAgain]);

  useVisibleInterval(() => {
    const isWhole = outcome === "read" && !home.shown.read()?.failedAlbumReads;
    if (outcome !== "waiting" && !(isWhole && !isOld(askedAt))) loadAgain();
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
    failedAt,
    isReading: outcome === "waiting",
    /** Reads again. */
    load,
  };
}
