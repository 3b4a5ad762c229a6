// Builds the static pages into a folder named after a hash of sources and settings. The same pages are built only once,
// and runs with different settings don't disturb each other.
import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import {
  existsSync,
  globSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
} from "node:fs";
import { join } from "node:path";

const root = join(import.meta.dirname, "..");
const KEPT_BUILDS = 6;

/** Build settings, by the names that `src/data/settings.ts` reads. */
export type BuildSettings = Record<`VITE_${string}`, string>;

/** Adds the page that shows the UI kit. */
export const WITH_TRIAL_PAGES: BuildSettings = { VITE_TRIAL_PAGES: "1" };

/** Answers the folder of the built pages. */
export async function buildPages(settings: BuildSettings = {}): Promise<string> {
  const env = { ...process.env, ...settings, NODE_ENV: "production" };
  const folder = join(root, "dist", `pages-${fingerprint(env)}`);
  if (existsSync(folder)) {
    utimesSync(folder, new Date(), new Date());
    return folder;
  }
  const unfinished = `${folder}.${process.pid}`;
  mkdirSync(join(root, "dist"), { recursive: true });
  // Several may run at once: each writes into a folder of its own.
  const options = ["--outDir", unfinished, "--emptyOutDir", "--logLevel", "warn", "--bypass-lock"];
  await runVite(["build", ...options], env);
  try {
    renameSync(unfinished, folder);
  } catch (error) {
    rmSync(unfinished, { recursive: true, force: true });
    if (!existsSync(folder)) throw error;
  }
  dropOldBuilds();
  return folder;
}

function fingerprint(env: NodeJS.ProcessEnv): string {
  const hash = createHash("sha256");
  const sources = [
    "src/**/*",
    "public/**/*",
    "scripts/{own-module-loader,shared-files,kept-files,static-pages,page-html,boot-stamps}.ts",
    "vite.config.ts",
    "package-lock.json",
  ];
  for (const file of globSync(sources, { cwd: root }).sort()) {
    if (/\.test\.tsx?$/.test(file) || !statSync(join(root, file)).isFile()) continue;
    hash
      .update(file)
      .update("\0")
      .update(readFileSync(join(root, file)));
  }
  for (const name of Object.keys(env)
    .filter((key) => key.startsWith("VITE_"))
    .sort()) {
    hash.update(`${name}=${env[name]}\0`);
  }
  return hash.digest("hex").slice(0, 12);
}

function runVite(args: string[], env: NodeJS.ProcessEnv): Promise<void> {
  return new Promise((resolve, reject) => {
    const vite = spawn(process.execPath, [join(root, "node_modules/vite/bin/vite.js"), ...args], {
      cwd: root,
      env,
      stdio: "inherit",
    });
    vite.on("error", reject);
    vite.on("exit", (code) => (code === 0 ? resolve() : reject(new Error("The pages could not be built."))));
  });
}

function dropOldBuilds(): void {
  const builds = globSync("dist/pages-????????????", { cwd: root })
    .map((name) => ({ folder: join(root, name), used: statSync(join(root, name)).mtimeMs }))
    .sort((a, b) => b.used - a.used);
  for (const { folder } of builds.slice(KEPT_BUILDS)) rmSync(folder, { recursive: true, force: true });
}
