/*
 * Checks which hosts count as the web site's own, and how links are written on and off them.
 */
import { expect, it } from "vitest";
import { PUBLIC_WEB_ORIGIN } from "../../data/settings.ts";
import { isTavrinAppHost, websiteHref } from "./website.ts";

const webHost = new URL(PUBLIC_WEB_ORIGIN).hostname;

// Both sides are compared with a leading dot: `.evilpreview.example` doesn't end with
// `.preview.example`, while `.branch-7.preview.example` does. `constructor` would be found in a
// plain object, but not in a `Map`.
it.each([
  [webHost, true],
  [`WWW.${webHost}`, true],
  ["localhost", true],
  ["127.0.0.1", true],
  ["preview.example", true],
  ["Branch-7.preview.example", true],
  ["evilpreview.example", false],
  ["preview.example.evil.example", false],
  [`app.${webHost}`, false],
  ["constructor", false],
])("%s serves the pages as part of the web site: %s", (host, expected) => {
  expect(isTavrinAppHost(host, "preview.example")).toBe(expected);
});

it("matches no host by a preview domain that is not set", () => {
  expect(isTavrinAppHost("elsewhere.example", "")).toBe(false);
});

it("keeps links relative on the web site and makes them absolute elsewhere", () => {
  expect(websiteHref("/terms#agreement", true)).toBe("/terms#agreement");
  expect(websiteHref("/terms#agreement", false)).toBe(`${PUBLIC_WEB_ORIGIN}/terms#agreement`);
  expect(websiteHref("download", false)).toBe(`${PUBLIC_WEB_ORIGIN}/download`);
});
