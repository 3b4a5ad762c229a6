// Puts the platform together: the store with the tables of all areas, the demonstration clinic in a new store,
// and the application that answers.
import { randomInt } from "node:crypto";
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { makeApplication } from "./application.ts";
import { activity } from "./areas/activity.ts";
import { advice } from "./areas/advice.ts";
import { alerts } from "./areas/alerts.ts";
import { analytics } from "./areas/analytics.ts";
import { arrivals } from "./areas/arrivals.ts";
import { bookingDecisions } from "./areas/booking-decisions.ts";
import { bookingHours } from "./areas/booking-hours.ts";
import { bookings } from "./areas/bookings.ts";
import { clinicLogo } from "./areas/clinic-logo.ts";
import { consent } from "./areas/consent.ts";
import { demonstration } from "./areas/demonstration.ts";
import { exports } from "./areas/exports.ts";
import { highlights } from "./areas/highlights.ts";
import { invoices } from "./areas/invoices.ts";
import { ledger } from "./areas/ledger.ts";
import { media } from "./areas/media.ts";
import { mediaMarks } from "./areas/media-marks.ts";
import { messages } from "./areas/messages.ts";
import { notes } from "./areas/notes.ts";
import { operatorSwitch } from "./areas/operator-switch.ts";
import { ownPhoto } from "./areas/own-photo.ts";
import { passwordRequests } from "./areas/password-requests.ts";
import { patientAlerts } from "./areas/patient-alerts.ts";
import { patientFilters } from "./areas/patient-filters.ts";
import { patientQueries } from "./areas/patient-queries.ts";
import { patients } from "./areas/patients.ts";
import { plan } from "./areas/plan.ts";
import { portalFiles } from "./areas/portal/files.ts";
import { portalGuidance } from "./areas/portal/guidance.ts";
import { portalMessages } from "./areas/portal/messages.ts";
import { portalSignIn } from "./areas/portal/sign-in.ts";
import { portalVisits } from "./areas/portal/visits.ts";
import { portalAccounts } from "./areas/portal-accounts.ts";
import { prescriptions } from "./areas/prescriptions.ts";
import { progress } from "./areas/progress.ts";
import { publicSite } from "./areas/public-site.ts";
import { push } from "./areas/push.ts";
import { releases } from "./areas/releases.ts";
import { rooms } from "./areas/rooms.ts";
import { sectionLabels } from "./areas/section-labels.ts";
import { sharedMedia } from "./areas/shared-media.ts";
import { staff } from "./areas/staff.ts";
import { staffSlots } from "./areas/staff-slots.ts";
import { stock } from "./areas/stock.ts";
import { teeth } from "./areas/teeth.ts";
import { visits } from "./areas/visits.ts";
import { clinicValuesTable } from "./core/clinic-values.ts";
import { Clock } from "./core/clock.ts";
import { Files } from "./core/files.ts";
import { outboxTable } from "./core/outbox.ts";
import type { Area, Platform, PlatformSettings } from "./core/platform.ts";
import { clientRefTable } from "./core/route.ts";
import { Store, storeFile } from "./core/store.ts";
import { uploads } from "./core/uploads.ts";
import { WebPush } from "./core/web-push.ts";
import { hostedAuth } from "./hosted-auth/service.ts";
import { newTotpSecret } from "./hosted-auth/totp.ts";
import { type Address, listen, makeServer, stopListening } from "./server.ts";
import { defaultSettings } from "./settings.ts";
import { TestSwitches } from "./test-switches.ts";

/** Tables, demonstration records and routes come in this order: an area stands behind those it rests on. */
export const allAreas: Area[] = [
  hostedAuth,
  uploads,
  staff,
  activity,
  alerts,
  operatorSwitch,
  consent,
  ownPhoto,
  passwordRequests,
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
  portalAccounts,
  portalSignIn,
  portalVisits,
  portalGuidance,
  portalFiles,
  portalMessages,
  push,
  analytics,
  exports,
  releases,
  demonstration,
];

export type RunningPlatform = {
  platform: Platform;
  /** The demonstration clinic was made just now, with the password and the key that stand in the settings. */
  isFirstStart: boolean;
  /** Answers as over the network, and rejects where the connection would have broken. */
  fetch(request: Request): Promise<Response>;
  /** On a free port unless told otherwise. */
  listen(port?: number): Promise<Address>;
  close(): Promise<void>;
};

export function createPlatform(given: Partial<PlatformSettings> = {}, areas = allAreas): RunningPlatform {
  const settings = structuredClone({ ...defaultSettings, ...given });
  const { dataFolder } = settings;
  if (dataFolder) mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
  const platform: Platform = {
    store: new Store(dataFolder ? storeFile(dataFolder) : ":memory:"),
    files: new Files(dataFolder && join(dataFolder, "files")),
    clock: new Clock(),
    webPush: settings.webPushKey ? new WebPush(settings.webPushKey, settings.pushServiceHere) : null,
    settings,
  };
  const isFirstStart = prepareStore(platform, areas);
  const switches = settings.testSwitches
    ? new TestSwitches(platform, () => startAfresh(platform, areas))
    : null;
  const application = makeApplication(platform, areas, switches);
  const answer = async (request: Request) => application.fetch(request);
  const server = makeServer(answer);
  return {
    platform,
    isFirstStart,
    fetch: answer,
    listen: (port = 0) => listen(server, port, settings.host),
    close: async () => {
      await stopListening(server);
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

function startAfresh(platform: Platform, areas: Area[]): void {
  setClock(platform);
  platform.files.clear();
  platform.store.startAfresh(() => seedNewAreas(platform, areas));
}

function setClock({ clock, settings }: Platform): void {
  if (settings.startAt) clock.set(Date.parse(settings.startAt));
  else clock.reset();
}

/** An area that came later brings its share of the demonstration to a store that is already at work. */
function seedNewAreas(platform: Platform, areas: Area[]): boolean {
  const { store, settings } = platform;
  const seeded = store.all<{ name: string }>("select name from seededAreas").map((area) => area.name);
  const isNew = seeded.length === 0;
  if (isNew) {
    settings.demoPassword ??= drawPassword();
    settings.demoTotpKey ??= newTotpSecret();
  }
  for (const area of areas.filter(({ name }) => !seeded.includes(name))) {
    area.seed?.(platform);
    store.run("insert into seededAreas values (?)", area.name);
  }
  return isNew;
}

/** Three groups that are easily read and typed: no letters and digits that look alike. */
function drawPassword(): string {
  const letters = "abcdefghjkmnpqrstuvwxyz23456789";
  const group = () => Array.from({ length: 4 }, () => letters[randomInt(letters.length)]).join("");
  return [group(), group(), group()].join("-");
}
