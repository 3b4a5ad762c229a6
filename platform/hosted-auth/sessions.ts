// Sessions: a sign-in begins them, refresh tokens keep them alive, signing out ends them.
import type { AssuranceLevel, HostedSession } from "../../src/data/records/hosted-account.ts";
import type { Platform } from "../core/platform.ts";
import { hostedUser } from "../identity/accounts.ts";
import { closeSwitchOfSession } from "../identity/operator.ts";
import { newSecret, sign, signToken, textDigest } from "../identity/tokens.ts";

const DAY = 24 * 60 * 60_000;
const accessLifetimeSeconds = 60 * 60;
/** A replaced token works a little longer, because two tabs may refresh with it at the same moment. */
const replacedTokenLivesMs = 30_000;
/**
 * Pages keep their tokens in cookies, and no browser keeps a cookie for longer. Somebody who is away for months still gets
 * alerts on their phone, so their session isn't ended earlier.
 */
const unusedSessionLivesMs = 400 * DAY;
/** The machine's clock may have been wrong for a while. So a session ends only so long after it was found unused. */
const foundUnusedLivesMs = 30 * DAY;
/** Everybody waits while sessions are being ended. */
const tokensAtOnce = 2000;
const isRecent = ({ clock }: Platform, at: number) => clock.now() - at <= replacedTokenLivesMs;

export function startSession(platform: Platform, userId: string, level: AssuranceLevel): HostedSession {
  const sessionId = crypto.randomUUID();
  platform.store.run(
    "insert into hostedSessions (id, userId, level) values (?, ?, ?)",
    sessionId,
    userId,
    level,
  );
  return giveRefreshToken(platform, sessionId, newSecret());
}

/** The session with its next refresh token. Null for a token that is unknown or too old, or whose session has ended. */
export function refreshSession(platform: Platform, token: string): HostedSession | null {
  const { store, clock } = platform;
  const kept = readRefreshToken(platform, token);
  if (!kept) return null;
  // The next token is computed from this one, so two tabs that send the same token get the same next one, although the
  // store holds only digests.
  const next = sign(platform, `refresh token after ${token}`);
  // Until the next one is used, the answer that brought it may have got lost.
  const isOver = kept.replacedAt && !isRecent(platform, kept.replacedAt);
  if (isOver && !isNewest(platform, kept.sessionId, next)) return null;
  const known = readRefreshToken(platform, next);
  if (known?.replacedAt) return refreshSession(platform, next);
  if (known) {
    // The access token has the date of the refresh token, and would have run out by now, or soon would.
    if (!isRecent(platform, known.madeAt))
      store.run("update hostedRefreshTokens set madeAt = ? where hash = ?", clock.now(), textDigest(next));
    return sessionUnder(platform, next);
  }
  store.run(
    "delete from hostedRefreshTokens where sessionId = ? and replacedAt < ?",
    kept.sessionId,
    clock.now() - replacedTokenLivesMs,
  );
  store.run(
    "update hostedRefreshTokens set replacedAt = coalesce(replacedAt, ?) where hash = ?",
    clock.now(),
    textDigest(token),
  );
  return giveRefreshToken(platform, kept.sessionId, next);
}

const isNewest = ({ store }: Platform, sessionId: string, token: string): boolean =>
  store.get<{ hash: string }>(
    "select hash from hostedRefreshTokens where sessionId = ? order by rowid desc limit 1",
    sessionId,
  )?.hash === textDigest(token);

/** Gives new tokens after the second factor. Those of other tabs live on just long enough to be refreshed. */
export function raiseSession(platform: Platform, sessionId: string): HostedSession {
  const { store, clock } = platform;
  store.run("update hostedSessions set level = 'aal2' where id = ?", sessionId);
  store.run(
    "update hostedRefreshTokens set replacedAt = ? where sessionId = ? and replacedAt is null",
    clock.now(),
    sessionId,
  );
  return giveRefreshToken(platform, sessionId, newSecret());
}

function giveRefreshToken(platform: Platform, sessionId: string, token: string): HostedSession {
  platform.store.run(
    "insert into hostedRefreshTokens (hash, sessionId, madeAt) values (?, ?, ?)",
    textDigest(token),
    sessionId,
    platform.clock.now(),
  );
  return sessionUnder(platform, token);
}

type RefreshToken = { sessionId: string; madeAt: number; replacedAt: number | null };

function readRefreshToken({ store }: Platform, token: string): RefreshToken | undefined {
  return store.get<RefreshToken>(
    "select sessionId, madeAt, replacedAt from hostedRefreshTokens where hash = ?",
    textDigest(token),
  );
}

/** Answers the same for everybody who sends this refresh token: the access token has the refresh token's date. */
function sessionUnder(platform: Platform, token: string): HostedSession {
  const session = platform.store.get<{
    id: string;
    userId: string;
    level: AssuranceLevel;
    generation: number;
    madeAt: number;
  }>(
    `select s.id, s.userId, s.level, s.generation, t.madeAt
     from hostedRefreshTokens t join hostedSessions s on s.id = t.sessionId where t.hash = ?`,
    textDigest(token),
  );
  if (!session) throw new Error("a refresh token without its session");
  const user = hostedUser(platform, session.userId);
  const iat = Math.floor(session.madeAt / 1000);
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

export const sessionExists = ({ store }: Platform, sessionId: string): boolean =>
  store.get("select id from hostedSessions where id = ?", sessionId) !== undefined;

export function endSession(platform: Platform, sessionId: string): void {
  closeSwitchOfSession(platform, sessionId);
  platform.store.run("delete from hostedSessions where id = ?", sessionId);
}

/** Ends those that nobody can renew any more, the oldest first. Where there are very many, the next ones follow in an hour. */
export function endForgottenSessions(platform: Platform): void {
  const { store, clock } = platform;
  const now = clock.now();
  const before = now - unusedSessionLivesMs;
  // What was found later than now doesn't count: the clock was ahead.
  store.run(
    `update hostedRefreshTokens set foundOldAt = :now
     where madeAt < :before and (foundOldAt is null or foundOldAt > :now)`,
    { now, before },
  );
  const forgotten = store.all<{ sessionId: string }>(
    `select sessionId from hostedRefreshTokens as old where madeAt < :before and not exists
       (select 1 from hostedRefreshTokens
        where sessionId = old.sessionId and (madeAt >= :before or foundOldAt > :foundBefore))
     order by madeAt limit :atOnce`,
    { before, foundBefore: now - foundUnusedLivesMs, atOnce: tokensAtOnce },
  );
  for (const { sessionId } of forgotten) endSession(platform, sessionId);
}
