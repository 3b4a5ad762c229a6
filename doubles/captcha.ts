// Stands for the captcha service in tests, and reports only what a test tells it to. `installCaptcha` runs inside the
// page, so it uses nothing from outside itself. In journeys `serveCaptcha` answers with it in place of the service's
// script.
import type { Page } from "playwright";
import type { CaptchaOptions } from "../src/shell/auth/captcha-script.ts";

export type CaptchaDouble = {
  /** The widgets that stand on the page now, by their ids. */
  widgets: Map<string, CaptchaOptions>;
  /** How often a widget was asked for a new token. */
  resets: number;
  /** Makes all widgets report this. */
  report(what: { token: string } | "expired" | "error"): void;
};

declare global {
  interface Window {
    captchaDouble?: CaptchaDouble;
  }
}

export function installCaptcha(): void {
  const containers = new Map<string, HTMLElement>();
  const double: CaptchaDouble = {
    widgets: new Map(),
    resets: 0,
    report(what) {
      for (const widget of double.widgets.values()) {
        if (what === "expired") widget.onExpired();
        else if (what === "error") widget.onError();
        else widget.onToken(what.token);
      }
    },
  };
  const known = (id: string) => {
    const container = containers.get(id);
    if (!container) throw new Error(`no widget ${id}`);
    return container;
  };
  let made = 0;
  window.captchaDouble = double;
  window.captchaService = {
    render(into, options) {
      const id = `widget-${++made}`;
      const box = document.createElement("div");
      box.textContent = "captcha";
      const [width, height] = options.size === "compact" ? [150, 140] : [300, 65];
      box.style.cssText = `width:${width}px;height:${height}px;border:1px solid #888;padding:4px;box-sizing:border-box`;
      into.replaceChildren(box);
      containers.set(id, into);
      double.widgets.set(id, options);
      return id;
    },
    reset(id) {
      known(id);
      double.resets++;
    },
    remove(id) {
      known(id).replaceChildren();
      containers.delete(id);
      double.widgets.delete(id);
    },
  };
}

/** Call it before the page loads the script. */
export async function serveCaptcha(page: Page, scriptAddress: string): Promise<void> {
  await page.route(scriptAddress, (route) =>
    route.fulfill({ contentType: "text/javascript", body: `(${installCaptcha})()` }),
  );
}
