// Around every screen: says that there is no network, or that the screen can't be opened without one.
import { type ReactNode, useContext, useState } from "react";
import { isSame } from "../../../data/is-same.ts";
import { PageCodeContext } from "../../../shell/routes/page-loader.ts";
import { reloadScreen } from "../reads/use-read.ts";
import { useStaff } from "../staff-context.tsx";
import { OfflineBanner } from "./OfflineBanner.tsx";
import { OldPageNotice } from "./OldPageNotice.tsx";
import { ScreenForbiddenNotice } from "./ScreenForbiddenNotice.tsx";
import { screenForPath } from "./screen-table.ts";
import styles from "./screens.module.css";
import { type ShownScreen, shownScreen } from "./shown-screen.ts";
import { useLivePathname } from "./use-live-pathname.ts";
import { useOfflineScreens } from "./use-offline-screens.ts";
import { useShellOffline } from "./use-shell-offline.ts";

/**
 * `unavailable` is for a missing network only. With a network the same state shows
 * `OldPageNotice`, which advises a reload.
 */
const COPY = {
  en: {
    loading: "Loading",
    unavailable:
      "This screen cannot be opened offline. Go back to the day board, or try again once you are connected.",
  },
  ar: {
    loading: "جارٍ التحميل",
    unavailable: "تعذّر فتح هذه الشاشة دون اتصال. عد إلى لوحة اليوم أو أعد المحاولة بعد عودة الاتصال.",
  },
};

type OfflineRouteHostProps = {
  children: ReactNode;
  /** Whether the person may see the screen of a path. */
  routeAllowed?: (path: string) => boolean;
};

/**
 * The path, the network, the permission and the state of the page's code go into `shownScreen`
 * together with its last answer. What comes back decides on the banner and on one of four
 * contents.
 */
export function OfflineRouteHost({ children, routeAllowed }: OfflineRouteHostProps) {
  const { isAr, lang } = useStaff();
  const path = useLivePathname();
  const isOffline = useShellOffline();
  const code = useContext(PageCodeContext);
  // Without `routeAllowed` every path may be seen.
  const isAllowed = routeAllowed?.(path) ?? true;
  // The last answer has to be kept, because the same path with a network can mean "opened just
  // now" or "still open since the network was gone".
  const [before, remember] = useState<ShownScreen | null>(null);
  const shown = shownScreen({ path, isOffline, isAllowed, code }, before);
  // Setting state while rendering makes React render this component again at once, before its
  // children. It ends because `shownScreen` gives an equal answer when it gets its own back. That
  // answer is a new object each time, so comparing with `===` would go on for ever.
  if (!isSame(shown, before)) remember(shown);
  const { shows, banner, onlinePath } = shown;
  // Counts the open path as opened online. With "/app/chats" open and `onlinePath` "/app", the
  // banner is "back"; afterwards both are "/app/chats" and the banner goes, while the page stays
  // mounted.
  const refresh = () => {
    reloadScreen();
    remember({ ...shown, onlinePath: path });
  };
  useOfflineScreens(isOffline);
  return (
    <>
      {banner && <OfflineBanner isAr={isAr} back={banner === "back"} onReload={refresh} />}
      {shows === "forbidden" && <ScreenForbiddenNotice isAr={isAr} />}
      {shows === "loading" && (
        <p
          role="status"
          aria-label={COPY[lang].loading}
          className={styles.loading}
          data-offline-route="loading"
        >
          …
        </p>
      )}
      {shows === "unavailable" && isOffline && (
        <p className={styles.notice} data-offline-route="unavailable">
          {COPY[lang].unavailable}
        </p>
      )}
      {shows === "unavailable" && !isOffline && <OldPageNotice />}
      {shows === "page" && (
        // Always the same element: another one would mount the screen anew and lose what was typed.
        <div
          className={styles.page}
          data-offline-route={path === onlinePath ? undefined : screenForPath(path)}
        >
          {children}
        </div>
      )}
    </>
  );
}
