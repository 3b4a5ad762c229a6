// `npm run check`: types, format and lint, without running anything.
import { runTool } from "./run-tool.ts";

export async function check(): Promise<boolean> {
  const types = await runTool("typescript/bin/tsc", ["--project", "."]);
  const style = await runTool("@biomejs/biome/bin/biome", ["ci", "--colors=off", "--error-on-warnings", "."]);
  return types && style;
}

if (import.meta.main) process.exit((await check()) ? 0 : 1);
