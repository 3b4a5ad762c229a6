// `npm test`: types and lint, then the tests in Node.js and Chromium, then the journeys. Every stage runs even
// when an earlier one failed, so that one run shows everything that is wrong. `npm test FILE` runs only those of a
// file or folder, without the checks.
import { type SpawnSyncOptions, spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import buildForJourneys from "../journeys/before-all.ts";
import { check } from "./check.ts";
import { findChromium, hasLightChromium } from "./chromium.ts";
import { runTool } from "./run-tool.ts";
import { pagesStayOnProcessors } from "./stay-on-processor.ts";
import { SUMMARY_FILE, type TestSummary } from "./test-summary.ts";

ensureChromium();
const chosen = process.argv.slice(2);
if (chosen.length > 0) process.exit((await runChosen(chosen)) ? 0 : 1);

const results = mkdtempSync(join(tmpdir(), "tavrin-tests-"));
const unitSummary = join(results, "summary.json");
const journeyResults = join(results, "journeys.json");

// Built beside the first checks, which leave processors idle. If it fails, it does so again where the journeys begin.
void buildForJourneys().catch(() => {});
const outcome = [
  await check(),
  await runUnits(),
  await runTool("@playwright/test/cli.js", ["test", "--config", "journeys", "--reporter=list,json"], {
    PLAYWRIGHT_JSON_OUTPUT_FILE: journeyResults,
  }),
];

const units: TestSummary | null = readJson(unitSummary);
const journeys = readJson(journeyResults)?.stats;
const passed = (units?.passed ?? 0) + (journeys?.expected ?? 0);
const failed = (units?.failures.length ?? 0) + (journeys?.unexpected ?? 0) + (journeys?.flaky ?? 0);
rmSync(results, { recursive: true, force: true });

const content = outcome.every(Boolean);
// Named last, because whoever reads only the end of a long log must see what failed.
const STAGES = ["types, format or lint", "tests in Node.js and Chromium", "journeys"];
for (const stage of STAGES.filter((_, place) => !outcome[place])) console.log(`Failed: ${stage}. See above.`);
for (const failure of units?.failures ?? []) console.log(failure);
console.log(`${passed} passed, ${failed} failed`);
process.exit(content && failed === 0 && passed > 0 ? 0 : 1);

/** Options stand behind the files. */
async function runChosen(given: string[]): Promise<boolean> {
  const end = given.findIndex((one) => one.startsWith("-"));
  const files = end === -1 ? given : given.slice(0, end);
  const options = given.slice(files.length);
  const journeys = files.filter((file) => file.includes("journey"));
  const units = files.filter((file) => !journeys.includes(file));
  const hasUnits = units.length > 0 || journeys.length === 0;
  const fine = !hasUnits || (await runTool("vitest/vitest.mjs", ["run", ...units, ...options]));
  if (journeys.length === 0) return fine;
  const asList = ["test", "--config", "journeys", "--reporter=list"];
  return (await runTool("@playwright/test/cli.js", [...asList, ...journeys, ...options])) && fine;
}

async function runUnits(): Promise<boolean> {
  const letMove = pagesStayOnProcessors();
  const options = ["--reporter=default", "--reporter=scripts/test-summary.ts"];
  try {
    return await runTool("vitest/vitest.mjs", ["run", ...options], { [SUMMARY_FILE]: unitSummary });
  } finally {
    letMove();
  }
}

// biome-ignore lint/suspicious/noExplicitAny: reports of other tools, of which only a few numbers are read
function readJson(file: string): any {
  try {
    return JSON.parse(readFileSync(file, "utf8"));
  } catch {
    return null;
  }
}

/** The light build is worth its download even where there is an ordinary one. */
function ensureChromium(): void {
  const missing = [
    ...(findChromium() ? [] : ["chromium"]),
    ...(hasLightChromium() ? [] : ["chromium-headless-shell"]),
  ];
  if (missing.length > 0 && process.platform === "linux" && process.getuid?.() === 0) {
    console.log("Installing Chromium for the tests …");
    const quiet: SpawnSyncOptions = { stdio: ["ignore", "ignore", "inherit"] };
    const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
    spawnSync("apt-get", ["update"], { ...quiet, env });
    // One by one, because not every system has the light build.
    for (const name of missing) {
      spawnSync("apt-get", ["install", "-y", "--no-install-recommends", name], { ...quiet, env });
    }
  }
  if (findChromium()) return;
  console.error("The tests need Chromium: install it, or name its program in the setting CHROMIUM.");
  process.exit(1);
}
