/*
 * Query and fragment are cut off before the comparison, and the rest must equal the redirect as a
 * whole. So a longer path fails, and so does the redirect inside another address's query.
 */
import { expect, it } from "vitest";
import { GOOGLE_NATIVE_REDIRECT, isGoogleNativeReturn } from "./google-return.ts";

it.each([
  [`${GOOGLE_NATIVE_REDIRECT}?code=1`, true],
  [`${GOOGLE_NATIVE_REDIRECT}?code=1&more=a/b#part`, true],
  [GOOGLE_NATIVE_REDIRECT, true],
  [GOOGLE_NATIVE_REDIRECT.replace("callback", "other"), false],
  [`${GOOGLE_NATIVE_REDIRECT}/more`, false],
  [`https://elsewhere.example/?to=${GOOGLE_NATIVE_REDIRECT}`, false],
  ["not an address", false],
])("%s is the return of a Google sign-in: %s", (address, expected) => {
  expect(isGoogleNativeReturn(address)).toBe(expected);
});
