// Keeps the app's pages on the device, with all their files, so that they open without a network. Most files lie in the
// browser's own cache already.
import { KEPT_MARK } from "../../data/requests/kept-page.ts";
import { isAsking, whenQuiet } from "../../data/requests/running-requests.ts";
import { type ClinicPage, LIMIT_MS, readClinicPage } from "./build.ts";
import {
  KEPT_PAGES,
  type KeptApp,
  PAGES_OF,
  placeOf,
  placesIn,
  readKeptBuilds,
  writeKeptBuilds,
} from "./kept-pages.ts";

/** Somebody who waits for the clinic comes first, but not if their request hangs. */
const GIVES_WAY_MS = 10_000;

/** How browsers say that they have no room for a site's file; the second is Firefox. */
const NO_ROOM = ["QuotaExceededError", "NS_ERROR_FILE_NO_DEVICE_SPACE"];

/** Whether this browser can open pages that were kept. */
export const canKeepPages = (): boolean =>
  "caches" in globalThis && Boolean(navigator.serviceWorker?.controller);

/** The first of them opens without a network. */
export async function keptBuilds(app: KeptApp): Promise<string[]> {
  const builds = await readKeptBuilds(await caches.open(KEPT_PAGES));
  return (builds[app] ?? []).map(({ build }) => build);
}

/**
 * Keeps the clinic's present build if the device has room for it, and answers which one that is. It fails when something
 * doesn't come, also because the clinic is just being updated. What was kept before then stays.
 */
export function keepPages(app: KeptApp): Promise<string> {
  // Two tabs must not write the list at the same time.
  return navigator.locks.request(KEPT_PAGES, async () => {
    const pages = await Promise.all(PAGES_OF[app].map((path) => readClinicPage(path)));
    const [{ build }] = pages as [ClinicPage];
    if (pages.some((page) => page.build !== build)) throw new Error("The clinic is just being updated.");
    const cache = await caches.open(KEPT_PAGES);
    const builds = await readKeptBuilds(cache);
    const before = builds[app] ?? [];
    if (before[0]?.build === build) return build;
    try {
      const files: string[] = (await (await readFile(build)).json())[app];
      for (const file of files) {
        if (await cache.match(file)) continue;
        if (isAsking()) await whenQuiet(GIVES_WAY_MS);
        const { body, headers } = await readFile(file);
        await cache.put(file, asKept(body, headers));
      }
      for (const [at, { html, headers }] of pages.entries()) {
        const marked = html.replace("<html", `<html ${KEPT_MARK}`);
        await cache.put(placeOf(PAGES_OF[app][at] as string, build), asKept(marked, headers));
      }
      const last = before.find((other) => other.build !== build);
      await writeKeptBuilds(cache, { ...builds, [app]: [{ build, files }, ...(last ? [last] : [])] });
    } catch (error) {
      if (!NO_ROOM.includes((error as Error).name)) throw error;
    } finally {
      // A build that could not be kept whole would only take room from the clinic's records.
      await dropOthers(cache);
    }
    return build;
  });
}

async function readFile(address: string): Promise<Response> {
  const response = await fetch(address, { priority: "low", signal: AbortSignal.timeout(LIMIT_MS) });
  const isPage = response.headers.get("content-type")?.startsWith("text/html");
  if (!response.ok || isPage) throw new Error(`${address} → ${response.status}`);
  return response;
}

/** Without what is only about its way over the line. */
function asKept(body: BodyInit | null, given: Headers): Response {
  const headers = new Headers(given);
  for (const name of ["content-encoding", "content-length", "vary"]) headers.delete(name);
  return new Response(body, { headers });
}

/** On a full device Firefox may refuse to delete the first of them, and yet deletes the rest. */
async function dropOthers(cache: Cache): Promise<void> {
  const places = placesIn(await readKeptBuilds(cache));
  const kept = new Set(places.map((place) => new URL(place, location.origin).href));
  for (const { url } of await cache.keys()) if (!kept.has(url)) await cache.delete(url).catch(() => {});
}
