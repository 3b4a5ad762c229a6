// The location as the screens see it. It follows the browser's, except that a change to another page waits for
// that page's module: until then the old page stays as it is. When that takes long or fails, the staff workspace stays
// and says so in the place of the screen.
import { useSyncExternalStore } from "react";
import { navigate } from "wouter/use-browser-location";
import { isStaffAppPath } from "../shell/boot/theme-mode.ts";
import { loadOrReload } from "../shell/boot/update-reload.ts";
import type { PageCode } from "../shell/routes/page-loader.ts";
import { loadedPage, loadPage, pageOf, warmNextPage } from "./page-modules.ts";
import { isInWorkspace } from "./table.ts";

type Shown = {
  path: string;
  search: string;
  code: PageCode;
  /** The page whose module is in use: while the wanted one has none, it may be that of the page before. */
  page: string;
};

const SOON_MS = 400;
const TRY_AGAIN_MS = 5000;

const start = location.pathname;
let shown: Shown = { path: start, search: location.search, code: "here", page: pageOf(start) };
let nextTry: ReturnType<typeof setTimeout> | undefined;
const listeners = new Set<() => void>();

function show(code: PageCode): void {
  const { pathname: path, search } = location;
  const turnsPage = pageOf(path) !== pageOf(shown.path);
  const page = code !== "here" && workspaceStays() ? shown.page : pageOf(path);
  shown = { path, search, code, page };
  for (const listener of listeners) listener();
  if (turnsPage) scrollTo(0, 0);
}

const workspaceStays = () =>
  isInWorkspace(shown.path) && isInWorkspace(location.pathname) && loadedPage(shown.page) !== undefined;

/** Shows the page of the browser's location as soon as its module is there. */
export async function followLocation(): Promise<void> {
  clearTimeout(nextTry);
  const page = pageOf(location.pathname);
  const isAwaited = () => pageOf(location.pathname) === page && !loadedPage(page);
  if (isAwaited()) {
    const isLong = setTimeout(() => {
      if (isAwaited() && shown.path !== location.pathname && workspaceStays()) show("coming");
    }, SOON_MS);
    await loadOrReload(() => loadPage(page), isAwaited);
    clearTimeout(isLong);
    if (isAwaited()) {
      show("missing");
      tryAgainLater();
      return;
    }
    if (pageOf(location.pathname) !== page) return; // gone elsewhere meanwhile
  }
  show("here");
  // Where a sign-out ends: it must open also when the network is gone by then, so it waits for no idle time.
  if (isStaffAppPath()) loadPage("go").catch(() => {});
  warmNextPage(page);
}

/** Not every network that comes back is told of. */
function tryAgainLater(): void {
  clearTimeout(nextTry);
  nextTry = setTimeout(() => (navigator.onLine ? followLocation() : tryAgainLater()), TRY_AGAIN_MS);
}

for (const change of ["popstate", "pushState", "replaceState"]) addEventListener(change, followLocation);
addEventListener("online", () => {
  if (shown.code === "missing") void followLocation();
});

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

const useShown = <Key extends keyof Shown>(key: Key): Shown[Key] =>
  useSyncExternalStore(subscribe, () => shown[key]);

export const useShownSearch = () => useShown("search");
export const useShownPage = () => ({ page: useShown("page"), code: useShown("code") });

/** For the router around the pages. */
export const useShownLocation = (): [string, typeof navigate] => [useShown("path"), navigate];
