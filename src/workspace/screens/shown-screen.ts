// What the main area shows, with and without a network. Without one only some screens open. Whoever opened one then stays
// in it when the network comes back, with what he has typed; what could not be opened opens by itself.
import type { PageCode } from "../../shell/routes/page-loader.ts";
import { OFFLINE_SCREEN_LOADERS, SCREEN_PATHS, screenForPath } from "./screen-table.ts";

type Situation = { path: string; isOffline: boolean; isAllowed: boolean; code: PageCode };

export type ShownScreen = {
  path: string;
  /** The last path that was opened with a network; without one the app starts as if that had been home. */
  onlinePath: string;
  shows: "page" | "loading" | "unavailable" | "forbidden";
  banner: "offline" | "back" | null;
};

/** `before`: what was shown last, if anything. */
export function shownScreen(now: Situation, before: ShownScreen | null): ShownScreen {
  const { path, isOffline } = now;
  const isStillInIt = before?.path === path && before.shows === "page";
  const isOpenedOnline = !isOffline && !isStillInIt;
  const onlinePath = isOpenedOnline ? path : (before?.onlinePath ?? SCREEN_PATHS.home);
  const wasOpenedOffline = path !== onlinePath;
  return {
    path,
    onlinePath,
    shows: whatShows(now, wasOpenedOffline),
    banner: isOffline ? "offline" : wasOpenedOffline ? "back" : null,
  };
}

function whatShows({ path, isAllowed, code }: Situation, wasOpenedOffline: boolean): ShownScreen["shows"] {
  if (!isAllowed) return "forbidden";
  if (wasOpenedOffline && !OFFLINE_SCREEN_LOADERS[screenForPath(path)]) return "unavailable";
  if (code === "here") return "page";
  return code === "coming" ? "loading" : "unavailable";
}
