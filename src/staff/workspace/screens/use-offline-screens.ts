import { useEffect } from "react";
import { OTHER_SCREENS_AFTER_MS } from "../../../data/settings.ts";
import { whenIdle } from "../../../shell/boot/when-idle.ts";
import { loadScreenTexts } from "../dictionary/dictionary.ts";
import { OFFLINE_SCREEN_LOADERS } from "./screen-table.ts";

/** What these screens need of the app itself. The clinic's data source fetches it in the same way. */
const TABLES = [
  () => import("../../../data/tables/specialty-sections.ts"),
  () => import("../../../data/tables/glyphs.ts"),
];

/** In the browser's list of marks, once everything has arrived. */
export const SCREENS_ARE_HERE = "offline-screens";

let areAsked = false;

/** Loads the code of the screens that open without a network, once for the page. */
export function useOfflineScreens(isOffline: boolean): void {
  useEffect(() => {
    if (isOffline || areAsked) return;
    areAsked = true;
    // Somebody may press on the next screen as soon as this one shows.
    setTimeout(() => whenIdle(loadAll, { besideRequestsWithin: 300 }), OTHER_SCREENS_AFTER_MS);
  }, [isOffline]);
}

async function loadAll(): Promise<void> {
  try {
    // The texts come first, because every screen needs them.
    const loaders = [loadScreenTexts, ...Object.values(OFFLINE_SCREEN_LOADERS), ...TABLES];
    await Promise.all(loaders.map((load) => load()));
    performance.mark(SCREENS_ARE_HERE);
    // Most files are here now.
    whenIdle(followStaffBuilds);
  } catch {
    // What can't be loaded now is loaded when the network is back, or when a screen needs it.
    areAsked = false;
  }
}

async function followStaffBuilds(): Promise<void> {
  const part = await import("../../../shell/kept-pages/follow-builds.ts").catch(() => null);
  part?.followBuilds("staff");
}
