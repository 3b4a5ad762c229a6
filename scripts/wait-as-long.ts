// Runs before every file of browser tests. `vi.waitFor` would give up after a second, which is too short on a busy machine. Here
// it waits as long as `expect.poll` does.
import { vi } from "vitest";

const LIMIT_MS = 10_000;

const { waitFor } = vi;
vi.waitFor = (callback, options) =>
  waitFor(callback, typeof options === "number" ? options : { timeout: LIMIT_MS, ...options });
