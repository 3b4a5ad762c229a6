// Access tokens: JSON Web Tokens signed with HMAC-SHA-256 and a key that never leaves the store.
import { createHash, createHmac, randomBytes, timingSafeEqual } from "node:crypto";
import type { AssuranceLevel } from "../../src/data/records/hosted-account.ts";
import type { Platform } from "../core/platform.ts";

export type AccessClaims = {
  sub: string;
  email: string;
  session_id: string;
  /** Seconds since the epoch, like `exp`. */
  iat: number;
  exp: number;
  aal: AssuranceLevel;
  /** The session's generation when the token was made. The token counts as expired once that has gone up. */
  generation: number;
};

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString("base64url");

// All our tokens have this header. One with another, such as "alg": "none", was not made here.
const header = encode({ alg: "HS256", typ: "JWT" });

export function signToken(platform: Pick<Platform, "store">, claims: AccessClaims): string {
  const signed = `${header}.${encode(claims)}`;
  return `${signed}.${sign(platform, signed)}`;
}

/** The claims of a token that was signed here, even of an expired one; null for any other text. */
export function readToken(platform: Pick<Platform, "store">, token: string): AccessClaims | null {
  const [head, payload, signature, ...more] = token.split(".");
  if (head !== header || !payload || !signature || more.length > 0) return null;
  const expected = Buffer.from(sign(platform, `${head}.${payload}`));
  const given = Buffer.from(signature);
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return null;
  return JSON.parse(Buffer.from(payload, "base64url").toString()) as AccessClaims;
}

export function sign({ store }: Pick<Platform, "store">, text: string): string {
  return createHmac("sha256", signingKey(store)).update(text).digest("base64url");
}

/** SHA-256. Refresh tokens and one-use codes are stored like this, and a code challenge is its verifier's digest. */
export const textDigest = (secret: string) => createHash("sha256").update(secret).digest("base64url");

export const newSecret = () => randomBytes(32).toString("base64url");

function signingKey(store: Platform["store"]): Uint8Array {
  const kept = store.get<{ value: Uint8Array }>("select value from hostedKeys where name = 'access tokens'");
  if (kept) return kept.value;
  const key = randomBytes(32);
  store.run("insert into hostedKeys (name, value) values ('access tokens', ?)", key);
  return key;
}
