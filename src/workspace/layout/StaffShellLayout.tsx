// The frame around every staff screen: navigation, header, drawers, and what the whole workspace shares. A screen is
// shown only once it is known who looks at it, and only when he may see it.
import { type ReactNode, useState } from "react";
import { fontTokens, staffThemeTokens } from "../../shell/boot/theme-tokens.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { ConsentGate } from "../../shell/services/ConsentGate.tsx";
import { AccountDrawer } from "../account/AccountDrawer.tsx";
import { useOwnPhoto } from "../account/use-own-photo.ts";
import { GlyphPalettePopover } from "../glyphs/GlyphPalettePopover.tsx";
import { NotificationsDrawer } from "../notifications/NotificationsDrawer.tsx";
import { SuperadminSessionBanner } from "../operator-session/SuperadminSessionBanner.tsx";
import { type OperatorSwitch, useOperatorSwitch } from "../operator-session/use-operator-switch.ts";
import { AllowedScreen } from "../screens/AllowedScreen.tsx";
import { SCREEN_PATHS, type ScreenKey, screenForPath } from "../screens/screen-table.ts";
import { useLivePathname } from "../screens/use-live-pathname.ts";
import { useArrivingStaff, useStaff } from "../staff-context.tsx";
import { OfflineHonestyNotice } from "../sync-status/OfflineHonestyNotice.tsx";
import { SyncStatusChip } from "../sync-status/SyncStatusChip.tsx";
import { FirstRunThemePicker } from "../theme-picker/FirstRunThemePicker.tsx";
import { StaffWorkspaceUnavailable } from "./StaffWorkspaceUnavailable.tsx";
import { Toast } from "./Toast.tsx";

export function StaffShellLayout({ children }: { children: ReactNode }) {
  const { session, unavailable, palette, lang, isAr, t } = useArrivingStaff();
  const path = useLivePathname();
  const operator = useOperatorSwitch(path);
  return (
    <div
      style={{ ...staffThemeTokens(palette), ...fontTokens(lang), minHeight: "100dvh" }}
      data-app-root=""
      data-staff-theme={palette}
      dir={isAr ? "rtl" : "ltr"}
      lang={lang}
    >
      {operator?.active && (
        <SuperadminSessionBanner status={operator} isAr={isAr} t={t} recovering={!session} />
      )}
      {session ? (
        <LoadedLayout path={path} operator={operator}>
          {children}
        </LoadedLayout>
      ) : (
        unavailable && <StaffWorkspaceUnavailable reason={unavailable} {...{ palette, lang, isAr }} />
      )}
    </div>
  );
}

type LoadedLayoutProps = { path: string; operator: OperatorSwitch | null; children: ReactNode };

function LoadedLayout({ path, children }: LoadedLayoutProps) {
  const { setViewRole } = useStaff();
  const router = useShellRouter();
  const photo = useOwnPhoto();
  const [drawer, setDrawer] = useState<"notifications" | "account" | null>(null);
  const goTo = (screen: ScreenKey) => {
    setDrawer(null);
    router.push(SCREEN_PATHS[screen]);
  };
  return (
    <>
      <header data-role="app-header">
        <h1 data-header-title="">{screenForPath(path)}</h1>
        <button type="button" onClick={() => setDrawer("notifications")}>
          Notifications
        </button>
        <button type="button" onClick={() => setDrawer("account")}>
          My account
        </button>
      </header>
      <div data-role="app-content">
        <main data-role="app-main">
          <OfflineHonestyNotice />
          <AllowedScreen path={path}>{children}</AllowedScreen>
        </main>
      </div>
      <NotificationsDrawer open={drawer === "notifications"} onClose={() => setDrawer(null)} />
      {drawer === "account" && (
        <AccountDrawer onClose={() => setDrawer(null)} goTo={goTo} switchLens={setViewRole} photo={photo} />
      )}
      <GlyphPalettePopover />
      <FirstRunThemePicker />
      <ConsentGate kind="staff" />
      <SyncStatusChip />
      <Toast />
    </>
  );
}
