/*
 * Checks the addresses of the public site for the kinds of `siteUrl` that a session can hold: on
 * the same host, on another, relative, absent or unreadable. The functions read the global
 * `location`, so each test runs with a made-up one that is put back afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { editModeAddress, publicPageLinks } from "./site-addresses.ts";

beforeEach(() => void vi.stubGlobal("location", new URL("https://app.example:8443/app/siteadmin?edit=1")));
afterEach(() => void vi.unstubAllGlobals());

const here = "https://app.example:8443";

test.each([
  ["the clinic's own host", { hostIsTenant: true, siteUrl: "https://other.example" }, `${here}/?edit=1`],
  ["no address, as in older copies of the session", {}, "/site"],
  ["an address within the app", { siteUrl: "/site?lang=en" }, "/site?lang=en"],
  ["the same host", { siteUrl: `${here}/site?edit=0&lang=en` }, `${here}/site?edit=1&lang=en`],
  [
    "another host, where nobody is signed in yet",
    { siteUrl: "https://app.example/site?lang=en#top" },
    "https://app.example/login?next=%2Fsite%3Fedit%3D1",
  ],
  [
    "the root of another host",
    { siteUrl: "https://own.example" },
    "https://own.example/login?next=%2F%3Fedit%3D1",
  ],
  ["an address that can't be read", { siteUrl: "https://[own" }, "https://[own?edit=1"],
  ["one with a query", { siteUrl: "https://[own?a=1" }, "https://[own?a=1&edit=1"],
])("the site is opened in edit mode from %s", (_, session, address) => {
  expect(editModeAddress(session)).toBe(address);
});

// The last column is the root that the links are expected to start with. The unreadable address
// falls back to a bare path without an origin.
test.each([
  ["https://own.example/clinic//?a=1#b", false, "https://own.example/clinic"],
  ["https://own.example", false, "https://own.example"],
  [undefined, false, `${here}/site`],
  ["https://[own", false, "/site"],
  ["https://own.example/clinic", true, here],
])("the public pages of %s, on the clinic's own host: %s", (siteUrl, hostIsTenant, root) => {
  const links = publicPageLinks(siteUrl, { hostIsTenant });
  expect(links.map(({ href }) => href.replace(root, ""))).toEqual([
    "",
    "/services",
    "/team",
    "/results",
    "/updates",
    "/about",
    "/contact",
    "/contact-details",
    "/book",
  ]);
  // Taking the root out of the text would also work if it stood in the middle of an address. This
  // pins the first link to exactly the root.
  expect(links[0]?.href).toBe(root);
});
