// The staff member's session in this browser's cookies. Every tab reads it there each time and keeps no copy, so that
// signing in, refreshing and signing out in one tab holds for all. On the API's own origin these cookies are also what
// signs the requests in.
import type { HostedSession } from "../records/hosted-account.ts";
import { decodeBase64url, encodeBase64url } from "./base64url.ts";
import { type CookieStore, documentCookies, isSessionCookie } from "./cookie-store.ts";
import { forgetPreview } from "./portal-preview.ts";

const COOKIE = "hosted-auth-token";
const PART_LENGTH = 3000;
const options = { path: "/", sameSite: "lax" } as const;

export function readHeldSession(cookies: CookieStore): HostedSession | null {
  const values = new Map(cookies.getAll().map(({ name, value }) => [name, value]));
  let text = values.get(COOKIE) ?? "";
  if (!text) {
    for (let part = 0; values.has(`${COOKIE}.${part}`); part += 1) text += values.get(`${COOKIE}.${part}`);
  }
  if (text !== lastRead.text) lastRead = { text, session: parseSession(text) };
  return lastRead.session;
}

/** The same session is asked for again and again. */
let lastRead: { text: string; session: HostedSession | null } = { text: "", session: null };

function parseSession(text: string): HostedSession | null {
  try {
    const session = JSON.parse(decodeBase64url(text)) as HostedSession;
    return session.access_token && session.refresh_token ? session : null;
  } catch {
    return null;
  }
}

/** The account whose session this browser holds now, whichever tab signed in. */
export const signedInPerson = (): string | undefined => readHeldSession(documentCookies)?.user.id;

/** The access token that requests are signed with now. */
export const heldToken = (): string | undefined => readHeldSession(documentCookies)?.access_token;

/** Each sign-in begins another session. It keeps its id when its token is renewed. Null while nobody is signed in. */
export function heldSessionId(cookies = documentCookies): string | null {
  const { session_id: id } = readClaims(readHeldSession(cookies)?.access_token ?? "");
  return typeof id === "string" ? id : null;
}

/** Removes what is left of an older session only after writing, so that another tab finds a session all the time. */
export function holdSession(cookies: CookieStore, session: HostedSession): void {
  if (readHeldSession(cookies)?.user.id !== session.user.id) forgetPreview();
  const text = encodeBase64url(JSON.stringify(session));
  const parts = text.match(new RegExp(`.{1,${PART_LENGTH}}`, "g")) ?? [];
  const names = parts.length > 1 ? parts.map((_, part) => `${COOKIE}.${part}`) : [COOKIE];
  cookies.setAll(names.map((name, part) => ({ name, value: parts[part] ?? "", options })));
  dropCookies(cookies, (name) => !names.includes(name));
}

export function dropHeldSession(cookies: CookieStore): void {
  forgetPreview();
  dropCookies(cookies, () => true);
}

function dropCookies(cookies: CookieStore, isOld: (name: string) => boolean): void {
  const old = cookies.getAll().filter(({ name }) => isSessionCookie(name) && isOld(name));
  cookies.setAll(old.map(({ name }) => ({ name, value: "", options: { ...options, maxAge: 0 } })));
}

/**
 * Sets the session's end by this device's clock. Otherwise a device whose clock is wrong would take every new token for
 * an expired one and refresh it on every request.
 */
export function inDeviceTime(session: HostedSession): HostedSession {
  const { iat, exp } = readClaims(session.access_token);
  if (typeof iat !== "number" || typeof exp !== "number") return session;
  return { ...session, expires_at: Math.floor(Date.now() / 1000) + exp - iat };
}

/** The claims of an access token; empty when it cannot be read. */
export function readClaims(token: string): Record<string, unknown> {
  try {
    return JSON.parse(decodeBase64url(token.split(".")[1] ?? "")) ?? {};
  } catch {
    return {};
  }
}
