// Serves the production build and the pages made for measuring, each from a local platform of its own, so that all are
// served in the same way.
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import react from "@vitejs/plugin-react";
import { build } from "vite";
import { createPlatform, type RunningPlatform } from "../platform/app.ts";
import { putPatient } from "../platform/test-records.ts";
import { buildPages } from "../scripts/build-pages.ts";
import { phoneKey } from "../src/data/tables/phones.ts";
import appConfig from "../vite.config.ts";

export const DEMO_PASSWORD = "measured-in-rounds";

export type Site = {
  /** Address of the app's pages, without a slash at its end. */
  pages: string;
  /** Address of the smallest page that does something: React and one button. */
  floor: string;
  /** Address of the page that measures the clinic's data on the device. */
  device: string;
  /** Address of the app's pages for a clinic with 20,000 patients. */
  largeClinic: string;
  close(): Promise<void>;
};

export async function startSite(): Promise<Site> {
  const settings = { pagesFolder: await buildPages(), demoPassword: DEMO_PASSWORD };
  const app = createPlatform(settings);
  const largeClinic = createPlatform(settings);
  addPatients(largeClinic);
  const platforms = [app, await serveFolder("floor"), await serveFolder("device"), largeClinic];
  const [pages = "", floor = "", device = "", large = ""] = await Promise.all(
    platforms.map(async (platform) => (await platform.listen()).url),
  );
  return {
    pages,
    floor,
    device,
    largeClinic: large,
    close: async () => {
      await Promise.all(platforms.map((platform) => platform.close()));
    },
  };
}

const FIRST_NAMES = ["زينب", "علي", "سارة", "حسين", "نور", "مصطفى", "فاطمة", "كرار", "مريم", "أحمد"];
const FAMILIES = ["الجبوري", "الموسوي", "العبيدي", "الخفاجي", "الدليمي", "التميمي", "الساعدي"];

/** They have names such as "زينب الجبوري 140". */
function addPatients({ platform }: RunningPlatform): void {
  platform.store.transaction(() => {
    for (let number = 0; number < 20_000; number++) {
      const names = [FIRST_NAMES[number % FIRST_NAMES.length], FAMILIES[number % FAMILIES.length], number];
      const mobilePhone = `0770${String(number).padStart(7, "0")}`;
      putPatient(platform, {
        fullName: names.join(" "),
        fullNameAr: names.join(" "),
        mobilePhone,
        phoneKey: phoneKey(mobilePhone),
        createdAt: new Date(Date.UTC(2020, 0, 1) + number * 3_600_000).toISOString(),
      });
    }
  });
}

/** Builds the page in a folder beside this file with the settings of the app's own build. */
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
