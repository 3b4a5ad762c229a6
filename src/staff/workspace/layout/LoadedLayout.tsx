// The frame after the session was read: navigation, header, the screen, and what all screens share.
import { type CSSProperties, type ReactNode, useInsertionEffect, useRef, useState } from "react";
import { useLocation } from "wouter";
import { useKeyboardOpen } from "../../../kit/keyboard/use-keyboard-open.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { contentClearance, useBottomChrome } from "../../../shell/boot/bottom-chrome.ts";
import { tellMissingPart } from "../../../shell/boot/old-page.ts";
import { useLatePart } from "../../../shell/boot/use-late-part.ts";
import { ConsentGate } from "../../../shell/services/ConsentGate.tsx";
import { useOwnPhoto } from "../account/use-own-photo.ts";
import { useGlyphs } from "../glyphs/GlyphProvider.tsx";
import type { OperatorSwitch } from "../operator-session/use-operator-switch.ts";
import { AllowedScreen } from "../screens/AllowedScreen.tsx";
import { type ScreenKey, screenForPath } from "../screens/screen-table.ts";
import { useStaff } from "../staff-context.tsx";
import { OfflineHonestyNotice } from "../sync-status/OfflineHonestyNotice.tsx";
import { SyncStatusChip } from "../sync-status/SyncStatusChip.tsx";
import { FirstRunThemePicker } from "../theme-picker/FirstRunThemePicker.tsx";
import { AppHeader } from "./AppHeader.tsx";
import { BottomBar } from "./BottomBar.tsx";
import styles from "./LoadedLayout.module.css";
import { NavRail } from "./NavRail.tsx";
import { navItems } from "./nav-items.ts";
import { Toast } from "./Toast.tsx";
import { useClinicLogo } from "./use-clinic-logo.ts";
import { useNavigation } from "./use-navigation.ts";
import { useSharedReads, useWarmReads } from "./use-shared-reads.ts";

/**
 * The import sits inside the function, so the drawer's code is requested when the loader is called
 * and not together with the layout. Being outside the component, each loader stays the same
 * function from render to render.
 */
const loadNotifications = async () =>
  (await import("../notifications/NotificationsDrawer.tsx")).NotificationsDrawer;
const loadAccount = async () => (await import("../account/AccountDrawer.tsx")).AccountDrawer;
const loadGlyphs = async () => (await import("../glyphs/GlyphPalettePopover.tsx")).GlyphPalettePopover;

type LoadedLayoutProps = { path: string; operator: OperatorSwitch | null; children: ReactNode };

export function LoadedLayout({ path, operator, children }: LoadedLayoutProps) {
  const staff = useStaff();
  const { t, isAr, role, isOwnerView, closeFailure } = staff;
  const { isWide, isXwide, isLow } = usePhoneTier();
  // One value for both drawers, so they can't be open together.
  const [drawer, setDrawer] = useState<"notifications" | "account" | null>(null);
  const closeDrawers = () => setDrawer(null);
  // Closes the drawers before it reports that a part couldn't be loaded. The state is then null
  // again, so the next press opens the drawer afresh instead of toggling it shut.
  const tellMissing = (isOldPage: boolean) => {
    closeDrawers();
    tellMissingPart(staff, isOldPage, staff.t.staffLoadFailed);
  };
  const NotificationsDrawer = useLatePart(loadNotifications, drawer === "notifications", tellMissing);
  // Unlike the notifications drawer, which stays mounted and gets `open`, this one is removed on
  // closing and so loses its local state.
  const AccountDrawer = useLatePart(loadAccount, drawer === "account", tellMissing);
  // The updater works from the latest state: the same drawer closes, another replaces it directly.
  // With the account open, a press on the bell leads straight to "notifications".
  const toggle = (one: typeof drawer) => {
    closeFailure();
    setDrawer((open) => (open === one ? null : one));
  };
  const navigation = useNavigation(path, closeDrawers);
  const logo = useClinicLogo();
  // Held here because the header's button and the account drawer both show this photo and have to
  // agree.
  const photo = useOwnPhoto();
  useSharedReads();
  useWarmReads();

  const screen = screenForPath(path);
  // The rail and the bar get the same list, so what a role may see in the navigation is decided
  // once.
  const items = navItems(t, isAr, { isReceptionistView: role === "receptionist", isOwnerView });
  // False in a wide window, which has the rail. Otherwise the bar is placed at one of two spots:
  // inside the column under the header when the window is low, else after the column.
  const bar = !isWide && <BottomBar {...{ items, screen, navigation }} scrollsAway={isLow} />;
  return (
    <>
      {isWide && <NavRail {...{ items, screen, navigation, logo }} />}
      <Column screen={screen} hasBarBelow={!isWide && !isLow}>
        <AppHeader
          {...{ screen, isWide, navigation, logo, photo, operator }}
          toggleNotifications={() => toggle("notifications")}
          toggleAccount={() => toggle("account")}
        />
        {isLow && bar}
        <Main maxWidth={maxWidth(screen, isXwide)}>
          <OfflineHonestyNotice />
          <AllowedScreen path={path}>{children}</AllowedScreen>
        </Main>
      </Column>
      {!isLow && bar}
      {NotificationsDrawer && (
        <NotificationsDrawer open={drawer === "notifications"} onClose={closeDrawers} />
      )}
      {AccountDrawer && drawer === "account" && (
        <AccountDrawer
          onClose={closeDrawers}
          goTo={navigation.goTo}
          switchLens={navigation.switchLens}
          photo={photo}
        />
      )}
      <LateGlyphPalette onMissing={tellMissing} />
      <FirstRunThemePicker />
      <ConsentGate kind="staff" />
      <SyncStatusChip />
      <Toast />
    </>
  );
}

