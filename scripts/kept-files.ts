// Which files of a build the device keeps so that the app opens without a network: what the portal needs to say that there is
// none, and for the staff also those of all screens.
import type { Rolldown } from "vite";
import { PAGES } from "../src/pages/table.ts";
import type { KeptApp } from "../src/shell/kept-pages/kept-pages.ts";

/** `pages`: the HTML of each path. Answers names of files in the build. */
export function keptFiles(
  bundle: Rolldown.OutputBundle,
  pages: Map<string, string>,
): Record<KeptApp, string[]> {
  const ofPage = ({ path }: { path: string }) =>
    [...(pages.get(path) ?? "").matchAll(/ (?:src|href)="[^"]*\b(assets\/[^"]+)"/g)].map(
      ([, name]) => name as string,
    );
  const portal = [
    ...ofPage({ path: "/portal" }),
    // That page opens at the portal's other addresses too, and finds their modules by the list of all pages.
    ...Object.values(bundle)
      .filter((file) => isOfPortal(file) || moduleOf(file).endsWith("/src/pages/page-list.ts"))
      .map(({ fileName }) => fileName),
  ];

  const staff = new Set(PAGES.filter(({ path }) => path === "/app" || path === "/login").flatMap(ofPage));
  // The loop also reaches what is added meanwhile.
  for (const name of staff) {
    const file = bundle[name];
    if (file?.type !== "chunk") continue;
    const { importedCss = [], importedAssets = [] } = file.viteMetadata ?? {};
    for (const next of [...file.imports, ...file.dynamicImports, ...importedCss, ...importedAssets]) {
      if (!isOfPortal(bundle[next])) staff.add(next);
    }
  }
  return { staff: [...new Set([...staff, ...portal])], portal: [...new Set(portal)] };
}

type BuiltFile = Rolldown.OutputAsset | Rolldown.OutputChunk | undefined;

const moduleOf = (file: BuiltFile): string => (file?.type === "chunk" && file.facadeModuleId) || "";
const isOfPortal = (file: BuiltFile): boolean => moduleOf(file).includes("/src/pages/portal");
