// The production build and the pages made for measuring, each on a local platform of its own, so that all are served
// alike.
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import react from "@vitejs/plugin-react";
import { build } from "vite";
import { createPlatform, type RunningPlatform } from "../platform/app.ts";
import { buildPages } from "../scripts/build-pages.ts";
import appConfig from "../vite.config.ts";

export const DEMO_PASSWORD = "measured-in-rounds";

export type Site = {
  /** Address of the app's pages, without a slash at its end. */
  pages: string;
  /** Address of the smallest page that does something: React and one button. */
  floor: string;
  /** Address of the page that measures the clinic's data on the device. */
  device: string;
  close(): Promise<void>;
};

export async function startSite(): Promise<Site> {
  const app = createPlatform({ pagesFolder: await buildPages(), demoPassword: DEMO_PASSWORD });
  const platforms = [app, await serveFolder("floor"), await serveFolder("device")];
  const [pages = "", floor = "", device = ""] = await Promise.all(
    platforms.map(async (platform) => (await platform.listen()).url),
  );
  return {
    pages,
    floor,
    device,
    close: async () => {
      await Promise.all(platforms.map((platform) => platform.close()));
    },
  };
}

/** Builds the page in a folder beside this file as the app's pages are built. */
async function serveFolder(name: string): Promise<RunningPlatform> {
  const outDir = mkdtempSync(join(tmpdir(), `tavrin-${name}-`));
  await build({
    configFile: false,
    root: join(import.meta.dirname, name),
    logLevel: "warn",
    plugins: [react()],
    build: { ...appConfig.build, outDir, emptyOutDir: true },
  });
  const platform = createPlatform({ pagesFolder: outDir, demoPassword: DEMO_PASSWORD });
  rmSync(outDir, { recursive: true });
  return platform;
}
