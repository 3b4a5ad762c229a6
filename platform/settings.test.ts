/*
 * Checks how readSettings turns the text of environment variables into settings, giving it small
 * objects in place of the real environment, so that no test depends on the machine or on another
 * test.
 */
import { expect, test } from "vitest";
import { readSettings } from "./settings.ts";

test("an allowed origin counts as browsers name it, however it was typed", () => {
  // Mixes capitals, the usual port, stray spaces, a slash at the end and a path. The address with
  // its own scheme loses only its slash.
  const typed = "https://App.example:443/, tavrin://app/,http://10.0.0.7:8080/login";
  const { pageOrigins } = readSettings({ TAVRIN_PAGE_ORIGINS: typed });
  expect(pageOrigins).toEqual(["https://app.example", "tavrin://app", "http://10.0.0.7:8080"]);
});

test("clinics' own addresses are page origins too, and each clinic and each host has one", () => {
  const named = (clinicAddresses: string) =>
    readSettings({ TAVRIN_PAGE_ORIGINS: "https://app.example", TAVRIN_CLINIC_ADDRESSES: clinicAddresses });
  expect(named("https://Second.example/=two, https://third.example:8443=three")).toMatchObject({
    pageOrigins: ["https://app.example", "https://second.example", "https://third.example:8443"],
    clinicAddresses: { two: "https://second.example", three: "https://third.example:8443" },
  });
  // In turn: no scheme, no id, a misspelt scheme, one clinic with two addresses, and one host for
  // two clinics, which another port doesn't excuse.
  for (const wrong of [
    ...["second.example=two", "second.example:443=two", "https://second.example", "https://second.example="],
    "htps://second.example=two",
    ...["https://a.example=two,https://b.example=two", "https://a.example=two,https://a.example:8443=three"],
  ]) {
    // The second argument of expect names the entry that failed.
    expect(() => named(wrong), wrong).toThrow("TAVRIN_CLINIC_ADDRESSES must give");
  }
});

test.each([
  [{}, Number.POSITIVE_INFINITY],
  [{ TAVRIN_STORAGE_QUOTA_BYTES: "5000" }, 5000],
])("with %j, a clinic's files may take %d bytes", (env, storageQuotaBytes) => {
  expect(readSettings(env)).toMatchObject({ storageQuotaBytes });
});

// Only "0" switches the limits off, so "yes" leaves them on. When nothing is given, test mode
// decides.
test.each([
  [{}, true],
  [{ TAVRIN_RATE_LIMITS: "yes" }, true],
  [{ TAVRIN_RATE_LIMITS: "0" }, false],
  [{ TAVRIN_TEST: "1" }, false],
])("with %j, it is %s that attempts are limited", (env, rateLimits) => {
  expect(readSettings(env).rateLimits).toBe(rateLimits);
});
