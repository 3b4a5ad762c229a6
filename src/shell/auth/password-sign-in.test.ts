/*
 * Feeds isThrottled errors that carry a status, a code or only a message, so that each sign of too
 * many attempts has to be enough by itself, while the mere word "request" is not.
 */
import { expect, test } from "vitest";
import { isThrottled } from "./password-sign-in.ts";

test.each([
  [{ status: 429, message: "something unrelated" }, true],
  [{ status: 400, code: "over_request_rate_limit" }, true],
  [{ message: "Email RATE LIMIT exceeded" }, true],
  [{ message: "You can only request this after 20 seconds" }, true],
  [{ message: "Too many failed sign-in attempts for this account." }, true],
  [{ status: 400, code: "invalid_credentials", message: "Invalid login" }, false],
  [{ message: "the request did not reach the service" }, false],
])("%o means that too many attempts were made: %s", (error, throttled) => {
  expect(isThrottled(error)).toBe(throttled);
});
