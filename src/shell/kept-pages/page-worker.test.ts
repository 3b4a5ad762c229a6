/*
 * Starts the worker in a made-up scope, hands its fetch listener one event and reads what comes
 * back through respondWith. `places` plays the cache and `clinic` the network, so a test sets what
 * is kept and how the clinic answers, and the text of the answer tells which of the two it came
 * from.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PAGE_WAIT_MS } from "../../data/requests/kept-page.ts";
import { LIST, placeOf } from "./kept-pages.ts";
import { type PageWorkerScope, startPageWorker } from "./page-worker.ts";

const ORIGIN = "https://tavrin.example";
const BUILD = "/assets/build-1.json";

let places: Record<string, string>;

beforeEach(() => {
  vi.useFakeTimers();
  // The list names a build for the staff and none for the portal, so the portal page expected in
  // most rows below is the staff's copy.
  places = {
    [LIST]: JSON.stringify({ staff: [{ build: BUILD, files: [] }] }),
    ...Object.fromEntries(
      ["/app", "/login", "/portal"].map((page) => [placeOf(page, BUILD), `kept ${page}`]),
    ),
    "/assets/main.js": "kept file",
  };
  const match = async (address: string) => {
    // Looked up at each call, so a test may change or replace `places` later. Addresses match with
    // or without the origin, and a missing one gives undefined, as in a real cache.
    const text = places[address.replace(ORIGIN, "")];
    return text && new Response(text);
  };
  vi.stubGlobal("caches", { open: async () => ({ match }), match });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

type Clinic = (request: unknown, init?: RequestInit) => Promise<Response>;

/** What the worker answers; null when it leaves the request to the browser. */
function ask(path: string, clinic: Clinic, request: object = {}): Promise<string> | null {
  const listeners = new Map<string, (event: never) => void>();
  startPageWorker({
    location: { origin: ORIGIN },
    addEventListener: (name, listener) => void listeners.set(name, listener),
  } satisfies PageWorkerScope);
  vi.stubGlobal("fetch", clinic);
  let answer: Promise<Response> | null = null;
  const event = {
    request: { method: "GET", mode: "navigate", url: ORIGIN + path, ...request },
    respondWith: (given: Promise<Response>) => {
      answer = given;
    },
    waitUntil: () => {},
  };
  listeners.get("fetch")?.(event as never);
  // respondWith has to be called while the listener runs. A later call would come after this line,
  // and the request would count as left to the browser.
  return (answer as Promise<Response> | null)?.then((response) => response.text()) ?? null;
}

const answered = (status: number) => async () => new Response(`clinic ${status}`, { status });
const noNetwork = () => Promise.reject(new TypeError("Failed to fetch"));

test.each([
  ["/app/reservations?date=2026-01-05", "kept /app"],
  ["/app/profiles/p1", "kept /app"],
  ["/", "kept /login"],
  ["/go", "kept /login"],
  ["/login?reason=no-access", "kept /login"],
  ["/portal/login", "kept /portal"],
])("without a network %s opens %s", async (path, expected) => {
  expect(await ask(path, noNetwork)).toBe(expected);
});

test("the portal opens in the patients' own build, which has all of it, and the staff's pages in theirs", async () => {
  const own = "/assets/build-0.json";
  const listed = (build: string) => ({ build, files: [] });
  places[LIST] = JSON.stringify({ staff: [listed(BUILD), listed(own)], portal: [listed(own)] });
  places[placeOf("/app", own)] = "old /app";
  places[placeOf("/portal", own)] = "all of the portal";
  // Both builds have a /portal page, and the one in the portal's own list wins over the newer one
  // of the staff. The staff's copy opens only once that page is gone.
  expect(await ask("/portal", noNetwork)).toBe("all of the portal");
  expect(await ask("/app", noNetwork)).toBe("kept /app");
  delete places[placeOf("/portal", own)];
  expect(await ask("/portal", noNetwork)).toBe("kept /portal");
});

// 404 and 500 are passed on as the clinic's own answers, while 502, 503 and 504 open the kept
// page, as having no network does.
test.each([
  [200, "clinic 200"],
  [404, "clinic 404"],
  [500, "clinic 500"],
  [502, "kept /app"],
  [503, "kept /app"],
  [504, "kept /app"],
])("when the clinic answers %i, %s opens", async (status, expected) => {
  expect(await ask("/app", answered(status))).toBe(expected);
});

test.each([
  ["/app", "just in time", PAGE_WAIT_MS - 1, "clinic"],
  ["/app", "late", PAGE_WAIT_MS + 1, "kept /app"],
  ["/app", "late, and nothing is kept", PAGE_WAIT_MS + 1, "clinic"],
  ["/portal", "late", PAGE_WAIT_MS + 1, "kept /portal"],
])("when the clinic's %s comes %s, %i ms after the press, %s opens", async (path, when, ms, expected) => {
  // Depends on the wording of the row: only the one with "nothing" empties the cache, and then
  // even a late page from the clinic is taken.
  if (when.includes("nothing")) places = {};
  let signal: RequestInit["signal"];
  const page = ask(path, (_request, init) => {
    signal = init?.signal;
    // Answers after `ms` whether or not the signal is aborted, so the abort has to be checked
    // apart from the text.
    return new Promise((resolve) => setTimeout(resolve, ms, new Response("clinic")));
  });
  await vi.advanceTimersByTimeAsync(ms);
  expect(await page).toBe(expected);
  // Otherwise it would keep one of the browser's few connections.
  expect(signal?.aborted).toBe(expected.startsWith("kept"));
});

test.each([
  ["/api/staff/session", { mode: "cors" }],
  ["/api/staff/exports/1/download", {}],
  ["/site", {}],
  ["/login", { method: "POST" }],
  ["/login", { mode: "cors" }],
])("the worker leaves %s to the browser (%j)", (path, request) => {
  expect(ask(path, noNetwork, request)).toBeNull();
});

test("a file that was kept isn't asked for again", async () => {
  // With no network, this text can only come from the cache.
  expect(await ask("/assets/main.js", noNetwork, { mode: "cors" })).toBe("kept file");
  expect(await ask("/assets/other.js", answered(200), { mode: "cors" })).toBe("clinic 200");
});
