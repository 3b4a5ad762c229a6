// `npm run bench`: compares the production build with floors, the least that each thing can cost, and prints one line
// for each row of `bench/rows.ts`. It says which aims are missed, and never fails. `npm test` fails when a script is
// too large. Words measure only the rows that have one of them: `npm run bench -- home chart`.
import { chromium } from "playwright";
import { type Measured, ROWS } from "../bench/rows.ts";
import { startSite } from "../bench/site.ts";
import { findChromium } from "./chromium.ts";

const executablePath = findChromium();
if (!executablePath) {
  console.error("The measurements need Chromium: install it, or name its program in the setting CHROMIUM.");
  process.exit(1);
}

const words = process.argv.slice(2);
const rows = ROWS.filter(({ what }) => words.length === 0 || words.some((word) => what.includes(word)));
if (rows.length === 0) {
  console.error(`No row has any of these words. The rows are:\n${ROWS.map(({ what }) => what).join("\n")}`);
  process.exit(1);
}

const site = await startSite();
const browser = await chromium.launch({ executablePath });
const results = rows.map((row) => ({ row, rounds: [] as Measured[], problem: "" }));

// Every round measures all rows, each with its floor, so that a slow minute of the machine falls on all of them.
const rounds = Math.max(...rows.map((row) => row.rounds));
for (let round = 1; round <= rounds; round++) {
  console.error(`Round ${round} of ${rounds} …`);
  for (const result of results) {
    if (result.problem || round > result.row.rounds) continue;
    try {
      result.rounds.push(await result.row.measure(browser, site));
    } catch (error) {
      result.problem = (error as Error).message.split("\n", 1)[0] || "failed";
    }
  }
}
await browser.close();
await site.close();

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] as number;

const lines = results.map(({ row: { what, unit, aim }, rounds, problem }) => {
  if (problem) return [what, "", "", "", `≤ ${aim}`, `not measured: ${problem}`];
  const floor = median(rounds.map((round) => round.floor));
  const measured = median(rounds.map((round) => round.measured));
  const ratio = measured / floor;
  const verdict = ratio <= aim ? "" : "missed";
  return [
    what,
    `${floor.toFixed()} ${unit}`,
    `${measured.toFixed()} ${unit}`,
    ratio.toFixed(2),
    `≤ ${aim}`,
    verdict,
  ];
});
const table = [["what", "floor", "measured", "ratio", "aim", ""], ...lines];
const widths = [0, 1, 2, 3, 4, 5].map((column) =>
  Math.max(...table.map((line) => line[column]?.length ?? 0)),
);
for (const [what = "", ...cells] of table) {
  const numbers = cells.map((cell, at) => (at < 4 ? cell.padStart(widths[at + 1] ?? 0) : cell));
  console.log([what.padEnd(widths[0] ?? 0), ...numbers].join("   ").trimEnd());
}