/** Follows the palette's state itself, so that the layout doesn't render whenever the palette moves. */
function LateGlyphPalette({ onMissing }: { onMissing: (isOldPage: boolean) => void }) {
  const { glyph, closeGlyph } = useGlyphs();
  // A failed load first resets the palette's own open state, which the layout doesn't hold, and
  // then goes the same way as a missing drawer.
  const Palette = useLatePart(loadGlyphs, glyph.open, (isOldPage) => {
    closeGlyph();
    onMissing(isOldPage);
  });
  return Palette && <Palette />;
}

/** On a phone that is held upright these screens scroll inside the main area; the page itself doesn't scroll. */
const SCROLL_INSIDE: readonly ScreenKey[] = [
  "home",
  "profiles",
  "reservations",
  "chats",
  "settings",
  "inventory",
];

/**
 * `hasBarBelow` is true only for the bar at the bottom of the window, not for the one under the
 * header in a low window.
 */
type ColumnProps = { screen: ScreenKey; hasBarBelow: boolean; children: ReactNode };

/** Header and screen. They leave room for whatever floats at the bottom of the window. */
function Column({ screen, hasBarBelow, children }: ColumnProps) {
  const chrome = useBottomChrome(hasBarBelow, useKeyboardOpen());
  // At least 28 px stay free even where nothing floats; a larger clearance is taken as it is. The
  // stylesheet reads it as `--clearance`.
  const clearance = Math.max(28, contentClearance(chrome, hasBarBelow));
  return (
    <div
      className={styles.column}
      style={{ "--clearance": `${clearance}px` } as CSSProperties}
      data-role="app-content"
      data-app-scroll={hasBarBelow && SCROLL_INSIDE.includes(screen) ? "one" : undefined}
    >
      {children}
    </div>
  );
}

/**
 * Screens that are not listed get 1140px, so an entry is needed only for another width.
 */
const MAX_WIDTHS: Partial<Record<ScreenKey, string>> = {
  chats: "100%",
  analytics: "1320px",
  finance: "1280px",
  invoices: "1280px",
  siteadmin: "1080px",
};

/**
 * The test for `profiles` comes first, since that screen has no entry: it is 1640px wide in an
 * extra wide window and 1140px otherwise.
 */
const maxWidth = (screen: ScreenKey, isXwide: boolean): string =>
  screen === "profiles" && isXwide ? "1640px" : (MAX_WIDTHS[screen] ?? "1140px");

function Main({ maxWidth, children }: { maxWidth: string; children: ReactNode }) {
  const main = useRef<HTMLElement>(null);
  // The effect below depends on the screen and not on the path, so moving between two paths of one
  // screen keeps the scroll position. On the first mount the ref is not attached yet when the
  // effect runs, and the `?.` makes it do nothing.
  const shown = screenForPath(useLocation()[0]);
  // A new screen begins at its top. This effect runs before the screen's own, which may scroll to where the person was.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the change of screen is what counts
  useInsertionEffect(() => void main.current?.scrollTo(0, 0), [shown]);
  return (
    <main ref={main} className={styles.main} style={{ maxWidth }} data-role="app-main">
      {children}
    </main>
  );
}
