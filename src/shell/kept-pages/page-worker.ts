// The part of the site's service worker that opens the app when the clinic can't be reached. It only reads what the pages
// have kept (`keep-pages.ts`). With a network every page comes from the clinic.
import { PAGE_WAIT_MS } from "../../data/requests/kept-page.ts";
import { isPlatformAway } from "../../data/requests/request-errors.ts";
import { SHELL_ROUTES } from "../routes/routes.ts";
import { KEPT_PAGES, keptPageAt, PAGES_OF, placeOf, readKeptBuilds } from "./kept-pages.ts";

type Waits = { waitUntil(work: Promise<unknown>): void };
type PageRequest = Waits & {
  request: Request;
  respondWith(answer: Promise<Response>): void;
};
type WorkerEvents = {
  install: Waits & { addRoutes?(rules: object[]): Promise<void> };
  fetch: PageRequest;
};

/** The parts of its global scope that this uses. */
export type PageWorkerScope = {
  location: { origin: string };
  addEventListener<Name extends keyof WorkerEvents>(
    name: Name,
    listener: (event: WorkerEvents[Name]) => void,
  ): void;
};

const FILES = "/assets/";
const PATIENT_FILES = "/app/profiles/:id";

/** Whatever else is asked of the clinic goes past the worker, as quickly as without one. */
const ROUTES = [
  { condition: { urlPattern: { pathname: `${FILES}*` } }, source: { cacheName: KEPT_PAGES } },
  {
    condition: {
      or: [...SHELL_ROUTES, PATIENT_FILES].map((path) => ({
        requestMode: "navigate",
        requestMethod: "GET",
        urlPattern: { pathname: path === "/" ? path : `${path}{/}?` },
      })),
    },
    // The browser asks the clinic while the worker is still starting, and opens a page that comes sooner than the worker's
    // answer. What the worker fetches is the same request.
    source: "race-network-and-fetch-handler",
  },
  { condition: { urlPattern: { pathname: "*" } }, source: "network" },
];

export function startPageWorker(scope: PageWorkerScope): void {
  scope.addEventListener("install", (event) => {
    event.waitUntil(event.addRoutes?.(ROUTES) ?? Promise.resolve());
  });

  scope.addEventListener("fetch", (event) => {
    const { method, mode, url } = event.request;
    const { origin, pathname } = new URL(url);
    if (method !== "GET" || origin !== scope.location.origin) return;
    const page = mode === "navigate" ? keptPageAt(pathname) : null;
    if (page) event.respondWith(openPage(event, page));
    else if (pathname.startsWith(FILES)) event.respondWith(openFile(event.request));
  });
}

async function openFile(request: Request): Promise<Response> {
  const kept = await caches.match(request.url, { cacheName: KEPT_PAGES }).catch(() => undefined);
  return kept ?? fetch(request);
}

async function openPage(event: PageRequest, page: string): Promise<Response> {
  const asking = new AbortController();
  const answer = fetch(event.request, { signal: asking.signal });
  const inTime = await Promise.race([
    answer.catch(() => null),
    new Promise<null>((resolve) => setTimeout(resolve, PAGE_WAIT_MS, null)),
  ]);
  if (inTime && !isPlatformAway(inTime.status)) return inTime;
  const kept = await findPage(page).catch(() => undefined);
  if (!kept) return answer;
  // The page asks again by itself. On a line that swallows everything, requests that nobody waits for would soon hold all the
  // connections that a browser makes to one server, and still hold them when the line is back.
  asking.abort();
  return kept;
}

async function findPage(page: string): Promise<Response | undefined> {
  const cache = await caches.open(KEPT_PAGES);
  const builds = await readKeptBuilds(cache);
  // Of the portal, the staff's build has only a part.
  for (const app of ["portal", "staff"] as const) {
    const newest = PAGES_OF[app].includes(page) && builds[app]?.[0];
    const kept = newest && (await cache.match(placeOf(page, newest.build)));
    if (kept) return kept;
  }
  return undefined;
}
