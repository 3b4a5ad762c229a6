// Whose pages may call the platform: its own, under every name of this machine, and those the settings name.
import type { PlatformSettings } from "./platform.ts";
import { Refusal } from "./refusal.ts";

const machineNames = ["localhost", "127.0.0.1", "[::1]"];

export function isKnownPage(settings: PlatformSettings, serverUrl: URL, origin: string): boolean {
  if (origin === serverUrl.origin || settings.pageOrigins.includes(origin)) return true;
  if (!URL.canParse(origin)) return false;
  const page = new URL(origin);
  return (
    page.protocol === serverUrl.protocol &&
    page.port === serverUrl.port &&
    machineNames.includes(page.hostname) &&
    machineNames.includes(serverUrl.hostname)
  );
}

/**
 * The browser adds cookies to whatever page asks, so a write that rests on them must come from a page we know.
 * A request without `Origin` comes from no page.
 */
export function refuseForeignWrite(settings: PlatformSettings, request: Request): void {
  const origin = request.headers.get("origin");
  if (origin === null || request.method === "GET" || request.method === "HEAD") return;
  if (!isKnownPage(settings, new URL(request.url), origin)) throw new Refusal(403, "foreign_origin");
}

/** The same server under another origin where it has one, as a storage service would be. */
export function neighbourOrigin(serverUrl: URL): string {
  const neighbour = new URL(serverUrl.origin);
  if (serverUrl.hostname === "localhost") neighbour.hostname = "127.0.0.1";
  else if (serverUrl.hostname === "127.0.0.1") neighbour.hostname = "localhost";
  return neighbour.origin;
}
