// Serves the production build and the pages made for measuring, each from a local platform of its own, so that all are
// served in the same way.
import { randomBytes } from "node:crypto";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import react from "@vitejs/plugin-react";
import { build } from "vite";
import { keepFile } from "../platform/core/uploads.ts";
import { createPlatform, type RunningPlatform } from "../platform/create-platform.ts";
import {
  putBooking,
  putItem,
  putPatient,
  putPayment,
  putQuestion,
  putVisit,
} from "../platform/records-fixture.ts";
import { clinics } from "../platform/seed/people.ts";
import { buildPages } from "../scripts/build-pages.ts";
import { DEFAULT_CLINIC_TZ, spanOfDays, todayKeyInTz } from "../src/data/tables/clinic-days.ts";
import { addDays } from "../src/data/tables/day-keys.ts";
import { phoneKey } from "../src/data/tables/phones.ts";
import appConfig from "../vite.config.ts";
import { growClinic } from "./grown-clinic.ts";

export const DEMO_PASSWORD = "measured-in-rounds";

export type Site = {
  /** Address of the app's pages, without a slash at its end. */
  pages: string;
  /** Address of the smallest page that does something: React and one button. */
  floor: string;
  /** Address of the page that measures the clinic's data on the device. */
  device: string;
  /** Address of the app's pages for a clinic with 20,000 patients, who came 40,000 times in three years. */
  largeClinic: string;
  /** Address of the app's pages for a clinic with 400 bookings today. 300 of the patients have arrived. */
  busyDesk: string;
  /** There, the ids of a patient with 50 messages and of one with 5,000. */
  conversations: [string, string];
  /** Address of the app's pages for a clinic with 400 bookings, 30 a day from today on. */
  fullBook: string;
  /** Address of the page that moves the archive of a clinic with files of 1 GB. */
  archive: string;
  /** Answers the address of the app's pages for a clinic that has grown for years. It is made when it's first needed. */
  afterYears(): Promise<string>;
  close(): Promise<void>;
};

export async function startSite(): Promise<Site> {
  const settings = { pagesFolder: await buildPages(), demoPassword: DEMO_PASSWORD };
  const largeClinic = createPlatform(settings);
  addVisits(largeClinic, addPatients(largeClinic, 20_000));
  const busyDesk = createPlatform(settings);
  const [short, long] = addBookings(busyDesk) as [string, string];
  addMessages(busyDesk, short, 50);
  addMessages(busyDesk, long, 5000);
  const fullBook = createPlatform(settings);
  fillBook(fullBook);
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-files-"));
  const archive = await serveFolder("archive", dataFolder);
  addFiles(archive, 500, 2_000_000);

  const started: RunningPlatform[] = [];
  const start = async (platform: RunningPlatform) => {
    started.push(platform);
    return (await platform.listen()).url;
  };
  let grown: Promise<string> | undefined;
  const grow = () => {
    const clinic = createPlatform({ ...settings, dataFolder: join(dataFolder, "grown") });
    growClinic(clinic.platform);
    return start(clinic);
  };
  return {
    pages: await start(createPlatform(settings)),
    floor: await start(await serveFolder("floor")),
    device: await start(await serveFolder("device")),
    largeClinic: await start(largeClinic),
    busyDesk: await start(busyDesk),
    conversations: [short, long],
    fullBook: await start(fullBook),
    archive: await start(archive),
    afterYears: () => {
      grown ??= grow();
      return grown;
    },
    close: async () => {
      await Promise.all(started.map((platform) => platform.close()));
      rmSync(dataFolder, { recursive: true });
    },
  };
}

const FIRST_NAMES = ["زينب", "علي", "سارة", "حسين", "نور", "مصطفى", "فاطمة", "كرار", "مريم", "أحمد"];
const FAMILIES = ["الجبوري", "الموسوي", "العبيدي", "الخفاجي", "الدليمي", "التميمي", "الساعدي"];

/** They have names such as "زينب الجبوري 140". Returns their ids. */
function addPatients({ platform }: RunningPlatform, count: number): string[] {
  const ids: string[] = [];
  platform.store.transaction(() => {
    for (let number = 0; number < count; number++) {
      const names = [FIRST_NAMES[number % FIRST_NAMES.length], FAMILIES[number % FAMILIES.length], number];
      const mobilePhone = `0770${String(number).padStart(7, "0")}`;
      const id = putPatient(platform, {
        fullName: names.join(" "),
        fullNameAr: names.join(" "),
        mobilePhone,
        phoneKey: phoneKey(mobilePhone),
        createdAt: new Date(Date.UTC(2020, 0, 1) + number * 3_600_000).toISOString(),
      });
      ids.push(id);
    }
  });
  return ids;
}

