// Reads and writes the page's cookies for the hosted sign-in client.
import { needSecureCookies } from "./secure-cookies.ts";

/** How long a session outlives the browser being closed. */
const WEEK_SECONDS = 604_800;

/** The session's cookie, or one of the numbered parts of a long one. */
export const isSessionCookie = (name: string) => /^hosted-auth-token(\.\d+)?$/.test(name);

export type CookieOptions = {
  path?: string;
  domain?: string;
  maxAge?: number;
  expires?: Date;
  sameSite?: "lax" | "strict" | "none";
  secure?: boolean;
};
export type Cookie = { name: string; value: string };
export type CookieWrite = Cookie & { options: CookieOptions };
export type CookieStore = { getAll(): Cookie[]; setAll(cookies: CookieWrite[]): void };

/** Every read asks several times who is signed in, and a slow phone needs a moment to take the cookies apart. */
let lastRead: { cookie: string; cookies: Cookie[] } = { cookie: "", cookies: [] };

/** Empty where there is no document, or where it may not keep cookies. */
export const documentCookies: CookieStore = {
  getAll() {
    try {
      const { cookie } = document;
      if (cookie !== lastRead.cookie) lastRead = { cookie, cookies: parseCookies(cookie) };
      return lastRead.cookies;
    } catch {
      return [];
    }
  },

  setAll(cookies) {
    try {
      for (const cookie of cookies) {
        // biome-ignore lint/suspicious/noDocumentCookie: a session must be stored before the next line runs
        document.cookie = cookieText(cookie, location);
      }
    } catch {
      // cookies are blocked: `getAll` will find none
    }
  },
};

export function parseCookies(header: string): Cookie[] {
  return header.split(";").flatMap((piece) => {
    const equals = piece.indexOf("=");
    if (equals < 0) return [];
    return [{ name: piece.slice(0, equals).trim(), value: decode(piece.slice(equals + 1).trim()) }];
  });
}

/** The text that sets the cookie on a page at this address. */
export function cookieText(
  { name, value, options }: CookieWrite,
  page: { protocol: string; hostname: string },
): string {
  let { maxAge } = options;
  if (maxAge !== undefined) maxAge = Math.min(maxAge, WEEK_SECONDS);
  else if (isSessionCookie(name) && value && !options.expires) maxAge = WEEK_SECONDS;
  return [
    `${name}=${encodeURIComponent(value)}`,
    options.domain && `Domain=${options.domain}`,
    options.path && `Path=${options.path}`,
    maxAge !== undefined && `Max-Age=${maxAge}`,
    options.expires && `Expires=${options.expires.toUTCString()}`,
    options.sameSite && `SameSite=${options.sameSite}`,
    (options.secure || needSecureCookies(page)) && "Secure",
  ]
    .filter(Boolean)
    .join("; ");
}

function decode(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}
