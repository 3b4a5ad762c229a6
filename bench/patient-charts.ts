// A dentist opens one patient after another: how soon can the history be read, and does the page grow with each?
import type { Browser, CDPSession, Page } from "playwright";
import { asSlowPhone } from "./page-load.ts";
import type { Site } from "./site.ts";
import { inWorkspace, untilFetched } from "./workspace-page.ts";

/** A chart that was opened before is on the device already, so every round has a new patient. */
let rounds = 0;

const HISTORY = { chiefComplaint: "ألم في الضرس", presentIllness: "منذ أسبوع", drugAllergy: "بنسلين" };

/**
 * From the press on a patient in the list until name, allergies and history can be read, on a slow phone. The floor is
 * one bare request for the patient.
 */
export const openChart = (browser: Browser, site: Site) =>
  inWorkspace(browser, site.pages, "/app/profiles", async (page, devtools) => {
    const name = `زينب ${++rounds}`;
    const id = await addPatient(page, name);
    await page.goto(`${site.pages}/app/profiles`, { waitUntil: "networkidle" });
    await untilFetched(page, "PatientProfile");
    await asSlowPhone(devtools);
    return page.evaluate(
      async ([id, name]) => {
        const bare = performance.now();
        await (await fetch(`/api/staff/patients/${id}`)).json();
        const floor = performance.now() - bare;

        const start = performance.now();
        const rows = [...document.querySelectorAll<HTMLElement>("[data-role=profiles-list] button")];
        rows.find((row) => row.textContent?.includes(name))?.click();
        const readable = [name, "بنسلين", "منذ أسبوع"];
        const shown = () => document.querySelector("[data-role=profile-root]")?.textContent ?? "";
        while (!readable.every((text) => shown().includes(text))) await new Promise(requestAnimationFrame);
        return { floor, measured: performance.now() - start };
      },
      [id, name] as const,
    );
  });

const FEW = 10;
const MANY = 100;

/** In MB, after 100 charts. The floor is the same after 10. */
export const chartsInMemory = (browser: Browser, site: Site) =>
  inWorkspace(browser, site.pages, "/app/profiles", async (page, devtools) => {
    const names = Array.from({ length: MANY }, (_, number) => `مريض رقم ${number}`);
    const ids: string[] = [];
    for (const name of names) ids.push(await addPatient(page, name));
    await page.goto(`${site.pages}/app/profiles`, { waitUntil: "networkidle" });
    const used: Record<number, number> = {};
    for (const [at, id] of ids.entries()) {
      await page.evaluate((id) => history.pushState(null, "", `/app/profiles?id=${id}`), id);
      const chart = page.locator("[data-role=profile-root]", { hasText: names[at] });
      await chart.locator("[data-role=profile-workspace]:not([data-loading])").waitFor();
      used[at + 1] = at + 1 === FEW || at + 1 === MANY ? await memoryOf(devtools) : 0;
    }
    return { floor: used[FEW] ?? 0, measured: used[MANY] ?? 0 };
  });

/** Answers the id. */
const addPatient = (page: Page, fullName: string): Promise<string> =>
  page.evaluate(
    async (body) => {
      const request = { method: "POST", headers: { "content-type": "application/json" }, body };
      return (await (await fetch("/api/staff/patients", request)).json()).id;
    },
    JSON.stringify({ fullName, sex: "female", ...HISTORY }),
  );

async function memoryOf(devtools: CDPSession): Promise<number> {
  await devtools.send("HeapProfiler.collectGarbage");
  const { usedSize } = await devtools.send("Runtime.getHeapUsage");
  return usedSize / 1e6;
}
