// The staff member's session in this browser's cookies. Every tab reads it there each time and keeps no copy, so
// that signing in, refreshing and signing out in one tab holds for all. The API's own pages send nothing else.
import type { HostedSession } from "../records/hosted-account.ts";
import { decodeBase64url, encodeBase64url } from "./base64url.ts";
import { type CookieStore, isSessionCookie } from "./cookie-store.ts";

const COOKIE = "hosted-auth-token";
const PART_LENGTH = 3000;
const options = { path: "/", sameSite: "lax" } as const;

export function readHeldSession(cookies: CookieStore): HostedSession | null {
  const values = new Map(cookies.getAll().map(({ name, value }) => [name, value]));
  let text = values.get(COOKIE) ?? "";
  if (!text) {
    for (let part = 0; values.has(`${COOKIE}.${part}`); part += 1) text += values.get(`${COOKIE}.${part}`);
  }
  try {
    const session = JSON.parse(decodeBase64url(text)) as HostedSession;
    return session.access_token && session.refresh_token ? session : null;
  } catch {
    return null;
  }
}

/** Writes first and then takes away what an older session left: another tab must not find none in between. */
export function holdSession(cookies: CookieStore, session: HostedSession): void {
  const text = encodeBase64url(JSON.stringify(session));
  const parts = text.match(new RegExp(`.{1,${PART_LENGTH}}`, "g")) ?? [];
  const names = parts.length > 1 ? parts.map((_, part) => `${COOKIE}.${part}`) : [COOKIE];
  cookies.setAll(names.map((name, part) => ({ name, value: parts[part] ?? "", options })));
  dropCookies(cookies, (name) => !names.includes(name));
}

export function dropHeldSession(cookies: CookieStore): void {
  dropCookies(cookies, () => true);
}

function dropCookies(cookies: CookieStore, isOld: (name: string) => boolean): void {
  const old = cookies.getAll().filter(({ name }) => isSessionCookie(name) && isOld(name));
  cookies.setAll(old.map(({ name }) => ({ name, value: "", options: { ...options, maxAge: 0 } })));
}

/**
 * The session with its end in this device's own time: a wrong clock would else take every new token for an old
 * one, and refresh it on every request.
 */
export function inDeviceTime(session: HostedSession): HostedSession {
  const { iat, exp } = readClaims(session.access_token);
  if (typeof iat !== "number" || typeof exp !== "number") return session;
  return { ...session, expires_at: Math.floor(Date.now() / 1000) + exp - iat };
}

/** What an access token says; nothing when it cannot be read. */
export function readClaims(token: string): Record<string, unknown> {
  try {
    return JSON.parse(decodeBase64url(token.split(".")[1] ?? "")) ?? {};
  } catch {
    return {};
  }
}
