// A browser that can receive pushes, with somebody signed in on it. Call `leave` after each test.
import { vi } from "vitest";
import { installPushService } from "../../../doubles/push-service.ts";
import { clearDevice, signIn } from "./push-fixture.ts";

const real = { ...Object.getOwnPropertyDescriptors(PushManager.prototype) };

export const browser = {
  permission: "default" as NotificationPermission,
  /** What the person chooses in the browser's own question. */
  choose: async (): Promise<NotificationPermission> => "granted",
  pushManager: Object.create(PushManager.prototype) as PushManager,

  async enter() {
    await clearDevice();
    signIn("dentist");
    installPushService();
    browser.permission = "default";
    browser.choose = async () => "granted";
    vi.stubGlobal("Notification", {
      get permission() {
        return browser.permission;
      },
      requestPermission: async () => (browser.permission = await browser.choose()),
    });
    const worker = { pushManager: browser.pushManager } as ServiceWorkerRegistration;
    vi.spyOn(navigator.serviceWorker, "ready", "get").mockResolvedValue(worker);
    vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue(worker);
  },

  leave() {
    Object.defineProperties(PushManager.prototype, real);
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  },
};
