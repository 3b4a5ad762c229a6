// The frame around every staff screen. It stays mounted from one screen to the next, and shows a screen only after the
// session was read.
import { type CSSProperties, type ReactNode, useLayoutEffect, useMemo } from "react";
import { Spinner } from "../../../kit/Spinner.tsx";
import { useTouchMark } from "../../../kit/use-touch-mark.ts";
import { fontTokens, staffThemeTokens } from "../../../shell/boot/staff-themes.ts";
import { bannerHeight } from "../operator-session/banner-height.ts";
import { RecoveryHint } from "../operator-session/RecoveryHint.tsx";
import { SuperadminSessionBanner } from "../operator-session/SuperadminSessionBanner.tsx";
import { useOperatorSwitch, visitOf } from "../operator-session/use-operator-switch.ts";
import { useLivePathname } from "../screens/use-live-pathname.ts";
import { useArrivingStaff } from "../staff-context.tsx";
import { LoadedLayout } from "./LoadedLayout.tsx";
import styles from "./StaffShellLayout.module.css";
import { StaffWorkspaceUnavailable } from "./StaffWorkspaceUnavailable.tsx";

export function StaffShellLayout({ children }: { children: ReactNode }) {
  const { session, unavailable, palette, lang, isAr, t } = useArrivingStaff();
  const path = useLivePathname();
  const operator = useOperatorSwitch(path) ?? (session && visitOf(session));
  const isVisiting = operator?.active === true;
  const tokens = useMemo(() => ({ ...staffThemeTokens(palette), ...fontTokens(lang) }), [palette, lang]);
  useGround(`${tokens["--shell-solid"] ?? ""}`);
  useTouchMark();
  const measures = {
    "--banner-height": bannerHeight(operator),
    // With the operator's banner above it, the header doesn't touch the phone's status bar.
    "--header-inset": isVisiting ? "0px" : "env(safe-area-inset-top, 0px)",
  } as CSSProperties;
  return (
    <div
      className={styles.root}
      style={{ ...tokens, ...measures }}
      data-app-root=""
      data-staff-theme={palette}
      dir={isAr ? "rtl" : "ltr"}
      lang={lang}
    >
      {isVisiting && <SuperadminSessionBanner status={operator} isAr={isAr} t={t} recovering={!session} />}
      {session ? (
        <LoadedLayout path={path} operator={operator}>
          {children}
        </LoadedLayout>
      ) : unavailable ? (
        <StaffWorkspaceUnavailable reason={unavailable} {...{ palette, lang, isAr }} />
      ) : (
        <div className={styles.waiting}>
          {isVisiting && <RecoveryHint t={t} />}
          <Spinner isAr={isAr} />
        </div>
      )}
    </div>
  );
}

/** The colour that shows when somebody pulls the page beyond its end. */
function useGround(colour: string): void {
  useLayoutEffect(() => {
    const { style } = document.documentElement;
    style.setProperty("--app-ground", colour);
    return () => void style.removeProperty("--app-ground");
  }, [colour]);
}
