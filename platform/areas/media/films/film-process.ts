// The process in which a film is made smaller. A thread does the work, so that this one can end both at any time: the
// native library may be busy for long.
import { Worker } from "node:worker_threads";
import { MEBIBYTE } from "../../../core/file-kinds.ts";

/** Films in 4K take less than half of it. A small file can be made so that it takes all there is. */
const MEMORY = 1024 * MEBIBYTE;

/** An orderly end would wait for the native library. */
const end = () => process.kill(process.pid, "SIGKILL");

// The platform has ended, in whatever way.
process.once("disconnect", end);
if (!process.connected) end();

// Whoever ends the platform from a terminal ends this too. The platform would take that for a film that can't be made smaller.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => {});

setInterval(() => {
  if (process.memoryUsage.rss() > MEMORY) end();
}, 100);

const [, , task = ""] = process.argv;
const thread = new Worker(new URL("film-thread.ts", import.meta.url), { workerData: JSON.parse(task) });
thread.once("message", (paths) => process.send?.(paths));
thread.once("error", end);
