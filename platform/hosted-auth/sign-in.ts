// Signing in with a password, staying signed in, signing out.
import type { Hono } from "hono";
import type { Platform } from "../core/platform.ts";
import { badRequest } from "../core/refusal.ts";
import type { Call } from "../core/route.ts";
import { accountOf, emailKey, endSessions, findAccount, hostedUser } from "../identity/accounts.ts";
import { countAttempt, noteSignIn, secondsToWait } from "../identity/attempts.ts";
import { closeSwitches } from "../identity/operator.ts";
import { isSamePassword } from "../identity/passwords.ts";
import { readToken } from "../identity/tokens.ts";
import { secondsToPassword, type TriedPassword, tryPassword } from "../identity/tried-passwords.ts";
import {
  accountRoutes,
  bearerToken,
  noSession,
  openRoutes,
  refusal,
  refuse,
  type Stranger,
  tooManyAttempts,
} from "./requests.ts";
import { endSession, refreshSession, sessionExists, startSession } from "./sessions.ts";

export function signInRoutes(service: Hono, platform: Platform): void {
  const open = openRoutes(service, platform);

  open.post("/sign-in", signIn, {
    prepare({ who, body }) {
      const { email, password } = readCredentials(body);
      return tryPassword(platform, email, password, who.network);
    },
  });

  function signIn({ who, body }: Call<Stranger>, tried: TriedPassword | null) {
    const { email } = readCredentials(body);
    const wait = secondsToPassword(platform, email, who.network);
    // A pause that has just ended still kept the password from being looked at.
    if (wait || !tried) return refuse(tooManyAttempts(wait || 1));
    const account = findAccount(platform, email);
    // The password may have been changed while we checked it.
    if (tried.isRight && account && isSamePassword(account.passwordHash, tried.stored)) {
      platform.store.update("hostedAccounts", account.id, { passwordHash: tried.renewedHash });
      noteSignIn(platform, account.id, who.network);
      return startSession(platform, account.id, "aal1");
    }
    countAttempt(platform, "sign-in", emailKey(email), who.network);
    return refuse(refusal(400, "invalid_credentials", "E-mail or password is wrong"));
  }

  open.post("/refresh", ({ who, body }) => {
    const session = refreshSession(platform, String(body.refresh_token));
    if (!session) throw refusal(401, "refresh_token_invalid", "The session has ended");
    // Many stay signed in for months.
    noteSignIn(platform, session.user.id, who.network);
    return session;
  });

  open.post("/sign-out", ({ body: { scope, session_id: sessionId }, headers }) => {
    // A device that signed out without a network keeps only the session's id. It is random, and good for nothing else.
    if (typeof sessionId === "string") {
      endSession(platform, sessionId);
      return {};
    }
    // An expired token is enough: nobody should have to renew a session to end it.
    const claims = readToken(platform, bearerToken(headers) ?? "");
    // But its session must still exist: the token of an ended one can't end others.
    if (!claims || !sessionExists(platform, claims.session_id)) throw noSession();
    if (scope !== "local" && scope !== "global") throw badRequest("scope");
    endSession(platform, claims.session_id);
    if (scope === "global") {
      closeSwitches(platform, claims.sub);
      endSessions(platform, claims.sub);
    }
    return {};
  });

  accountRoutes(service, platform).get("/user", ({ who }) => hostedUser(platform, who.userId));
}

function readCredentials({ email, password }: Record<string, unknown>): { email: string; password: string } {
  if (typeof email !== "string" || typeof password !== "string") throw badRequest("email, password");
  return { email, password };
}

/**
 * The sign-in page asks this after a refused password, so that it can say when the e-mail is the wrong part. It also asks
 * whether the accounts still exist whose changes the device has never sent. Nobody can guess an account's id, so these questions
 * aren't counted.
 */
export function emailQuestion(app: Hono, platform: Platform): void {
  openRoutes(app, platform).post("/api/auth/email-exists", ({ who, body: { email, account } }) => {
    if (typeof account === "string") return { exists: accountOf(platform, account) !== undefined };
    if (typeof email !== "string" || !email.trim()) throw badRequest("email");
    const wait = secondsToWait(platform, "e-mail question", emailKey(email), who.network);
    if (wait) return tooManyAttempts(wait).answer();
    countAttempt(platform, "e-mail question", emailKey(email), who.network);
    return { exists: findAccount(platform, email) !== undefined };
  });
}
