// The modules of all pages, and which files each needs. The list is long, so a page that is opened first doesn't wait for it.
import { HAS_TRIAL_PAGES } from "../data/settings.ts";
import type { PageModule } from "./page-modules.ts";

const modules = import.meta.glob<PageModule>(["./*.page.tsx", "!./kit.page.tsx"]);
if (HAS_TRIAL_PAGES) modules["./kit.page.tsx"] = () => import("./kit.page.tsx");

export async function loadFromList(page: string): Promise<PageModule> {
  const load = modules[`./${page}.page.tsx`];
  if (!load) throw new Error(`src/pages/${page}.page.tsx is missing`);
  return load();
}
