// `npm run days -- --from 1 --count 100`: plays random days of a clinic and tells the story of each that went wrong.
import { parseArgs } from "node:util";
import { runTool } from "./run-tool.ts";

const { values } = parseArgs({
  options: {
    from: { type: "string", default: "1" },
    count: { type: "string", default: "10" },
    workers: { type: "string", default: "3" },
  },
});
const { from, count, workers } = values;
const isFine = await runTool(
  "@playwright/test/cli.js",
  ["test", "--config", "journeys", "random-days", "--workers", workers, "--reporter", "line"],
  { TAVRIN_DAYS: `${from}+${count}` },
);
process.exit(isFine ? 0 : 1);
