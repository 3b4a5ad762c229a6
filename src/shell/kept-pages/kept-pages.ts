// What the device keeps of the app itself, so that it opens without a network. A build's files have names of their own, so
// those of two builds lie side by side, and no page ever gets a file of another build.
import { isStaffAppPath } from "../boot/theme-mode.ts";
import { isShellRoute } from "../routes/routes.ts";

export const KEPT_PAGES = "tvr-pages";

export type KeptApp = "staff" | "portal";

/** What the staff's browsers keep, and what patients' do. Each page opens at all addresses of its part of the app. */
export const PAGES_OF: Record<KeptApp, string[]> = {
  staff: ["/app", "/login", "/portal"],
  portal: ["/portal"],
};

/** The kept page that opens at this address; null for addresses that belong to no page of the app. */
export function keptPageAt(path: string): string | null {
  if (!isShellRoute(path)) return null;
  if (/^\/portal(\/|$)/.test(path)) return "/portal";
  return isStaffAppPath(path) ? "/app" : "/login";
}

/** A build and the addresses of its files. */
export type KeptBuild = { build: string; files: string[] };
/** Of each app the newest build, and the one before it, with which other tabs may still be open. */
export type KeptBuilds = Partial<Record<KeptApp, KeptBuild[]>>;

/** No page has this address. The list is written last, when all files of its builds are there. */
export const LIST = "/assets/kept-builds";

export async function readKeptBuilds(cache: Cache): Promise<KeptBuilds> {
  return (await cache.match(LIST))?.json() ?? {};
}

export const writeKeptBuilds = (cache: Cache, builds: KeptBuilds): Promise<void> =>
  cache.put(LIST, Response.json(builds));

/** Where the cache has the page of a build. */
export const placeOf = (page: string, build: string): string => `${page}?build=${encodeURIComponent(build)}`;

/** Everything in the cache that a list names. */
export const placesIn = (builds: KeptBuilds): string[] => [
  LIST,
  ...Object.entries(builds).flatMap(([app, kept]) =>
    kept.flatMap(({ build, files }) => [
      ...files,
      ...PAGES_OF[app as KeptApp].map((page) => placeOf(page, build)),
    ]),
  ),
];
