// The address that the screens see. It follows the browser's address, but only when the new page's module has loaded;
// until then the old page stays as it is. When loading takes long or fails, the staff workspace stays and says so in
// place of the screen.
import { useSyncExternalStore } from "react";
import { navigate } from "wouter/use-browser-location";
import { isStaffAppPath } from "../shell/boot/theme-mode.ts";
import { loadOrReload } from "../shell/boot/update-reload.ts";
import { whenIdle } from "../shell/boot/when-idle.ts";
import type { PageCode } from "../shell/routes/page-loader.ts";
import { loadedPage, loadPage, pageOf, warmNextPage } from "./page-modules.ts";
import { isInWorkspace } from "./table.ts";

type Shown = {
  path: string;
  search: string;
  code: PageCode;
  /** The page whose module is used. While the new page's module is missing, it may be the previous page. */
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

/** Shows the page of the browser's address as soon as its module has loaded. */
export async function followLocation(): Promise<void> {
  clearTimeout(nextTry);
  const page = pageOf(location.pathname);
  const isAwaited = () => pageOf(location.pathname) === page && !loadedPage(page);
  if (isAwaited()) {
    const isLong = setTimeout(() => {
      if (isAwaited() && shown.path !== location.pathname && workspaceStays()) show("coming");
    }, SOON_MS);
    // In the workspace somebody may have typed something that a reload would lose. There they decide themselves.
    await loadOrReload(
      () => loadPage(page),
      () => isAwaited() && !workspaceStays(),
    );
    clearTimeout(isLong);
    if (isAwaited()) {
      show("missing");
      tryAgainLater();
      return;
    }
    if (pageOf(location.pathname) !== page) return; // the person has gone to another page meanwhile
  }
  show("here");
  // A sign-out ends on this page. It is fetched ahead, so that it opens even if the network is gone by then.
  if (isStaffAppPath()) whenIdle(() => loadPage("go").catch(() => {}));
  warmNextPage(page);
}

/** Tries again regularly, because browsers don't always report that the network is back. */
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

/**
 * Screens correct their own address, for example once a section is open that it names. That may take nobody back who is on
 * their way to another screen by then.
 */
const navigateFromShown: typeof navigate = (to, options) => {
  const isLeaving = shown.code === "here" && pageOf(location.pathname) !== shown.page && workspaceStays();
  const isOwnAddress = options?.replace && pageOf(new URL(to, location.href).pathname) === shown.page;
  if (!isLeaving || !isOwnAddress) navigate(to, options);
};

/** The location hook for the router around the pages. */
export const useShownLocation = (): [string, typeof navigate] => [useShown("path"), navigateFromShown];
