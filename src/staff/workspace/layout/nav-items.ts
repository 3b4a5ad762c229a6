// What the navigation offers, and to whom. The rail and the bottom bar show the same list.
import type { StaffTexts } from "../dictionary/en.ts";
import type { ScreenKey } from "../screens/screen-table.ts";
import { screenTitle } from "../screens/screen-title.ts";

/** What screen readers call the navigation. */
export const NAV_NAME = { en: "Primary", ar: "القائمة الرئيسية" };

/** The bottom bar has no room for the screen's title. */
const SHORT_INVENTORY = { en: "Inventory", ar: "المخزون" };

export type NavItem = {
  screen: ScreenKey;
  railLabel: string;
  /** Screens without one are not on the bottom bar. They are opened from the account drawer. */
  barLabel?: string;
  isShown: boolean;
};

type NavViewer = { isReceptionistView: boolean; isOwnerView: boolean };

export function navItems(t: StaffTexts, isAr: boolean, viewer: NavViewer): NavItem[] {
  const { isReceptionistView, isOwnerView } = viewer;
  const title = (screen: ScreenKey) => screenTitle(screen, t);
  const item = (screen: ScreenKey, railLabel: string, barLabel?: string, isShown = true): NavItem => ({
    screen,
    railLabel,
    barLabel,
    isShown,
  });
  return [
    item("home", t.navHome, t.navHome, !isReceptionistView),
    item("add", t.navAdd, t.navAdd),
    item("profiles", title("profiles"), t.navProfiles),
    item("reservations", t.navRes, t.navRes),
    item("finance", title("finance"), title("finance"), isReceptionistView),
    item("invoices", title("invoices"), title("invoices"), isOwnerView),
    item("inventory", title("inventory"), SHORT_INVENTORY[isAr ? "ar" : "en"]),
    item("chats", t.navChats),
    item("settings", t.navSettings),
  ];
}
