// The HTML of a static page: the head that all pages share, the stamps, and what is shown until the page's own code has
// loaded.
import { createElement } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import type { BootPlaceholder, PageRow } from "../src/pages/table.ts";
import { INTRO_OVERLAY } from "../src/shell/boot/intro-overlay.ts";
import { type Surface, surfaceOf } from "../src/shell/boot/language.ts";
import type { TextFiles } from "../src/shell/boot/late-texts.ts";
import { identityOf } from "../src/shell/boot/page-identity.ts";
import {
  LOADING_LABEL,
  ShellBootPlaceholder,
  ShellBootSplash,
} from "../src/shell/boot/ShellBootPlaceholder.ts";
import { buildMark } from "../src/shell/kept-pages/build.ts";
import type { BootStamps } from "./boot-stamps.ts";

export type PageFiles = {
  /** Names the build that all these files belong to. */
  build?: string | undefined;
  /** Address of the entry. */
  script?: string;
  /** Address of the page's own module. */
  page?: string;
  /** Addresses of what the entry will import, the page's own module included. */
  modules: string[];
  /** Address of each style sheet, and of those that it holds. */
  styles: { href: string; holds?: string[] }[];
  /** Addresses of the texts in each language. */
  texts?: TextFiles;
  fonts: string[];
};

const placeholders: Record<BootPlaceholder, () => string> = {
  brand: () => renderToStaticMarkup(createElement(ShellBootPlaceholder, { label: "Tavrin" })),
  loading: () => renderToStaticMarkup(createElement(ShellBootPlaceholder, { label: LOADING_LABEL })),
  staff: () => renderToStaticMarkup(createElement(ShellBootSplash, { gate: "checking" })),
  empty: () => renderToStaticMarkup(createElement(ShellBootPlaceholder)),
};

/** For search engines and the like: the app itself never reads them. */
const DESCRIPTIONS: Record<Surface, string> = {
  staff: "Dental clinic management platform — clinician + receptionist.",
  portal: "مواعيدك ورسائل عيادتك · Your visits and messages from your clinic.",
};

const inlineScript = (id: string, code: string) => `<script id="${id}">${code}</script>`;

export function pageHtml({ path, page, boot }: PageRow, stamps: BootStamps, files: PageFiles): string {
  const staffStart = [
    inlineScript("tvr-staff-theme-default", stamps.STAFF_THEME_DEFAULT_STAMP),
    inlineScript("tvr-intro-stamp", stamps.INTRO_STAMP),
    INTRO_OVERLAY, // outside the app's root, so that it plays on when the app takes over
  ];
  return document({ path, page }, stamps, files, [
    ...(boot === "staff" ? staffStart : []),
    `<div id="root">${placeholders[boot]()}</div>`,
  ]);
}

export function notFoundHtml(stamps: BootStamps, files: PageFiles): string {
  return document({ path: "", page: "" }, stamps, files, [
    `<main class="shell-boot" lang="en" dir="ltr"><h1 style="padding:24px;font-size:20px;text-align:center">404: This page could not be found.</h1></main>`,
  ]);
}

type Shown = Pick<PageRow, "path" | "page">;

function document({ path, page }: Shown, stamps: BootStamps, files: PageFiles, body: string[]): string {
  const { title, manifest, touchIcon } = identityOf(path);
  const head = [
    `<meta charset="utf-8">`,
    `<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1, user-scalable=no, viewport-fit=cover">`,
    // iPhones would turn long numbers into links, and so change elements that the app still draws.
    `<meta name="format-detection" content="telephone=no">`,
    inlineScript("tvr-theme-stamp", stamps.THEME_STAMP),
    inlineScript("tvr-lang-stamp", stamps.LANG_STAMP),
    ...(files.script
      ? [
          inlineScript("tvr-start-watch", stamps.START_WATCH),
          inlineScript("tvr-react-tasks", stamps.REACT_TASKS),
        ]
      : []),
    // before the style sheets, because a script after them waits for them
    ...(files.texts
      ? [inlineScript("tvr-texts", `{const TEXT_FILES=${JSON.stringify(files.texts)};${stamps.TEXTS_STAMP}}`)]
      : []),
    ...(files.build ? [buildMark(files.build)] : []),
    `<title>${title}</title>`,
    `<meta name="description" content="${DESCRIPTIONS[surfaceOf(path)]}">`,
    `<meta name="application-name" content="Tavrin">`,
    `<meta name="theme-color" media="(prefers-color-scheme: dark)" content="#0A1A38">`,
    `<meta name="theme-color" media="(prefers-color-scheme: light)" content="#f6f3ec">`,
    ...files.styles.map(({ href, holds = [] }) => {
      const mark = holds.length > 0 ? ` data-holds="${holds.join(" ")}"` : "";
      return `<link rel="stylesheet" href="${href}"${mark}>`;
    }),
    ...(files.script ? [`<script type="module" src="${files.script}"></script>`] : []),
    ...files.modules.map((href) => {
      const mark = href === files.page ? ` data-page="${page}"` : "";
      return `<link rel="modulepreload" href="${href}"${mark}>`;
    }),
    `<link rel="icon" href="/favicon.svg" type="image/svg+xml">`,
    `<link rel="icon" href="/favicon-32.png" type="image/png" sizes="32x32">`,
    `<link rel="icon" href="/favicon-16.png" type="image/png" sizes="16x16">`,
    `<link rel="apple-touch-icon" href="/apple-touch-icon.png">`,
    ...(touchIcon ? [touchIcon] : []),
    `<link rel="manifest" href="${manifest}">`,
    // They would take the line from the scripts, so `src/pages/main.tsx` lets them begin. Until they are there, text shows
    // in a system font.
    ...files.fonts.map(
      (href) => `<link rel="preload" href="${href}" as="font" type="font/woff2" crossorigin media="not all">`,
    ),
  ];
  return `<!doctype html>
<html lang="ar" dir="rtl">
<head>
${head.join("\n")}
</head>
<body>
${body.join("\n")}
</body>
</html>
`;
}
