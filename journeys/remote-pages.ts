// Serves pages as in the installed apps, whose API is on another origin. They are built once with a placeholder for the
// API's address, which is replaced here.
import { cpSync, globSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createPlatform } from "../platform/create-platform.ts";
import { pageServicesOf } from "../platform/settings.ts";
import { buildPages } from "../scripts/build-pages.ts";
import { API_PLACEHOLDER, JOURNEY_BUILD, REMOTE_BUILD } from "./build-settings.ts";

export async function pagesForApi(apiOrigin: string): Promise<{ url: string } & AsyncDisposable> {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-pages-"));
  const pages = await buildPages(REMOTE_BUILD);
  cpSync(pages, folder, { recursive: true });
  for (const name of globSync("**/*.{js,html}", { cwd: folder })) {
    const file = join(folder, name);
    writeFileSync(file, readFileSync(file, "utf8").replaceAll(API_PLACEHOLDER, apiOrigin));
  }
  // This server has no accounts, so requests that go to it by mistake fail.
  const pageServices = pageServicesOf({ ...JOURNEY_BUILD, VITE_API_ORIGIN: apiOrigin });
  const server = createPlatform({ pagesFolder: folder, pageServices }, []);
  const { url } = await server.listen();
  return {
    url,
    async [Symbol.asyncDispose]() {
      await server.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
