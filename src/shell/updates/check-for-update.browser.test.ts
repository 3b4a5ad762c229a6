/*
 * Runs the update check as a browser, a phone app and a desktop app, with `fetch` replaced by a
 * mock that serves a manifest or a page. Doubles of the phone and the desktop decide which shell
 * the check finds and what version it has. Each test changes one part of the manifest, the
 * server's answer or the double, and compares the result. The mock, the globals and the root
 * element's data are shared, so they are reset around each test.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installDesktop } from "../../../doubles/desktop.ts";
import { installPhone, type PhoneOptions } from "../../../doubles/phone.ts";
import { buildMark } from "../kept-pages/build.ts";
import { checkForUpdate, knownInstalledVersion, versionInPath } from "./check-for-update.ts";

// Vitest moves this above the imports. It has to come first, because `WEB_BUILD_VERSION` is worked
// out from `PHONE_PACKAGE` as soon as the module loads.
vi.mock(import("../../data/settings.ts"), async (original) => ({
  ...(await original()),
  API_ORIGIN: "https://api.example",
  PHONE_PACKAGE: "/releases/android/tavrin-clinic-1.6.19.apk",
}));

const root = document.documentElement;
const api = vi.fn<typeof fetch>();
const manifest = {
  versionName: "1.6.19",
  versionCode: 119,
  apkUrl: "/releases/android/tavrin-clinic-1.6.19.apk",
  sha256: "ab12",
  notes: { ar: "أسرع", en: "Faster" },
  exeUrl: "/releases/windows/tavrin-2.10.exe",
  exeVersionName: "2.10",
};
/**
 * Changes are laid over the full manifest. A field set to undefined is dropped by JSON, so the
 * check sees it as missing. Each call makes a new response, since a body can be read only once.
 */
const publish = (changes: object) =>
  api.mockImplementation(async () => Response.json({ ...manifest, ...changes }));

beforeEach(() => {
  vi.stubGlobal("fetch", api);
  publish({});
});

// `desktopVersion` reads `shellVersion` from the root element, so a value left there would reach
// the next test.
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  api.mockReset();
  delete window.TavrinPhone;
  delete window.TavrinDesktop;
  delete root.dataset.shell;
  delete root.dataset.shellVersion;
});

// The page is marked as build 1 before the check; without a build of its own it would count as up
// to date unasked. A sign-in page arrives as a good response but has no build mark, so it must not
// pass for newer pages.
it.each<[string, () => Response, object]>([
  ["the same", () => new Response(buildMark("/assets/build-1.json")), { status: "up-to-date" }],
  ["newer ones", () => new Response(buildMark("/assets/build-2.json")), { status: "update-available" }],
  ["no answer", () => Response.error(), { status: "check-failed", reason: "pages-unreachable" }],
  ["a guest network's page", () => new Response("Sign in"), { status: "check-failed" }],
])("a browser asks the clinic for its pages, and gets %s", async (_what, answer, expected) => {
  document.head.insertAdjacentHTML("beforeend", buildMark("/assets/build-1.json"));
  api.mockImplementation(async () => answer());
  expect(knownInstalledVersion()).toBe("1.6.19");
  expect(await checkForUpdate()).toMatchObject({ shell: "web", installed: "1.6.19", ...expected });
  document.querySelector("meta[name=tvr-build]")?.remove();
});

it("a path without a version has none", () => {
  expect(versionInPath("/releases/latest.apk")).toBeNull();
});

// The double's build must be 118: code 119 is newer, and 118 is not. The second check leaves
// `versionName` at 1.6.19, which shows that only the code is compared.
it("the phone app finds a newer build and the address of its package", async () => {
  installPhone();
  expect(await checkForUpdate()).toEqual({
    status: "update-available",
    shell: "phone",
    installed: "1.6.18",
    available: "1.6.19",
    manifest,
    artifactUrl: manifest.apkUrl,
    sha256: "ab12",
    notes: manifest.notes,
    dismissKey: "android-119",
  });
  // The manifest is asked for past the browser's cache and without the person's credentials.
  const [address, init] = api.mock.calls[0] ?? [];
  expect([address, init?.cache]).toEqual(["https://api.example/releases/latest.json", "no-store"]);
  expect(new Headers(init?.headers).has("authorization")).toBe(false);

  publish({ versionCode: 118 });
  expect(await checkForUpdate()).toMatchObject({ status: "up-to-date", dismissKey: "android-118" });
});

// One language with a wrong type drops the notes of both, but not the update.
it("an update whose notes are not text is offered without them", async () => {
  installPhone();
  publish({ notes: { ar: "أسرع", en: ["Faster"] } });
  expect(await checkForUpdate()).toMatchObject({ status: "update-available", notes: undefined });
});

