import { useEffect, useEffectEvent } from "react";

/** Calls `run` when somebody goes to another window or app, or locks the screen. They may not come back to this page. */
export function useOnHidden(run: () => void): void {
  const onHidden = useEffectEvent(run);
  useEffect(() => {
    const listen = new AbortController();
    const { signal } = listen;
    addEventListener("blur", () => onHidden(), { signal });
    document.addEventListener("visibilitychange", () => onHidden(), { signal });
    return () => listen.abort();
  }, []);
}
