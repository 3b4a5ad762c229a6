// Every page of the app: its path, its module (`<page>.page.tsx` beside this file), and what its static file shows
// until that module has loaded. The build writes one HTML file for each row.
import { isStaffAppPath } from "../shell/boot/theme-mode.ts";
import { KIT_PATH, RECORDS_PATH, SHELL_ROUTES } from "../shell/routes/routes.ts";

/** "brand" and "loading" show the app icon. "staff" adds the launch intro and the scripts for the staff theme. */
export type BootPlaceholder = "brand" | "loading" | "staff" | "empty";
export type PageRow = { path: string; page: string; boot: BootPlaceholder };

/** Staff pages with a module of their own. The others say that their screen is not built yet. */
const STAFF_PAGES: Record<string, string | undefined> = {
  "/app": "home",
  [RECORDS_PATH]: "records",
  "/app/add": "add",
  "/app/profiles": "profiles",
  "/app/settings": "settings",
  "/app/datasec": "data-security",
  "/app/finance": "finance",
  "/app/reservations": "reservations",
  "/app/chats": "chats",
  "/app/inventory": "inventory",
  "/app/invoices": "invoices",
  "/app/analytics": "analytics",
  "/app/analytics/whatsapp": "message-usage",
  "/app/siteadmin": "site-admin",
  "/app/superadmin": "operator",
};

const staffPaths = [...SHELL_ROUTES].filter((path) => isStaffAppPath(path) && path !== KIT_PATH);

/** Pages inside the staff workspace, which stays when one of them can't be fetched. */
export const isInWorkspace = (path: string): boolean =>
  isStaffAppPath(path) && path !== RECORDS_PATH && path !== KIT_PATH;

/** The patients' pages do without what starts with all others. */
export const isPortalPage = (page: string): boolean => page.startsWith("portal");

export const PAGES: PageRow[] = [
  { path: "/", page: "root", boot: "brand" },
  { path: "/go", page: "go", boot: "empty" },
  { path: "/login", page: "login", boot: "empty" },
  { path: "/auth/callback", page: "auth-callback", boot: "loading" },
  ...staffPaths.map((path): PageRow => ({ path, page: STAFF_PAGES[path] ?? "coming", boot: "staff" })),
  ...(SHELL_ROUTES.has(KIT_PATH) ? [{ path: KIT_PATH, page: "kit", boot: "empty" } as const] : []),
  { path: "/portal", page: "portal", boot: "loading" },
  { path: "/portal/find", page: "portal-find", boot: "loading" },
  { path: "/portal/login", page: "portal-login", boot: "loading" },
];
