// Puts the platform together: the store with the tables of all areas, the demonstration clinic in a new store,
// and the application that answers.
import { makeApplication } from "./application.ts";
import { alerts } from "./areas/alerts/alerts.ts";
import { patientAlerts } from "./areas/alerts/patient-alerts.ts";
import { push } from "./areas/alerts/push.ts";
import { analytics } from "./areas/analytics/analytics.ts";
import { billingSettings } from "./areas/billing/billing-settings.ts";
import { invoiceDocuments } from "./areas/billing/documents/documents.ts";
import { invoiceTemplate } from "./areas/billing/documents/invoice-template.ts";
import { invoices } from "./areas/billing/invoices.ts";
import { ledger } from "./areas/billing/ledger.ts";
import { priceList } from "./areas/billing/price-list.ts";
import { arrivals } from "./areas/bookings/arrivals.ts";
import { bookingDecisions } from "./areas/bookings/booking-decisions.ts";
import { bookingHours } from "./areas/bookings/booking-hours.ts";
import { bookings } from "./areas/bookings/bookings.ts";
import { noShows } from "./areas/bookings/no-shows.ts";
import { visitReminders } from "./areas/bookings/reminders.ts";
import { staffSlots } from "./areas/bookings/staff-slots.ts";
import { websiteReviews } from "./areas/bookings/website-reviews.ts";
import { advice } from "./areas/chart/advice.ts";
import { notes } from "./areas/chart/notes.ts";
import { plan } from "./areas/chart/plan.ts";
import { prescriptions } from "./areas/chart/prescriptions.ts";
import { sectionLabels } from "./areas/chart/section-labels.ts";
import { teeth } from "./areas/chart/teeth.ts";
import { visits } from "./areas/chart/visits.ts";
import { clinicLogo } from "./areas/clinic/clinic-logo.ts";
import { printHeader } from "./areas/clinic/print-header.ts";
import { rooms } from "./areas/clinic/rooms.ts";
import { stock } from "./areas/clinic/stock.ts";
import { exports } from "./areas/exports/exports.ts";
import { restore } from "./areas/exports/restore.ts";
import { releases } from "./areas/installed-apps/releases.ts";
import { media } from "./areas/media/media.ts";
import { mediaMarks } from "./areas/media/media-marks.ts";
import { progress } from "./areas/media/progress.ts";
import { sharedMedia } from "./areas/media/shared-media.ts";
import { messages } from "./areas/messages/messages.ts";
import { patientQueries } from "./areas/messages/patient-queries.ts";
import { phoneMessages } from "./areas/messages/phone-messages.ts";
import { operatorConsole } from "./areas/operator/console.ts";
import { portalPreview } from "./areas/operator/portal-preview.ts";
import { siteThemes } from "./areas/operator/site-theme.ts";
import { operatorSwitch } from "./areas/operator/switch.ts";
import { patientFilters } from "./areas/patients/patient-filters.ts";
import { patients } from "./areas/patients/patients.ts";
import { profileDocument } from "./areas/patients/profile-document/profile-document.ts";
import { portalAccountDeletion } from "./areas/portal/account-deletion.ts";
import { portalAccounts } from "./areas/portal/accounts.ts";
import { portalFiles } from "./areas/portal/files.ts";
import { portalGuidance } from "./areas/portal/guidance.ts";
import { portalMessages } from "./areas/portal/messages.ts";
import { patientView } from "./areas/portal/patient-view.ts";
import { portalSignIn } from "./areas/portal/sign-in.ts";
import { usernameRequests } from "./areas/portal/username-requests.ts";
import { portalVisits } from "./areas/portal/visits.ts";
import { siteBrand } from "./areas/site/brand.ts";
import { siteContent } from "./areas/site/content.ts";
import { contentAdmins } from "./areas/site/content-admins.ts";
import { publicSite } from "./areas/site/public-site.ts";
import { siteMedia } from "./areas/site/site-media.ts";
import { sitePages } from "./areas/site/site-pages.ts";
import { versionHistory } from "./areas/site/version-history.ts";
import { accountDeletion } from "./areas/staff/account-deletion.ts";
import { activity } from "./areas/staff/activity.ts";
import { activityLog } from "./areas/staff/activity-log.ts";
import { consent } from "./areas/staff/consent.ts";
import { highlights } from "./areas/staff/highlights.ts";
import { ownEmail } from "./areas/staff/own-email.ts";
import { ownPhoto } from "./areas/staff/own-photo.ts";
import { passwordRequests, withdrawRequest } from "./areas/staff/password-requests.ts";
import { seatAdministration } from "./areas/staff/seats.ts";
import { staff } from "./areas/staff/staff.ts";
import { clinicValuesTable } from "./core/clinic-values.ts";
import { Clock } from "./core/clock.ts";
import { prepareDataFolder } from "./core/data-folder.ts";
import { Files } from "./core/files.ts";
import { LongReads } from "./core/long-reads.ts";
import { outboxTable } from "./core/outbox.ts";
import type { Area, Platform, PlatformSettings } from "./core/platform.ts";
import { clientRefTable } from "./core/route.ts";
import { Store, storeFile } from "./core/store.ts";
import { uploads } from "./core/uploads.ts";
import { WebPush } from "./core/web-push.ts";
import { hostedAuth } from "./hosted-auth/service.ts";
import { newTotpSecret } from "./hosted-auth/totp.ts";
import { drawPassword } from "./identity/passwords.ts";
import { demonstration } from "./seed/demonstration.ts";
import { seedPeople } from "./seed/people.ts";
import { type Address, listen, makeServer, stopListening } from "./server.ts";
import { defaultSettings } from "./settings.ts";
import { TestSwitches } from "./test-switches.ts";

