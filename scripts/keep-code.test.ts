// An update lies in the project's folder while the version before still runs there.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { cpSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { expect, onTestFinished, test } from "vitest";
import { demoPatients } from "../platform/seed/patients.ts";

const PASSWORD = "Garden 12";
const root = join(import.meta.dirname, "..");

const PROGRAM = `
  import { readPushKey, startPlatform } from "./platform/main.ts";
  import { keepCode } from "./scripts/keep-code.ts";
  const { url } = await startPlatform({ webPushKey: readPushKey(), pagesFolder: null });
  await keepCode("dist/pages-0");
  console.log("Kept: " + url);
`;

test("a thread that begins after an update was fetched still has the code of the version that runs", async () => {
  const project = mkdtempSync(join(tmpdir(), "tavrin-update-"));
  for (const folder of ["platform", "src", "scripts"]) {
    cpSync(join(root, folder), join(project, folder), { recursive: true });
  }
  symlinkSync(join(root, "node_modules"), join(project, "node_modules"));
  writeFileSync(join(project, "start.ts"), PROGRAM);
  const child = spawn(process.execPath, ["start.ts"], {
    cwd: project,
    env: { PATH: process.env.PATH, PORT: "0", TAVRIN_DEMO_PASSWORD: PASSWORD },
    stdio: ["ignore", "pipe", "inherit"],
  });
  onTestFinished(async () => {
    if (child.exitCode === null && child.kill("SIGKILL")) await once(child, "exit");
    rmSync(project, { recursive: true });
  });
  let url = "";
  for await (const line of createInterface(child.stdout)) {
    url = line.split("Kept: ")[1] ?? "";
    if (url) break;
  }
  expect(readdirSync(join(project, "dist"))).toEqual(["running"]);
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
  expect([profile.status, (await profile.text()).slice(0, 2)]).toEqual([200, "PK"]);
});
