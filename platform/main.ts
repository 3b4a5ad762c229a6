// The local platform as `npm start` runs it: reads the settings from the environment and prints what a person needs.

import { phoneKey } from "../src/data/tables/phones.ts";
import { findWhoMaySignIn } from "./areas/portal/sign-in.ts";
import { withdrawRequest } from "./areas/staff/password-requests.ts";
import { takeDataFolder } from "./core/data-folder.ts";
import { checkRights, findRefusedFile, isRefused, tellOfRight } from "./core/data-rights.ts";
import { isDiskFull } from "./core/files.ts";
import type { Platform, PlatformSettings } from "./core/platform.ts";
import { keptPushKey } from "./core/web-push.ts";
import { createPlatform, type RunningPlatform } from "./create-platform.ts";
import { presentCode } from "./hosted-auth/switches.ts";
import { demoAccounts, keepDemoPassword, operatorWhoShares } from "./identity/accounts.ts";
import { demoSeats } from "./seed/people.ts";
import { demoPortalUsers } from "./seed/portal.ts";
import type { Address } from "./server.ts";
import { dataFolderOf, readPort, readSettings, StartProblem } from "./settings.ts";

const PORTS_TO_TRY = 20;
/** Of the first column of what is printed. */
const WIDTH = Math.max(...demoSeats.map(({ email }) => email.length));

export async function startPlatform(given: Partial<PlatformSettings>): Promise<Address> {
  let running: RunningPlatform | undefined;
  try {
    const wanted = readPort(process.env);
    const settings = { ...readSettings(process.env), ...given };
    running = usingFolder(settings.dataFolder, () => createPlatform(settings));
    if (!running.isFirstStart) await keepDemoPassword(running.platform, withdrawRequest);
    // As early as possible: a newly drawn password is never shown again, even when the start fails after this.
    printAccounts(running);
    printUnknownClinics(running.platform);
    printPatients(running);
    const address = await listenWherePossible(running, wanted);
    closeOnSignals(running);
    console.log(`Tavrin is ready: ${address.url}`);
    if (settings.dataFolder) void tellOfRefusedFile(settings.dataFolder);
    return address;
  } catch (error) {
    // Otherwise a film that is being made smaller would seem to have made the platform crash.
    await running?.close();
    stop(error);
  }
}

/** The private key for alerts to browsers. The pages are built with its public half. */
export function readPushKey(): string {
  const folder = dataFolderOf(process.env);
  try {
    return usingFolder(folder, () => keptPushKey(folder));
  } catch (error) {
    stop(error);
  }
}

function stop(error: unknown): never {
  console.error(error instanceof StartProblem ? error.message : error);
  process.exit(1);
}

/** Nothing in the folder is touched while another process uses it. */
function usingFolder<Result>(dataFolder: string | null, work: () => Result): Result {
  try {
    if (dataFolder) checkRights(dataFolder);
    const other = dataFolder ? takeDataFolder(dataFolder) : null;
    if (other !== null) {
      const which = other ? `, as process ${other}` : "";
      throw new StartProblem(
        `The data folder ${dataFolder} is in use: Tavrin is already running on it${which}. Stop that first, or name another folder in TAVRIN_DATA.`,
      );
    }
    return work();
  } catch (error) {
    const { code, message, path } = error as NodeJS.ErrnoException;
    if (!code) throw error;
    if (dataFolder && isRefused(error)) throw new StartProblem(tellOfRight(dataFolder, path));
    if (isDiskFull(error)) {
      throw new StartProblem(
        `There is no room left on the disk of the data folder ${dataFolder}. Free some, then start again.`,
      );
    }
    throw new StartProblem(
      `The data folder ${dataFolder} can't be used (${message}). Put a backup in its place, or name another one in TAVRIN_DATA.`,
    );
  }
}

/** The clinic can work without some of its files, but has to know. */
async function tellOfRefusedFile(dataFolder: string): Promise<void> {
  const path = await findRefusedFile(dataFolder).catch((error) => (isRefused(error) ? error.path : null));
  if (path) console.error(`Some of the clinic's files can't be used. ${tellOfRight(dataFolder, path)}`);
}

