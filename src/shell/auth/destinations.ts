// Where a sign-in leads. An address from outside may only ever lead to a page of this site.

const PLACEHOLDER_ORIGIN = "https://next-path.invalid";
const PATH = /^\/(?![/\\])[A-Za-z0-9\-._~!$&'()*+,;=:%/?#]*$/;

/** The path when it is safe to open after a sign-in, else null. */
export function safeNextPath(path: unknown): string | null {
  if (typeof path !== "string" || path.length > 2048) return null;
  if (!PATH.test(path) || path.includes("%00")) return null;
  try {
    const url = new URL(path, PLACEHOLDER_ORIGIN);
    const isOurs = url.origin === PLACEHOLDER_ORIGIN && url.href.startsWith(`${PLACEHOLDER_ORIGIN}/`);
    return isOurs ? path : null;
  } catch {
    return null;
  }
}

export function isSafeNextPath(path: unknown): path is string {
  return safeNextPath(path) !== null;
}

export function personaHomePath(role: string | null | undefined): string {
  return role === "receptionist" ? "/app/reservations" : "/app";
}
