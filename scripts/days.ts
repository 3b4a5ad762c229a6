// `npm run days -- --from 1 --count 100`: plays random days of a clinic and tells the story of each that went wrong.
import { parseArgs } from "node:util";
import { runTool } from "./run-tool.ts";

const { values } = parseArgs({
  options: {
    from: { type: "string", default: "1" },
    count: { type: "string", default: "10" },
    // Rows of the table of acts, such as 1,4,6.
    acts: { type: "string", default: "" },
    workers: { type: "string", default: "3" },
  },
});
const { from, count, acts, workers } = values;
const isFine = await runTool(
  "@playwright/test/cli.js",
  ["test", "--config", "journeys", "random-days", "--workers", workers, "--reporter", "line"],
  { TAVRIN_DAYS: `${from}+${count}`, TAVRIN_ACTS: acts },
);
process.exit(isFine ? 0 : 1);
