// Shows the screen of the address if the person may see it. A refused screen is never mounted, so it sends no requests.
import { type ReactNode, useEffect } from "react";
import { useSearch } from "wouter";
import { Spinner } from "../../../kit/Spinner.tsx";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { useStaff } from "../staff-context.tsx";
import { LockedFeatureNotice } from "./LockedFeatureNotice.tsx";
import { OfflineRouteHost } from "./OfflineRouteHost.tsx";
import { offlineTarget, stripOfflineParam, withoutOfflineParam } from "./offline-param.ts";
import { ScreenForbiddenNotice } from "./ScreenForbiddenNotice.tsx";
import { isOtherName, resolveAllowedScreen, SCREENS, screenForPath, type Viewer } from "./screen-table.ts";
import { useServerWatch } from "./use-server-watch.ts";
import { canOpenPath, useViewer } from "./use-viewer.ts";

type AllowedScreenProps = { path: string; children: ReactNode };

export function AllowedScreen({ path, children }: AllowedScreenProps) {
  const { isAr, refreshSession } = useStaff();
  const router = useShellRouter();
  const viewer = useViewer();
  useServerWatch(path);
  const elsewhere = leadsTo(path, useSearch(), viewer);
  useEffect(() => {
    if (!elsewhere) return;
    router.replace(elsewhere);
    // While the other screen's code is loading, the browser's Back may lead to this address again.
    const leaveAgain = () => location.pathname === path && router.replace(elsewhere);
    addEventListener("popstate", leaveAgain);
    return () => removeEventListener("popstate", leaveAgain);
  }, [elsewhere, router, path]);

  if (elsewhere) return <Spinner isAr={isAr} />;
  if (!canOpenPath(path, viewer)) {
    const onMount = () => {
      stripOfflineParam();
      // Somebody may have been given the right since the page was opened.
      void refreshSession();
    };
    return <ScreenForbiddenNotice isAr={isAr} onMount={onMount} />;
  }
  return (
    <>
      <LockedFeatureNotice key={path} />
      <OfflineRouteHost routeAllowed={(asked) => canOpenPath(asked, viewer)}>{children}</OfflineRouteHost>
    </>
  );
}

/** The address that this one is replaced by; null when it stays. */
function leadsTo(path: string, search: string, viewer: Viewer): string | null {
  const target = offlineTarget(search);
  if (target) return target;
  const asked = screenForPath(path);
  const allowed = resolveAllowedScreen(asked, viewer);
  if (allowed === asked) return isOtherName(path) ? SCREENS[asked].path : null;
  // Nobody is refused the home screen: receptionists get their own first screen instead.
  return asked === "home" ? SCREENS[allowed].path + withoutOfflineParam(search) : null;
}
