// What journeys do on the plain page of the clinic's records, and to the network around it.
import type { BrowserContext, Page } from "@playwright/test";
import { type Clinic, expect, type Person, signIn } from "./clinic.ts";

export async function openRecords(page: Page, person: Person, origin?: string): Promise<void> {
  await signIn(page, person, origin);
  await page.goto(`${origin ?? ""}/app/records`);
  await expect(connection(page)).toHaveText("متصل");
}

/** Whether the server answers, and what waits for it. */
export const connection = (page: Page) => page.locator("[data-connectivity]");

/** The device gets its copy of the session, without which nobody can work here offline, a moment after the page shows. */
export async function sessionIsKept(page: Page): Promise<void> {
  const countSessions = () =>
    page.evaluate(() => {
      const { c, u } = JSON.parse(localStorage.getItem("tvr.offline.scope") ?? "{}");
      return new Promise<number>((resolve) => {
        const opening = indexedDB.open(`tvr-${c}-${u}`);
        // the page itself makes the database
        opening.onupgradeneeded = () => opening.transaction?.abort();
        opening.onerror = () => resolve(0);
        opening.onsuccess = () => {
          const sessions = opening.result
            .transaction("cache")
            .objectStore("cache")
            .index("g")
            .count("getSession");
          opening.result.close();
          sessions.onsuccess = () => resolve(sessions.result);
        };
      });
    });
  await expect.poll(countSessions).toBe(1);
}

/** A page whose writes were not answered is patient: it may pause for more than a minute before it sends them again. */
export const everythingIsSent = (page: Page) =>
  expect(connection(page)).toHaveText("متصل", { timeout: 90_000 });

export const attention = (page: Page) => page.getByRole("heading", { name: "تحتاج انتباهك" });

export async function openFile(page: Page, name: string): Promise<void> {
  await page.getByRole("link", { name: "المرضى", exact: true }).click();
  await page.getByLabel("بحث بالاسم أو رقم الهاتف").fill(name);
  await page.getByRole("link", { name }).click();
  await expect(page.getByRole("heading", { name })).toBeVisible();
}

/** Ends on the new patient's file. */
export async function addPatient(page: Page, name: string, phone = ""): Promise<void> {
  await page.getByRole("link", { name: "المرضى", exact: true }).click();
  await page.getByLabel("الاسم الكامل").fill(name);
  await page.getByLabel("رقم الهاتف", { exact: true }).fill(phone);
  await page.getByRole("button", { name: "إضافة المريض" }).click();
  await expect(page.getByRole("heading", { name })).toBeVisible();
}

export async function addNote(page: Page, text: string): Promise<void> {
  await page.getByLabel("ملاحظة جديدة").fill(text);
  await page.getByRole("button", { name: "إضافة الملاحظة" }).click();
  await expect(page.getByRole("list", { name: "الملاحظات" }).getByText(text)).toHaveCount(1);
}

export async function markTooth(
  page: Page,
  tooth: string,
  status: "سليم" | "متابعة" | "مشكلة",
): Promise<void> {
  await page.getByRole("button", { name: `السن ${tooth}:` }).click();
  await page.getByRole("button", { name: status, exact: true }).click();
  await expect(page.getByRole("button", { name: `السن ${tooth}: ${status}` })).toBeVisible();
}

export async function pay(page: Page, dinars: number): Promise<void> {
  const invoice = page.getByRole("article", { name: "فاتورة" });
  const form = invoice.locator("details");
  if ((await form.getAttribute("open")) === null) await form.locator("summary").click();
  await form.getByLabel("المبلغ بالدينار").fill(String(dinars));
  await form.getByRole("button", { name: "تسجيل" }).click();
}

/** A patient with one visit that costs 50,000 dinars. */
export async function patientWhoOwes(
  clinic: Clinic,
  fullNameAr: string,
): Promise<{ id: string; visitId: string }> {
  const { id } = await clinic.ask("dentist", "POST", "/patients", { fullName: fullNameAr, sex: "female" });
  const visit = { visitType: "new_category", chiefComplaint: "حشوة" };
  const { id: visitId } = await clinic.ask("dentist", "POST", `/patients/${id}/visits`, visit);
  await clinic.ask("dentist", "POST", `/visits/${visitId}/mx`, { kind: "procedure", name: "حشوة", cost: 50 });
  return { id, visitId };
}

const SERVICES = /\/(api|hosted-auth)\//;

/** The pages stay, as they do in an installed app. Nobody else answers. */
export async function cutNetwork(context: BrowserContext): Promise<void> {
  await context.route(SERVICES, (route) => route.abort("internetdisconnected"));
}

export async function joinNetwork(context: BrowserContext): Promise<void> {
  await context.unroute(SERVICES);
  // the browser tells every page that there is a network again
  await context.setOffline(true);
  await context.setOffline(false);
}

/** Writes that reached the server from a page, in their order: method and path below /api/staff, and the answer. */
export async function writesOf(clinic: Clinic, from = 0): Promise<string[]> {
  const requests = (await clinic.requests("/api/staff/")).slice(from);
  return requests
    .filter(({ method }) => !["GET", "OPTIONS"].includes(method))
    .map(({ method, path, status }) => `${method} ${path.replace("/api/staff", "")} ${status}`);
}

/** Shows what the staff's data source answers to a call without arguments; answers that text. */
export async function readAnswer(page: Page, method: string): Promise<string> {
  await page.getByRole("link", { name: "أي عملية" }).click();
  await page.getByLabel("العملية", { exact: true }).selectOption(method);
  await page.getByRole("button", { name: "تنفيذ" }).click();
  return page.getByRole("region", { name: "النتيجة" }).locator("pre").innerText();
}
