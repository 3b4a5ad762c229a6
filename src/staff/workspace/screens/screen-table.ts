// The screens of the staff app, their paths, and who may see which. The app decides that only here; the server checks
// every request by itself.
import { fetchPage } from "../../../shell/routes/page-loader.ts";

export const SCREEN_PATHS = {
  home: "/app",
  add: "/app/add",
  profiles: "/app/profiles",
  reservations: "/app/reservations",
  finance: "/app/finance",
  analytics: "/app/analytics",
  chats: "/app/chats",
  datasec: "/app/datasec",
  settings: "/app/settings",
  siteadmin: "/app/siteadmin",
  superadmin: "/app/superadmin",
  inventory: "/app/inventory",
  invoices: "/app/invoices",
} as const;

export type ScreenKey = keyof typeof SCREEN_PATHS;

/** The screens of the receptionist's view, which the clinic's owner can choose too. */
export const RECEPTIONIST_SCREENS: readonly ScreenKey[] = [
  "reservations",
  "finance",
  "chats",
  "settings",
  "siteadmin",
  "inventory",
  "profiles",
  "add",
];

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
  return Object.hasOwn(SCREEN_PATHS, name) ? (name as ScreenKey) : "home";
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
  if (isReceptionistView && !RECEPTIONIST_SCREENS.includes(asked)) return "reservations";
  if (asked === "datasec" && !isOwner) return "home";
  if (asked === "invoices" && !isOwner) return "home";
  if (asked === "siteadmin" && !isSiteEditor) return isReceptionistView ? "reservations" : "home";
  return asked;
}

/** Their code is fetched in this order: first what people open first. */
const OFFLINE_SCREENS = [
  "home",
  "reservations",
  "profiles",
  "chats",
  "add",
  "finance",
  "invoices",
  "settings",
  "inventory",
] as const;

/** The screens that open without a network. These functions load their code while there is one. */
export const OFFLINE_SCREEN_LOADERS: Partial<Record<ScreenKey, () => Promise<void>>> = Object.fromEntries(
  OFFLINE_SCREENS.map((key) => [key, () => fetchPage(SCREEN_PATHS[key])]),
);
