// Sessions as the hosted sign-in service gives them, for tests.
import type { Factor, HostedSession } from "../records/hosted-account.ts";
import { encodeBase64url } from "./base64url.ts";

type Wish = {
  /** When the token was made, in milliseconds by the service's clock. */
  madeAt?: number;
  aal?: "aal1" | "aal2";
  factors?: Factor[];
  email?: string;
};

/** `name` tells one session's tokens from another's. The access token lives for an hour. */
export function sessionFixture(name: string, wish: Wish = {}): HostedSession {
  const { madeAt = Date.now(), aal = "aal1", factors = [], email = "سارة@clinic.example" } = wish;
  const iat = Math.floor(madeAt / 1000);
  const claims = { sub: "u1", email, session_id: name, aal, iat, exp: iat + 3600 };
  return {
    access_token: `header.${encodeBase64url(JSON.stringify(claims))}.signature`,
    refresh_token: `refresh-${name}`,
    expires_at: iat + 3600,
    user: { id: "u1", email, app_metadata: {}, factors },
  };
}

/** As the browser holds it, for tests without one. */
export const cookieOf = (session: HostedSession): string =>
  `hosted-auth-token=${encodeBase64url(JSON.stringify(session))}`;

export const verifiedFactor: Factor = { id: "f1", factor_type: "totp", status: "verified" };
