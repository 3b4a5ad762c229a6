// Writes one static HTML file for each page of the table and the service worker beside them, and serves the same
// files while developing. Every browser, phone shell and desktop shell loads them unchanged.
import { createHash } from "node:crypto";
import { join } from "node:path";
import type { Plugin, ResolvedConfig, Rolldown } from "vite";
import { isPortalPage, needsScreenTexts, PAGES, type PageRow } from "../src/pages/table.ts";
import type { Lang } from "../src/shell/boot/language.ts";
import { PUSH_WORKER_PATH } from "../src/shell/notify/register-push-worker.ts";
import { isShellRoute } from "../src/shell/routes/routes.ts";
import { type BootStamps, compileBootStamps, compileInline } from "./boot-stamps.ts";
import { keptFiles } from "./kept-files.ts";
import { notFoundHtml, type PageFiles, pageHtml } from "./page-html.ts";

const ENTRY = "src/pages/main.tsx";
const PAGE_LIST = "src/pages/page-list.ts";
const STAFF_START = "src/shell/auth/StaffStart.tsx";
const PUSH_WORKER =
  'import { startPushWorker } from "/src/shell/notify/push-worker.ts"; startPushWorker(self);';
/** While developing, pages never come from the device. */
const PAGE_WORKER =
  'import { startPageWorker } from "/src/shell/kept-pages/page-worker.ts"; startPageWorker(self);';
const GLOBAL_STYLES = "src/shell/boot/global.css";

/** One face of each font family. The others are fetched when a text needs them. */
const FACES = [
  "ibm-plex-sans-arabic-arabic-400-normal",
  "hanken-grotesk-latin-400-normal",
  "spectral-latin-600-normal",
];

/** The texts that a page begins with. */
function dictionaryOf({ page, boot }: PageRow): string[] | undefined {
  if (isPortalPage(page)) return ["src/portal/dictionary/LANG.ts"];
  if (boot !== "staff") return undefined;
  const staff = "src/staff/workspace/dictionary/LANG";
  return needsScreenTexts(page) ? [`${staff}.ts`, `${staff}-screens.ts`] : [`${staff}.ts`];
}

