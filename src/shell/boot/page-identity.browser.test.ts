/*
 * Walks one document from the staff's pages to the portal and back, and reads the manifest and
 * icon links after each change.
 */
import { afterEach, expect, test } from "vitest";
import { showIdentity } from "./page-identity.ts";

afterEach(() => {
  for (const link of document.head.querySelectorAll("link:is([rel=manifest], [rel=apple-touch-icon])"))
    link.remove();
});

test("whoever goes on to the patients' portal in the same page can install that, with its clinic's icon, and back again", () => {
  // The general icon has no `sizes`. `showIdentity` removes only an icon that has them, so this
  // one stays throughout.
  document.head.insertAdjacentHTML(
    "beforeend",
    `<link rel="apple-touch-icon" href="/app.png"><link rel="manifest" href="/manifest.webmanifest">`,
  );
  const shown = (rel: string) =>
    [...document.querySelectorAll(`link[rel=${rel}]`)].map((link) => link.getAttribute("href"));
  // The second path finds the portal's manifest in place and returns early.
  for (const path of ["/portal/find", "/portal/login"]) showIdentity(path);
  expect(shown("manifest")).toEqual(["/portal/manifest.webmanifest"]);
  expect(shown("apple-touch-icon")).toEqual(["/app.png", "/portal/touch-icon.png"]);
  // "/go" counts as the staff's, whose empty `touchIcon` inserts nothing.
  showIdentity("/go");
  expect(shown("manifest")).toEqual(["/manifest.webmanifest"]);
  expect(shown("apple-touch-icon")).toEqual(["/app.png"]);
});
