// Runs `npm start` as a person does, twice with the same data folder.
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync, statSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { expect } from "@playwright/test";
import { keptPushKey } from "../platform/core/web-push.ts";
import { buildPages } from "../scripts/build-pages.ts";
import { pageSettings } from "../scripts/page-settings.ts";
import { isIn, PASSWORD, signIn, test } from "./clinic.ts";

// One port and one data folder serve all three runs: `ready`, which has to exit with 0, then two
// starts. Reception signs in during the first start and merely reloads after the second, so the
// session itself has to outlast the restart.
test("npm start runs the clinic at once after npm run ready, and a second start keeps its data", async ({
  page,
}) => {
  test.slow();
  const data = mkdtempSync(join(tmpdir(), "tavrin-start-"));
  const port = await freePort();
  const [code] = await once(run("ready", port, data), "exit");
  expect(code).toBe(0);
  // Taken once `ready` has ended. A login page written later than this would have been built by
  // the start.
  const readyAt = Date.now();
  let clinic = await start(port, data);
  try {
    // It serves the pages that were made ready, and built none. Other journeys may build theirs meanwhile.
    const served = await buildPages(pageSettings(keptPushKey(data)));
    expect(statSync(join(served, "login/index.html")).mtimeMs).toBeLessThan(readyAt);
    await signIn(page, "reception", `http://localhost:${port}`);
    await stop(clinic);
    clinic = await start(port, data);
    await page.reload();
    await isIn(page, "reception");
  } finally {
    // `clinic` is whichever process was started last. It has to end before its folder is deleted,
    // and `stop` returns at once if it has ended already.
    await stop(clinic);
    rmSync(data, { recursive: true, force: true });
  }
});

/**
 * Port 0 lets the system choose a free port. The address is read before `close`, since a closed
 * server has none.
 */
async function freePort(): Promise<number> {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const address = server.address();
  server.close();
  if (!address || typeof address === "string") throw new Error("no port");
  return address.port;
}

/**
 * Output is piped because `start` reads it line by line, while errors go straight to the terminal
 * of the test run.
 */
const run = (command: string, port: number, data: string) =>
  spawn(process.execPath, [join(import.meta.dirname, "../scripts/run.mjs"), command], {
    env: { ...process.env, PORT: String(port), TAVRIN_DATA: data, TAVRIN_DEMO_PASSWORD: PASSWORD },
    stdio: ["ignore", "pipe", "inherit"],
  });

/**
 * Resolves at the exact line that announces the address. If the output ends before that, the lines
 * collected so far go into the error.
 */
async function start(port: number, data: string): Promise<ChildProcess> {
  const clinic = run("start", port, data);
  const lines: string[] = [];
  for await (const line of createInterface(clinic.stdout)) {
    if (line === `Tavrin is ready: http://localhost:${port}`) return clinic;
    lines.push(line);
  }
  throw new Error(`npm start ended early:\n${lines.join("\n")}`);
}

async function stop(clinic: ChildProcess): Promise<void> {
  // One of the two is set once a process has ended. Its "exit" event won't come again, so waiting
  // for it would hang.
  if (clinic.exitCode !== null || clinic.signalCode !== null) return;
  // Listening starts before the signal is sent, so the exit can't be missed.
  const ended = once(clinic, "exit");
  clinic.kill("SIGTERM");
  await ended;
}
