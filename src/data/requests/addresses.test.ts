/*
 * Checks the address helpers on two instances: `app`, whose pages come from somewhere other than
 * the API, and `site`, which leaves every address as it is given.
 */
import { expect, test } from "vitest";
import { createAddresses } from "./addresses.ts";

const app = createAddresses("https://api.example");
const site = createAddresses("");

test.each([
  ["/api/staff/media/m1", "https://api.example/api/staff/media/m1"],
  ["/icons/icon-192.png", "/icons/icon-192.png"],
  ["blob:https://app.example/1", "blob:https://app.example/1"],
  ["", ""],
])("an installed app loads %j from %j", (address, source) => {
  expect(app.mediaSrc(address)).toBe(source);
  expect(site.mediaSrc(address)).toBe(address);
});

// An attempt of 2.7 is rounded down to "retry=2", while 0 and NaN fail the `count > 0` test and
// add nothing. The retry goes before "#t=3", because browsers don't send a fragment. The last host
// merely begins like the API's origin; the comparison includes "/api/" after the origin and so
// leaves it alone.
test.each([
  ["/api/m?size=2#t=3", 3, "https://api.example/api/m?size=2&retry=3#t=3"],
  ["https://api.example/api/m", 2.7, "https://api.example/api/m?retry=2"],
  ["/api/m", 0, "https://api.example/api/m"],
  ["/api/m", Number.NaN, "https://api.example/api/m"],
  ["blob:https://app.example/1", 2, "blob:https://app.example/1"],
  ["https://api.example.evil/api/m", 2, "https://api.example.evil/api/m"],
])("%s, attempt %d: %s", (address, attempt, source) => {
  expect(app.mediaRetrySrc(address, attempt)).toBe(source);
});

test("a path that is opened outside the app gets the web site's origin", () => {
  expect(app.externalUrl("/site/clinic")).toBe("https://api.example/site/clinic");
  expect(app.externalUrl("//other.example/a")).toBe("//other.example/a");
  expect(site.externalUrl("/site/clinic")).toBe("/site/clinic");
  expect(app.publicOrigin()).toBe("https://api.example");
});
