/*
 * Hands packages to a double of the phone's updater and checks two things: the outcome that
 * `installAndroidUpdate` makes of the answer, and what the updater was given. Refused addresses
 * must leave its list of calls empty.
 */
import { afterEach, expect, it, vi } from "vitest";
import { installPhone } from "../../../doubles/phone.ts";
import { installAndroidUpdate } from "./install-android-update.ts";

// Fixes the origin that a package's path is joined to, so the full address can be compared.
vi.mock(import("../../data/settings.ts"), async (original) => ({
  ...(await original()),
  API_ORIGIN: "https://api.example",
}));

afterEach(() => delete window.TavrinPhone);

const PACKAGE = "/releases/android/tavrin-clinic-1.6.19.apk";
const handedOver = () => window.phoneDouble?.calls.map((call) => call.with);

// No answer counts as an opened installer, while an unknown state such as "busy" becomes an error
// with that state as its message. Rejections are told apart by their text.
it.each<[{ gives?: unknown; fails?: string }, object]>([
  [{ gives: { state: "installer-opened" } }, { ok: true, state: "installer-opened" }],
  [{ gives: undefined }, { ok: true, state: "installer-opened" }],
  [{ gives: { state: "needs-permission" } }, { ok: false, state: "needs-permission" }],
  [{ gives: { state: "busy" } }, { ok: false, state: "error", message: "busy" }],
  [{ fails: "SHA256 of the download differs" }, { state: "hash-mismatch", message: expect.any(String) }],
  [{ fails: "HTTP 503" }, { ok: false, state: "download-failed", message: "HTTP 503" }],
  [{ fails: "no room" }, { ok: false, state: "error", message: "no room" }],
])("when the updater answers %j the outcome is %j", async (answer, outcome) => {
  installPhone({ answers: { "TavrinUpdater.installApk": answer } });
  expect(await installAndroidUpdate(PACKAGE, "ab12")).toMatchObject(outcome);
  expect(handedOver()).toEqual([{ url: `https://api.example${PACKAGE}`, sha256: "ab12" }]);
});

// Browsers read a backslash in a web address as a slash, so the third one names another host just
// as the second does. The fourth lacks the leading slash, and the last has no host.
it.each([
  "https://elsewhere.example/tavrin.apk",
  "//elsewhere.example/tavrin.apk",
  "/\\elsewhere.example/tavrin.apk",
  "releases/tavrin.apk",
  "http://",
])("a package at %s is never given to the updater", async (address) => {
  installPhone();
  expect(await installAndroidUpdate(address, "ab12")).toMatchObject({ ok: false, state: "error" });
  expect(handedOver()).toEqual([]);
});

it("an app without the updater can't install", async () => {
  installPhone({ without: ["TavrinUpdater"] });
  expect(await installAndroidUpdate(PACKAGE, "ab12")).toEqual({ ok: false, state: "unsupported" });
});
