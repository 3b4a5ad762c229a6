// The published versions of the installed apps: a folder with the description `latest.json` and the packages that it
// names. Checksums are computed from the files: with a wrong one, apps would refuse a good package.
import { createHash } from "node:crypto";
import { existsSync, openAsBlob, readdirSync, readFileSync, statSync } from "node:fs";
import { join, relative, sep } from "node:path";
import type { UpdateManifest } from "../../../src/data/records/releases.ts";
import type { Area } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";

const PREFIX = "/releases/";
const DESCRIPTION = "latest.json";

/** Lets people try the apps' updates without a release. No phone would install it. */
const standIn: UpdateManifest = {
  versionName: "1.6.19",
  versionCode: 119,
  apkUrl: `${PREFIX}android/tavrin-clinic-1.6.19.apk`,
  notes: {
    ar: "إصدار تجريبي لمعاينة التحديثات، لا يحتوي على تطبيق.",
    en: "A sample release for trying out updates. There is no app in it.",
  },
  exeUrl: `${PREFIX}windows/tavrin-clinic-1.6.19.exe`,
  exeVersionName: "1.6.19",
};
const standInPackage: Package = {
  version: "stand-in",
  open: () => new Blob(["This file stands in for an app's package. There is nothing to install.\n"]),
};

type Package = {
  /** Changes whenever the content does. */
  version: string;
  open(): Blob | Promise<Blob>;
};

type Release = {
  manifest: UpdateManifest;
  /** Undefined for a path that names no file of the release. */
  find(path: string): Package | undefined;
};

export const releases: Area = {
  name: "releases",
  routes(app, { settings }) {
    app.get(PREFIX + DESCRIPTION, async () => {
      const manifest = await withChecksums(readRelease(settings.releasesFolder));
      return Response.json(manifest, { headers: { "cache-control": "no-store" } });
    });
    app.get(`${PREFIX}*`, async ({ req }) => {
      const found = readRelease(settings.releasesFolder).find(req.path);
      if (!found) throw notFound();
      const file = await found.open();
      const isPhoneApp = req.path.endsWith(".apk");
      return new Response(file, {
        headers: {
          "content-type": isPhoneApp ? "application/vnd.android.package-archive" : "application/octet-stream",
          "content-length": String(file.size),
          "cache-control": "no-cache",
          "x-content-type-options": "nosniff",
        },
      });
    });
  },
};

/** Read anew each time, because releases are added while the platform runs. */
function readRelease(folder: string | null): Release {
  const files = folder && existsSync(folder) ? filesIn(folder) : new Map<string, string>();
  const description = files.get(PREFIX + DESCRIPTION);
  if (!description) {
    const paths = [standIn.apkUrl, standIn.exeUrl];
    return { manifest: standIn, find: (path) => (paths.includes(path) ? standInPackage : undefined) };
  }
  return {
    manifest: JSON.parse(readFileSync(description, "utf8")),
    find(path) {
      const file = files.get(path);
      if (file === undefined) return undefined;
      const { size, ctimeMs } = statSync(file);
      return { version: `${file} ${size} ${ctimeMs}`, open: () => openAsBlob(file) };
    },
  };
}

/** For building the pages: browsers report the version in its name. Empty when there is none. */
export function publishedPhonePackage(folder: string): string {
  try {
    return readRelease(folder).manifest.apkUrl ?? "";
  } catch {
    return "";
  }
}

/** Files by their path on the server, so that a request can reach nothing else. */
function filesIn(folder: string): Map<string, string> {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) =>
    entry.isFile(),
  );
  return new Map(
    files.map(({ parentPath, name }) => {
      const file = join(parentPath, name);
      return [PREFIX + relative(folder, file).split(sep).join("/"), file];
    }),
  );
}

async function withChecksums({ manifest, find }: Release): Promise<UpdateManifest> {
  const { apkUrl, sha256: _, ...rest } = manifest;
  const phoneApp = find(apkUrl ?? "");
  const desktopApp = find(manifest.exeUrl ?? "");
  return {
    ...rest,
    // Phones install only packages from here, so any other counts as missing.
    ...(phoneApp && { apkUrl, sha256: await checksum(phoneApp) }),
    ...(desktopApp && { exeSha256: await checksum(desktopApp) }),
  };
}

/** Kept, because every app asks at each start, and packages are large. */
const checksums = new Map<string, string>();

async function checksum({ version, open }: Package): Promise<string> {
  const known = checksums.get(version);
  if (known) return known;
  const hash = createHash("sha256");
  for await (const piece of (await open()).stream()) hash.update(piece);
  const sha256 = hash.digest("hex");
  checksums.set(version, sha256);
  return sha256;
}
