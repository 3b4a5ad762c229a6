// Draws the icons in `public/` from the brand's mark. Run it when the mark or its colours change:
// node scripts/draw-icons.ts
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { chromium } from "playwright";
import { TAVRIN_ACCENT, TAVRIN_ACCENT_DEEP, TAVRIN_MARK_PATH } from "../src/shell/boot/brand.ts";
import { findChromium } from "./chromium.ts";

const folder = join(import.meta.dirname, "../public");

/** `corner` and `mark` are in hundredths of the icon's width. */
function icon({ corner, mark }: { corner: number; mark: number }): string {
  const edge = (100 - mark) / 2;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">
  <linearGradient id="tile" x1=".18" y1="0" x2=".82" y2="1">
    <stop stop-color="${TAVRIN_ACCENT}"/>
    <stop offset="1" stop-color="${TAVRIN_ACCENT_DEEP}"/>
  </linearGradient>
  <rect width="100" height="100" rx="${corner}" fill="url(#tile)"/>
  <path transform="translate(${edge} ${edge}) scale(${mark / 96})" fill="#fff" d="${TAVRIN_MARK_PATH}"/>
</svg>
`;
}

// Phones cut the corners of an app icon themselves, so the mark needs room around it.
const appIcon = icon({ corner: 0, mark: 66 });
const tabIcon = icon({ corner: 22, mark: 76 });

mkdirSync(join(folder, "icons"), { recursive: true });
writeFileSync(join(folder, "favicon.svg"), tabIcon);

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
for (const [file, size, svg] of [
  ["favicon-16.png", 16, tabIcon],
  ["favicon-32.png", 32, tabIcon],
  ["apple-touch-icon.png", 180, appIcon],
  ["icons/icon-192.png", 192, appIcon],
  ["icons/icon-512.png", 512, appIcon],
] as const) {
  await page.setViewportSize({ width: size, height: size });
  await page.setContent(`<style>body{margin:0}svg{display:block}</style>${svg}`);
  await page.screenshot({ path: join(folder, file), omitBackground: true });
}
await browser.close();
