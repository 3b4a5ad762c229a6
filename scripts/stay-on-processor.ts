// Tests take up to a fifth less time when each browser page, with the memory it uses, keeps to one processor instead of
// moving between them. Where there is no `taskset`, they move.
import { spawn } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { availableParallelism } from "node:os";

/** For a process and those that it will start. Processes with places that follow each other share the processors evenly. */
export function stayOnProcessor(pid: number, place: number): Promise<void> {
  const processor = `${place % availableParallelism()}`;
  return new Promise((resolve) => {
    spawn("taskset", ["--all-tasks", "--cpu-list", "--pid", processor, `${pid}`], { stdio: "ignore" })
      .on("error", () => resolve())
      .on("close", () => resolve());
  });
}

const LOOK_EVERY_MS = 500;

/**
 * For the pages of every browser that this process and those below it start, until the returned function is called. Vitest
 * itself must not do it: it holds so much memory that each program it starts makes all its tests wait.
 */
export function pagesStayOnProcessors(): () => void {
  const known = new Set<string>();
  const look = setInterval(() => {
    for (const pid of processes()) {
      if (known.has(pid) || !read(pid, "cmdline").includes("--type=renderer") || !isOurs(pid)) continue;
      void stayOnProcessor(Number(pid), known.size);
      known.add(pid);
    }
  }, LOOK_EVERY_MS);
  return () => clearInterval(look);
}

/** None where the system doesn't list them as files. */
function processes(): string[] {
  try {
    return readdirSync("/proc").filter((name) => /^\d+$/.test(name));
  } catch {
    return [];
  }
}

/** Nothing when the process has ended. */
function read(pid: string, file: string): string {
  try {
    return readFileSync(`/proc/${pid}/${file}`, "utf8");
  } catch {
    return "";
  }
}

/** Others may have a browser open too. */
function isOurs(pid: string): boolean {
  const parent = /^PPid:\s*(\d+)/m.exec(read(pid, "status"))?.[1] ?? "0";
  return parent === `${process.pid}` || (parent !== "0" && isOurs(parent));
}
