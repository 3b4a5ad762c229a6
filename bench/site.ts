// The production build and the floor page, each on a local platform of its own, so that both are served alike.
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import react from "@vitejs/plugin-react";
import { build } from "vite";
import { createPlatform } from "../platform/app.ts";
import { buildPages } from "../scripts/build-pages.ts";
import appConfig from "../vite.config.ts";

export const DEMO_PASSWORD = "measured-in-rounds";

export type Site = {
  /** Address of the app's pages, without a slash at its end. */
  pages: string;
  /** Address of the smallest page that does something: React and one button. */
  floor: string;
  close(): Promise<void>;
};

export async function startSite(): Promise<Site> {
  const floorFolder = mkdtempSync(join(tmpdir(), "tavrin-floor-"));
  await build({
    configFile: false,
    root: join(import.meta.dirname, "floor"),
    logLevel: "warn",
    plugins: [react()],
    build: { ...appConfig.build, outDir: floorFolder, emptyOutDir: true },
  });
  const app = createPlatform({ pagesFolder: await buildPages(), demoPassword: DEMO_PASSWORD });
  const floor = createPlatform({ pagesFolder: floorFolder });
  rmSync(floorFolder, { recursive: true });
  return {
    pages: (await app.listen()).url,
    floor: (await floor.listen()).url,
    close: async () => {
      await Promise.all([app.close(), floor.close()]);
    },
  };
}
