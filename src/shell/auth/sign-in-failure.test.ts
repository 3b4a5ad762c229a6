/*
 * Runs failureOf over sample errors and checks which kind of failure comes back.
 */
import { expect, test } from "vitest";
import { failureOf } from "./sign-in-failure.ts";

// Order matters here: a 400 whose code is over_request_rate_limit is throttled before that code
// could make it refused, and a 403 with an empty code is unreached, because only an error with a
// code can be refused.
test.each([
  [{ status: 429, message: "something unrelated" }, "throttled"],
  [{ status: 400, code: "over_request_rate_limit" }, "throttled"],
  [{ message: "Email RATE LIMIT exceeded" }, "throttled"],
  [{ message: "You can only request this after 20 seconds" }, "throttled"],
  [{ message: "Too many failed sign-in attempts for this account." }, "throttled"],
  [{ status: 400, code: "invalid_credentials", message: "Invalid login" }, "refused"],
  [{ __isAuthError: true, name: "AuthRetryableFetchError", message: "answered 503" }, "unreached"],
  [{ __isAuthError: true, name: "AuthRetryableFetchError", message: "answered 507" }, "full"],
  [{ status: 403, code: "", message: "" }, "unreached"],
] as const)("%o means %s", (error, failure) => {
  expect(failureOf(error)).toBe(failure);
});
