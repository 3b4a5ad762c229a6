// Keeps a copy of the platform that runs. While an update lies in the project's folder and isn't started yet, its threads read
// that copy, and `run.mjs` starts it if the update can't be completed.
import { cpSync, existsSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { basename, join } from "node:path";
import { pathToFileURL } from "node:url";
import { readCodeFrom } from "../platform/core/own-code.ts";

const root = join(import.meta.dirname, "..");
const copy = join(root, "dist/running");

const startOf = (pagesFolder: string) => `
import { join } from "node:path";
import { readPushKey, startPlatform } from "./platform/main.ts";
const pagesFolder = join(import.meta.dirname, "..", ${JSON.stringify(basename(pagesFolder))});
await startPlatform({ webPushKey: readPushKey(), pagesFolder });
`;

const isNoTest = (path: string) => !/\.test\.tsx?$/.test(path);

/** Without it Tavrin runs as well, for example when the disk is full. */
export async function keepCode(pagesFolder: string): Promise<void> {
  const next = `${copy}.${process.pid}`;
  // The copy before may have many packages, and is deleted while people work.
  const before = join(copy, "before");
  try {
    // At once: a start that is ended meanwhile would leave a part of it.
    for (const folder of ["platform", "src"]) {
      cpSync(join(root, folder), join(next, folder), { recursive: true, filter: isNoTest });
    }
    writeFileSync(join(next, "start.ts"), startOf(pagesFolder));
    if (existsSync(copy)) renameSync(copy, join(next, "before"));
    renameSync(next, copy);
    readCodeFrom(pathToFileURL(`${copy}/`));
    await rm(before, { recursive: true, force: true });
  } catch (error) {
    console.error("The code that runs could not be copied:", error);
    rmSync(next, { recursive: true, force: true });
  }
}
