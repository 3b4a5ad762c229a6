/*
 * Looks for a waiting service worker on mount and again whenever a newly found one changes its
 * state; once true, the answer stays true until unmount.
 */
import { useEffect, useState } from "react";
import { hasWaitingUpdate } from "./install-store.ts";

/** Whether a newer service worker waits to take over the page. */
export function useUpdateWaiting(): boolean {
  const [isWaiting, setIsWaiting] = useState(false);
  useEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    void navigator.serviceWorker?.getRegistration().then(
      (registration) => {
        // The registration may arrive after unmount, when nothing should be followed any more.
        if (!registration || signal.aborted) return;
        const look = () => hasWaitingUpdate(registration.waiting) && setIsWaiting(true);
        look();
        const follow = () => registration.installing?.addEventListener("statechange", look, { signal });
        registration.addEventListener("updatefound", follow, { signal });
      },
      () => {},
    );
    // One abort removes both kinds of listeners.
    return () => leaving.abort();
  }, []);
  return isWaiting;
}
