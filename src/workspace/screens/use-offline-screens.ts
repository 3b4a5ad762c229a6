import { useEffect } from "react";
import { whenIdle } from "../../shell/boot/when-idle.ts";
import { OFFLINE_SCREEN_LOADERS } from "./screen-table.ts";

let areAsked = false;

/** Brings the screens that open without a network onto the device while there is one. Once for the page is enough. */
export function useOfflineScreens(isOffline: boolean): void {
  useEffect(() => {
    if (isOffline || areAsked) return;
    areAsked = true;
    whenIdle(() => {
      // what doesn't come is asked for again when somebody goes there
      for (const load of Object.values(OFFLINE_SCREEN_LOADERS)) load().catch(() => {});
    });
  }, [isOffline]);
}
