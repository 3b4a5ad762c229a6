/*
 * Checks which factor is asked for and when a code is still needed, using small account objects
 * and session tokens built by hand.
 */
import { expect, test } from "vitest";
import { findVerifiedTotpFactorId, hasVerifiedTotpFactor, stepUpRequiredFor } from "./second-factor.ts";

const verified = { id: "app", factor_type: "totp", status: "verified" };
const begun = { id: "begun", factor_type: "totp", status: "unverified" };
const phone = { id: "phone", factor_type: "phone", status: "verified" };
/**
 * The middle part is base64url of UTF-8 text, so the case with the Arabic name also tests the
 * decoding of letters beyond ASCII.
 */
const token = (payload: string) => `head.${Buffer.from(payload).toString("base64url")}.signature`;

test.each([
  ["none", undefined, null],
  ["an empty list", [], null],
  ["only a begun one", [begun], null],
  ["only another kind", [phone], null],
  ["a begun one before a verified one", [begun, phone, verified], "app"],
])("which factor is asked for when the account has %s", (_what, factors, id) => {
  expect(findVerifiedTotpFactorId(factors)).toBe(id);
  expect(hasVerifiedTotpFactor({ factors })).toBe(id !== null);
});

test.each([
  ["no session token", null, true],
  ["the first level", token('{"aal":"aal1"}'), true],
  ["no level", token('{"sub":"1"}'), true],
  ["a payload that is no JSON", token("aal2"), true],
  ["one part only", "aal2", true],
  ["the second level", token('{"aal":"aal2"}'), false],
  ["the second level beside a name in Arabic", token('{"name":"د. زينب؟","aal":"aal2"}'), false],
])("with an authenticator app and %s, a code is needed: %s", (_what, accessToken, needed) => {
  // A token whose level is missing or unreadable counts as not yet stepped up, so a code is asked
  // for.
  expect(stepUpRequiredFor({ factors: [verified] }, accessToken)).toBe(needed);
  // Without a verified authenticator app there is nothing to ask for, whatever the token says.
  expect(stepUpRequiredFor({ factors: [begun, phone] }, accessToken)).toBe(false);
});
