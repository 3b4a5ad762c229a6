// What somebody still sees on their device in the evening, after everything was to be sent.
import type { Locator, Page } from "@playwright/test";
import type { Invoice } from "../../src/data/records/billing.ts";
import { fmtExactMoney, fmtIqd } from "../../src/data/tables/money.ts";
import { balanceOf } from "../../src/data/tables/settlement.ts";
import type { Clinic, Person } from "../clinic.ts";
import { pressed } from "./act.ts";
import { bill, invoiceOf, payments } from "./acts.ts";
import type { Device } from "./device.ts";
import { ASIDE, goTo, isOut, pressIfThere } from "./on-page.ts";
import type { PatientHere } from "./world.ts";

const syncStatus = (page: Page) => page.locator("[data-sync-status]");

export const shownSyncStatus = async (page: Page) => (await syncStatus(page).allInnerTexts()).join();

/** The page says that it can't store anything on this device. It may go on saying so for a while after that is over. */
export const isStoreBlocked = async (page: Page) => (await page.locator("[data-store-degraded]").count()) > 0;

/** Whether the page says that the clinic has everything. */
export const isAllSent = async (page: Page): Promise<boolean> =>
  (await syncStatus(page).and(page.locator("[data-sync-queued='0'][data-sync-syncing='0']")).count()) > 0 &&
  !(await isStoreBlocked(page));

/** Waits for that, or until the session is over. */
export async function waitUntilSent(device: Device, page: Page): Promise<boolean> {
  // A page that reads something notices that its session is over.
  await goTo(page, "/app/reservations");
  await device.until(
    async () => isOut(page) || (await page.locator("[data-role=res-day-item]").count()) > 0,
    25,
  );
  await goTo(page, ASIDE);
  const isThere = async () => isOut(page) || (await syncStatus(page).count()) > 0;
  // The workspace may have given up while the sign-in service was away.
  if (!(await device.until(isThere, 60))) await page.reload();
  // A page that has just been opened doesn't know yet what waits.
  await device.live(25_000);
  return device.until(async () => isOut(page) || (await isAllSent(page)), 900);
}

/** What the app says that somebody must look at. */
export async function openAttention(device: Device, page: Page): Promise<Locator> {
  const entries = page.locator("[data-sync-attention-item]");
  const isListed = async () => {
    await pressIfThere(page.locator("[data-sync-chip][aria-expanded=false]"));
    return (await syncStatus(page).getAttribute("data-sync-attention")) === `${await entries.count()}`;
  };
  await device.until(isListed, 25);
  return entries;
}

/**
 * What the app gave up because the clinic had been in trouble for minutes. It isn't lost: people press a button to send it
 * again, the oldest first. Answers how many there were.
 */
export async function sendGivenUp(device: Device, page: Page): Promise<number> {
  const entries = await openAttention(device, page);
  const givenUp = entries.filter({ hasText: "تعذّر الإرسال بعد محاولات متكررة" });
  const count = await givenUp.count();
  for (let left = count - 1; left >= 0; left--) {
    await pressed(givenUp.last(), "إعادة المحاولة").dispatchEvent("click");
    await device.until(async () => (await givenUp.count()) <= left, 25);
  }
  if (count) await device.until(() => isAllSent(page), 900);
  return count;
}

/** Everybody must see the same sums as the clinic: in the ledger, on the invoice, and on the badge of what is owed. */
export async function wrongSums(
  device: Device,
  page: Page,
  { clinic, person, patients }: { clinic: Clinic; person: Person; patients: PatientHere[] },
): Promise<string[]> {
  const faults: string[] = [];
  for (const patient of patients) {
    const { id, name, visit } = patient;
    if (!visit) continue;
    const invoice = invoiceOf(page, patient);
    const shown = async () => {
      const folded = payments(invoice).and(page.locator("[aria-expanded=false]"));
      if (await folded.isVisible()) await folded.dispatchEvent("click");
      const ledger = await invoice.locator("[data-role=mx-visit-total]").allInnerTexts();
      const paid = await invoice.locator("[data-inv-pay-cell] dd").allInnerTexts();
      const badge = page.locator("[data-fin-patient-header] [data-role=billing-balance-badge]");
      return [...ledger, ...paid, ...(await badge.locator("[dir]").allInnerTexts())].join(", ");
    };
    const right = async () => {
      const { invoices }: { invoices: Invoice[] } = await clinic.ask(
        person,
        "GET",
        `/patients/${id}/invoices`,
      );
      const {
        totalIqd = 0,
        paidIqd,
        remainingIqd,
      } = invoices.find(({ visitId }) => visitId === visit.id) ?? {};
      const amounts = [totalIqd, paidIqd, remainingIqd, balanceOf(invoices).owedIqd];
      return [fmtExactMoney("ar", totalIqd / 1000), ...amounts.map((amount) => fmtIqd(amount, true))].join(
        ", ",
      );
    };
    const isRight = async () => {
      await goTo(page, ASIDE);
      await device.until(async () => !(await invoice.isVisible()), 25);
      await goTo(page, bill(patient));
      return device.until(async () => (await shown()) === (await right()), 60);
    };
    // A colleague's change may have arrived while they looked.
    if (!((await isRight()) || (await isRight()))) {
      faults.push(
        `WRONG SUMS: ${person} at the ${device.name} sees ${await shown()} on the bill of ${name}, not ${await right()}`,
      );
    }
  }
  return faults;
}
