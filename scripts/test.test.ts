/*
 * Runs the test script in a child process with `--help` and looks in its output for each tool's
 * name.
 */
import { spawnSync } from "node:child_process";
import { expect, test } from "vitest";

test.each([
  ["journeys/none.journey.ts", "playwright test"],
  ["src/none.test.ts", "vitest run"],
])("`npm test %s -- --help` is for %s alone", (file, tool) => {
  const { stdout } = spawnSync(process.execPath, ["scripts/run.mjs", "test", file, "--help"], {
    encoding: "utf8",
  });
  // Filtering both names also catches a run that starts both tools or neither.
  expect(["playwright test", "vitest run"].filter((one) => stdout.includes(one))).toEqual([tool]);
});
