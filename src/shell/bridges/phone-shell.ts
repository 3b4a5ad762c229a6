// Calls the phone app's plugins, and opens addresses outside the app in every shell. A missing plugin or a refused call
// never breaks the page.
import { externalUrl } from "../../data/requests/addresses.ts";
import { getShellNavigate } from "../../data/requests/session-hooks.ts";
import { closeUppermost } from "../../kit/layers/close-uppermost.ts";
import { isWebsiteHost, siblingHost } from "../routes/website.ts";
import { isDesktopShell } from "./desktop-shell.ts";
import type { AppEvents, PhonePlugins } from "./phone-runtime.ts";

/** The plugins inside the phone shell, else null. */
export function nativeShellPlugins(): PhonePlugins | null {
  try {
    const runtime = window.TavrinPhone;
    return runtime?.isNative() ? runtime.plugins : null;
  } catch {
    return null;
  }
}

/** The phone's system, such as "android"; null outside the phone app or when the app doesn't tell. */
export function phonePlatform(): string | null {
  try {
    return (nativeShellPlugins() && window.TavrinPhone?.platform?.()) || null;
  } catch {
    return null;
  }
}

/** Listens for an event of the phone app. Returns the function that stops listening. */
export function onAppEvent<Name extends keyof AppEvents>(
  name: Name,
  listener: (event: AppEvents[Name]) => void,
): () => void {
  try {
    return nativeShellPlugins()?.appEvents?.on(name, listener) ?? (() => {});
  } catch {
    return () => {};
  }
}

let hasStarted = false;

/** Works once for each page load inside the phone app. */
export function initNativeShell(): void {
  if (hasStarted || !nativeShellPlugins()) return;
  hasStarted = true;
  hideSplash();
  onAppEvent("openedByUrl", ({ url }) => openAppLink(url));
  onAppEvent("backButton", ({ canGoBack }) => {
    if (closeUppermost()) return;
    if (canGoBack && window.history.length > 1) window.history.back();
    else attempt(() => nativeShellPlugins()?.appEvents?.exit?.());
  });
}

/** Waits until the page has painted, and at least 600 ms, so that the splash screen doesn't flicker. */
function hideSplash(): void {
  const hide = () => attempt(() => nativeShellPlugins()?.splashScreen?.hide({ fadeOutMs: 200 }));
  requestAnimationFrame(() =>
    requestAnimationFrame(() => setTimeout(hide, Math.max(0, 600 - performance.now()))),
  );
}

/** Any app on the phone can send an address, so only those of the web site are opened. */
function openAppLink(address: string): void {
  try {
    const { protocol, hostname, pathname, search, hash, href } = new URL(address);
    if (protocol !== "https:" || !isWebsiteHost(hostname)) return;
    const navigate = getShellNavigate();
    if (navigate) navigate(pathname + search + hash);
    else if (href !== window.location.href) window.location.assign(href);
  } catch {
    // not an address: the page stays as it is
  }
}

export type OpenedHow = "none" | "desktop" | "phone-plugin" | "phone-intent" | "new-tab" | "same-tab";

/** The `href` of a link that leads out of the app; undefined for an address that `openExternalUrl` would not open. */
export function outsideHref(address: string | null | undefined): string | undefined {
  const url = address ? externalUrl(address) : "";
  return schemeOf(url) ? url : undefined;
}

/** Opens an address outside the app. Some addresses come from a clinic's settings, so scripts are refused. */
export function openExternalUrl(address: string | null | undefined): OpenedHow {
  const url = address ? externalUrl(address) : "";
  const scheme = schemeOf(url);
  if (!scheme) return "none";
  // The system opens these in its telephone or mail app, without a new tab.
  const handsOver = scheme === "tel:" || scheme === "mailto:";

  if (isDesktopShell()) {
    window.location.assign(url);
    return "desktop";
  }
  const plugins = nativeShellPlugins();
  if (plugins) {
    if (plugins.inAppBrowser && !handsOver) {
      // The plugin doesn't know the page's address, so it needs a full one.
      const whole = new URL(url, window.location.href).href;
      attempt(
        () => plugins.inAppBrowser?.open({ url: whole }),
        () => window.location.assign(url),
      );
      return "phone-plugin";
    }
    window.location.assign(url);
    return "phone-intent";
  }
  const opened = handsOver ? null : window.open(isInstalledWebApp() ? outsideAddress(url) : url, "_blank");
  if (opened) {
    opened.opener = null;
    return "new-tab";
  }
  window.location.assign(url);
  return "same-tab";
}

export function closeExternalBrowser(): void {
  attempt(() => nativeShellPlugins()?.inAppBrowser?.close());
}

export function hapticTap(): void {
  attempt(() => nativeShellPlugins()?.haptics?.impact({ style: "light" }));
}

function attempt(call: () => Promise<void> | undefined, otherwise: () => void = () => {}): void {
  try {
    call()?.catch(otherwise);
  } catch {
    otherwise();
  }
}

/** The scheme of an address that may be opened: a path of the app, a web, telephone or mail address. */
function schemeOf(url: string): string | null {
  try {
    const { protocol } = new URL(url, url.startsWith("/") ? window.location.origin : undefined);
    return ["https:", "http:", "tel:", "mailto:"].includes(protocol) ? protocol : null;
  } catch {
    return null;
  }
}

export function isInstalledWebApp(): boolean {
  const { standalone } = navigator as { standalone?: boolean };
  return standalone === true || window.matchMedia("(display-mode: standalone)").matches;
}

/** Paths that an installed web app shows in its own window, not in the browser. */
const OWN_WINDOW = ["/korvale/", "/app", "/studio"];

/**
 * An installed web app would open every page of its own host in its own window. So that the web site's pages open in the
 * browser, they get the address of the site's other host, with or without "www.".
 */
export function outsideAddress(address: string, page: string = window.location.href): string {
  const url = new URL(address, page);
  const stays = OWN_WINDOW.some((path) => url.pathname.startsWith(path) || `${url.pathname}/` === path);
  const sibling = siblingHost(url.hostname);
  if (url.origin !== new URL(page).origin || stays || !sibling) return address;
  url.hostname = sibling;
  return url.href;
}
