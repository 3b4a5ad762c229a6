// Whose pages may call the platform: its own, under every name of this machine, and those the settings name.
import { isIP } from "node:net";
import { networkInterfaces } from "node:os";
import { isFromOurs, isPassedOn } from "./client-address.ts";
import type { Platform, PlatformSettings } from "./platform.ts";
import { Refusal } from "./refusal.ts";
import { tellOnce } from "./tell-once.ts";

const loopbackNames = ["localhost", "127.0.0.1", "[::1]"];

export function isKnownPage(
  { host, pageOrigins }: PlatformSettings,
  serverUrl: URL,
  origin: string,
): boolean {
  if (pageOrigins.includes(origin)) return true;
  const page = URL.parse(origin);
  if (page?.protocol !== serverUrl.protocol || page.port !== serverUrl.port) return false;
  if (loopbackNames.includes(page.hostname)) return loopbackNames.includes(serverUrl.hostname);
  // Anybody can point a domain at this machine, and its pages would then have the same host as the request. That is
  // impossible with an IP address, so we trust only those and our own host name.
  const isOurs = page.hostname === host || isIP(page.hostname.replace(/^\[|\]$/g, "")) > 0;
  return isOurs && page.hostname === serverUrl.hostname;
}

/**
 * True when only this machine can reach the platform, and the request used one of the machine's own names. Through a
 * proxy, everybody seems to be here.
 */
export function isAtThisMachine({ host, proxies }: PlatformSettings, { url, headers }: Request): boolean {
  const isHere = [...loopbackNames, "::1"].includes(host) && loopbackNames.includes(new URL(url).hostname);
  return isHere && proxies.length === 0 && !isPassedOn(headers);
}

/**
 * The origin for a mailed link: what the request's host stands for, or null where it doesn't lead here. Senders can make up
 * the host and its port.
 */
export function mailedOrigin({ settings, port }: Platform, { origin, protocol, hostname }: URL) {
  const { host, pageOrigins } = settings;
  if (pageOrigins.includes(origin)) return origin;
  const isLoopback = loopbackNames.includes(hostname);
  // The pages of an installed app may be at "https://localhost", where the app alone finds something.
  const named = pageOrigins.find((page) => /^https?:/.test(page) && URL.parse(page)?.hostname === hostname);
  if (named && !isLoopback) return named;
  const address = hostname.replace(/^\[|\]$/g, "");
  const isOurs = () =>
    Object.values(networkInterfaces()).some((all) => all?.some((own) => own.address === address));
  if (!isLoopback && hostname !== host && !isOurs()) return null;
  // Only a proxy speaks https.
  return protocol === "https:" || !port ? `${protocol}//${hostname}` : `http://${hostname}:${port}`;
}

/**
 * Browsers add cookies to the requests of any page, so a write that relies on them must come from a page we know. A
 * request without `Origin` comes from no page.
 */
export function refuseForeignWrite(
  settings: PlatformSettings,
  request: Request,
  /** The host of a clinic's own site, if its pages may write too. */
  siteHost: string | null = null,
): void {
  const origin = request.headers.get("origin");
  if (origin === null || request.method === "GET" || request.method === "HEAD") return;
  if (siteHost && URL.parse(origin)?.hostname === siteHost) return;
  if (isKnownPage(settings, new URL(request.url), origin)) return;
  tellMissingOrigin(settings, request, URL.parse(origin));
  throw new Refusal(403, "foreign_origin");
}

/**
 * Strangers can write any address into a request, and the terminal must not recommend theirs. So it counts only if our
 * proxy calls the platform by the same name.
 */
function tellMissingOrigin(settings: PlatformSettings, request: Request, page: URL | null): void {
  const { hostname } = new URL(request.url);
  if (page?.protocol !== "https:" || !isFromOurs(settings, request)) return;
  if (page.hostname === hostname) {
    tellOnce(
      settings,
      "TAVRIN_PAGE_ORIGINS",
      `No patient can sign in at ${page.origin}, and staff can save nothing there. If this is the clinic's own address, start Tavrin with TAVRIN_PAGE_ORIGINS=${[...settings.pageOrigins, page.origin]}`,
    );
  } else if (loopbackNames.includes(hostname)) {
    tellOnce(
      settings,
      "Host",
      "The proxy in front of Tavrin doesn't pass on the clinic's address, so people can't sign in there. README.md shows what it must pass on.",
    );
  }
}

/**
 * Another origin that leads to this server: uploads go there, as they would to a storage service. Null where none is known,
 * which is everywhere but at this machine itself. Only a proxy speaks https, and its certificate is for one name.
 */
export function neighbourOrigin(serverUrl: URL): string | null {
  const neighbour = new URL(serverUrl.origin);
  if (serverUrl.hostname === "localhost") neighbour.hostname = "127.0.0.1";
  else if (serverUrl.hostname === "127.0.0.1") neighbour.hostname = "localhost";
  else return null;
  return serverUrl.protocol === "https:" ? null : neighbour.origin;
}
