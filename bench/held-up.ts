// Somebody reads the records of a clinic that has grown for years: how long can the platform answer nobody else meanwhile?
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Browser } from "playwright";
import { createPlatform, type RunningPlatform } from "../platform/create-platform.ts";
import { startSession } from "../platform/hosted-auth/sessions.ts";
import { seats } from "../platform/seed/people.ts";
import { growClinic } from "./grown-clinic.ts";
import { FELT } from "./main-thread.ts";
import type { Measured } from "./rows.ts";

const DAY_MS = 86_400_000;

/** All that a screen reads of the whole clinic, and what a patient's chart reads. */
export function readsOf(patientId: string): string[] {
  const [monthAgo, today, tomorrow, inAMonth] = [-30, 0, 1, 30].map((days) =>
    new Date(Date.now() + days * DAY_MS).toISOString(),
  );
  return [
    ...["session", "staff", "notifications", "highlights", "annotations", "comms", "queries"],
    ...["patients", "patients?q=ع", "patients?q=0770", "activity", "activity?offset=150000"],
    ...["reservations", `reservations?from=${monthAgo}&to=${inAMonth}`, `reservations?from=${today}`],
    ...[
      `reservations?from=${today}&to=${tomorrow}`,
      "reservations?count=requested",
      "reservations?ref=none",
      `reservations?patientId=${patientId}`,
    ],
    ...["invoices", "invoices?q=زينب", "invoices?status=open", "invoices?offset=150000"],
    ...["analytics?range=12m", "analytics/bundle?range=6m", "analytics/billing/items?range=12m"],
    ...[`analytics/billing/patient?patient=${patientId}`, "whatsapp/usage?period=all", "storage-usage"],
    ...["", "/visits", "/mx", "/invoices", "/annotations", "/queries", "/media", "/patient-view"].map(
      (records) => `patients/${patientId}${records}`,
    ),
  ];
}

/** The longest of all these reads. */
export async function holdUpOthers(browser: Browser): Promise<Measured> {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-grown-"));
  const running = createPlatform({ dataFolder });
  try {
    const patientId = growClinic(running.platform);
    const times = await timeReads(browser, running, readsOf(patientId));
    return { floor: FELT, measured: Math.max(...times.values()) };
  } finally {
    await running.close();
    rmSync(dataFolder, { recursive: true });
  }
}

/** Reads as the clinic's owner. The page is another process, so its work doesn't count. */
export async function timeReads(
  browser: Browser,
  { platform, listen }: RunningPlatform,
  reads: string[],
): Promise<Map<string, number>> {
  const { access_token } = startSession(platform, seats.owner.userId, "aal2");
  const context = await browser.newContext({ extraHTTPHeaders: { authorization: `Bearer ${access_token}` } });
  const page = await context.newPage();
  await page.goto(`${(await listen()).url}/api/staff/session`);
  const times = new Map<string, number>();
  for (const read of reads) {
    const turns = watchTurns();
    const status = await page.evaluate(async (path) => {
      const answer = await fetch(path);
      await answer.arrayBuffer();
      return answer.status;
    }, `/api/staff/${read}`);
    if (status !== 200) throw new Error(`${read} is answered with ${status}`);
    times.set(read, turns.longest());
  }
  await context.close();
  return times;
}

/**
 * The longest time that this thread worked before it turned to the next request, in ms of processor time, because the clock
 * also counts what else the machine does.
 */
function watchTurns() {
  let before = workedSoFar();
  let longest = 0;
  let isOver = false;
  const turn = () => {
    const now = workedSoFar();
    longest = Math.max(longest, now - before);
    before = now;
    if (!isOver) setImmediate(turn);
  };
  setImmediate(turn);
  return {
    longest: () => {
      isOver = true;
      return longest;
    },
  };
}

function workedSoFar(): number {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
}
