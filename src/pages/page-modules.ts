// Loads the module of a page, each a chunk of its own.
import type { ComponentType, ReactNode } from "react";
import { HAS_TRIAL_PAGES } from "../data/settings.ts";
import { whenIdle } from "../shell/boot/when-idle.ts";
import { PAGES } from "./table.ts";

type PageModule = {
  default: ComponentType;
  /** Stands around the page, and stays as it is on the way to another page with the same one. */
  Frame?: ComponentType<{ children: ReactNode }>;
};

const modules = import.meta.glob<PageModule>(["./*.page.tsx", "!./{records,kit}.page.tsx"]);
if (HAS_TRIAL_PAGES) {
  modules["./records.page.tsx"] = () => import("./records.page.tsx");
  modules["./kit.page.tsx"] = () => import("./kit.page.tsx");
}

const loaded = new Map<string, PageModule>();

/** Where a person most likely goes next; the page is fetched while the browser has nothing else to do. */
const LIKELY_NEXT: Record<string, string> = { go: "login", login: "home" };

/** A path without a page of its own is the root page's matter: it knows where such a path leads. */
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
  whenIdle(() => loadPage(next).catch(() => {})); // asked for again when it is needed
}
