// Whether there is something newer than what runs here. The phone and desktop apps have native parts that only an update
// replaces. A browser has only the pages, which may have been open for long.
import type { UpdateManifest } from "../../data/records/releases.ts";
import { apiFetch } from "../../data/requests/api-fetch.ts";
import { PHONE_PACKAGE } from "../../data/settings.ts";
import { detectShell, type Shell } from "../bridges/detect-shell.ts";
import { nativeShellPlugins } from "../bridges/phone-shell.ts";
import { ownBuild, readClinicPage } from "../kept-pages/build.ts";

export type UpdateCheckResult = {
  status: "up-to-date" | "update-available" | "check-failed";
  shell: Shell;
  installed: string | null;
  available: string | null;
  manifest: UpdateManifest | null;
  /** The package to install, and its checksum. */
  artifactUrl?: string;
  sha256?: string | null;
  notes?: UpdateManifest["notes"];
  /** Names the update for "Later", which hides only this one. */
  dismissKey?: string;
  /** Why the check failed. */
  reason?: CheckFailure;
};

export type CheckFailure =
  | "manifest-unreachable"
  | "pages-unreachable"
  | "app-info-unavailable"
  | "app-build-unparseable"
  | "no-apk-in-manifest"
  | "no-exe-in-manifest"
  | "shell-version-unstamped";

const MANIFEST_PATH = "/releases/latest.json";
const LIMIT_MS = 8000;

/** The version that a browser shows as installed. It is in the name of the package that the pages were built with. */
export const WEB_BUILD_VERSION = versionInPath(PHONE_PACKAGE);

export function versionInPath(path: string): string | null {
  return /\d+\.\d+\.\d+/.exec(path)?.[0] ?? null;
}

/** The installed version, if it is known without a request. */
export function knownInstalledVersion(): string | null {
  const shell = detectShell();
  if (shell === "web") return WEB_BUILD_VERSION;
  return shell === "desktop" ? desktopVersion() : null;
}

/** The desktop host sets its version on the root element. */
const desktopVersion = () => document.documentElement.dataset.shellVersion || null;

/** Never rejects. */
export async function checkForUpdate(): Promise<UpdateCheckResult> {
  const shell = detectShell();
  if (shell === "web") return checkPages();
  const manifest = await readManifest();
  if (!manifest) return failed(shell, "manifest-unreachable", { manifest });
  return shell === "phone" ? checkPhone(manifest) : checkDesktop(manifest);
}

function failed(
  shell: Shell,
  reason: CheckFailure,
  known: Partial<UpdateCheckResult> & Pick<UpdateCheckResult, "manifest">,
): UpdateCheckResult {
  return { status: "check-failed", shell, reason, installed: null, available: null, ...known };
}

async function readManifest(): Promise<UpdateManifest | null> {
  try {
    const signal = AbortSignal.timeout(LIMIT_MS);
    const response = await apiFetch(MANIFEST_PATH, { cache: "no-store", signal });
    const manifest: Partial<UpdateManifest> | null = response.ok ? await response.json() : null;
    if (typeof manifest?.versionName !== "string" || typeof manifest.versionCode !== "number") return null;
    // People write the manifest by hand, so a field that is not text counts as missing.
    for (const name of ["apkUrl", "sha256", "exeUrl", "exeVersionName", "exeSha256"] as const) {
      if (typeof manifest[name] !== "string") delete manifest[name];
    }
    if (Object.values(manifest.notes ?? {}).some((notes) => typeof notes !== "string")) delete manifest.notes;
    return manifest as UpdateManifest;
  } catch {
    return null;
  }
}

async function checkPages(): Promise<UpdateCheckResult> {
  const known = { shell: "web", installed: WEB_BUILD_VERSION, available: null, manifest: null } as const;
  const own = ownBuild();
  if (!own) return { status: "up-to-date", ...known };
  try {
    const { build } = await readClinicPage(location.pathname, LIMIT_MS);
    return { status: build === own ? "up-to-date" : "update-available", dismissKey: build, ...known };
  } catch {
    return { status: "check-failed", reason: "pages-unreachable", ...known };
  }
}

async function checkPhone(manifest: UpdateManifest): Promise<UpdateCheckResult> {
  const { versionName, versionCode, apkUrl, sha256, notes } = manifest;
  const app = await readAppInfo();
  const build = String(app?.build ?? "");
  const available = String(versionCode);
  if (!build) return failed("phone", "app-info-unavailable", { manifest, available });
  const number = Number.parseInt(build, 10);
  if (Number.isNaN(number)) {
    return failed("phone", "app-build-unparseable", { manifest, available, installed: build });
  }
  const installed = app?.version || build;
  if (!apkUrl || !sha256) {
    return failed("phone", "no-apk-in-manifest", { manifest, available: versionName, installed });
  }
  return {
    status: versionCode > number ? "update-available" : "up-to-date",
    shell: "phone",
    installed,
    available: versionName,
    manifest,
    artifactUrl: apkUrl,
    sha256,
    notes,
    dismissKey: `android-${versionCode}`,
  };
}

async function readAppInfo() {
  try {
    return await nativeShellPlugins()?.appEvents?.info?.();
  } catch {
    return undefined;
  }
}

function checkDesktop(manifest: UpdateManifest): UpdateCheckResult {
  const { exeUrl, exeVersionName, exeSha256, notes } = manifest;
  const installed = desktopVersion();
  if (!exeUrl || !exeVersionName) return failed("desktop", "no-exe-in-manifest", { manifest, installed });
  const published = { available: exeVersionName, manifest, artifactUrl: exeUrl };
  if (!installed) return failed("desktop", "shell-version-unstamped", published);
  return {
    status: isNewer(exeVersionName, installed) ? "update-available" : "up-to-date",
    shell: "desktop",
    installed,
    ...published,
    sha256: exeSha256 ?? null,
    notes,
    dismissKey: `windows-${exeVersionName}`,
  };
}

/** Compares number by number: 2.10 is newer than 2.9, and 1.2 is the same as 1.2.0. */
function isNewer(version: string, than: string): boolean {
  const [a, b] = [version, than].map((text) =>
    text.split(".").map((piece) => Number.parseInt(piece, 10) || 0),
  ) as [number[], number[]];
  for (let place = 0; place < Math.max(a.length, b.length); place++) {
    const difference = (a[place] ?? 0) - (b[place] ?? 0);
    if (difference !== 0) return difference > 0;
  }
  return false;
}