/** Tables, demonstration records and routes come in this order: an area stands after those it needs. */
export const allAreas: Area[] = [
  hostedAuth(withdrawRequest),
  uploads,
  // Tests of the areas need these people, but none of the records in `demonstration`.
  { ...staff, seed: seedPeople },
  activity,
  alerts,
  consent,
  ownPhoto,
  passwordRequests,
  seatAdministration,
  ownEmail,
  accountDeletion,
  patients,
  patientFilters,
  patientAlerts,
  sectionLabels,
  visits,
  plan,
  teeth,
  notes,
  advice,
  prescriptions,
  ledger,
  invoices,
  publicSite,
  bookingHours,
  bookings,
  staffSlots,
  arrivals,
  bookingDecisions,
  websiteReviews,
  noShows,
  visitReminders,
  phoneMessages,
  highlights,
  messages,
  patientQueries,
  stock,
  rooms,
  media,
  mediaMarks,
  progress,
  sharedMedia,
  clinicLogo,
  siteMedia,
  siteBrand,
  siteContent,
  versionHistory,
  contentAdmins,
  sitePages,
  printHeader,
  invoiceDocuments,
  invoiceTemplate,
  priceList,
  billingSettings,
  portalAccounts,
  portalSignIn,
  usernameRequests,
  portalAccountDeletion,
  portalVisits,
  portalGuidance,
  portalFiles,
  portalMessages,
  patientView,
  profileDocument,
  push,
  analytics,
  activityLog,
  operatorConsole,
  operatorSwitch,
  portalPreview,
  siteThemes,
  exports,
  restore,
  releases,
  ...demonstration,
];

const MINUTE = 60 * 1000;
const TIDIED_EVERY_MS = 60 * MINUTE;

/**
 * What `createPlatform` hands out. The two jobs have already run once by then and repeat on
 * timers; they are here for callers who can't wait for the next turn.
 */
