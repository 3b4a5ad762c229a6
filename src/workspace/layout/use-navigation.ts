// How a person moves through the workspace: to a screen of the navigation, back to where he came from, and to the other
// view of the clinic that its owner has.
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useSearch } from "wouter";
import type { Role } from "../../data/records/session.ts";
import { fetchPage } from "../../shell/routes/page-loader.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { offlineTarget } from "../screens/offline-param.ts";
import {
  isOtherName,
  RECEPTIONIST_SCREENS,
  SCREEN_PATHS,
  type ScreenKey,
  screenForPath,
} from "../screens/screen-table.ts";
import { useStaff } from "../staff-context.tsx";
import {
  type Arrival,
  arriveAt,
  forgetStack,
  hasWayBack,
  keepStack,
  pathAbove,
  placeOf,
  readStack,
} from "./back-stack.ts";

export type Navigation = {
  goTo: (screen: ScreenKey) => void;
  /** Null where there is no way back. */
  goBack: (() => void) | null;
  switchLens: (role: Role) => void;
  /** Has the screen's code fetched, for somebody who is about to go there. */
  prefetch: (screen: ScreenKey) => void;
};

/** `closeDrawers`: nothing stays open over the place that the person goes to. */
export function useNavigation(path: string, closeDrawers: () => void): Navigation {
  const { role, setViewRole } = useStaff();
  const router = useShellRouter();
  const search = useSearch();
  const place = placeOf(path, search);
  const screen = screenForPath(place);
  const firstScreen = role === "receptionist" ? "reservations" : "home";
  // A receptionist only passes the home screen, on the way to his own first one.
  const isPassing =
    (screen === "home" && firstScreen !== "home") || offlineTarget(search) !== null || isOtherName(path);
  const { stack, come } = useBackStack(place, isPassing);

  // also over a place that an alert or the browser's own buttons lead to
  // biome-ignore lint/correctness/useExhaustiveDependencies: the change of place is what counts
  useEffect(closeDrawers, [place, search]);

  const push = (path: string) => {
    if (path !== place) come("navigation");
    if (path !== location.pathname + location.search) router.push(path);
  };
  const goTo = (asked: ScreenKey) => {
    closeDrawers();
    push(SCREEN_PATHS[asked === "home" ? firstScreen : asked]);
  };
  const goBack = () => {
    closeDrawers();
    if (stack.length > 1) window.history.back();
    else push(pathAbove(place));
  };
  const switchLens = (next: Role) => {
    setViewRole(next);
    if (next === "receptionist" && !RECEPTIONIST_SCREENS.includes(screen)) goTo("reservations");
    else closeDrawers();
  };
  return { goTo, goBack: hasWayBack(place, stack) ? goBack : null, switchLens, prefetch: usePrefetch() };
}

function useBackStack(place: string, isPassing: boolean) {
  const [stack, setStack] = useState<string[]>([]);
  const held = useRef(stack);
  const comesBy = useRef<Arrival>("link");
  useEffect(() => {
    const note = ({ navigationType, destination }: NavigateEvent) => {
      if (navigationType === "replace") {
        // else he is sent on from a place where he has not stayed
        const isOfLastPlace = held.current.at(-1) === placeOf(location.pathname, location.search);
        if (comesBy.current === "link" && isOfLastPlace) comesBy.current = "replacement";
        return;
      }
      const from = window.navigation?.currentEntry?.index ?? 0;
      if (navigationType === "traverse" && destination.index < from) comesBy.current = "history";
      else if (comesBy.current !== "navigation") comesBy.current = "link";
    };
    // Not every web view tells; there the stack grows, and the way back is longer than need be.
    window.navigation?.addEventListener("navigate", note);
    return () => {
      window.navigation?.removeEventListener("navigate", note);
      forgetStack(); // whoever signs in next in this tab has come no way yet
    };
  }, []);
  // Before the screen is painted, so that the header doesn't change under the person's hand.
  useLayoutEffect(() => {
    if (isPassing) return;
    const before = held.current.length > 0 ? held.current : readStack();
    held.current = arriveAt(place, before, comesBy.current);
    comesBy.current = "link";
    keepStack(held.current);
    setStack(held.current);
  }, [place, isPassing]);
  const come = (by: Arrival) => {
    comesBy.current = by;
  };
  return { stack, come };
}

function usePrefetch(): (screen: ScreenKey) => void {
  const [fetched] = useState(() => new Set<ScreenKey>());
  return (screen) => {
    const { connection } = navigator as { connection?: { saveData?: boolean } };
    if (fetched.has(screen) || connection?.saveData) return;
    fetched.add(screen);
    fetchPage(SCREEN_PATHS[screen]).catch(() => {}); // it is fetched again when somebody goes there
  };
}