// Each row gives the expected result, the changes to the manifest and the phone's options.
// `available` is "119", the version code, as long as the build is unknown or no number. Once the
// build can be read it is the name, 1.6.19. The address 7 is removed while the manifest is read,
// so it fails like a missing one.
it.each<[string, object, object, PhoneOptions?]>([
  ["no file", { reason: "app-info-unavailable", available: "119" }, {}, { without: ["appEvents"] }],
  ["a failing call", { reason: "app-info-unavailable", installed: null }, {}, info({ fails: "gone" })],
  ["no build", { reason: "app-info-unavailable" }, {}, info({ gives: { version: "1.6.18" } })],
  [
    "an odd build",
    { reason: "app-build-unparseable", installed: "beta", available: "119" },
    {},
    info({ gives: { version: "1.6.18", build: "beta" } }),
  ],
  [
    "no checksum",
    { reason: "no-apk-in-manifest", installed: "1.6.18", available: "1.6.19" },
    { sha256: undefined },
  ],
  ["a package that is no text", { reason: "no-apk-in-manifest" }, { apkUrl: 7 }],
])("the phone's check fails with %s, and says why", async (_what, expected, changes, options) => {
  installPhone(options);
  publish(changes);
  expect(await checkForUpdate()).toMatchObject({ status: "check-failed", shell: "phone", ...expected });
});

function info(answer: { gives?: unknown; fails?: string }): PhoneOptions {
  return { answers: { "appEvents.info": answer } };
}

// The 503 carries a complete manifest, so it is the status that makes it fail. The page fails as
// JSON, and "119" fails because the code must be a number. `installed` is null in each case, as
// the phone isn't asked before the manifest is read.
it.each<[string, () => Response]>([
  [
    "no connection",
    () => {
      throw new TypeError("gone");
    },
  ],
  ["an error", () => Response.json(manifest, { status: 503 })],
  ["a page", () => new Response("<!doctype html>")],
  ["null", () => Response.json(null)],
  ["no version code", () => Response.json({ ...manifest, versionCode: "119" })],
])("the check fails when the server answers the manifest with %s", async (_what, answer) => {
  installPhone();
  api.mockImplementation(async () => answer());
  expect(await checkForUpdate()).toEqual({
    status: "check-failed",
    shell: "phone",
    reason: "manifest-unreachable",
    installed: null,
    available: null,
    manifest: null,
  });
});

it("the check fails when the server never answers", async () => {
  installPhone();
  // The test holds the signal that `AbortSignal.timeout` would make, so it needn't wait for the
  // real limit.
  const limit = new AbortController();
  vi.spyOn(AbortSignal, "timeout").mockReturnValue(limit.signal);
  api.mockImplementation(
    (_address, init) =>
      new Promise((_resolve, reject) =>
        init?.signal?.addEventListener("abort", () => reject(limit.signal.reason)),
      ),
  );
  const check = checkForUpdate();
  // The abort must come after the request has begun. A listener added to a signal that is already
  // aborted is never called, and the promise would stay open.
  await vi.waitFor(() => expect(api).toHaveBeenCalled());
  limit.abort();
  expect(await check).toMatchObject({ status: "check-failed", reason: "manifest-unreachable" });
});

// Pieces are compared as numbers: 2.10 beats 2.9.0 because 10 is more than 9, though as text it
// would sort lower. A missing piece counts as 0, and so does "x", which makes 1.x.3 older than
// 1.0.4.
it.each([
  ["2.9.0", "2.10", "update-available"],
  ["1.2.0", "1.2", "up-to-date"],
  ["1.2", "1.2.1", "update-available"],
  ["2.0", "1.9.9", "up-to-date"],
  ["1.x.3", "1.0.4", "update-available"],
])("a desktop app %s with %s published: %s", async (version, exeVersionName, status) => {
  installDesktop({ version });
  publish({ exeVersionName });
  expect(knownInstalledVersion()).toBe(version);
  expect(await checkForUpdate()).toMatchObject({
    status,
    shell: "desktop",
    installed: version,
    available: exeVersionName,
    artifactUrl: manifest.exeUrl,
    sha256: null,
    dismissKey: `windows-${exeVersionName}`,
  });
});

it("the desktop's check fails without a published installer, and when the app's version is unknown", async () => {
  installDesktop();
  // A number is not text, so the version is dropped, and an installer's address alone is not
  // enough.
  publish({ exeVersionName: 2.1 });
  expect(await checkForUpdate()).toMatchObject({
    reason: "no-exe-in-manifest",
    installed: "1.6.18",
    available: null,
  });

  publish({});
  // The app is still a desktop app, only without a version. The failure keeps the installer's
  // address, which `UpdateCard` needs for its button.
  delete root.dataset.shellVersion;
  expect(await checkForUpdate()).toMatchObject({
    status: "check-failed",
    reason: "shell-version-unstamped",
    installed: null,
    available: "2.10",
    artifactUrl: manifest.exeUrl,
  });
});