const pageAt = (path: string) => PAGES.find((row) => row.path === path);
const fileOf = ({ path }: PageRow) => `${path.slice(1)}/index.html`.replace(/^\//, "");

export function staticPages(): Plugin {
  let config: ResolvedConfig;
  return {
    name: "static-pages",
    config: () => ({ appType: "custom", build: { rolldownOptions: { input: ENTRY } } }),
    configResolved(resolved) {
      config = resolved;
    },

    generateBundle: {
      order: "post",
      async handler(_options, bundle) {
        const stamps = await compileBootStamps();
        const emit = (fileName: string, source: string) => this.emitFile({ type: "asset", fileName, source });
        // On a slow line every file takes more than half a second, so a page begins with one style sheet.
        const join = (name: string, styles: string[]) => {
          const source = styles.map((file) => (bundle[file] as Rolldown.OutputAsset).source).join("\n");
          const file = this.getFileName(this.emitFile({ type: "asset", name: `${name}.css`, source }));
          return [{ href: config.base + file, holds: styles }];
        };
        const pages = PAGES.map((row) => {
          const { styles, ...files } = builtFiles(bundle, config, row);
          return { row, files: { ...files, styles: join(`${row.page}-page`, styles) } };
        });
        const htmlOf = (build?: string) =>
          new Map(pages.map(({ row, files }) => [row.path, pageHtml(row, stamps, { ...files, build })]));
        const build = this.emitFile({
          type: "asset",
          name: "build.json",
          source: listOfBuild(keptFiles(bundle, htmlOf()), htmlOf(), config.base),
        });
        const html = htmlOf(config.base + this.getFileName(build));
        for (const row of PAGES) emit(fileOf(row), html.get(row.path) as string);
        const { styles, fonts } = builtFiles(bundle, config);
        emit("404.html", notFoundHtml(stamps, { styles: join("not-found", styles), fonts, modules: [] }));
        emit(PUSH_WORKER_PATH.slice(1), await compileInline(PUSH_WORKER + PAGE_WORKER));
      },
    },

    configureServer(server) {
      let stamps: Promise<BootStamps> | undefined;
      const files: PageFiles = {
        script: `/${ENTRY}`,
        modules: [],
        styles: [{ href: `/${GLOBAL_STYLES}` }],
        fonts: [],
      };
      server.middlewares.use(PUSH_WORKER_PATH, async (_request, response, next) => {
        try {
          const worker = await compileInline(PUSH_WORKER);
          response.setHeader("content-type", "text/javascript; charset=utf-8");
          response.end(worker);
        } catch (error) {
          next(error);
        }
      });
      return () => {
        server.middlewares.use(async (request, response, next) => {
          const isDocument = request.method === "HEAD" || request.headers.accept?.includes("text/html");
          if (!isDocument) return next();
          try {
            const path = new URL(request.url ?? "/", "http://localhost").pathname.replace(/(.)\/$/, "$1");
            // A patient's address has no file of its own: the root page leads there.
            const row = pageAt(path) ?? (isShellRoute(path) ? pageAt("/") : undefined);
            const texts = await (stamps ??= compileBootStamps());
            const html = row
              ? pageHtml(row, texts, files)
              : notFoundHtml(texts, { ...files, script: undefined });
            response.statusCode = row ? 200 : 404;
            response.setHeader("content-type", "text/html; charset=utf-8");
            response.end(await server.transformIndexHtml(path, html));
          } catch (error) {
            next(error);
          }
        });
      };
    },
  };
}

/** Pages name it, so that its own name tells two builds apart, also when only their pages differ. */
function listOfBuild(files: Record<string, string[]>, pages: Map<string, string>, base: string): string {
  const addresses = Object.entries(files).map(([app, names]) => [app, names.map((name) => base + name)]);
  const digest = createHash("sha256")
    .update([...pages.values()].join())
    .digest("hex");
  return JSON.stringify({ ...Object.fromEntries(addresses), pages: digest });
}

/** The built files that a page needs at once: those of the entry, of what starts with it, and of the page's own module. */
function builtFiles(bundle: Rolldown.OutputBundle, { base, root }: ResolvedConfig, row?: PageRow) {
  const chunkOf = (module: string) => {
    const file = join(root, module);
    const chunk = Object.values(bundle).find(
      (item) => item.type === "chunk" && item.moduleIds.includes(file),
    );
    if (!chunk) throw new Error(`${module} is missing: the table of pages names it.`);
    return chunk as Rolldown.OutputChunk;
  };
  const entry = chunkOf(ENTRY);
  const seen = new Set<Rolldown.OutputChunk>();
  // Imports come first: the style sheets must stand in the same order.
  const withImports = (chunk: Rolldown.OutputChunk): Rolldown.OutputChunk[] => {
    if (seen.has(chunk)) return [];
    seen.add(chunk);
    const imported = chunk.imports.map((name) => bundle[name]).filter((item) => item?.type === "chunk");
    return [...imported.flatMap(withImports), chunk];
  };
  const isPortal = row !== undefined && isPortalPage(row.page);
  const start = row && !isPortal ? withImports(chunkOf(STAFF_START)) : [];
  const page = row && chunkOf(`src/pages/${row.page}.page.tsx`);
  // From a staff screen people go on to others, sometimes at once.
  const list = row?.boot === "staff" ? [chunkOf(PAGE_LIST)] : [];
  const chunks = [...withImports(entry), ...start, ...(page ? withImports(page) : []), ...list];

  const styles = new Set(chunks.flatMap((chunk) => [...(chunk.viteMetadata?.importedCss ?? [])]));
  const fonts = FACES.map((face) => {
    const file = Object.keys(bundle).find((name) => name.includes(face) && name.endsWith(".woff2"));
    if (!file) throw new Error(`The build has no file for the face ${face}.`);
    return file;
  });
  const dictionary = row && dictionaryOf(row);
  const textsIn = (lang: Lang) =>
    (dictionary ?? []).map((name) => base + chunkOf(name.replace("LANG", lang)).fileName);
  return {
    script: base + entry.fileName,
    page: page && base + page.fileName,
    modules: chunks.filter((chunk) => chunk !== entry).map((chunk) => base + chunk.fileName),
    /** File names. */
    styles: [...styles],
    texts: dictionary && { ar: textsIn("ar"), en: textsIn("en") },
    fonts: fonts.map((name) => base + name),
  };
}
