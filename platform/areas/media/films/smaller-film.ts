// Makes a patient's film smaller, when staff ask for that as they upload it. Anybody may have made the file, and a native
// library reads it, which can take the whole process with it. So a process of its own does the work.
import { spawn } from "node:child_process";
import { existsSync, rmSync } from "node:fs";
import { constants, setPriority } from "node:os";
import { fileURLToPath } from "node:url";
import type { VideoQuality } from "../../../../src/data/records/media.ts";
import { ownCode } from "../../../core/own-code.ts";

export type FilmTask = {
  /** Path of the film as it came. */
  source: string;
  /** The new files have this path and "-1", "-2" and so on. Together they are smaller than the film. */
  target: string;
  quality: VideoQuality;
  /** Into sections of one minute. */
  isSplit: boolean;
};

export const partPath = ({ target }: FilmTask, part: number) => `${target}-${part}`;

/** A slow computer takes half an hour for ten minutes of film. */
const LIMIT_MS = 60 * 60_000;

const PROCESS = new URL("film-process.ts", import.meta.url);

/**
 * Answers the paths of the new files in their order, already flushed to the disk, or null when the film stays as it was
 * filmed. Rejects only when `signal` ends it.
 */
export async function makeSmallerFilm(task: FilmTask, signal: AbortSignal): Promise<string[] | null> {
  signal.throwIfAborted();
  const made = await makeInProcess(task, AbortSignal.any([signal, AbortSignal.timeout(LIMIT_MS)]));
  if (made && !signal.aborted) return made;
  for (let part = 1; existsSync(partPath(task, part)); part++) rmSync(partPath(task, part));
  signal.throwIfAborted();
  return null;
}

/** Answers once the process has ended, so that nothing more is written. */
function makeInProcess(task: FilmTask, signal: AbortSignal): Promise<string[] | null> {
  const child = spawn(process.execPath, [fileURLToPath(ownCode(PROCESS)), JSON.stringify(task)], {
    // The native library would write to the terminal.
    stdio: ["ignore", "ignore", "ignore", "ipc"],
    windowsHide: true,
    signal,
    killSignal: "SIGKILL",
  });
  // Whatever else the computer does goes first.
  if (child.pid) setPriority(child.pid, constants.priority.PRIORITY_LOW);
  // It must not keep a platform that was closed from ending.
  child.unref();
  child.channel?.unref();
  return new Promise((resolve) => {
    let made: string[] | null = null;
    child.once("message", (paths: string[] | null) => {
      made = paths;
      child.kill("SIGKILL");
    });
    child.once("close", () => resolve(made));
    child.on("error", () => {
      const hasBegun = child.pid !== undefined;
      if (!hasBegun) resolve(null);
    });
  });
}
