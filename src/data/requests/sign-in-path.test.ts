/*
 * Pins the address that signInPath builds from three pairs of arguments: a null is left out, and
 * the next page is percent-encoded.
 */
import { expect, test } from "vitest";
import { signInPath } from "./sign-in-path.ts";

test.each([
  [null, null, "/login"],
  [null, "/app/chats", "/login?next=%2Fapp%2Fchats"],
  [
    "mfa-required",
    "/app/profiles?id=p1&tab=2",
    "/login?reason=mfa-required&next=%2Fapp%2Fprofiles%3Fid%3Dp1%26tab%3D2",
  ],
] as const)("the sign-in page with the reason %s, on the way to %s, is %s", (reason, next, path) => {
  expect(signInPath(reason, next)).toBe(path);
});
