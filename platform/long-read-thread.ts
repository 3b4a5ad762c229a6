// A thread on which long reads are answered: by the areas' own routes, with the same checks, over a store that only reads.
import { parentPort } from "node:worker_threads";
import { Hono } from "hono";
import { analytics } from "./areas/analytics/analytics.ts";
import { invoices } from "./areas/billing/invoices.ts";
import { bookings } from "./areas/bookings/bookings.ts";
import { notes } from "./areas/chart/notes.ts";
import { messages } from "./areas/messages/messages.ts";
import { patientQueries } from "./areas/messages/patient-queries.ts";
import { patients } from "./areas/patients/patients.ts";
import { activityLog } from "./areas/staff/activity-log.ts";
import { Clock } from "./core/clock.ts";
import { Files } from "./core/files.ts";
import type { LongRead, ReadAnswer } from "./core/long-reads.ts";
import type { Platform, PlatformSettings } from "./core/platform.ts";
import { Refusal } from "./core/refusal.ts";
import { Store, storeFile } from "./core/store.ts";
import { shortenAnswer } from "./short-answers.ts";

/** Those with long reads. All areas together take a second to load. */
const areas = [patients, notes, invoices, bookings, messages, patientQueries, analytics, activityLog];

const clock = new Clock();
let app: Hono | undefined;

parentPort?.on("message", async ({ url, headers, settings, now }: LongRead) => {
  app ??= open(settings);
  clock.set(now);
  const request = new Request(url, { headers });
  const answer = await shortenAnswer(request, await app.fetch(request));
  const read: ReadAnswer = {
    status: answer.status,
    headers: [...answer.headers],
    body: await answer.arrayBuffer(),
  };
  parentPort?.postMessage(read, [read.body]);
});

function open(settings: PlatformSettings): Hono {
  const { dataFolder } = settings;
  if (!dataFolder) throw new Error("another thread can't reach a store in memory");
  const store = new Store(storeFile(dataFolder), { readOnly: true });
  const files = new Files(dataFolder);
  const closing = new AbortController().signal;
  const platform: Platform = { store, files, clock, closing, settings, webPush: null, longReads: null };
  const routes = new Hono();
  for (const area of areas) area.routes?.(routes, platform);
  // What is thrown here ends the thread, and the request is answered as failed.
  routes.notFound(({ req }) => {
    throw new Error(`no area of this thread answers ${req.path}`);
  });
  routes.onError((error) => {
    if (error instanceof Refusal) return error.answer();
    throw error;
  });
  return routes;
}
