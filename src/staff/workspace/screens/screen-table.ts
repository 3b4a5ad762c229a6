// The screens of the staff app: where each is, what it is called, and who may see it. The app decides that only here; the server checks
// every request by itself.
import type { IconName } from "../../../kit/Icon.tsx";
import { fetchPage } from "../../../shell/routes/page-loader.ts";
import type { StaffTexts } from "../dictionary/en.ts";

type Screen = {
  path: string;
  icon: IconName;
  /** The text that names it. */
  title: keyof StaffTexts;
  /** Says beside its name whom it is for. */
  tag?: keyof StaffTexts;
  /** In the receptionist's view, which the clinic's owner can choose too. */
  isForReception?: true;
  /** Its code is fetched while there is a network. */
  opensOffline?: true;
};

/** The code of those that open without a network is fetched in this order: first what people open first. */
export const SCREENS = {
  home: { path: "/app", icon: "home", title: "vitals", opensOffline: true },
  reservations: {
    path: "/app/reservations",
    icon: "calendar",
    title: "navRes",
    isForReception: true,
    opensOffline: true,
  },
  profiles: {
    path: "/app/profiles",
    icon: "file",
    title: "patientProfiles",
    isForReception: true,
    opensOffline: true,
  },
  chats: {
    path: "/app/chats",
    icon: "speech",
    title: "chatsTitle",
    isForReception: true,
    opensOffline: true,
  },
  add: {
    path: "/app/add",
    icon: "newPatient",
    title: "addPatient",
    isForReception: true,
    opensOffline: true,
  },
  finance: {
    path: "/app/finance",
    icon: "bill",
    title: "finTitle",
    isForReception: true,
    opensOffline: true,
  },
  invoices: { path: "/app/invoices", icon: "paper", title: "invPageTitle", opensOffline: true },
  settings: {
    path: "/app/settings",
    icon: "gear",
    title: "navSettings",
    isForReception: true,
    opensOffline: true,
  },
  inventory: {
    path: "/app/inventory",
    icon: "box",
    title: "clinicDayTitle",
    isForReception: true,
    opensOffline: true,
  },
  siteadmin: { path: "/app/siteadmin", icon: "panels", title: "setSecAdminSite", isForReception: true },
  analytics: { path: "/app/analytics", icon: "figures", title: "anTitle" },
  datasec: { path: "/app/datasec", icon: "shield", title: "dsTitle", tag: "adminOnlyTag" },
  superadmin: { path: "/app/superadmin", icon: "globe", title: "saConsoleTitle" },
} satisfies Record<string, Screen>;

export type ScreenKey = keyof typeof SCREENS;

const ALL = Object.entries<Screen>(SCREENS) as [ScreenKey, Screen][];

export const isForReception = (screen: ScreenKey): boolean =>
  (SCREENS[screen] as Screen).isForReception === true;

/** Other names of screens. An address with one of them is replaced by the screen's own. */
const ALIASES: Record<string, ScreenKey | undefined> = { website: "siteadmin", comms: "chats" };

/** The part after "/app/", up to the next slash. */
const nameIn = (path: string): string =>
  path
    .replace(/^\/app/, "")
    .replace(/^\//, "")
    .split("/", 1)[0] ?? "";

export const isOtherName = (path: string): boolean => Object.hasOwn(ALIASES, nameIn(path));

/** `path` has no query or fragment. An unknown one is the home screen. */
export function screenForPath(path: string): ScreenKey {
  const name = nameIn(path);
  if (Object.hasOwn(ALIASES, name)) return ALIASES[name] as ScreenKey;
  return Object.hasOwn(SCREENS, name) ? (name as ScreenKey) : "home";
}

export type Viewer = {
  isReceptionistView: boolean;
  isOwner: boolean;
  /** May edit the clinic's public site, as the owner always does, whatever view they have chosen. */
  isSiteEditor: boolean;
  isOperator: boolean;
};

/** The screen that was asked for, if this person may see it. Otherwise the one that they get instead. */
export function resolveAllowedScreen(asked: ScreenKey, viewer: Viewer): ScreenKey {
  const { isReceptionistView, isOwner, isSiteEditor, isOperator } = viewer;
  if (asked === "superadmin" && !isOperator) return "home";
  if (isReceptionistView && !isForReception(asked)) return "reservations";
  if (asked === "datasec" && !isOwner) return "home";
  if (asked === "invoices" && !isOwner) return "home";
  if (asked === "siteadmin" && !isSiteEditor) return isReceptionistView ? "reservations" : "home";
  return asked;
}

/** The screens that open without a network. These functions load their code while there is one. */
export const OFFLINE_SCREEN_LOADERS: Partial<Record<ScreenKey, () => Promise<void>>> = Object.fromEntries(
  ALL.filter(([, { opensOffline }]) => opensOffline).map(([key, { path }]) => [key, () => fetchPage(path)]),
);
