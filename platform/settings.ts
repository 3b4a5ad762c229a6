// The settings of a run, read from the environment, each with its default after the semicolon:
//
//   PORT                          port to listen on; 4310 or the next free one when not given
//   TAVRIN_HOST                   address to listen on; 127.0.0.1, which only this machine reaches. People on other
//                                 machines can sign in only by https, so they need a proxy that speaks it
//   TAVRIN_DATA                   folder of the database and the uploaded files; var/
//   TAVRIN_RELEASES               folder of the installed apps' published versions: latest.json, and the packages that
//                                 it names by paths such as /releases/android/tavrin.apk; releases/ in the data folder
//   TAVRIN_DEMO_PASSWORD          password of the demonstration accounts, but for those whose password somebody has changed;
//                                 one of its own for each, drawn at the first start
//   TAVRIN_DEMO_TOTP_KEY          authenticator key (Base32) of the one with a second factor; drawn likewise
//   TAVRIN_PAGE_ORIGINS           further origins whose pages may call the API, with commas between them: the clinic's
//                                 address at a proxy in front, and those of the installed apps. If one is missing, no
//                                 patient can sign in there, and staff can save nothing. Mailed links for a new password
//                                 begin with the address as it stands here
//   TAVRIN_CLINIC_ADDRESSES       https://second.example=<id of the clinic>: the address at which this clinic's patients sign in
//                                 and its public site is shown, one for each clinic, with commas between them. It counts
//                                 among the page origins, too. README.md shows it beside the proxy
//   TAVRIN_PROXIES                addresses of the proxies in front of the platform, with commas between them; only they
//                                 are believed when the header x-forwarded-for names the client's address, or
//                                 x-forwarded-proto says that it came by https. Without this setting, everybody who
//                                 comes through a proxy counts as one network: wrong sign-ins of one keep all out.
//                                 README.md shows what proxies have to pass on, and how large files may be
//   TAVRIN_GOOGLE_STAND_IN        1 opens a page that stands in for Google's sign-in. It asks for no password, so it stays
//                                 closed where other machines reach the platform, and behind a proxy. A proxy that adds
//                                 no header can't be recognised, so never set this where one leads here
//   TAVRIN_PHONE_APP_ID           package id of the phone app, to which its sign-in returns
//   TAVRIN_SITE_CLINIC            id of the clinic whose public site and portal are shown, unless the host belongs to
//                                 another clinic; the demonstration clinic
//   TAVRIN_UPLOAD_ADDRESSES       "api" lets all pages send files to paths under /api/; with "absolute", those opened at
//                                 this machine send them to another name of it, as to a storage service; absolute
//   TAVRIN_FILE_STORAGE           0 refuses every upload, as a server without file storage does
//   TAVRIN_STORAGE_QUOTA_BYTES    room for the files of one clinic; all that the disk has, but for its last 200 MB, which
//                                 are the records'
//   TAVRIN_RATE_LIMITS            1 or 0; on, but off in tests
//   TAVRIN_INSIST_ON_CAPTCHA      1 refuses a password reset without a captcha token. This stops no robot: any text
//                                 passes for a token, since no captcha service is asked
//   TAVRIN_TEST                   1 opens the switches under /__test, with which anybody may do anything
//   TAVRIN_START_AT               an instant at which the clock starts, for tests that need a known day
//   VITE_API_ORIGIN, VITE_HOSTED_AUTH_URL, VITE_CAPTCHA_SCRIPT
//                                 the same as when the pages were built: browsers let the pages use only these services
import { join } from "node:path";
import type { PlatformSettings } from "./core/platform.ts";
import { clinics } from "./seed/people.ts";

export const defaultSettings: PlatformSettings = {
  host: "127.0.0.1",
  dataFolder: null,
  pagesFolder: null,
  pageServices: [],
  releasesFolder: null,
  pageOrigins: [],
  clinicAddresses: {},
  proxies: [],
  googleStandIn: false,
  phoneAppId: "example.tavrin.clinic",
  siteClinicId: clinics.nakhla.id,
  demoPassword: null,
  drawnPasswords: {},
  demoTotpKey: null,
  startAt: null,
  testSwitches: false,
  rateLimits: true,
  insistOnCaptcha: false,
  fileStorage: true,
  uploadAddresses: "absolute",
  storageQuotaBytes: Number.POSITIVE_INFINITY,
  webPushKey: null,
  pushServiceHere: null,
};

