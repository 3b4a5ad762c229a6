// Every page of the app: its path, its module (`<page>.page.tsx` beside this file), and what its static file shows
// until that module has loaded. The build writes one HTML file for each row.

import { HAS_TRIAL_PAGES } from "../data/settings.ts";
import { isStaffAppPath } from "../shell/boot/theme-mode.ts";
import { KIT_PATH } from "../shell/routes/routes.ts";

/** "brand" and "loading" show the app icon. "staff" adds the launch intro and the scripts for the staff theme. */
export type BootPlaceholder = "brand" | "loading" | "staff" | "empty";
export type PageRow = { path: string; page: string; boot: BootPlaceholder };

/** The staff's screens. Some have a second, older address, which is replaced by their own. */
const STAFF_PAGES: Record<string, string> = {
  "/app": "home",
  "/app/add": "add",
  "/app/profiles": "profiles",
  "/app/settings": "settings",
  "/app/datasec": "data-security",
  "/app/finance": "finance",
  "/app/reservations": "reservations",
  "/app/chats": "chats",
  "/app/comms": "chats",
  "/app/inventory": "inventory",
  "/app/invoices": "invoices",
  "/app/analytics": "analytics",
  "/app/analytics/whatsapp": "message-usage",
  "/app/siteadmin": "site-admin",
  "/app/website": "site-admin",
  "/app/superadmin": "operator",
};

/** Pages inside the staff workspace, which stays when one of them can't be fetched. */
export const isInWorkspace = (path: string): boolean => isStaffAppPath(path) && path !== KIT_PATH;

/** The texts that these share are fetched with the first of them. The home does without. */
export const needsScreenTexts = (page: string): boolean =>
  page !== "home" && Object.values(STAFF_PAGES).includes(page);

/** The patients' pages do without what starts with all others. */
export const isPortalPage = (page: string): boolean => page.startsWith("portal");

const TRIAL_PAGES: PageRow[] = [{ path: KIT_PATH, page: "kit", boot: "empty" }];

export const PAGES: PageRow[] = [
  { path: "/", page: "root", boot: "brand" },
  { path: "/go", page: "go", boot: "empty" },
  { path: "/login", page: "login", boot: "empty" },
  { path: "/auth/callback", page: "auth-callback", boot: "loading" },
  ...Object.entries(STAFF_PAGES).map(([path, page]): PageRow => ({ path, page, boot: "staff" })),
  ...(HAS_TRIAL_PAGES ? TRIAL_PAGES : []),
  { path: "/portal", page: "portal", boot: "loading" },
  { path: "/portal/find", page: "portal-find", boot: "loading" },
  { path: "/portal/login", page: "portal-login", boot: "loading" },
];