export type RunningPlatform = {
  platform: Platform;
  /** The demonstration clinic has just been made. Its password and authenticator key are in the settings. */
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

/**
 * Builds everything in the order in which the parts need each other: folder, store and files,
 * tables and records, leftovers of the last run, background jobs, application, server. No port is
 * opened until `listen` is called. A caller can pass fewer areas, but they must keep their order.
 * A setting given as undefined still replaces its default.
 */
export function createPlatform(given: Partial<PlatformSettings> = {}, areas = allAreas): RunningPlatform {
  // A copy, because `seedNewAreas` writes a drawn password and key into the settings, which must
  // not reach `defaultSettings` or the caller's object. Settings have to be plain data, since
  // `structuredClone` throws on functions.
  const settings = structuredClone({ ...defaultSettings, ...given });
  const { dataFolder } = settings;
  if (dataFolder) prepareDataFolder(dataFolder);
  const platform: Platform = {
    store: new Store(dataFolder ? storeFile(dataFolder) : ":memory:"),
    files: new Files(dataFolder),
    clock: new Clock(),
    webPush: settings.webPushKey ? new WebPush(settings.webPushKey, settings.pushServiceHere) : null,
    // Another thread can't reach what is only in this one's memory.
    longReads: dataFolder ? new LongReads(new URL("./long-read-thread.ts", import.meta.url)) : null,
    settings,
  };
  const isFirstStart = prepareStore(platform, areas);
  // Comes after `prepareStore`, because it asks the areas' tables which files they name.
  settleUnfinished(platform, areas);
  const tidyUp = () => tidyAreas(platform, areas);
  // The timer first fires after an hour, so a start does the tidying itself. An error in it is
  // logged and doesn't stop the start, unlike one in `prepareStore`.
  tidyUp();
  // All areas share one transaction. If one of them throws, those after it aren't reached in this
  // round, and the next round begins with the first again.
  const doWhatIsDue = () =>
    inBackground(() =>
      platform.store.transaction(() => {
        for (const area of areas) area.everyMinute?.(platform);
      }),
    );
  doWhatIsDue();
  const timers = [setInterval(tidyUp, TIDIED_EVERY_MS), setInterval(doWhatIsDue, MINUTE)];
  // The timers alone don't keep the process alive.
  for (const timer of timers) timer.unref();
  // Without the setting there are no switches at all. With it, a fresh start works on the same
  // `platform` object, so the application, server and timers needn't be made again.
  const switches = settings.testSwitches
    ? new TestSwitches(platform, () => startAfresh(platform, areas), doWhatIsDue)
    : null;
  const application = makeApplication(platform, areas, switches);
  // Shared by `fetch` and the server, so both go the same way through the application. Being
  // async, it turns an error thrown at once into a rejected promise.
  const answer = async (request: Request) => application.fetch(request);
  const server = makeServer(settings, answer);
  return {
    platform,
    isFirstStart,
    fetch: answer,
    // Port 0 lets the operating system choose a free one.
    listen: (port = 0) => listen(server, port, settings.host),
    tidyUp,
    doWhatIsDue,
    // The order matters: first no new requests, then no more timed jobs, then the end of the long
    // reads, and the store last, because all of those may still use it. A job that falls due while
    // the server is stopping still finds the store open.
    close: async () => {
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
  // The platform's own tables come first; `seedNewAreas` reads `seededAreas` to learn what has
  // been done already.
  store.define(
    `create table if not exists seededAreas (name text primary key); ${clientRefTable} ${clinicValuesTable} ${outboxTable}`,
  );
  // All tables exist before the first record is written, whichever area writes it.
  for (const area of areas) store.define(area.tables ?? "");
  // Set before the seeding, so that records which take their time from the platform's clock start
  // from `startAt`.
  setClock(platform);
  // One transaction for all areas, so that a failure halfway doesn't leave an area marked as
  // seeded without its records, or the other way round.
  return store.transaction(() => seedNewAreas(platform, areas));
}

/**
 * Deletes the files that the last run left unfinished. If it was killed right after it had stored the records that name
 * them, they are finished now.
 */
function settleUnfinished({ store, files }: Platform, areas: Area[]): void {
  const left = files.unfinishedKeys();
  if (left.length === 0) return;
  // Each entry of `recordedFiles` is a select that has to yield a column `key`; they are joined
  // into one list. The keys left over go in as a single JSON array, which `json_each` turns into
  // rows, so their number doesn't change the statement.
  const recorded = store.all<{ key: string }>(
    `select key from (${areas.flatMap(({ recordedFiles }) => recordedFiles ?? []).join(" union all ")})
     where key in (select value from json_each(?))`,
    JSON.stringify(left),
  );
  // Finishing has to come before the removal, which goes through all of `left`. With a and b left
  // and only a recorded, a is finished first and b is just removed.
  for (const { key } of recorded) files.finish(key);
  for (const key of left) files.removeUnfinished(key);
}

/**
 * One transaction for all areas, as with the work of each minute: an area that throws ends the
 * round.
 */
function tidyAreas(platform: Platform, areas: Area[]): void {
  inBackground(() => {
    platform.store.transaction(() => {
      for (const area of areas) area.tidyUp?.(platform);
    });
    // Outside the transaction, and not reached when the tidying has failed.
    platform.store.refreshStatistics();
  });
}

/** With no room left on the disk this fails, but the clinic can still read everything. */
function inBackground(work: () => void): void {
  // Catches only what is thrown while `work` runs. The rejection of a promise that it started
  // would go past this, so the work has to be synchronous.
  try {
    work();
  } catch (error) {
    console.error(error);
  }
}

/**
 * Brings the running platform back to its first records. The clock is set first, as at a normal
 * start, because the seeding may read it. The password and key stay as they are in the settings.
 */
function startAfresh(platform: Platform, areas: Area[]): void {
  setClock(platform);
  platform.files.clear();
  platform.store.startAfresh(() => seedNewAreas(platform, areas));
}

function setClock({ clock, settings }: Platform): void {
  // `startAt` has to be a text that `Date.parse` understands; otherwise the clock would be set to
  // NaN.
  if (settings.startAt) clock.set(Date.parse(settings.startAt));
  else clock.reset();
}

/** Writes the demonstration records of areas that are new to this store. Answers whether the store itself is new. */
function seedNewAreas(platform: Platform, areas: Area[]): boolean {
  const { store, settings } = platform;
  const seeded = store.all<{ name: string }>("select name from seededAreas").map((area) => area.name);
  // New means that no area has been seeded yet. An area added to an existing store gets its
  // records below, but the store doesn't count as new.
  const isNew = seeded.length === 0;
  if (isNew) {
    // Drawn before the first seed runs, so that seeds find them in the settings. Values that were
    // given, or drawn earlier in this run, are kept.
    settings.demoPassword ??= drawPassword();
    settings.demoTotpKey ??= newTotpSecret();
  }
  // With staff and patients seeded and stock added to the list, only stock passes. The name alone
  // decides, so a renamed area would be seeded again. Names must differ, because they are the
  // primary key of `seededAreas`.
  for (const area of areas.filter(({ name }) => !seeded.includes(name))) {
    area.seed?.(platform);
    // Areas without a seed are noted too. If one is given a seed later, it won't run in stores
    // that already know the area.
    store.run("insert into seededAreas values (?)", area.name);
  }
  return isNew;
}