/** The platform can't start, and the user can fix it. The message is one sentence for the terminal. */
export class StartProblem extends Error {}

type Environment = Record<string, string | undefined>;

export function readSettings(env: Environment): PlatformSettings {
  const testSwitches = env.TAVRIN_TEST === "1";
  const startAt = env.TAVRIN_START_AT || null;
  if (startAt && Number.isNaN(Date.parse(startAt))) throw new StartProblem("TAVRIN_START_AT is no instant.");
  const clinicAddresses = readClinicAddresses(env.TAVRIN_CLINIC_ADDRESSES);
  return {
    ...defaultSettings,
    host: env.TAVRIN_HOST || defaultSettings.host,
    dataFolder: dataFolderOf(env),
    pageServices: pageServicesOf(env),
    releasesFolder: releasesFolderOf(env),
    pageOrigins: [
      ...readList(env.TAVRIN_PAGE_ORIGINS).map(asBrowsersNameIt),
      ...Object.values(clinicAddresses),
    ],
    clinicAddresses,
    proxies: readList(env.TAVRIN_PROXIES),
    googleStandIn: env.TAVRIN_GOOGLE_STAND_IN === "1",
    phoneAppId: env.TAVRIN_PHONE_APP_ID || defaultSettings.phoneAppId,
    siteClinicId: env.TAVRIN_SITE_CLINIC || defaultSettings.siteClinicId,
    demoPassword: env.TAVRIN_DEMO_PASSWORD || null,
    demoTotpKey: env.TAVRIN_DEMO_TOTP_KEY || null,
    startAt,
    testSwitches,
    rateLimits: env.TAVRIN_RATE_LIMITS ? env.TAVRIN_RATE_LIMITS !== "0" : !testSwitches,
    insistOnCaptcha: env.TAVRIN_INSIST_ON_CAPTCHA === "1",
    fileStorage: env.TAVRIN_FILE_STORAGE !== "0",
    uploadAddresses: env.TAVRIN_UPLOAD_ADDRESSES === "api" ? "api" : "absolute",
    storageQuotaBytes: readNumber(env, "TAVRIN_STORAGE_QUOTA_BYTES", defaultSettings.storageQuotaBytes),
  };
}

/** Of other services that the pages use. */
export const pageServicesOf = (env: Environment) =>
  [env.VITE_API_ORIGIN, env.VITE_HOSTED_AUTH_URL, env.VITE_CAPTCHA_SCRIPT].flatMap(
    (address) => URL.parse(address ?? "")?.origin ?? [],
  );

export const dataFolderOf = (env: Environment) => env.TAVRIN_DATA || "var";

export const releasesFolderOf = (env: Environment) =>
  env.TAVRIN_RELEASES || join(dataFolderOf(env), "releases");

export function readPort(env: Environment): { port: number; portIsGiven: boolean } {
  const port = readNumber(env, "PORT", 4310);
  if (port > 65_535) throw new StartProblem("PORT must be between 0 and 65535.");
  return { port, portIsGiven: Boolean(env.PORT) };
}

/** Without a slash at the end, capital letters or the usual port. Addresses of installed apps may have a scheme of their own. */
const asBrowsersNameIt = (origin: string) =>
  /^https?:/i.test(origin) ? (URL.parse(origin)?.origin ?? origin) : origin.replace(/\/$/, "");

/** By the ids of the clinics. */
function readClinicAddresses(text: string | undefined): Record<string, string> {
  const addresses: Record<string, string> = {};
  const hosts = new Set<string>();
  for (const item of readList(text)) {
    const [address = "", clinicId = ""] = item.split("=").map((part) => part.trim());
    const url = URL.parse(address);
    // Other addresses have no origin: "null" would let the pages of strangers in.
    const isOfWeb = url !== null && /^https?:$/.test(url.protocol);
    if (!isOfWeb || !clinicId || addresses[clinicId] || hosts.has(url.hostname)) {
      throw new StartProblem(
        "TAVRIN_CLINIC_ADDRESSES must give each clinic one address of its own, such as https://second.example=<id of the clinic>.",
      );
    }
    addresses[clinicId] = url.origin;
    hosts.add(url.hostname);
  }
  return addresses;
}

const readList = (text = "") => text.split(",").flatMap((item) => item.trim() || []);

function readNumber(env: Environment, name: string, otherwise: number): number {
  const value = env[name];
  if (!value) return otherwise;
  if (!/^\d+$/.test(value)) throw new StartProblem(`${name} must be a whole number.`);
  return Number(value);
}
