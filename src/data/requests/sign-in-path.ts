// The address of the sign-in page. It says why the person must sign in, and which page to open afterwards.

/**
 * "no-access": the account has no place among the staff. "mfa-required": only the authenticator's code is missing.
 * "interrupted": the session ended before the code was entered.
 */
export type SignInReason = "no-access" | "mfa-required" | "interrupted";

export function signInPath(reason: SignInReason | null, nextPath: string | null): string {
  const query = new URLSearchParams({ ...(reason && { reason }), ...(nextPath && { next: nextPath }) });
  return query.size > 0 ? `/login?${query}` : "/login";
}

/**
 * The page to which a sign-in leads back. Null for the home screen, because a sign-in leads to the person's own first
 * screen anyway.
 */
export function returnPath(): string | null {
  const { pathname, search } = globalThis.location ?? {};
  const path = `${pathname}${search}`;
  return /^\/app(\/.|\/?\?)/.test(path) ? path : null;
}
