// Runs a tool of `node_modules` and answers whether it succeeded.
import { spawn } from "node:child_process";
import { join } from "node:path";

const root = join(import.meta.dirname, "..");

/**
 * Answers false, rather than failing, when the tool can't be started, exits with another code than
 * 0, or is ended by a signal (its code is null then).
 */
export function runTool(file: string, args: string[], env: Record<string, string> = {}): Promise<boolean> {
  return new Promise((resolve) => {
    const tool = spawn(process.execPath, [join(root, "node_modules", file), ...args], {
      cwd: root,
      stdio: "inherit",
      env: { ...process.env, ...env },
    });
    tool.on("error", () => resolve(false));
    tool.on("exit", (code) => resolve(code === 0));
  });
}
