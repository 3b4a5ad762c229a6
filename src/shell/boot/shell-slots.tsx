// The capabilities that start with the app, whatever page it opens on. Every page loads this file, so a row brings
// its code only where it acts.
import { type ComponentType, lazy, Suspense } from "react";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { WEB_PUSH_KEY } from "../../data/settings.ts";
import { detectShell } from "../bridges/detect-shell.ts";
import { initNativeShell, nativeShellPlugins } from "../bridges/phone-shell.ts";
import { registerPushWorker } from "../notify/register-push-worker.ts";
import { isStaffAppPath } from "./theme-mode.ts";

const RETRY_MS = 5000;

export type ShellSlot = {
  /** Once, after the shell stamp is set. */
  start?: () => void;
  /** For the first path and every later one. */
  onPath?: (path: string) => void;
  /** Shown on every page; it decides by the path whether there is something to show. */
  View?: ComponentType<{ path: string }>;
};

export const SHELL_SLOTS: Record<string, ShellSlot> = {
  /** The phone app's splash, the links that open it, and its back button. */
  phoneShell: { start: initNativeShell },
  /** Who signed out without a network gets no more alerts here as soon as there is one again. */
  lateSignOut: {
    start() {
      let retry: ReturnType<typeof setTimeout>;
      const endSessions = async () => {
        clearTimeout(retry);
        // a network that has just come back may carry nothing yet
        if (!(await getBackendClient().endLeftSessions())) retry = setTimeout(endSessions, RETRY_MS);
      };
      void endSessions();
      window.addEventListener("online", endSessions);
    },
  },
  /** The phone app's pushes go to whoever is signed in. */
  nativePush: {
    onPath() {
      if (!nativeShellPlugins()) return;
      import("../notify/native-push.ts").then(({ maybeRegisterPush }) => maybeRegisterPush()).catch(() => {});
    },
  },
  /** So do those of a browser that somebody has subscribed. */
  browserPush: {
    onPath(path) {
      if (!/^\/(app|portal)(\/|$)/.test(path) || nativeShellPlugins()) return;
      if (globalThis.Notification?.permission !== "granted") return;
      import("../notify/push-registration.ts")
        .then(({ registerForSession }) => registerForSession())
        .catch(() => {});
    },
  },
  pushWorker: { start: registerPushWorker },
  /** Offers alerts once to whoever works in the app. */
  pushPrompt: {
    View: viewWhere(
      (path) => isStaffAppPath(path) && WEB_PUSH_KEY !== "" && detectShell() === "web",
      async () => (await import("../notify/StaffPushPrompt.tsx")).StaffPushPrompt,
    ),
  },
  /** The installed apps are told of a newer one. */
  updateBanner: {
    View: viewWhere(
      () => detectShell() !== "web",
      async () => (await import("../updates/UpdateBanner.tsx")).UpdateBanner,
    ),
  },
};

/** A view that is fetched where it may show. One that can't be fetched is missing, and the page stands all the same. */
export function viewWhere(
  mayShow: (path: string) => boolean,
  load: () => Promise<ComponentType<{ path: string }>>,
): ComponentType<{ path: string }> {
  const View = lazy<ComponentType<{ path: string }>>(async () => ({
    default: await load().catch(() => () => null),
  }));
  return ({ path }) =>
    mayShow(path) ? (
      <Suspense fallback={null}>
        <View path={path} />
      </Suspense>
    ) : null;
}
