// When the home is read: at once, whenever somebody comes back to it or to the network, and the questions every half
// minute while they are on the screen. While the patient is doing something in a dialog or sends a question, that waits.
import { useCallback, useEffect, useRef, useState } from "react";
import { isApiNetworkError } from "../../data/requests/api-fetch.ts";
import { onReturn } from "../../kit/on-return.ts";
import { everyWhileVisible } from "../../kit/use-visible-interval.ts";
import type { LoadFailure } from "./HomeSkeleton.tsx";
import type { HomeDataStore } from "./home-data.ts";

const CHAT_POLL_MS = 30_000;

/** `failure` is why the newest reading failed. `load` reads again. */
export function useHomeReads(
  home: HomeDataStore,
  isOccupied: boolean,
  isChatOpen: boolean,
): { failure: LoadFailure | null; load: () => void } {
  const [failure, setFailure] = useState<LoadFailure | null>(null);
  // Readings ask for the latest value, also those that were arranged before a dialog opened.
  const occupied = useRef(isOccupied);
  occupied.current = isOccupied;
  const isDue = useRef(false);

  const load = useCallback(() => {
    isDue.current = false;
    setFailure(null);
    home.loadHome().catch((error) => setFailure(isApiNetworkError(error) ? "offline" : "refused"));
  }, [home]);

  useEffect(() => {
    load();
    const loadAgain = () => {
      if (occupied.current) isDue.current = true;
      else load();
    };
    const stopFollowing = onReturn(loadAgain);
    window.addEventListener("online", loadAgain);
    return () => {
      stopFollowing();
      window.removeEventListener("online", loadAgain);
      home.leave();
    };
  }, [home, load]);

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

  return { failure, load };
}
