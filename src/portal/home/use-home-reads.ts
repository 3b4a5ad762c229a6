// When the home is read: at once, whenever somebody comes back to it or to the network, and the questions every half
// minute while they are on the screen. Not while the patient is doing something in a dialog or sends a question.
import { type RefObject, useCallback, useEffect, useState } from "react";
import { isApiNetworkError } from "../../data/requests/api-fetch.ts";
import { onReturn } from "../../kit/on-return.ts";
import { everyWhileVisible } from "../../kit/use-visible-interval.ts";
import type { LoadFailure } from "./HomeSkeleton.tsx";
import type { HomeDataStore } from "./home-data.ts";

const CHAT_POLL_MS = 30_000;

/** `failure` is why the newest reading failed. `load` reads again. */
export function useHomeReads(
  home: HomeDataStore,
  dialogOpen: RefObject<boolean>,
  isChatOpen: boolean,
): { failure: LoadFailure | null; load: () => void } {
  const [failure, setFailure] = useState<LoadFailure | null>(null);

  const load = useCallback(() => {
    setFailure(null);
    home.loadHome().catch((error) => setFailure(isApiNetworkError(error) ? "offline" : "refused"));
  }, [home]);

  useEffect(() => {
    load();
    const loadAgain = () => {
      if (!dialogOpen.current) load();
    };
    const stopFollowing = onReturn(loadAgain);
    window.addEventListener("online", loadAgain);
    return () => {
      stopFollowing();
      window.removeEventListener("online", loadAgain);
      home.leave();
    };
  }, [home, load, dialogOpen]);

  useEffect(() => {
    if (!isChatOpen) return;
    const poll = () => {
      if (!document.hidden && !dialogOpen.current) home.pollChat().catch(() => {});
    };
    poll();
    return everyWhileVisible(poll, CHAT_POLL_MS);
  }, [home, isChatOpen, dialogOpen]);

  return { failure, load };
}
