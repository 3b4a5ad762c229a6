// What all requests to the sign-in service share: the client key, who is asking, how they are refused.
import type { Hono } from "hono";
import type { HostedError } from "../../src/data/records/hosted-account.ts";
import { clientNetwork } from "../core/client-address.ts";
import { diskFull, isDiskFull } from "../core/files.ts";
import type { Platform } from "../core/platform.ts";
import { Refusal } from "../core/refusal.ts";
import { routesFor } from "../core/route.ts";
import { type Access, readAccess } from "../identity/access.ts";

/** No secret. It only tells our own client from a stray caller. */
const clientKey = "tavrin-local";

export function requireClientKey(service: Hono): void {
  service.use(async (c, next) => {
    // These are pages, and a browser that opens a page sends no such header.
    const page = /\/(authorize|new-password)$/.test(c.req.path);
    if (!page && c.req.header("x-client-key") !== clientKey) {
      throw refusal(401, "client_key_invalid", "The client key is missing or unknown");
    }
    await next();
  });
}

/** Routes for anybody. Their attempts count for the network they come from. */
export const openRoutes = (service: Hono, platform: Platform) =>
  routesFor(service, platform, (request): Stranger => ({ network: clientNetwork(platform, request) }));

export type Stranger = { network: string };

/** Routes for people who are signed in, with or without the second factor. */
export const accountRoutes = (service: Hono, platform: Platform) =>
  routesFor(service, platform, (request): Access => {
    const access = readAccess(platform, bearerToken(request.headers));
    if (!access) throw noSession();
    return access;
  });

export const bearerToken = (headers: Headers) =>
  /^Bearer +(\S+)$/i.exec(headers.get("authorization") ?? "")?.[1];

export const refusal = (status: number, code: string, message: string) =>
  new Refusal(status, code, { message });

export const noSession = () => refusal(401, "session_not_found", "No live session belongs to this token");

export function tooManyAttempts(seconds: number): Refusal {
  const message = "Too many attempts: try again later";
  return new Refusal(429, "over_request_rate_limit", { message, retryAfter: seconds });
}

export function answerRefusals(service: Hono): void {
  service.onError((error) => {
    if (error instanceof Refusal) return refuse(error);
    if (isDiskFull(error)) return refuse(diskFull());
    console.error(error);
    return refuse(refusal(500, "unexpected_failure", "Something went wrong"));
  });
}

/** Return this instead of throwing when a counted attempt must stay: a thrown refusal undoes all writes. */
export function refuse({ status, code, more }: Refusal): Response {
  const body: HostedError = { status, code, message: String(more.message ?? more.detail ?? code) };
  const headers: HeadersInit = more.retryAfter ? { "retry-after": String(more.retryAfter) } : {};
  return Response.json(body, { status, headers });
}
