// What the main area shows, with and without a network. Without a network only some screens open. When it is back, an
// open screen stays as it is, with everything that was typed, and a screen that could not open opens by itself.
import type { PageCode } from "../../../shell/routes/page-loader.ts";
import { OFFLINE_SCREEN_LOADERS, SCREENS, screenForPath } from "./screen-table.ts";

type Situation = { path: string; isOffline: boolean; isAllowed: boolean; code: PageCode };

export type ShownScreen = {
  path: string;
  /**
   * The last path that was opened, or refreshed, with a network. It is the home screen when the app started without one.
   */
  onlinePath: string;
  shows: "page" | "loading" | "unavailable" | "forbidden";
  banner: "offline" | "back" | null;
};

/** `before`: the last answer, if there was one. */
export function shownScreen(now: Situation, before: ShownScreen | null): ShownScreen {
  const { path, isOffline } = now;
  const isStillInIt = before?.path === path && before.shows === "page";
  const isOpenedOnline = !isOffline && !isStillInIt;
  const onlinePath = isOpenedOnline ? path : (before?.onlinePath ?? SCREENS.home.path);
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
