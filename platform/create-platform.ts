// Puts the platform together: the store with the tables of all areas, the demonstration clinic in a new store,
// and the application that answers.
import { allAreas } from "./all-areas.ts";
import { makeApplication } from "./application.ts";
import { clinicValuesTable } from "./core/clinic-values.ts";
import { Clock } from "./core/clock.ts";
import { prepareDataFolder } from "./core/data-folder.ts";
import { Files } from "./core/files.ts";
import { LongReads } from "./core/long-reads.ts";
import { outboxTable } from "./core/outbox.ts";
import type { Area, Platform, PlatformSettings } from "./core/platform.ts";
import { clientRefTable } from "./core/route.ts";
import { Store, storeFile } from "./core/store.ts";
import { WebPush } from "./core/web-push.ts";
import { isTotpSecret, newTotpSecret } from "./hosted-auth/totp.ts";
import { type Address, listen, makeServer, stopListening } from "./server.ts";
import { defaultSettings, StartProblem } from "./settings.ts";
import { TestSwitches } from "./test-switches.ts";

const MINUTE = 60 * 1000;
const TIDIED_EVERY_MS = 60 * MINUTE;

export type RunningPlatform = {
  platform: Platform;
  /** The demonstration clinic has just been made. Its passwords and authenticator key are in the settings. */
  isFirstStart: boolean;
  /** Answers without a port. Rejects where the connection would break. */
  fetch(request: Request): Promise<Response>;
  /** On a free port unless told otherwise. */
  listen(port?: number): Promise<Address>;
  /** It does this by itself every hour. */
  tidyUp(): void;
  /** And this every minute. */
  doWhatIsDue(): void;
  close(): Promise<void>;
};

export function createPlatform(given: Partial<PlatformSettings> = {}, areas = allAreas): RunningPlatform {
  const settings = structuredClone({ ...defaultSettings, ...given });
  const { dataFolder } = settings;
  if (dataFolder) prepareDataFolder(dataFolder);
  const files = new Files(dataFolder);
  const closing = new AbortController();
  const platform: Platform = {
    store: new Store(dataFolder ? storeFile(dataFolder) : ":memory:", {
      beforeCommit: () => files.flushFolders(),
    }),
    files,
    clock: new Clock(),
    webPush: settings.webPushKey ? new WebPush(settings.webPushKey, settings.pushServiceHere) : null,
    // Another thread can't reach what is only in this one's memory.
    longReads: dataFolder ? new LongReads(new URL("./long-read-thread.ts", import.meta.url)) : null,
    closing: closing.signal,
    settings,
  };
  const isFirstStart = prepareStore(platform, areas);
  settleUnfinished(platform, areas);
  const tidyUp = () => tidyAreas(platform, areas);
  tidyUp();
  const doWhatIsDue = () => inEachClinic(platform, areas, "everyMinute");
  doWhatIsDue();
  const timers = [setInterval(tidyUp, TIDIED_EVERY_MS), setInterval(doWhatIsDue, MINUTE)];
  for (const timer of timers) timer.unref();
  const switches = settings.testSwitches
    ? new TestSwitches(platform, () => startAfresh(platform, areas), doWhatIsDue)
    : null;
  const application = makeApplication(platform, areas, switches);
  const answer = async (request: Request) => application.fetch(request);
  const server = makeServer(settings, answer);
  return {
    platform,
    isFirstStart,
    fetch: answer,
    listen: async (port = 0) => {
      const address = await listen(server, port, settings.host);
      platform.port = address.port;
      return address;
    },
    tidyUp,
    doWhatIsDue,
    close: async () => {
      closing.abort();
      await stopListening(server);
      for (const timer of timers) clearInterval(timer);
      await platform.longReads?.end();
      platform.store.close();
    },
  };
}

/** Answers whether the store is new. */
function prepareStore(platform: Platform, areas: Area[]): boolean {
  const { store } = platform;
  store.define(
    `create table if not exists seededAreas (name text primary key); ${clientRefTable} ${clinicValuesTable} ${outboxTable}`,
  );
  for (const area of areas) store.define(area.tables ?? "");
  setClock(platform);
  return store.transaction(() => seedNewAreas(platform, areas));
}

/**
 * Deletes the files that the last run left unfinished. If it was killed right after it had stored the records that name
 * them, they are finished now.
 */
function settleUnfinished({ store, files }: Platform, areas: Area[]): void {
  const left = files.unfinishedKeys();
  if (left.length === 0) return;
  const recorded = store.all<{ key: string }>(
    `select key from (${areas.flatMap(({ recordedFiles }) => recordedFiles ?? []).join(" union all ")})
     where key in (select value from json_each(?))`,
    JSON.stringify(left),
  );
  for (const { key } of recorded) files.finish(key);
  files.removeAllUnfinished();
}

function tidyAreas(platform: Platform, areas: Area[]): void {
  inBackground(() => {
    platform.store.transaction(() => {
      for (const area of areas) area.tidyUp?.(platform);
    });
    platform.store.refreshStatistics();
  });
  inEachClinic(platform, areas, "everyHour");
}

/** Each clinic has a transaction of its own: what fails in one holds up no other. */
function inEachClinic(platform: Platform, areas: Area[], work: "everyHour" | "everyMinute"): void {
  const { store } = platform;
  inBackground(() => {
    for (const area of areas.filter((area) => area[work])) {
      for (const { id } of store.all<{ id: string }>("select id from clinics")) {
        inBackground(() => store.transaction(() => area[work]?.(platform, id)));
      }
    }
  });
}

/** With no room left on the disk this fails, but the clinic can still read everything. */
function inBackground(work: () => void): void {
  try {
    work();
  } catch (error) {
    console.error(error);
  }
}

function startAfresh(platform: Platform, areas: Area[]): void {
  setClock(platform);
  platform.files.clear();
  platform.store.startAfresh(() => seedNewAreas(platform, areas));
}

function setClock({ clock, settings }: Platform): void {
  if (settings.startAt) clock.set(Date.parse(settings.startAt));
  else clock.reset();
}

/** Writes the demonstration records of areas that are new to this store. Answers whether the store itself is new. */
function seedNewAreas(platform: Platform, areas: Area[]): boolean {
  const { store, settings } = platform;
  const seeded = store.all<{ name: string }>("select name from seededAreas").map((area) => area.name);
  const isNew = seeded.length === 0;
  if (isNew) {
    settings.demoTotpKey ??= newTotpSecret();
    if (!isTotpSecret(settings.demoTotpKey)) {
      throw new StartProblem(
        "TAVRIN_DEMO_TOTP_KEY must be Base32: only capital letters and the digits 2 to 7.",
      );
    }
  }
  for (const area of areas.filter(({ name }) => !seeded.includes(name))) {
    area.seed?.(platform);
    store.run("insert into seededAreas values (?)", area.name);
  }
  return isNew;
}
