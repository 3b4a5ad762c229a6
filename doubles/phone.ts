// Stands for the Android app around the pages in tests. `installPhone` runs inside the page, so it uses nothing from
// outside itself. A journey installs it before the page loads: `page.addInitScript(installPhone, options)`.
import type { PhonePlugins } from "../src/shell/bridges/phone-runtime.ts";

export type PhoneOptions = {
  platform?: string;
  /** Plugins that this build of the app lacks. */
  without?: (keyof PhonePlugins)[];
  /** By "plugin.call": another answer than the usual one, or the message with which the call fails. */
  answers?: Record<string, { gives?: unknown; fails?: string }>;
};

export type PhoneDouble = {
  /** What the pages asked of the phone, the oldest first. */
  calls: { call: string; with: unknown }[];
  /** "appEvents.openedByUrl", "push.received", … */
  emit(event: string, detail: unknown): void;
};

declare global {
  interface Window {
    phoneDouble?: PhoneDouble;
  }
}

export function installPhone({ platform = "android", without = [], answers = {} }: PhoneOptions = {}): void {
  const usual: Record<string, unknown> = {
    "appEvents.info": { version: "1.6.18", build: "118" },
    "push.permission": { receive: "granted" },
    "push.requestPermission": { receive: "granted" },
    "TavrinUpdater.installApk": { state: "installer-opened" },
  };
  const calls: PhoneDouble["calls"] = [];
  const listeners = new Map<string, Set<(detail: unknown) => void>>();
  const emit = (event: string, detail: unknown) => {
    for (const listener of listeners.get(event) ?? []) listener(detail);
  };
  const plugin = (name: string, ...methods: string[]) => {
    const double: Record<string, unknown> = {
      on(event: string, listener: (detail: unknown) => void) {
        const all = listeners.get(`${name}.${event}`) ?? new Set();
        listeners.set(`${name}.${event}`, all.add(listener));
        return () => all.delete(listener);
      },
    };
    for (const method of methods) {
      const call = `${name}.${method}`;
      double[method] = async (given: unknown) => {
        calls.push({ call, with: given });
        const answer = answers[call];
        if (answer?.fails !== undefined) throw new Error(answer.fails);
        if (call === "push.register") queueMicrotask(() => emit("push.registered", { token: "phone-token" }));
        if (answer && "gives" in answer) return answer.gives;
        if (call === "files.writeToCache")
          return { address: `file:///cache/${(given as { path: string }).path}` };
        return usual[call];
      };
    }
    return double;
  };
  const plugins: Record<string, unknown> = {
    appEvents: plugin("appEvents", "exit", "info"),
    splashScreen: plugin("splashScreen", "hide"),
    inAppBrowser: plugin("inAppBrowser", "open", "close"),
    haptics: plugin("haptics", "impact", "vibrate"),
    push: plugin("push", "permission", "requestPermission", "register", "createChannel", "removeShown"),
    localAlerts: plugin("localAlerts", "show", "createChannel"),
    files: plugin("files", "writeToCache"),
    sharing: plugin("sharing", "share"),
    TavrinUpdater: plugin("TavrinUpdater", "installApk"),
  };
  for (const name of without) delete plugins[name];
  window.TavrinPhone = {
    isNative: () => true,
    platform: () => platform,
    plugins: plugins as PhonePlugins,
  };
  window.phoneDouble = { calls, emit };
}
