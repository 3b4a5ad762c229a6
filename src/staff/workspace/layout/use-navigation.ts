// How people move through the workspace: by the navigation and by the back button. The clinic's owner also switches
// between the views of a clinician and a receptionist.
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useSearch } from "wouter";
import type { Role } from "../../../data/records/session.ts";
import { fetchPage } from "../../../shell/routes/page-loader.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { askAhead, firstQuestions } from "../reads/first-reads.ts";
import { offlineTarget } from "../screens/offline-param.ts";
import {
  isForReception,
  isOtherName,
  SCREENS,
  type ScreenKey,
  screenForPath,
} from "../screens/screen-table.ts";
import { canOpenPath, useViewer } from "../screens/use-viewer.ts";
import { useStaff } from "../staff-context.tsx";
import { useClinicZone } from "../use-clinic-zone.ts";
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
  /** Fetches what a screen that is about to be opened needs first: its code, and what it asks the clinic. */
  prefetch: (screen: ScreenKey) => void;
};

/** `closeDrawers` runs at every change of place, so that no drawer covers the new screen. */
export function useNavigation(path: string, closeDrawers: () => void): Navigation {
  const { role, setViewRole } = useStaff();
  const router = useShellRouter();
  const search = useSearch();
  const prefetch = usePrefetch();
  const place = placeOf(path, search);
  const screen = screenForPath(place);
  const firstScreen = role === "receptionist" ? "reservations" : "home";
  // Receptionists have no home screen. They are sent on from it to their bookings.
  const isPassing =
    (screen === "home" && firstScreen !== "home") || offlineTarget(search) !== null || isOtherName(path);
  const { stack, come } = useBackStack(place, isPassing);

  // An effect, because alerts and the browser's own buttons change the place too.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the change of place is what counts
  useEffect(closeDrawers, [place, search]);

  const push = (path: string) => {
    if (path !== place) come("navigation");
    if (path !== location.pathname + location.search) router.push(path);
  };
  const goTo = (asked: ScreenKey) => {
    closeDrawers();
    const next = asked === "home" ? firstScreen : asked;
    prefetch(next);
    push(SCREENS[next].path);
  };
  const goBack = () => {
    closeDrawers();
    if (stack.length > 1) window.history.back();
    else push(pathAbove(place));
  };
  const switchLens = (next: Role) => {
    setViewRole(next);
    if (next === "receptionist" && !isForReception(screen)) goTo("reservations");
    else closeDrawers();
  };
  return { goTo, goBack: hasWayBack(place, stack) ? goBack : null, switchLens, prefetch };
}

function useBackStack(place: string, isPassing: boolean) {
  const [stack, setStack] = useState<string[]>([]);
  const held = useRef(stack);
  const comesBy = useRef<Arrival>("link");
  useEffect(() => {
    const note = ({ navigationType, destination }: NavigateEvent) => {
      if (navigationType === "replace") {
        // Otherwise the person is sent on from a place that is not on the stack.
        const isOfLastPlace = held.current.at(-1) === placeOf(location.pathname, location.search);
        if (comesBy.current === "link" && isOfLastPlace) comesBy.current = "replacement";
        return;
      }
      const from = window.navigation?.currentEntry?.index ?? 0;
      if (navigationType === "traverse" && destination.index < from) comesBy.current = "history";
      else if (comesBy.current !== "navigation") comesBy.current = "link";
    };
    // Some web views lack this event. There the way back is longer than necessary.
    window.navigation?.addEventListener("navigate", note);
    return () => {
      window.navigation?.removeEventListener("navigate", note);
      forgetStack(); // the next person who signs in in this tab starts anew
    };
  }, []);
  // Before the screen is painted: the back button must not appear where somebody is about to press something else.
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
  const { db } = useStaff();
  const zone = useClinicZone();
  const viewer = useViewer();
  const [fetched] = useState(() => new Set<ScreenKey>());
  return (screen) => {
    const { connection } = navigator as { connection?: { saveData?: boolean } };
    if (fetched.has(screen) || connection?.saveData) return;
    fetched.add(screen);
    const { path } = SCREENS[screen];
    let isCodeHere = false;
    fetchPage(path).then(
      () => {
        isCodeHere = true;
      },
      () => {}, // the screen loads it again when it is opened
    );
    // A screen whose code is there asks by itself as soon as it opens.
    setTimeout(() => {
      if (!isCodeHere && canOpenPath(path, viewer)) askAhead(db, firstQuestions(screen, zone));
    });
  };
}
