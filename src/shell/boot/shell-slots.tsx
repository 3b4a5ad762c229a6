// The capabilities that start with the app, whichever page it opens on. Every page loads this file, so each row imports
// its code only where it is needed.
import { type ComponentType, lazy, Suspense } from "react";
import { unendedSessions } from "../../data/requests/unended-sessions.ts";
import { WEB_PUSH_KEY } from "../../data/settings.ts";
import { detectShell } from "../bridges/detect-shell.ts";
import { initNativeShell, nativeShellPlugins } from "../bridges/phone-shell.ts";
import { registerPushWorker } from "../notify/register-push-worker.ts";
import { showIdentity } from "./page-identity.ts";
import { refuseStrayFiles } from "./stray-files.ts";
import { isStaffAppPath } from "./theme-mode.ts";

const RETRY_MS = 5000;

export type ShellSlot = {
  /** Called once, when the root element's `data-shell` is set. */
  start?: () => void;
  /** Called for the first path and for every later one. */
  onPath?: (path: string) => void;
  /** Rendered on every page. It decides by the path whether it shows anything. */
  View?: ComponentType<{ path: string }>;
};

export const SHELL_SLOTS: Record<string, ShellSlot> = {
  identity: { onPath: showIdentity },
  /** The phone app's splash screen, the links that open it, and its back button. */
  phoneShell: { start: initNativeShell },
  /**
   * After a sign-out that the sign-in service did not hear of, ends the session and its alerts as soon as it can be
   * reached. A sign-out leads to another path, so this begins there.
   */
  lateSignOut: {
    start: () => window.addEventListener("online", endLeftSessions),
    onPath: () => void endLeftSessions(),
  },
  /** Registers the phone app's pushes for the person who is signed in. */
  nativePush: {
    onPath() {
      if (!nativeShellPlugins()) return;
      import("../notify/native-push.ts").then(({ maybeRegisterPush }) => maybeRegisterPush()).catch(() => {});
    },
  },
  /** Does the same for a browser with web push. */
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
  strayFiles: { start: refuseStrayFiles },
  /** Offers web push to the staff, once on each device. */
  pushPrompt: {
    View: viewWhere(
      (path) => isStaffAppPath(path) && WEB_PUSH_KEY !== "" && detectShell() === "web",
      async () => (await import("../notify/StaffPushPrompt.tsx")).StaffPushPrompt,
    ),
  },
  /** Tells people in the installed apps when there is a newer version. */
  updateBanner: {
    View: viewWhere(
      () => detectShell() !== "web",
      async () => (await import("../updates/UpdateBanner.tsx")).UpdateBanner,
    ),
  },
};

let nextTry: ReturnType<typeof setTimeout> | undefined;

async function endLeftSessions(): Promise<void> {
  clearTimeout(nextTry);
  if (unendedSessions().length === 0) return; // patients don't download the client for nothing
  const client = await import("../../data/requests/hosted-client.ts").catch(() => null);
  if (!(await client?.getBackendClient().endLeftSessions())) nextTry = setTimeout(endLeftSessions, RETRY_MS);
}

/** A view whose code is fetched only where it may show. If that fails, the page works without the view. */
function viewWhere(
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
