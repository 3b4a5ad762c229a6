import { useEffect } from "react";
import { whenIdle } from "../../shell/boot/when-idle.ts";
import { OFFLINE_SCREEN_LOADERS } from "./screen-table.ts";

let areAsked = false;

/** Loads the code of the screens that open without a network, once for the page. */
export function useOfflineScreens(isOffline: boolean): void {
  useEffect(() => {
    if (isOffline || areAsked) return;
    areAsked = true;
    whenIdle(() => {
      // A screen whose code can't be loaded now loads it when it is opened.
      for (const load of Object.values(OFFLINE_SCREEN_LOADERS)) load().catch(() => {});
    });
  }, [isOffline]);
}