async function listenWherePossible(
  running: RunningPlatform,
  { port, portIsGiven }: ReturnType<typeof readPort>,
): Promise<Address> {
  for (let next = port; ; next++) {
    try {
      return await running.listen(next);
    } catch (error) {
      const { code, message } = error as NodeJS.ErrnoException;
      if (code !== "EADDRINUSE")
        throw new StartProblem(
          `Port ${next} on ${running.platform.settings.host} can't be used (${message}).`,
        );
      if (portIsGiven || next === port + PORTS_TO_TRY) {
        throw new StartProblem(`Port ${next} is taken. Name another one in PORT.`);
      }
    }
  }
}

function closeOnSignals(running: RunningPlatform): void {
  let closing = false;
  const close = async () => {
    // The signal can come twice: from the terminal, and once more from `npm`.
    if (closing) return;
    closing = true;
    await running.close();
    process.exit(0);
  };
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, close);
}

function printAccounts({ isFirstStart, platform }: RunningPlatform): void {
  const { settings } = platform;
  const { drawnPasswords } = settings;
  const accounts = demoAccounts(platform);
  const keepTheirs = settings.demoPassword ? accounts.filter(({ passwordChanged }) => passwordChanged) : [];
  const isDrawn = Object.keys(drawnPasswords).length > 0;
  console.log(
    `Demonstration accounts${isDrawn ? ", each with its own password, shown only this once" : ""}:`,
  );
  for (const account of accounts) {
    const about = demoSeats.find(({ userId }) => userId === account.id)?.about;
    const factor = presentCode(platform, account.email) ? " with a second factor" : "";
    const note = keepTheirs.includes(account) ? "; keeps the password it had" : "";
    const password = isDrawn ? `${drawnPasswords[account.id]}  ` : "";
    console.log(`  ${account.email.padEnd(WIDTH)}  ${password}${about}${factor}${note}`);
  }
  if (isFirstStart) {
    if (!isDrawn) console.log(`Their password, shown only this once: ${settings.demoPassword}`);
    console.log(`Authenticator key of the second factor: ${settings.demoTotpKey}`);
  } else {
    if (!settings.demoPassword) {
      console.log(
        "Their passwords are those printed at the first start, unless somebody or TAVRIN_DEMO_PASSWORD has changed them since.",
      );
    } else if (keepTheirs.length < accounts.length) {
      const whose = keepTheirs.length > 0 ? "The others'" : "Their";
      console.log(`${whose} password is the one in TAVRIN_DEMO_PASSWORD.`);
    }
    console.log(
      "Who doesn't know theirs chooses “Forgot your password?” on the sign-in page. `npm run mail` prints the mail with the link.",
    );
  }
  console.log(
    "TAVRIN_GOOGLE_STAND_IN=1 lets people at this machine sign in with a stand-in for Google, unless others can reach Tavrin.",
  );
  console.log("`npm run code E-MAIL` prints the present code of an account's second factor.");
  const operator = operatorWhoShares(platform);
  if (operator) {
    console.log(
      `${operator} opens every clinic, and has the same password as other accounts. Change it: README.md says how, under “Passwords”.`,
    );
  }
}

/** Of those that the settings name. */
function printUnknownClinics({ store, settings }: Platform): void {
  const clinics = store.all<{ id: string; name: string }>("select id, name from clinics order by rowid");
  const isClinic = (id: string) => clinics.some((clinic) => clinic.id === id);
  if (!isClinic(settings.siteClinicId)) {
    console.log(
      "TAVRIN_SITE_CLINIC is the id of no clinic, so /site and /portal work only at clinics' own addresses.",
    );
  }
  for (const [id, address] of Object.entries(settings.clinicAddresses)) {
    if (isClinic(id)) continue;
    console.log(
      `TAVRIN_CLINIC_ADDRESSES gives ${address} to ${id}, which is the id of no clinic. These are:`,
    );
    for (const clinic of clinics) console.log(`  ${clinic.id}  ${clinic.name}`);
  }
}

function printPatients({ platform }: RunningPlatform): void {
  const { settings } = platform;
  const patients = Object.values(demoPortalUsers).filter(({ username, patient }) =>
    findWhoMaySignIn(platform, settings.siteClinicId, username, phoneKey(patient.mobilePhone)),
  );
  if (patients.length === 0) return;
  console.log("Patients sign in at /portal/login, with their username and mobile number:");
  for (const { username, patient } of patients) {
    console.log(`  ${username.padEnd(WIDTH)}  ${patient.mobilePhone}`);
  }
}
