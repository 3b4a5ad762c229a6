// The location as the screens see it. It follows the browser's, except that a change to another page waits for
// that page's module: until then the old page stays as it is.
import { useSyncExternalStore } from "react";
import { navigate } from "wouter/use-browser-location";
import { pageOpened, reloadForUpdate } from "../shell/boot/update-reload.ts";
import { loadedPage, loadPage, pageOf, warmNextPage } from "./page-modules.ts";

type Shown = { path: string; search: string; failed: boolean };

let shown: Shown = { path: location.pathname, search: location.search, failed: false };
const listeners = new Set<() => void>();

function show(failed: boolean): void {
  const { pathname: path, search } = location;
  const turnsPage = pageOf(path) !== pageOf(shown.path);
  shown = { path, search, failed };
  for (const listener of listeners) listener();
  if (turnsPage) scrollTo(0, 0);
}

/** Shows the page of the browser's location as soon as its module is there. */
export async function followLocation(): Promise<void> {
  const page = pageOf(location.pathname);
  if (!loadedPage(page)) {
    try {
      await loadPage(page);
    } catch (error) {
      console.error(error);
      if (pageOf(location.pathname) !== page) return;
      await reloadForUpdate();
      show(true);
      return;
    }
    pageOpened();
    if (pageOf(location.pathname) !== page) return; // gone elsewhere meanwhile
  }
  show(false);
  warmNextPage(page);
}

for (const change of ["popstate", "pushState", "replaceState"]) addEventListener(change, followLocation);

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export const useShownPath = () => useSyncExternalStore(subscribe, () => shown.path);
export const useShownSearch = () => useSyncExternalStore(subscribe, () => shown.search);
export const usePageFailed = () => useSyncExternalStore(subscribe, () => shown.failed);

/** For the router around the pages. */
export const useShownLocation = (): [string, typeof navigate] => [useShownPath(), navigate];
