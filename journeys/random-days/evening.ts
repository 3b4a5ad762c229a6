// What somebody still sees on their device in the evening, after everything was to be sent.
import type { Page } from "@playwright/test";
import type { Invoice } from "../../src/data/records/billing.ts";
import { fmtQty, iqdUnit } from "../../src/data/tables/money.ts";
import type { Clinic, Person } from "../clinic.ts";
import type { Device } from "./device.ts";
import { goTo, isOut } from "./on-page.ts";
import type { PatientHere } from "./world.ts";

const connection = (page: Page) => page.locator("[data-connectivity]");

export const shownConnection = async (page: Page) => (await connection(page).allInnerTexts()).join();

/** The page says that it can't store anything on this device. It may go on saying so for a while after that is over. */
export const isStoreBlocked = async (page: Page) =>
  (await page
    .getByRole("region", { name: /متصل|اتصال/ })
    .getByRole("alert")
    .count()) > 0;

/** Whether the page says that the clinic has everything. */
export const isAllSent = async (page: Page): Promise<boolean> =>
  /^(?!.*(بانتظار|جارٍ))./.test(await shownConnection(page)) && !(await isStoreBlocked(page));

/** Waits for that, or until the session is over. */
export async function waitUntilSent(device: Device, page: Page): Promise<boolean> {
  // A page that reads something notices that its session is over.
  await goTo(page, "/app/records?part=bookings");
  const hasConnection = async () => isOut(page) || (await connection(page).count()) > 0;
  // The screen may have given up while the sign-in service was away.
  if (!(await device.until(hasConnection, 60))) await page.reload();
  // A page that has just been opened doesn't know yet what waits.
  await device.live(25_000);
  return device.until(async () => isOut(page) || (await isAllSent(page)), 900);
}

/** Everybody must see the same sums as the clinic. */
export async function wrongSums(
  device: Device,
  page: Page,
  { clinic, person, patients }: { clinic: Clinic; person: Person; patients: PatientHere[] },
): Promise<string[]> {
  const faults: string[] = [];
  for (const { id, name, visit } of patients) {
    if (!visit) continue;
    await goTo(page, `/app/records?patient=${id}`);
    const sums = page.getByRole("article", { name: `فاتورة ${visit.invoice}` }).locator("dd");
    const shown = async () => (await sums.allInnerTexts()).join(", ");
    const right = async () => {
      const { invoices } = await clinic.ask(person, "GET", `/patients/${id}/invoices`);
      const { totalIqd, paidIqd, remainingIqd } = invoices.find(
        (invoice: Invoice) => invoice.visitId === visit.id,
      );
      const amounts = [totalIqd, paidIqd, remainingIqd];
      return amounts.map((amount) => `${fmtQty(amount, true)} ${iqdUnit(true)}`).join(", ");
    };
    if (!(await device.until(async () => (await shown()) === (await right()), 60))) {
      faults.push(
        `WRONG SUMS: ${person} at the ${device.name} sees ${await shown()} on the invoice of ${name}, not ${await right()}`,
      );
    }
  }
  return faults;
}