const TREATMENTS = ["حشوة", "قلع", "تنظيف", "تاج", "تبييض", "علاج عصب", "أشعة"];
const COMPLAINTS = ["ألم", "تسوس", "", "نزف اللثة", "كسر"];
const THREE_YEARS_MS = 3 * 365 * 86_400_000;

/** Each patient came twice, for two treatments each time. One in ten had missed the first appointment for them. */
function addVisits({ platform }: RunningPlatform, patients: string[]): void {
  const count = 2 * patients.length;
  platform.store.transaction(() => {
    for (let number = 0; number < count; number++) {
      const patientId = patients[number % patients.length] as string;
      const time = new Date(Date.now() - (1 - number / count) * THREE_YEARS_MS).toISOString();
      const booking = { patientId, slotStart: time, dayKey: time.slice(0, 10) };
      putBooking(platform, { ...booking, status: "completed", channel: number % 3 === 0 ? "website" : null });
      if (number % 10 === 0) putBooking(platform, { ...booking, status: "no_show" });
      const chiefComplaint = COMPLAINTS[number % COMPLAINTS.length];
      const visitId = putVisit(platform, patientId, { visitDate: time, createdAt: time, chiefComplaint });
      for (const place of [number, number + 1]) {
        putItem(platform, visitId, { name: TREATMENTS[place % TREATMENTS.length], createdAt: time });
      }
      putPayment(platform, patientId, visitId, { paidAtISO: time, createdAtISO: time });
    }
  });
}

/** One after another from midnight on, so that none takes another's time. */
function slotOf(daysAhead: number, place: number, slotMinutes: number) {
  const dayKey = addDays(todayKeyInTz(DEFAULT_CLINIC_TZ), daysAhead);
  const midnight = Date.parse(spanOfDays(dayKey, dayKey, DEFAULT_CLINIC_TZ).from);
  return { dayKey, slotMinutes, slotStart: new Date(midnight + place * slotMinutes * 60_000).toISOString() };
}

function fillBook(running: RunningPlatform): void {
  const { platform } = running;
  const patients = addPatients(running, 400);
  platform.store.transaction(() => {
    for (const [place, patientId] of patients.entries()) {
      putBooking(platform, { patientId, ...slotOf(Math.floor(place / 30), place % 30, 30) });
    }
  });
}

/** Each patient who has arrived has had a treatment and has not paid yet. Returns the patients' ids. */
function addBookings(running: RunningPlatform): string[] {
  const { platform } = running;
  const patients = addPatients(running, 400);
  platform.store.transaction(() => {
    for (const [place, patientId] of patients.entries()) {
      const hasArrived = place < 300;
      putBooking(platform, { patientId, status: hasArrived ? "arrived" : "booked", ...slotOf(0, place, 3) });
      if (hasArrived) putItem(platform, putVisit(platform, patientId), { name: "حشوة", cost: 50 });
    }
  });
  return patients;
}

/** One each minute until now. */
function addMessages({ platform }: RunningPlatform, patientId: string, count: number): void {
  platform.store.transaction(() => {
    for (let minutes = count; minutes > 0; minutes--) {
      const createdAt = new Date(Date.now() - minutes * 60_000).toISOString();
      const text = `متى موعدي القادم؟ ${minutes}`;
      putQuestion(platform, patientId, { body: text, bodyAr: text, createdAt });
    }
  });
}

function addFiles({ platform }: RunningPlatform, count: number, bytes: number): void {
  const file = { clinicId: clinics.nakhla.id, purpose: "test", contentType: "image/jpeg" };
  for (let number = 0; number < count; number++) keepFile(platform, file, randomBytes(bytes));
}

/** Builds the page of a folder beside this file with the settings of the app's own build. */
async function serveFolder(name: string, dataFolder: string | null = null): Promise<RunningPlatform> {
  const outDir = mkdtempSync(join(tmpdir(), `tavrin-${name}-`));
  await build({
    configFile: false,
    root: join(import.meta.dirname, name),
    logLevel: "warn",
    plugins: [react()],
    build: { ...appConfig.build, outDir, emptyOutDir: true },
  });
  const platform = createPlatform({ pagesFolder: outDir, demoPassword: DEMO_PASSWORD, dataFolder });
  rmSync(outDir, { recursive: true });
  return platform;
}
