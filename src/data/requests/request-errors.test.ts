/*
 * Checks that a status is read only from an Error's message, and which statuses allow a write to
 * be repeated.
 */
import { expect, test } from "vitest";
import { isRetryable, statusOf } from "./request-errors.ts";

// Three digits must end the message right after the arrow, so 4040 and a trailing note give null.
test.each([
  [new Error("/api/staff/x → 404"), 404],
  [new Error("/api/staff/x → 401 (session undetermined)"), null],
  [new Error("/api/staff/x → 4040"), null],
  ["/api/staff/x → 404", null],
])("the status of %s is %s", (error, status) => {
  expect(statusOf(error)).toBe(status);
});

test("only a refusal means that a write need not be sent again", () => {
  const statuses = [null, 200, 408, 429, 500, 503, 400, 401, 403, 404, 409, 410];
  expect(statuses.filter(isRetryable)).toEqual([null, 200, 408, 429, 500, 503]);
});
