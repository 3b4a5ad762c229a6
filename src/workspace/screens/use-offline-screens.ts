import { useEffect } from "react";
import { whenIdle } from "../../shell/boot/when-idle.ts";
import { OFFLINE_SCREEN_LOADERS } from "./screen-table.ts";

/** What these screens need of the app itself. The clinic's data source fetches it in the same way. */
const TABLES = [
  () => import("../../data/tables/specialty-sections.ts"),
  () => import("../../data/tables/glyphs.ts"),
];

let areAsked = false;

/** Loads the code of the screens that open without a network, once for the page. */
export function useOfflineScreens(isOffline: boolean): void {
  useEffect(() => {
    if (isOffline || areAsked) return;
    areAsked = true;
    whenIdle(() => {
      for (const load of [...Object.values(OFFLINE_SCREEN_LOADERS), ...TABLES]) {
        // What can't be loaded now is loaded when the network is back, or when a screen needs it.
        load().catch(() => {
          areAsked = false;
        });
      }
    });
  }, [isOffline]);
}
