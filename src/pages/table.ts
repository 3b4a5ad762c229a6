// Every page of the app: its path, the module that shows it (`<page>.page.tsx` beside this file) and what
// stands in its static file until that module has loaded. The build writes one HTML file for each row.

/** "brand" and "loading" show the app icon; "staff" also the launch intro and the staff stamps. */
export type BootPlaceholder = "brand" | "loading" | "staff" | "empty";
export type PageRow = { path: string; page: string; boot: BootPlaceholder };

const staffPaths = [
  "/app",
  "/app/add",
  "/app/analytics",
  "/app/analytics/whatsapp",
  "/app/chats",
  "/app/comms",
  "/app/datasec",
  "/app/finance",
  "/app/inventory",
  "/app/invoices",
  "/app/profiles",
  "/app/reservations",
  "/app/settings",
  "/app/siteadmin",
  "/app/superadmin",
  "/app/website",
];

export const PAGES: PageRow[] = [
  { path: "/", page: "root", boot: "brand" },
  { path: "/go", page: "go", boot: "empty" },
  { path: "/login", page: "login", boot: "empty" },
  { path: "/auth/callback", page: "auth-callback", boot: "loading" },
  ...staffPaths.map((path): PageRow => ({ path, page: "app", boot: "staff" })),
  { path: "/portal", page: "portal", boot: "loading" },
  { path: "/portal/find", page: "portal", boot: "loading" },
  { path: "/portal/login", page: "portal", boot: "loading" },
];
