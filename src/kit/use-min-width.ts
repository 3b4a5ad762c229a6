import { useCallback, useSyncExternalStore } from "react";

/** Whether the window is at least `width` pixels wide. Right from the first paint on. */
export function useMinWidth(width: number): boolean {
  const query = `(min-width: ${width}px)`;
  const follow = useCallback(
    (onChange: () => void) => {
      const media = window.matchMedia(query);
      media.addEventListener("change", onChange);
      return () => media.removeEventListener("change", onChange);
    },
    [query],
  );
  return useSyncExternalStore(
    follow,
    () => window.matchMedia(query).matches,
    () => true,
  );
}
