// From which network a request comes, to limit what strangers can do, and under which address it was sent. Anybody can
// write any header, so only the connection itself counts, and what the proxies named in the settings say.
import { isIPv6 } from "node:net";
import type { Platform, PlatformSettings } from "./platform.ts";
import { tellOnce } from "./tell-once.ts";

const connections = new WeakMap<Request, string>();

/** Only the server knows the connection behind a request. */
export function noteConnection(request: Request, address: string | undefined): void {
  if (address) connections.set(request, address);
}

/** The request as the client sent it: proxies take requests by https and pass them on by http. */
export function asSent({ proxies }: PlatformSettings, request: Request, connection = ""): Request {
  const cameByHttps =
    proxies.includes(plainAddress(connection)) && request.headers.get("x-forwarded-proto") === "https";
  return cameByHttps ? new Request(request.url.replace(/^http:/, "https:"), request) : request;
}

/** Whether it came from this machine or a proxy that the settings name, and not straight from a stranger. */
export function isFromOurs({ proxies }: PlatformSettings, request: Request): boolean {
  const connection = connectionOf(request);
  return proxies.includes(connection) || /^(127\.|::1$)/.test(connection);
}

/** Whether a proxy has passed the request on. Most say so in a header. */
export const isPassedOn = (headers: Headers): boolean =>
  [...headers.keys()].some((name) => /^(x-)?forwarded|^x-real-ip$|^via$/.test(name));

/** Empty for a request from this process. */
export function clientNetwork({ settings }: Platform, request: Request): string {
  tellUnknownClients(settings, request);
  const forwarded = request.headers.get("x-forwarded-for")?.split(",") ?? [];
  // Each proxy adds the address from which it got the request, so the last one that is no proxy is the client's.
  const passed = [...forwarded, connectionOf(request)].map((address) => plainAddress(address.trim()));
  return networkOf(passed.findLast((address) => !settings.proxies.includes(address)) ?? "");
}

/** Behind a proxy that isn't believed, or names no client, everybody is one network. */
function tellUnknownClients(settings: PlatformSettings, request: Request): void {
  const connection = connectionOf(request);
  const isNamed = settings.proxies.includes(connection);
  if (isNamed && request.headers.has("x-forwarded-for")) return;
  if (!isPassedOn(request.headers) || !isFromOurs(settings, request)) return;
  const proxies = isNamed ? settings.proxies : [...settings.proxies, connection];
  tellOnce(
    settings,
    "TAVRIN_PROXIES",
    `When one person mistypes their password too often, nobody can sign in through the proxy at ${connection}. Start Tavrin with TAVRIN_PROXIES=${proxies}, and let the proxy send the header X-Forwarded-For.`,
  );
}

const connectionOf = (request: Request) => plainAddress(connections.get(request) ?? "");

/** A server that listens for both versions writes 192.0.2.1 as ::ffff:192.0.2.1. */
const plainAddress = (address: string) => address.replace(/^::ffff:(?=\d+\.)/i, "");

/** Every home gets 2^64 addresses of version 6, which begin with the same four groups. */
function networkOf(address: string): string {
  if (!isIPv6(address)) return address;
  const [start = [], end = []] = address.split("::").map((part) => part.split(":").filter(Boolean));
  const left = address.includes("::") ? Array(8 - start.length - end.length).fill("0") : [];
  return [...start, ...left, ...end].slice(0, 4).join(":");
}
