import { expect, test } from "vitest";
import { readSettings } from "./settings.ts";

test("an allowed origin counts as browsers name it, however it was typed", () => {
  const typed = "https://App.example:443/, tavrin://app/,http://10.0.0.7:8080/login";
  const { pageOrigins } = readSettings({ TAVRIN_PAGE_ORIGINS: typed });
  expect(pageOrigins).toEqual(["https://app.example", "tavrin://app", "http://10.0.0.7:8080"]);
});

test.each([
  [{}, Number.POSITIVE_INFINITY],
  [{ TAVRIN_STORAGE_QUOTA_BYTES: "5000" }, 5000],
])("with %j, a clinic's files may take %d bytes", (env, storageQuotaBytes) => {
  expect(readSettings(env)).toMatchObject({ storageQuotaBytes });
});

test.each([
  [{}, true],
  [{ TAVRIN_RATE_LIMITS: "yes" }, true],
  [{ TAVRIN_RATE_LIMITS: "0" }, false],
  [{ TAVRIN_TEST: "1" }, false],
])("with %j, it is %s that attempts are limited", (env, rateLimits) => {
  expect(readSettings(env).rateLimits).toBe(rateLimits);
});
