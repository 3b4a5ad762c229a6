// Keeps a copy of the platform that runs. While an update lies in the project's folder and isn't started yet, its threads read
// that copy, and `run.mjs` starts it if the update can't be completed.
import { cpSync, rmSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { basename, join } from "node:path";
import { pathToFileURL } from "node:url";
import { readCodeFrom } from "../platform/core/own-code.ts";

const root = join(import.meta.dirname, "..");
const copy = join(root, "dist/running");
const start = join(copy, "start.ts");

/** `run.mjs` hands it a notice that says why this version runs. It is printed last, where people see it. */
const startOf = (pagesFolder: string) => `
import { join } from "node:path";
import { readPushKey, startPlatform } from "./platform/main.ts";
const pagesFolder = join(import.meta.dirname, "..", ${JSON.stringify(basename(pagesFolder))});
await startPlatform({ webPushKey: readPushKey(), pagesFolder });
console.error(process.argv[2]);
`;

const isNoTest = (path: string) => !/\.test\.tsx?$/.test(path);

/** Without it Tavrin runs as well, for example when the disk is full. */
export async function keepCode(pagesFolder: string): Promise<void> {
  try {
    // Only a whole copy has this file. One of an earlier version must not start on the data of this one.
    rmSync(start, { force: true });
    // It may have many packages, and people work meanwhile.
    await rm(copy, { recursive: true, force: true });
    for (const folder of ["platform", "src"]) {
      cpSync(join(root, folder), join(copy, folder), { recursive: true, filter: isNoTest });
    }
    writeFileSync(start, startOf(pagesFolder));
    readCodeFrom(pathToFileURL(`${copy}/`));
  } catch (error) {
    console.error("The code that runs could not be copied:", error);
  }
}
