// Which files of a build the device keeps so that the app opens without a network: for patients all of the portal, for the
// staff all of their screens and what the portal needs to say that there is no network.
import type { Rolldown } from "vite";
import type { KeptApp } from "../src/shell/kept-pages/kept-pages.ts";

/** Those that no page shows now (fonts.css). */
const UNUSED_FONTS = /\/(?:newsreader|space-grotesk)-/;

type BuiltFile = Rolldown.OutputAsset | Rolldown.OutputChunk | undefined;

/** `pages`: the HTML of each path. Answers names of files in the build. */
export function keptFiles(
  bundle: Rolldown.OutputBundle,
  pages: Map<string, string>,
): Record<KeptApp, string[]> {
  const ofPage = (path: string) =>
    [...(pages.get(path) ?? "").matchAll(/ (?:src|href)="[^"]*\b(assets\/[^"]+)"/g)].map(
      ([, name]) => name as string,
    );
  /** With all that these files need, and with what those that `hasLater` names load later. */
  const withImports = (names: string[], hasLater: (file: Rolldown.OutputChunk) => boolean) => {
    const all = new Set(names);
    // The loop also reaches what is added meanwhile.
    for (const name of all) {
      const file = bundle[name];
      if (file?.type !== "chunk") continue;
      const { importedCss = [], importedAssets = [] } = file.viteMetadata ?? {};
      const later = hasLater(file) ? file.dynamicImports.filter((next) => !isPortalPage(bundle[next])) : [];
      const fonts = [...importedAssets].filter((name) => !UNUSED_FONTS.test(name));
      for (const next of [...file.imports, ...later, ...importedCss, ...fonts]) all.add(next);
    }
    return all;
  };
  // The kept page "/portal" opens at the portal's other addresses too, and finds their modules by the list of all pages.
  const portalPages = Object.values(bundle)
    .filter((file) => isPortalPage(file) || moduleOf(file).endsWith("/src/pages/page-list.ts"))
    .map(({ fileName }) => fileName);
  const portal = [...ofPage("/portal"), ...portalPages];

  const staff = withImports([...ofPage("/app"), ...ofPage("/login")], () => true);
  const isOfPortal = ({ moduleIds }: Rolldown.OutputChunk) =>
    moduleIds.some((id) => id.includes("/src/portal/"));
  return { staff: [...new Set([...staff, ...portal])], portal: [...withImports(portal, isOfPortal)] };
}

const moduleOf = (file: BuiltFile): string => (file?.type === "chunk" && file.facadeModuleId) || "";
const isPortalPage = (file: BuiltFile): boolean => moduleOf(file).includes("/src/pages/portal");
