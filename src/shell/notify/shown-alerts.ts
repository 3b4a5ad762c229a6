// The alerts that this device shows already. A sign-out takes that person's off it. Staff and patients may both be signed in
// here, and the page that an alert opens says whose it is.
import { type Surface, surfaceOf } from "../boot/language.ts";
import { nativeShellPlugins } from "../bridges/phone-shell.ts";

export const FIRST_PAGE = { staff: "/app", portal: "/portal" } as const;

/**
 * An empty cache of this name says that the person on this side has signed out. The service worker can't read the device's other
 * notes. A push that was sent before may arrive hours later, when the device has a network again.
 */
const signedOutMark = (surface: Surface) => `tvr-no-alerts-${surface}`;

/** Call it when somebody signs out, or their session has ended. */
export async function endAlerts(surface: Surface): Promise<void> {
  await globalThis.caches?.open(signedOutMark(surface)).catch(() => {});
  await takeOffAlerts(surface);
}

/** Call it when the device is registered for somebody. `isOther`: what it still shows was for somebody else. */
export async function beginAlerts(surface: Surface, isOther: boolean): Promise<void> {
  const hadEnded = await globalThis.caches?.delete(signedOutMark(surface)).catch(() => false);
  if (isOther || hadEnded) await takeOffAlerts(surface);
}

/** For the service worker. */
export const haveAlertsEnded = async (surface: Surface): Promise<boolean> =>
  (await globalThis.caches?.has(signedOutMark(surface)).catch(() => false)) ?? false;

/** Call it when patients have moved or canceled a visit themselves: a reminder of it would still say the old time. */
export const takeOffAlertsOf = (bookingId: string): Promise<void> =>
  closeInBrowser(({ tag }) => tag === bookingId);

/** The Windows app can't take any back. Its alerts name nobody. */
async function takeOffAlerts(surface: Surface): Promise<void> {
  await nativeShellPlugins()
    ?.push?.removeShown?.({ below: FIRST_PAGE[surface] })
    .catch(() => {});
  await closeInBrowser(({ data }) => surfaceOf(data?.url ?? "") === surface);
}

async function closeInBrowser(isMeant: (alert: Notification) => boolean): Promise<void> {
  const worker = await navigator.serviceWorker?.getRegistration();
  for (const alert of (await worker?.getNotifications()) ?? []) if (isMeant(alert)) alert.close();
}
