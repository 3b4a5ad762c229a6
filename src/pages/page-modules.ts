// Loads the modules of the pages. Each is a separate chunk.
import type { ComponentType, ReactNode } from "react";
import { HAS_TRIAL_PAGES } from "../data/settings.ts";
import { whenIdle } from "../shell/boot/when-idle.ts";
import { PAGES } from "./table.ts";

type PageModule = {
  default: ComponentType;
  /** Stands around the page. It keeps its state when the person goes to another page with the same frame. */
  Frame?: ComponentType<{ children: ReactNode }>;
};

const modules = import.meta.glob<PageModule>(["./*.page.tsx", "!./{records,kit}.page.tsx"]);
if (HAS_TRIAL_PAGES) {
  modules["./records.page.tsx"] = () => import("./records.page.tsx");
  modules["./kit.page.tsx"] = () => import("./kit.page.tsx");
}

const loaded = new Map<string, PageModule>();

/** The page that people most likely open next. It is fetched while the browser is idle. */
const LIKELY_NEXT: Record<string, string> = {
  go: "login",
  login: "home",
  "portal-find": "portal-login",
  "portal-login": "portal",
};

/** The page of a path. For a path without one it is the root page, which leads on. */
export function pageOf(path: string): string {
  const plain = path.replace(/(.)\/$/, "$1");
  return PAGES.find((row) => row.path === plain)?.page ?? "root";
}

export function loadedPage(page: string): PageModule | undefined {
  return loaded.get(page);
}

export async function loadPage(page: string): Promise<void> {
  if (loaded.has(page)) return;
  const load = modules[`./${page}.page.tsx`];
  if (!load) throw new Error(`src/pages/${page}.page.tsx is missing`);
  loaded.set(page, await load());
}

export function warmNextPage(page: string): void {
  const next = LIKELY_NEXT[page];
  if (!next) return;
  whenIdle(() => loadPage(next).catch(() => {})); // fetched again when the person opens it
}
