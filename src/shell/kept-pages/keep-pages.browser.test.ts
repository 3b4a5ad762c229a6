/*
 * Runs keepPages against the browser's own cache, with fetch answered from the table in `served`.
 * The tests publish builds one after the other, keep them or disturb the keeping, and compare the
 * list of kept builds with the files that really lie in the cache. The cache is deleted before
 * each test, so none builds on another.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { KEPT_MARK } from "../../data/requests/kept-page.ts";
import { buildMark } from "./build.ts";
import { keepPages, keptBuilds } from "./keep-pages.ts";
import { KEPT_PAGES, placeOf } from "./kept-pages.ts";

const html = (build: string) =>
  `<!doctype html>\n<html lang="ar"><head>${buildMark(`/assets/${build}.json`)}`;

/** What the clinic's server has. */
let served: Record<string, string>;
/**
 * Replaces the whole table, so the files of the build before are gone from the server. Only
 * react.js keeps its address, which lets keepPages find it in the cache.
 */
const publish = (build: string) => {
  const page = html(build);
  const list = JSON.stringify({
    staff: ["/assets/react.js", `/assets/${build}.js`],
    portal: ["/assets/react.js"],
  });
  served = { "/app": page, "/login": page, "/portal": page, [`/assets/${build}.json`]: list };
  served["/assets/react.js"] = "react";
  served[`/assets/${build}.js`] = build;
};
const asked: string[] = [];

beforeEach(async () => {
  await caches.delete(KEPT_PAGES);
  asked.length = 0;
  vi.stubGlobal("fetch", async (path: string) => {
    asked.push(path);
    const text = served[path];
    // Text that starts with "<" counts as a page. readFile refuses a page where it wants a file,
    // even with status 200, and the guest network case relies on that.
    const type = text?.startsWith("<") ? "text/html" : "text/javascript";
    return new Response(text ?? "gone", { status: text ? 200 : 404, headers: { "content-type": type } });
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const kept = async () => {
  const all = await (await caches.open(KEPT_PAGES)).keys();
  return all.map(({ url }) => url.replace(location.origin, "")).filter((path) => /\.js$/.test(path));
};

test("a build is kept with its pages, the one before it stays, and what both share is fetched once", async () => {
  for (const build of ["one", "two", "three"]) {
    publish(build);
    expect(await keepPages("staff")).toBe(`/assets/${build}.json`);
  }
  // When "three" is kept, the list before it is two, one. Only the first of these stays, and
  // dropOthers deletes one.js with the pages of "one".
  expect(await keptBuilds("staff")).toEqual(["/assets/three.json", "/assets/two.json"]);
  expect((await kept()).toSorted()).toEqual(["/assets/react.js", "/assets/three.js", "/assets/two.js"]);
  expect(asked.filter((path) => path === "/assets/react.js")).toHaveLength(1);
  const cache = await caches.open(KEPT_PAGES);
  const page = await (await cache.match(placeOf("/app", "/assets/three.json")))?.text();
  expect(page).toContain(`<html ${KEPT_MARK} lang="ar">`);
  expect(await keptBuilds("portal")).toEqual([]);
});

test.each(["QuotaExceededError", "NS_ERROR_FILE_NO_DEVICE_SPACE"])(
  "without room for the next build (%s) the device keeps the one that it has, and yet knows of the next",
  async (name) => {
    publish("one");
    await keepPages("staff");
    publish("two");
    const full = new DOMException("full", name);
    const { put } = Cache.prototype;
    vi.spyOn(Cache.prototype, "put").mockImplementation(function (this: Cache, at, response) {
      return String(at).startsWith("/login") ? Promise.reject(full) : put.call(this, at, response);
    });
    // Firefox may need some room for that too.
    vi.spyOn(Cache.prototype, "delete").mockRejectedValueOnce(full);
    expect(await keepPages("staff")).toBe("/assets/two.json");
    expect(await keptBuilds("staff")).toEqual(["/assets/one.json"]);
    // two.js and the /app page were stored before /login failed. Deleting two.js, the first in
    // turn, is refused, yet the page after it goes.
    expect(await caches.match(placeOf("/app", "/assets/two.json"))).toBeUndefined();
  },
);

test.each<[string, () => void]>([
  ["a file is gone, because the clinic has been updated again", () => delete served["/assets/two.js"]],
  ["one of its pages is newer already", () => (served["/login"] = html("three"))],
  [
    "a guest network answers in place of the clinic",
    () => (served["/assets/two.js"] = "<!doctype html>Sign in"),
  ],
])("a build stays as it was kept when, in the middle of the next one, %s", async (_why, disturb) => {
  publish("one");
  await keepPages("staff");
  publish("two");
  // The first and third case fail at two.js, the second already when the pages name different
  // builds. None of these errors means a lack of room, so keepPages passes them on.
  disturb();
  await expect(keepPages("staff")).rejects.toThrow();
  expect(await keptBuilds("staff")).toEqual(["/assets/one.json"]);
  expect((await kept()).toSorted()).toEqual(["/assets/one.js", "/assets/react.js"]);
});
