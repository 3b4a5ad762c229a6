// Makes a patient's film smaller, when staff ask for that as they upload it. Anybody may have made the file, and a native
// library reads it, which can take the whole process with it. So a process of its own does the work.
import { fork } from "node:child_process";
import { existsSync, rmSync } from "node:fs";
import { fileURLToPath } from "node:url";
import type { VideoQuality } from "../../../../src/data/records/media.ts";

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

/** A slow computer with much else to do takes a quarter of an hour for the longest films that can be uploaded. */
const LIMIT_MS = 60 * 60_000;

const PROCESS = fileURLToPath(new URL("film-process.ts", import.meta.url));

/**
 * Answers the paths of the new files in their order, already flushed to the disk, or null when the film stays as it was
 * filmed. Rejects only when `signal` ends it.
 */
export async function makeSmallerFilm(task: FilmTask, signal: AbortSignal): Promise<string[] | null> {
  signal.throwIfAborted();
  const child = fork(PROCESS, [JSON.stringify(task)], {
    execArgv: [],
    // The native library writes its own messages.
    stdio: ["ignore", "ignore", "ignore", "ipc"],
    signal: AbortSignal.any([signal, AbortSignal.timeout(LIMIT_MS)]),
    killSignal: "SIGKILL",
  });
  // It must not keep a platform that was closed from ending.
  child.unref();
  child.channel?.unref();
  let made: string[] | null = null;
  child.once("message", (paths) => {
    made = paths as string[];
    child.kill("SIGKILL");
  });
  child.on("error", () => {});
  await new Promise((resolve) => child.once("close", resolve));
  if (made && !signal.aborted) return made;
  for (let part = 1; existsSync(partPath(task, part)); part++) rmSync(partPath(task, part));
  signal.throwIfAborted();
  return null;
}
