// Asks again for pictures and lists that didn't come: when the network is back, and after ever longer waits, because
// browsers don't notice a bad line.
import { useEffect, useEffectEvent, useRef } from "react";
import { onBackOnline } from "../../data/offline/back-online.ts";
import { wireConnectivityEvents } from "../../data/offline/sync-status.ts";

const FIRST_WAIT_MS = 4000;

export function useAnotherTry(hasFailed: boolean, tryAgain: () => void): void {
  const wait = useRef(FIRST_WAIT_MS);
  const run = useEffectEvent(tryAgain);
  useEffect(() => {
    if (!hasFailed) return;
    wireConnectivityEvents();
    const stopListening = onBackOnline(() => run());
    const timer = setTimeout(() => run(), wait.current);
    wait.current *= 2;
    return () => {
      stopListening();
      clearTimeout(timer);
    };
  }, [hasFailed]);
}
