// The browser's part of alerts for a closed app. The installed apps are told of pushes by their own shells.
import { detectShell } from "../bridges/detect-shell.ts";

/** At the root of the site, so that it is in charge of every page. */
export const PUSH_WORKER_PATH = "/push-worker.js";

export function registerPushWorker(): void {
  if (detectShell() !== "web") return;
  // Without it there is no web push, and nothing else is missing.
  navigator.serviceWorker?.register(PUSH_WORKER_PATH).catch(() => {});
}
