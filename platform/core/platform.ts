// What every part of the platform is handed: one store, one clock, the settings of this run.
import type { Hono } from "hono";
import type { Id } from "../../src/data/records/session.ts";
import type { Clock } from "./clock.ts";
import type { Files } from "./files.ts";
import type { LongReads } from "./long-reads.ts";
import type { Store } from "./store.ts";
import type { WebPush } from "./web-push.ts";

export type Platform = {
  store: Store;
  /** The bytes of uploaded files. */
  files: Files;
  clock: Clock;
  /** Null sends no alerts to browsers. */
  webPush: WebPush | null;
  /** Null where all reads are answered on this thread: in memory, and on the threads of long reads themselves. */
  longReads: LongReads | null;
  /** Aborted when the platform closes: long work that nobody waits for ends at once. */
  closing: AbortSignal;
  settings: PlatformSettings;
  /** Where it listens; none before that. */
  port?: number;
};

export type PlatformSettings = {
  /** Address to listen on. */
  host: string;
  /** Folder of the database and of uploaded files; null keeps everything in memory, where films don't become smaller. */
  dataFolder: string | null;
  /** Folder of the built pages; null serves none. */
  pagesFolder: string | null;
  /** Origins beside the server's own that the pages were built to use: of the API, the sign-in service, the captcha. */
  pageServices: string[];
  /** Folder of the installed apps' published versions; without one there is a stand-in. */
  releasesFolder: string | null;
  /** Origins beside the server's own whose pages may call the API: behind a proxy, and in the installed apps. */
  pageOrigins: string[];
  /** Clinics whose site and portal have an address of their own, by their ids: "https://second.example". */
  clinicAddresses: Record<Id, string>;
  /** Addresses of the proxies through which requests come here. They are believed when they name the client's address. */
  proxies: string[];
  /** Lets people at this machine sign in without a password, through a page that stands in for Google's. */
  googleStandIn: boolean;
  /** Package id of the phone app: its sign-in returns to `<id>://auth/callback`. */
  phoneAppId: string;
  /** The clinic whose public site and portal are shown on hosts that belong to no clinic. */
  siteClinicId: string;
  /** The password of the demonstration accounts; null draws one for each at first start. */
  demoPassword: string | null;
  /** Those that this start has drawn, by account. They are shown once. */
  drawnPasswords: Record<Id, string>;
  /** Authenticator key (Base32) of the demonstration account with a second factor; null draws one at first start. */
  demoTotpKey: string | null;
  /** An instant at which the clock starts, so that tests run on a known day; null is the present. */
  startAt: string | null;
  /** Opens the `/__test` switches. */
  testSwitches: boolean;
  rateLimits: boolean;
  /** Refuses password resets without a captcha token. Nobody here can tell a real token from a made-up one. */
  insistOnCaptcha: boolean;
  /** False answers 501 to every upload. */
  fileStorage: boolean;
  /** "absolute" gives pages at this machine signed addresses on another origin, "api" gives paths under `/api/`. */
  uploadAddresses: "absolute" | "api";
  /** How much room the files of one clinic may take; infinite for all that the disk has. */
  storageQuotaBytes: number;
  /** The private key with which alerts are sent to browsers; null sends none. */
  webPushKey: string | null;
  /** Origin of a push service that may be on this machine, for tests. All others must be outside. */
  pushServiceHere: string | null;
};

/** One subject of the platform: its tables and routes stand in one file under `areas/`, named in `all-areas.ts`. */
export type Area = {
  name: string;
  /**
   * `create table if not exists …`, run at every start. New columns are added to an old store, too. Columns have the
   * names of the record's fields, so a row is a record.
   */
  tables?: string;
  /** Selects as `key` the files that are finished once the records that name them are stored. */
  recordedFiles?: string;
  /** Writes demonstration records. Runs once in a store, in the order of the list. */
  seed?(platform: Platform): void;
  routes?(app: Hono, platform: Platform): void;
  /** Deletes what has had its time, of all clinics. Runs at every start and then every hour. */
  tidyUp?(platform: Platform): void;
  /** Renews what changes with the days. Runs for each clinic by itself, at every start and then every hour. */
  everyHour?(platform: Platform, clinicId: string): void;
  /** For what is due at a clinic at a certain time. Runs for each clinic by itself, at every start and then every minute. */
  everyMinute?(platform: Platform, clinicId: string): void;
};
