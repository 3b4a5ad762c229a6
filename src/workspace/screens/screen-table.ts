// The screens of the staff app, where each lives, and who may see which. This is the only place that decides it for the
// app; the server refuses on its own what somebody may not do.
import { fetchPage } from "../../shell/routes/page-loader.ts";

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

/** What somebody may open who looks at the clinic as a receptionist does. */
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

/** Other names under which a screen is reached: its address then takes their place. */
const ALIASES: Record<string, ScreenKey | undefined> = { website: "siteadmin", comms: "chats" };

/** What follows "/app/", up to the next slash. */
const nameIn = (path: string): string =>
  path
    .replace(/^\/app/, "")
    .replace(/^\//, "")
    .split("/", 1)[0] ?? "";

export const isOtherName = (path: string): boolean => Object.hasOwn(ALIASES, nameIn(path));

/** Of a path without query and fragment. What isn't known is the home screen. */
export function screenForPath(path: string): ScreenKey {
  const name = nameIn(path);
  if (Object.hasOwn(ALIASES, name)) return ALIASES[name] as ScreenKey;
  return Object.hasOwn(SCREEN_PATHS, name) ? (name as ScreenKey) : "home";
}

export type Viewer = {
  isReceptionistView: boolean;
  isOwner: boolean;
  /** May edit the clinic's public site. */
  isSiteEditor: boolean;
  isOperator: boolean;
};

/** The screen that the person sees in place of the one he asks for. It is refused when that is another one. */
export function resolveAllowedScreen(asked: ScreenKey, viewer: Viewer): ScreenKey {
  const { isReceptionistView, isOwner, isSiteEditor, isOperator } = viewer;
  if (asked === "superadmin" && !isOperator) return "home";
  if (isReceptionistView && !RECEPTIONIST_SCREENS.includes(asked)) return "reservations";
  if (asked === "datasec" && !isOwner) return "home";
  if (asked === "invoices" && !isOwner) return "home";
  if (asked === "siteadmin" && !isOwner && !isSiteEditor && !isReceptionistView) return "home";
  return asked;
}

const OFFLINE_SCREENS = [
  "add",
  "profiles",
  "reservations",
  "invoices",
  "finance",
  "settings",
  "chats",
  "inventory",
] as const;

/** The screens that open without a network, and how their code comes onto the device while there is one. */
export const OFFLINE_SCREEN_LOADERS: Partial<Record<ScreenKey, () => Promise<void>>> = Object.fromEntries(
  OFFLINE_SCREENS.map((key) => [key, () => fetchPage(SCREEN_PATHS[key])]),
);
