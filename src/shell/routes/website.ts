// Links to the product's public web site. Where the pages are served as part of it they stay relative;
// anywhere else, as in the installed apps, they need its full address.
import { PREVIEW_DOMAIN, PUBLIC_WEB_ORIGIN } from "../../data/settings.ts";

const apexHost = new URL(PUBLIC_WEB_ORIGIN).hostname.replace(/^www\./, "");
const wwwHost = `www.${apexHost}`;

const siblings = new Map([
  [apexHost, wwwHost],
  [wwwHost, apexHost],
  ["localhost", "127.0.0.1"],
  ["127.0.0.1", "localhost"],
]);

/** The host under which the same pages also answer, or none for a host that is not the web site's. */
export function siblingHost(host: string): string | undefined {
  return siblings.get(host.toLowerCase());
}

/** Whether an address is the web site's own: no preview, and no machine of a developer. */
export function isWebsiteHost(host: string): boolean {
  return [apexHost, wwwHost].includes(host.toLowerCase());
}

export function isTavrinAppHost(host: string, previewDomain = PREVIEW_DOMAIN): boolean {
  if (siblingHost(host)) return true;
  return previewDomain !== "" && `.${host.toLowerCase()}`.endsWith(`.${previewDomain}`);
}

export function tavrinWebsiteUrl(path: string): string {
  return PUBLIC_WEB_ORIGIN + (path.startsWith("/") ? path : `/${path}`);
}

export function websiteHref(path: string, onAppHost: boolean): string {
  return onAppHost ? path : tavrinWebsiteUrl(path);
}
