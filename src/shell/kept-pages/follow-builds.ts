// Keeps the app's pages on the device, and tells people when the clinic has newer ones than this page.
import { isKeptPage } from "../../data/requests/kept-page.ts";
import { onReturn } from "../../kit/on-return.ts";
import { surfaceOf } from "../boot/language.ts";
import { setKeepNewPages } from "../boot/reload-for-update.ts";
import { showNewPages } from "../updates/NewPagesBanner.tsx";
import { ownBuild, readClinicPage } from "./build.ts";
import { canKeepPages, keepPages, keptBuilds } from "./keep-pages.ts";
import { type KeptApp, PAGES_OF } from "./kept-pages.ts";

const DAY_MS = 24 * 60 * 60 * 1000;
const AGAIN_AFTER_MS = 60_000;

const followed = new Set<KeptApp>();

/** To be called when the page is at rest. Only the first call for each app has an effect. */
export async function followBuilds(app: KeptApp): Promise<void> {
  const own = ownBuild();
  if (!own || followed.has(app)) return;
  followed.add(app);
  /** The clinic's build, as far as this page knows. */
  let newest = own;
  let answeredAt = Date.now();
  let isAsking = false;

  const ask = async () => {
    isAsking = true;
    while (isAsking) {
      try {
        newest = canKeepPages()
          ? await keepPages(app)
          : (await readClinicPage(PAGES_OF[app][0] as string)).build;
        answeredAt = Date.now();
        isAsking = false;
      } catch {
        await new Promise((resolve) => setTimeout(resolve, AGAIN_AFTER_MS));
      }
    }
    if (newest !== own) showNewPages(newest);
  };
  setKeepNewPages(async () => {
    if (!canKeepPages()) return false;
    // In one page people may go from one app to the other and back.
    const shownApp = surfaceOf(location.pathname);
    if (newest === own) newest = await keepPages(shownApp);
    // Another tab may have kept an even newer one since. One that the device had no room for isn't there at all.
    return newest !== own && (await keptBuilds(shownApp)).includes(newest);
  });
  onReturn(() => {
    // The device's clock may have been set back.
    if (!isAsking && Math.abs(Date.now() - answeredAt) > DAY_MS) void ask();
  });
  // A page that the device has kept may be an old one. So may one that the browser took from its own cache, as it does for Back
  // and for tabs that it opens again.
  const [opened] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  const mayBeOld = isKeptPage() || opened?.type === "back_forward";
  if (mayBeOld || (canKeepPages() && (await keptBuilds(app))[0] !== own)) await ask();
}
