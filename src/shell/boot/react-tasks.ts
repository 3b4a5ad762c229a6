import { runSoon } from "../../data/next-task.ts";

/**
 * React looks for this function when its code is loaded, and otherwise sends messages of its own. After Safari has lost one,
 * it would wait for that forever, and lists would stay empty.
 */
export function setReactTasks(): void {
  Object.assign(globalThis, { setImmediate: runSoon });
}
