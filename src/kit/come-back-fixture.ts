import { vi } from "vitest";

/** Longer than any answer counts as new. */
const AWAY_MS = 45_000;

/** Somebody comes back to the page after a while, in which nothing was read. */
export function comeBack(): void {
  const clock = vi.spyOn(Date, "now").mockReturnValue(Date.now() + AWAY_MS);
  window.dispatchEvent(new Event("focus"));
  clock.mockRestore();
}
