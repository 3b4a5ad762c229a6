// Links to the product's public web site. They are relative where the pages are served as part of that site. Elsewhere,
// such as in the installed apps, they need the full address.
import { PREVIEW_DOMAIN, PUBLIC_WEB_ORIGIN } from "../../data/settings.ts";

const apexHost = new URL(PUBLIC_WEB_ORIGIN).hostname.replace(/^www\./, "");
const wwwHost = `www.${apexHost}`;

const siblings = new Map([
  [apexHost, wwwHost],
  [wwwHost, apexHost],
  ["localhost", "127.0.0.1"],
  ["127.0.0.1", "localhost"],
]);

/** The other host that serves the same pages, or undefined for a host that is not the web site's. */
export function siblingHost(host: string): string | undefined {
  return siblings.get(host.toLowerCase());
}

/** Whether the host is the public web site itself, not a preview or a developer's machine. */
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
