// Loads the modules of the pages. Each is a separate chunk.
import type { ComponentType, ReactNode } from "react";
import { isUnhurried, whenIdle, withHurry } from "../shell/boot/when-idle.ts";
import { isPortalPage, needsScreenTexts, PAGES } from "./table.ts";

export type PageModule = {
  default: ComponentType;
  /** Stands around the page. It keeps its state when the person goes to another page with the same frame. */
  Frame?: ComponentType<{ children: ReactNode }>;
};

const loaded = new Map<string, PageModule>();

/** Missing as long as somebody has only been on the portal's pages. */
let staffStart: ComponentType | undefined;
export const loadedStaffStart = () => staffStart;

async function loadStaffStart(): Promise<void> {
  staffStart ??= (await import("../shell/auth/StaffStart.tsx")).StaffStart;
}

function loadScreenTexts(): Promise<void> {
  const dictionary = withHurry(true, () => import("../staff/workspace/dictionary/dictionary.ts"));
  return goOn(dictionary, ({ loadScreenTexts }) => loadScreenTexts());
}

/** What is only fetched ahead stays so after a pause. */
async function goOn<Part, Result>(
  part: Promise<Part>,
  work: (part: Part) => Promise<Result>,
): Promise<Result> {
  const isHurried = !isUnhurried();
  const arrived = await part;
  return withHurry(isHurried, () => work(arrived));
}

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
  const [, module] = await Promise.all([
    // first, because it asks the first questions while the other code is still being read
    isPortalPage(page) || loadStaffStart(),
    loadModuleOf(page),
    needsScreenTexts(page) && loadScreenTexts(),
  ]);
  loaded.set(page, module);
}

/** The static file of a page names its module, which is on its way already. */
async function loadModuleOf(page: string): Promise<PageModule> {
  const named = document.querySelector<HTMLLinkElement>(`link[data-page="${page}"]`);
  if (named) return import(/* @vite-ignore */ named.href);
  // Every staff page fetches this one soon, because a sign-out leads there.
  if (page === "go") return import("./go.page.tsx");
  const list = withHurry(true, () => import("./page-list.ts"));
  return goOn(list, ({ loadFromList }) => loadFromList(page));
}

export function warmNextPage(page: string): void {
  const next = LIKELY_NEXT[page];
  if (!next) return;
  whenIdle(() => loadPage(next).catch(() => {})); // fetched again when the person opens it
}
