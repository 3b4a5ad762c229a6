// From which network a request comes, to limit what strangers can do, and under which address it was sent. Anybody can
// write any header, so only the connection itself counts, and what the proxies named in the settings say.
import { isIPv6 } from "node:net";
import type { Platform, PlatformSettings } from "./platform.ts";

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

/** Whether one of the proxies that the settings name has passed the request on. */
export const isFromProxy = ({ proxies }: PlatformSettings, request: Request): boolean =>
  proxies.includes(plainAddress(connections.get(request) ?? ""));

/** Empty for a request from this process. */
export function clientNetwork({ settings }: Platform, request: Request): string {
  const forwarded = request.headers.get("x-forwarded-for")?.split(",") ?? [];
  // Each proxy adds the address from which it got the request, so the last one that is no proxy is the client's.
  const passed = [...forwarded, connections.get(request) ?? ""].map((address) =>
    plainAddress(address.trim()),
  );
  return networkOf(passed.findLast((address) => !settings.proxies.includes(address)) ?? "");
}

/** A server that listens for both versions writes 192.0.2.1 as ::ffff:192.0.2.1. */
const plainAddress = (address: string) => address.replace(/^::ffff:(?=\d+\.)/i, "");

/** Every home gets 2^64 addresses of version 6, which begin with the same four groups. */
function networkOf(address: string): string {
  if (!isIPv6(address)) return address;
  const [start = [], end = []] = address.split("::").map((part) => part.split(":").filter(Boolean));
  const left = address.includes("::") ? Array(8 - start.length - end.length).fill("0") : [];
  return [...start, ...left, ...end].slice(0, 4).join(":");
}
