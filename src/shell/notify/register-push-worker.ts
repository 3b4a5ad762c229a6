// Registers the service worker that shows pushes in a browser. The installed apps get their pushes from their own
// shells.
import { tellReturn } from "../../kit/on-return.ts";
import { detectShell } from "../bridges/detect-shell.ts";
import { openNotificationTarget } from "./notification-links.ts";
import type { PressedAlert } from "./push-worker.ts";

/** At the root of the site, because a worker controls only the pages below its own path. */
export const PUSH_WORKER_PATH = "/push-worker.js";

export function registerPushWorker(): void {
  if (detectShell() !== "web") return;
  // Without the worker only web push is missing.
  navigator.serviceWorker?.register(PUSH_WORKER_PATH).catch(() => {});
  navigator.serviceWorker?.addEventListener("message", ({ data, ports }: MessageEvent<PressedAlert>) => {
    ports[0]?.postMessage("opened");
    if (data.pressedAlert === location.pathname + location.search) tellReturn();
    else openNotificationTarget(data.pressedAlert);
  });
}
