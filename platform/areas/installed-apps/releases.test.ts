/*
 * Opens a clinic platform on a temporary releases folder and checks what it answers under
 * /releases/: the description, the packages and the refusals. The tests share that one clinic and
 * folder and depend on their order, because the first needs a folder that doesn't exist yet and
 * the second fills it. Expected checksums are computed from downloaded bytes, so the description
 * has to agree with what an app would really receive.
 */
import { createHash } from "node:crypto";
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, it } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";

/**
 * The releases folder lies one level deeper, so that a file can be put outside it and still be
 * removed at the end.
 */
const around = mkdtempSync(join(tmpdir(), "tavrin-releases-"));
const folder = join(around, "releases");
afterAll(() => rmSync(around, { recursive: true }));

const app = "https://installed-app.example";
const clinic = openClinic({ releasesFolder: folder, pageOrigins: [app] });
const get = (path: string) =>
  clinic.fetch(new Request(`http://localhost:4310${path}`, { headers: { origin: app } }));
const latest = async () => (await get("/releases/latest.json")).json();
const sha256 = async (path: string) =>
  createHash("sha256")
    .update(new Uint8Array(await (await get(path)).arrayBuffer()))
    .digest("hex");

/**
 * Creates no folder: the releases folder must exist before this is called.
 */
const describe = (release: object) => writeFileSync(join(folder, "latest.json"), JSON.stringify(release));

it("without a release a stand-in is published, with correct checksums, and apps may read it", async () => {
  const answer = await get("/releases/latest.json");
  expect(answer.headers.get("access-control-allow-origin")).toBe(app);
  expect(answer.headers.get("cache-control")).toBe("no-store");
  const release = await answer.json();
  expect(release).toMatchObject({ versionName: "1.6.19", versionCode: 119 });
  expect(release.sha256).toBe(await sha256(release.apkUrl));
  expect(release.exeSha256).toBe(await sha256(release.exeUrl));
});

it("a release that is added while the platform runs is published, with its file's checksum", async () => {
  mkdirSync(join(folder, "android"), { recursive: true });
  writeFileSync(join(folder, "android/tavrin.apk"), "new app");
  const release = { versionName: "1.7.0", versionCode: 120, apkUrl: "/releases/android/tavrin.apk" };
  // The checksum written here is wrong on purpose. The answer must hold the one computed from the
  // file.
  describe({ ...release, sha256: "of an older file" });
  expect(await latest()).toEqual({ ...release, sha256: await sha256(release.apkUrl) });

  const file = await get(release.apkUrl);
  expect(file.headers.get("content-type")).toBe("application/vnd.android.package-archive");
  expect(file.headers.get("access-control-allow-origin")).toBe(app);
  expect(await file.text()).toBe("new app");
  expect((await get("/releases/android/tavrin-clinic-1.6.19.apk")).status).toBe(404);

  // Same path, but 11 bytes instead of 7: the checksum kept for the older content must not be used
  // again.
  writeFileSync(join(folder, "android/tavrin.apk"), "a newer app");
  expect((await latest()).sha256).toBe(await sha256(release.apkUrl));

  // Without the package there is no release for phones. The desktop's package may be anywhere.
  const desktop = { exeUrl: "https://downloads.example/tavrin.exe", exeVersionName: "2.1" };
  // No file has this path, so the address and "ab" are both left out. The desktop's address stays,
  // but without a checksum, because its file isn't here.
  describe({ ...release, ...desktop, apkUrl: "/releases/missing.apk", sha256: "ab" });
  expect(await latest()).toEqual({ versionName: "1.7.0", versionCode: 120, ...desktop });
});

it("serves no file from outside the folder", async () => {
  writeFileSync(join(around, "secret.txt"), "secret");
  mkdirSync(folder, { recursive: true });
  // The folder's listing reports a link as a link and not as a file, so it never gets a path on
  // the server.
  symlinkSync(join(around, "secret.txt"), join(folder, "link.apk"));
  describe({ versionName: "1.7.0", versionCode: 120, apkUrl: "/releases/../secret.txt" });
  expect(await latest()).toEqual({ versionName: "1.7.0", versionCode: 120 });
  // The first is already resolved to /secret.txt when the request is built. The encoded ones
  // arrive as they are written. The last two name a folder and the bare prefix.
  for (const path of [
    "../secret.txt",
    "..%2fsecret.txt",
    "%2e%2e%2fsecret.txt",
    "a/..%5c..%5csecret.txt",
    "link.apk",
    "android",
    "",
  ]) {
    expect((await get(`/releases/${path}`)).status, path).toBe(404);
  }
});
