// Keeps the app's pages on the device, and tells people when the clinic has newer ones than this page.
import { isKeptPage } from "../../data/requests/kept-page.ts";
import { onReturn } from "../../kit/on-return.ts";
import { setKeepNewPages } from "../boot/update-reload.ts";
import { showNewPages } from "../updates/NewPagesBanner.tsx";
import { ownBuild, readClinicPage } from "./build.ts";
import { canKeepPages, keepPages, keptBuild } from "./keep-pages.ts";
import { type KeptApp, PAGES_OF } from "./kept-pages.ts";

const DAY_MS = 24 * 60 * 60 * 1000;
const LIMIT_MS = 120_000;
const AGAIN_AFTER_MS = 60_000;

let isFollowing = false;

/** To be called when the page is at rest. Only the first call has an effect. */
export function followBuilds(app: KeptApp): void {
  const own = ownBuild();
  if (!own || isFollowing) return;
  isFollowing = true;
  let askedAt = Date.now();
  // A page that the device has kept may be an old one.
  let isDue = isKeptPage();

  const keep = async () => {
    const build = await keepPages(app);
    // The staff's browsers open the patients' pages too.
    if (app === "staff") await keepPages("portal");
    return build;
  };
  const look = async () => {
    try {
      const canKeep = canKeepPages();
      if (!isDue && (!canKeep || (await keptBuild(app)) === own)) return;
      const build = canKeep
        ? await keep()
        : (await readClinicPage(PAGES_OF[app][0] as string, LIMIT_MS)).build;
      isDue = false;
      askedAt = Date.now();
      if (build !== own) showNewPages(build);
    } catch {
      // Otherwise the next page tries again.
      if (isDue) setTimeout(look, AGAIN_AFTER_MS);
    }
  };
  setKeepNewPages(async () => {
    if (!canKeepPages()) return false;
    if ((await keptBuild(app)) === own) await keepPages(app);
    return (await keptBuild(app)) !== own;
  });
  onReturn(() => {
    // The device's clock may have been set back.
    if (Math.abs(Date.now() - askedAt) > DAY_MS) isDue = true;
    if (isDue) void look();
  });
  void look();
}
