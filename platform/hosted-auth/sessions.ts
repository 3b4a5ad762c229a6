// Sessions: begun by a sign-in, kept alive by refresh tokens, ended by signing out.
import type { AssuranceLevel, HostedSession } from "../../src/data/records/hosted-account.ts";
import type { Platform } from "../core/platform.ts";
import { hostedUser } from "./accounts.ts";
import { digest, newSecret, sign, signToken } from "./tokens.ts";

const accessLifetimeSeconds = 60 * 60;
/** Two tabs refresh at one moment with one token, and both must live. */
const replacedTokenLivesMs = 30_000;

export function startSession(platform: Platform, userId: string, level: AssuranceLevel): HostedSession {
  const sessionId = crypto.randomUUID();
  platform.store.run(
    "insert into hosted_sessions (id, user_id, level) values (?, ?, ?)",
    sessionId,
    userId,
    level,
  );
  return giveRefreshToken(platform, sessionId, newSecret());
}

/** The session under its next refresh token; null when this one is unknown, of an ended session or too old. */
export function refreshSession(platform: Platform, token: string): HostedSession | null {
  const { store } = platform;
  const now = platform.clock.now();
  store.run("delete from hosted_refresh_tokens where replaced_at < ?", now - replacedTokenLivesMs);
  const kept = readRefreshToken(platform, token);
  if (!kept) return null;
  // The next token follows from this one, so that whoever sends it again is given the same, although the
  // store holds neither.
  const next = sign(platform, `refresh token after ${token}`);
  const known = readRefreshToken(platform, next);
  if (known?.replaced_at) return refreshSession(platform, next);
  if (known) return sessionUnder(platform, next);
  store.run(
    "update hosted_refresh_tokens set replaced_at = coalesce(replaced_at, ?) where hash = ?",
    now,
    digest(token),
  );
  return giveRefreshToken(platform, kept.session_id, next);
}

/** After the second factor: new tokens, while those of other tabs live long enough to be refreshed. */
export function raiseSession(platform: Platform, sessionId: string): HostedSession {
  const { store, clock } = platform;
  store.run("update hosted_sessions set level = 'aal2' where id = ?", sessionId);
  store.run(
    "update hosted_refresh_tokens set replaced_at = ? where session_id = ? and replaced_at is null",
    clock.now(),
    sessionId,
  );
  return giveRefreshToken(platform, sessionId, newSecret());
}

function giveRefreshToken(platform: Platform, sessionId: string, token: string): HostedSession {
  platform.store.run(
    "insert into hosted_refresh_tokens (hash, session_id, made_at) values (?, ?, ?)",
    digest(token),
    sessionId,
    platform.clock.now(),
  );
  return sessionUnder(platform, token);
}

type RefreshToken = { session_id: string; made_at: number; replaced_at: number | null };

function readRefreshToken({ store }: Platform, token: string): RefreshToken | undefined {
  return store.get<RefreshToken>(
    "select session_id, made_at, replaced_at from hosted_refresh_tokens where hash = ?",
    digest(token),
  );
}

/** The same for everybody who asks with the same refresh token: its access token dates from when it was made. */
function sessionUnder(platform: Platform, token: string): HostedSession {
  const session = platform.store.get<{
    id: string;
    user_id: string;
    level: AssuranceLevel;
    generation: number;
    made_at: number;
  }>(
    `select s.id, s.user_id, s.level, s.generation, t.made_at
     from hosted_refresh_tokens t join hosted_sessions s on s.id = t.session_id where t.hash = ?`,
    digest(token),
  );
  if (!session) throw new Error("a refresh token without its session");
  const user = hostedUser(platform, session.user_id);
  const iat = Math.floor(session.made_at / 1000);
  const exp = iat + accessLifetimeSeconds;
  const access_token = signToken(platform, {
    sub: user.id,
    email: user.email,
    session_id: session.id,
    iat,
    exp,
    aal: session.level,
    generation: session.generation,
  });
  return { access_token, refresh_token: token, expires_at: exp, user };
}
