// The names of the screens, for the header and wherever else a screen is named.
import type { StaffTexts } from "../dictionary/en.ts";
import type { ScreenKey } from "./screen-table.ts";

const INVENTORY = { en: "Clinic & inventory", ar: "العيادة والمخزون" };

const TITLES: Record<ScreenKey, (t: StaffTexts, isAr: boolean) => string> = {
  home: (t) => t.vitals,
  add: (t) => t.addPatient,
  profiles: (t) => t.patientProfiles,
  reservations: (t) => t.navRes,
  finance: (t) => t.finTitle,
  analytics: (t) => t.anTitle,
  chats: (t) => t.chatsTitle,
  datasec: (t) => t.dsTitle,
  settings: (t) => t.navSettings,
  siteadmin: (t) => t.setSecAdminSite,
  superadmin: (t) => t.saConsoleTitle,
  inventory: (_, isAr) => INVENTORY[isAr ? "ar" : "en"],
  invoices: (t) => t.invPageTitle,
};

export const screenTitle = (screen: ScreenKey, isAr: boolean, t: StaffTexts): string =>
  TITLES[screen](t, isAr);
