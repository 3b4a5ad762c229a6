// The frame around every staff screen. It stays as it is while the person goes from one screen to another, and shows
// one only once it is known who looks at it.
import { type CSSProperties, type ReactNode, useLayoutEffect, useMemo } from "react";
import { fontTokens, staffThemeTokens } from "../../shell/boot/theme-tokens.ts";
import { bannerHeight } from "../operator-session/banner-height.ts";
import { RecoveryHint } from "../operator-session/RecoveryHint.tsx";
import { SuperadminSessionBanner } from "../operator-session/SuperadminSessionBanner.tsx";
import { useOperatorSwitch } from "../operator-session/use-operator-switch.ts";
import { useLivePathname } from "../screens/use-live-pathname.ts";
import { useArrivingStaff } from "../staff-context.tsx";
import { LoadedLayout } from "./LoadedLayout.tsx";
import { Spinner } from "./Spinner.tsx";
import styles from "./StaffShellLayout.module.css";
import { StaffWorkspaceUnavailable } from "./StaffWorkspaceUnavailable.tsx";
import { useTouchMark } from "./use-touch-mark.ts";

export function StaffShellLayout({ children }: { children: ReactNode }) {
  const { session, unavailable, palette, lang, isAr, t } = useArrivingStaff();
  const path = useLivePathname();
  const operator = useOperatorSwitch(path);
  const isVisiting = operator?.active === true;
  const tokens = useMemo(() => ({ ...staffThemeTokens(palette), ...fontTokens(lang) }), [palette, lang]);
  useGround(`${tokens["--shell-solid"] ?? ""}`);
  useTouchMark();
  const measures = {
    "--banner-height": bannerHeight(operator),
    // the banner keeps clear of the phone's own bar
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

/** What shows where the page ends and is pulled beyond its end. */
function useGround(colour: string): void {
  useLayoutEffect(() => {
    const { style } = document.documentElement;
    style.setProperty("--app-ground", colour);
    return () => void style.removeProperty("--app-ground");
  }, [colour]);
}
