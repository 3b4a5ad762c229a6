/*
 * Maps each screen to its icon; the `Record` type makes a screen without one a type error, and
 * `SCREENS` repeats the same names in `icon`.
 */
import type { IconName } from "../../../kit/Icon.tsx";
import type { ScreenKey } from "./screen-table.ts";

export const SCREEN_ICONS: Record<ScreenKey, IconName> = {
  home: "home",
  add: "newPatient",
  profiles: "file",
  reservations: "calendar",
  finance: "bill",
  analytics: "figures",
  chats: "speech",
  siteadmin: "panels",
  superadmin: "globe",
  datasec: "shield",
  settings: "gear",
  inventory: "box",
  invoices: "paper",
};
