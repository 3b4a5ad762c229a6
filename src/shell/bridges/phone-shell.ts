// The one place that talks to the phone shell, and the one way out of the app in every shell. Every call is
// guarded: a missing plugin or a refused request leaves the page as it was.
import { externalUrl } from "../../data/requests/addresses.ts";
import { getShellNavigate } from "../../data/requests/session-hooks.ts";
import { closeUppermost } from "../../kit/layers/layer-stack.ts";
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

/** "android" on Android; null outside the phone shell and where it cannot be read. */
export function phonePlatform(): string | null {
  try {
    return (nativeShellPlugins() && window.TavrinPhone?.platform?.()) || null;
  } catch {
    return null;
  }
}

/** Listens for an event of the phone app; answers the function that stops it. */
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

/** Once for each page that loads inside the phone app. */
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

/** Never before the page has painted, and not so early that the splash only flickers. */
function hideSplash(): void {
  const hide = () => attempt(() => nativeShellPlugins()?.splashScreen?.hide({ fadeOutMs: 200 }));
  requestAnimationFrame(() =>
    requestAnimationFrame(() => setTimeout(hide, Math.max(0, 600 - performance.now()))),
  );
}

/** Any app on the phone can send an address: only the web site's own are followed. */
function openAppLink(address: string): void {
  try {
    const { protocol, hostname, pathname, search, hash, href } = new URL(address);
    if (protocol !== "https:" || !isWebsiteHost(hostname)) return;
    const navigate = getShellNavigate();
    if (navigate) navigate(pathname + search + hash);
    else if (href !== window.location.href) window.location.assign(href);
  } catch {
    // no address: the page stays
  }
}

export type OpenedHow = "none" | "desktop" | "phone-plugin" | "phone-intent" | "new-tab" | "same-tab";

/** The address that leads out of the app, for a link; none where `openExternalUrl` would open nothing. */
export function outsideHref(address: string | null | undefined): string | undefined {
  const url = address ? externalUrl(address) : "";
  return schemeOf(url) ? url : undefined;
}

/** Opens an address outside the app. Some come from a clinic's settings, so nothing that runs as script passes. */
export function openExternalUrl(address: string | null | undefined): OpenedHow {
  const url = address ? externalUrl(address) : "";
  const scheme = schemeOf(url);
  if (!scheme) return "none";
  // The system's telephone and mail apps take these without a page of their own.
  const handsOver = scheme === "tel:" || scheme === "mailto:";

  if (isDesktopShell()) {
    window.location.assign(url);
    return "desktop";
  }
  const plugins = nativeShellPlugins();
  if (plugins) {
    if (plugins.inAppBrowser && !handsOver) {
      // It knows nothing of the page, so a path alone would lead nowhere.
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

/** What an installed web app shows in its own window instead of a browser's. */
const OWN_WINDOW = ["/korvale/", "/app", "/studio"];

/** An installed web app keeps its own host's pages in its window; the site's other host leads out of it. */
export function outsideAddress(address: string, page: string = window.location.href): string {
  const url = new URL(address, page);
  const stays = OWN_WINDOW.some((path) => url.pathname.startsWith(path) || `${url.pathname}/` === path);
  const sibling = siblingHost(url.hostname);
  if (url.origin !== new URL(page).origin || stays || !sibling) return address;
  url.hostname = sibling;
  return url.href;
}
