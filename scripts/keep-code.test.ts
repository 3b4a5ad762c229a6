// An update lies in the project's folder while the version before still runs there.
import { spawn } from "node:child_process";
import { once } from "node:events";
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { text } from "node:stream/consumers";
import { expect, onTestFinished, test, vi } from "vitest";
import { demoPatients } from "../platform/seed/patients.ts";

const PASSWORD = "Garden 12";
const root = join(import.meta.dirname, "..");

/**
 * Prints its mark only once `keepCode` has settled, so a test that has read the address may delete
 * the sources.
 */
const PROGRAM = `
  import { readPushKey, startPlatform } from "./platform/main.ts";
  import { keepCode } from "./scripts/keep-code.ts";
  const { url } = await startPlatform({ webPushKey: readPushKey(), pagesFolder: null });
  await keepCode("dist/pages-0");
  console.log("Kept: " + url);
`;

/** With one page, and with what an earlier version has left. */
function makeProject(...paths: string[]): string {
  const project = mkdtempSync(join(tmpdir(), "tavrin-update-"));
  onTestFinished(() => rmSync(project, { recursive: true }));
  for (const path of paths) cpSync(join(root, path), join(project, path), { recursive: true });
  for (const folder of ["dist/pages-0/login", "dist/running/node_modules"]) {
    mkdirSync(join(project, folder), { recursive: true });
  }
  writeFileSync(join(project, "dist/pages-0/login/index.html"), "The login");
  writeFileSync(join(project, "dist/running/start.ts"), "");
  return project;
}

/** Answers what stands behind `mark` in its output. */
async function start(project: string, mark: string, script: string, ...rest: string[]) {
  const child = spawn(process.execPath, [script, ...rest], {
    cwd: project,
    env: { PATH: process.env.PATH, PORT: "0", TAVRIN_DEMO_PASSWORD: PASSWORD },
    stdio: ["ignore", "pipe", "pipe"],
  });
  const end = async () => {
    // A process that was killed has a `signalCode` but no `exitCode`, so both are looked at. The
    // first test ends its process itself and this runs again afterwards: waiting then for an
    // `exit` that has already happened would never end.
    if (child.exitCode === null && child.signalCode === null && child.kill("SIGKILL"))
      await once(child, "exit");
  };
  // Vitest runs these in reverse order, so the process is gone before the cleanup of `makeProject`
  // deletes its folder.
  onTestFinished(end);
  for await (const line of createInterface(child.stdout)) {
    // With the mark "Kept: ", the line "Kept: abc" splits into "" and "abc". A line without the
    // mark has no second part, so the loop reads on.
    const [, url] = line.split(mark);
    if (url) return { url, end, stderr: child.stderr };
  }
  throw new Error(await text(child.stderr));
}

test("after an update was fetched, threads of the version that runs still have its code, and it can start again", async () => {
  const project = makeProject("platform", "src", "scripts");
  symlinkSync(join(root, "node_modules"), join(project, "node_modules"));
  writeFileSync(join(project, "start.ts"), PROGRAM);
  const { url, end } = await start(project, "Kept: ", "start.ts");
  expect(readdirSync(join(project, "dist/running"))).toEqual(["platform", "src", "start.ts"]);
  // From here on, whatever the process still loads of its own code can only come from
  // `dist/running`.
  for (const folder of ["platform", "src"]) rmSync(join(project, folder), { recursive: true });

  const signedIn = await fetch(`${url}/hosted-auth/sign-in`, {
    method: "POST",
    headers: { "x-client-key": "tavrin-local" },
    body: JSON.stringify({ email: "owner@clinic.example", password: PASSWORD }),
  });
  const { access_token } = await signedIn.json();
  const profile = await fetch(`${url}/api/staff/patients/${demoPatients.sara.id}/profile-docx`, {
    method: "POST",
    headers: { authorization: `Bearer ${access_token}` },
    body: JSON.stringify({ sections: ["visits"], lang: "en" }),
  });
  // A .docx is a ZIP archive, which begins with the letters PK.
  expect([profile.status, (await profile.text()).slice(0, 2)]).toEqual([200, "PK"]);

  await end();
  // The last argument reaches the copy as `process.argv[2]`, the place where `run.mjs` puts its
  // notice.
  const again = await start(project, "Tavrin is ready: ", "dist/running/start.ts", "The line is away.");
  expect(await (await fetch(`${again.url}/login`)).text()).toBe("The login");
  // Last, where people see it.
  expect(`${await once(again.stderr, "data")}`).toBe("The line is away.\n");
});

test("where the code can't be copied, that of an earlier version doesn't start again", async () => {
  const project = makeProject("scripts/keep-code.ts", "platform/core/own-code.ts");
  // `keepCode` finds the project from its own place, so it has to be imported from this folder to
  // work on it. There is no `src` here: `cpSync` copies `platform`, then throws.
  const { keepCode } = await import(join(project, "scripts/keep-code.ts"));
  const log = vi.spyOn(console, "error").mockReturnValue();
  await keepCode("dist/pages-0");
  expect(log).toHaveBeenCalledOnce();
  // It is deleted before anything is copied, so a failure halfway leaves nothing that `run.mjs`
  // could start.
  expect(existsSync(join(project, "dist/running/start.ts"))).toBe(false);
});
