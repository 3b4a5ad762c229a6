// The second factor: one-time codes of an authenticator app.
import type { Hono } from "hono";
import { encodeQR } from "qr";
import type { Platform } from "../core/platform.ts";
import { badRequest } from "../core/refusal.ts";
import type { Access } from "../identity/access.ts";
import { hostedUser } from "../identity/accounts.ts";
import { countAttempt, secondsToWait } from "../identity/attempts.ts";
import { accountRoutes, refusal, refuse, tooManyAttempts } from "./requests.ts";
import { raiseSession } from "./sessions.ts";
import { newTotpSecret, stepAt, stepOfCode } from "./totp.ts";

/**
 * Used both to accept a challenge and to delete old ones. The two conditions meet exactly at this
 * age, so cleaning up never removes a challenge that would still hold.
 */
const challengeLivesMs = 5 * 60_000;

/**
 * The column holds 0 or 1, so test verified for truth and don't compare it with true.
 */
type StoredFactor = { id: string; secret: string; verified: boolean };

/**
 * A new factor is stored unverified and becomes verified by the same challenge and verify steps
 * that later raise a session.
 */
export function factorRoutes(service: Hono, platform: Platform): void {
  const { store, clock } = platform;
  const routes = accountRoutes(service, platform);

  routes.get("/factors", ({ who }) => ({ all: hostedUser(platform, who.userId).factors }));

  routes.post("/factors", ({ who, body: { factorType, friendlyName } }) => {
    if (factorType !== "totp") throw badRequest("factorType");
    refuseWithoutSecondFactor(who);
    const id = crypto.randomUUID();
    const secret = newTotpSecret();
    store.run(
      "insert into hostedFactors (id, userId, friendlyName, secret, verified) values (?, ?, ?, ?, 0)",
      id,
      who.userId,
      typeof friendlyName === "string" ? friendlyName : null,
      secret,
    );
    // The address is encoded because a character such as & or ? in it would otherwise break up the
    // link that the app reads.
    const address = `otpauth://totp/Tavrin:${encodeURIComponent(who.email)}?secret=${secret}&issuer=Tavrin`;
    // Cameras need dark on light, whatever the page's theme.
    const qr = encodeQR(address, "svg", { border: 4 }).replace("<svg", '<svg style="background:#fff"');
    return { id, totp: { qr_code: qr, secret } };
  });

  routes.post("/factors/:id/challenge", ({ who, path }) => {
    const factor = requireFactor(platform, who, path.id);
    const id = crypto.randomUUID();
    // Clears the expired challenges of all accounts, not just this factor's.
    store.run("delete from hostedChallenges where madeAt < ?", clock.now() - challengeLivesMs);
    store.run(
      "insert into hostedChallenges (id, factorId, madeAt) values (?, ?, ?)",
      id,
      factor.id,
      clock.now(),
    );
    return { id };
  });

  routes.post("/factors/:id/verify", ({ who, path, body: { challengeId, code } }) => {
    const factor = requireFactor(platform, who, path.id);
    // Somebody who stole the password must not get around the account's factor by adding one of their own.
    if (!factor.verified) refuseWithoutSecondFactor(who);
    // Counted for each factor, so a new session or challenge doesn't start over. The check comes
    // before the code is looked at, so a right code sent during a pause isn't used up.
    const wait = secondsToWait(platform, "one-time code", factor.id);
    if (wait) return refuse(tooManyAttempts(wait));
    // The order matters: takeCode marks a code as used, so it must not run when the challenge has
    // already failed.
    if (!challengeHolds(platform, factor, challengeId) || !takeCode(platform, factor, code)) {
      countAttempt(platform, "one-time code", factor.id);
      return refuse(refusal(422, "invalid_code", "The code is wrong, used or too old"));
    }
    // Only a success uses up the challenge. After a wrong code the same one can be answered again
    // until it expires.
    store.run("delete from hostedChallenges where id = ?", String(challengeId));
    // Must come before the session is raised, because the answer lists the user's factors and
    // should show this one as verified. For a factor already verified it changes nothing.
    store.run("update hostedFactors set verified = 1 where id = ?", factor.id);
    return raiseSession(platform, who.sessionId);
  });

  routes.delete("/factors/:id", ({ who, path }) => {
    const factor = requireFactor(platform, who, path.id);
    // A setup that was never finished can be dropped with the password alone, as it protects
    // nothing yet.
    if (factor.verified) refuseWithoutSecondFactor(who);
    store.run("delete from hostedFactors where id = ?", factor.id);
    return { id: factor.id };
  });
}

/**
 * The user id is part of the query, so another account's factor gives the same 404 as an id that
 * doesn't exist. Each route that takes an id has to begin here.
 */
function requireFactor({ store }: Platform, { userId }: Access, id: string): StoredFactor {
  const factor = store.get<StoredFactor>(
    "select id, secret, verified from hostedFactors where id = ? and userId = ?",
    id,
    userId,
  );
  if (!factor) throw refusal(404, "factor_not_found", "The account has no such factor");
  return factor;
}

/**
 * Lets sessions pass whose account has no verified factor; otherwise nobody could add a first one.
 */
function refuseWithoutSecondFactor(access: Access): void {
  if (access.needsSecondFactor) {
    throw refusal(403, "insufficient_aal", "This needs a session that has passed the second factor");
  }
}

/**
 * A challenge holds only for the factor it was made for. A missing id turns into the text
 * "undefined", which matches no stored id.
 */
function challengeHolds({ store, clock }: Platform, factor: StoredFactor, id: unknown): boolean {
  const challenge = store.get(
    "select id from hostedChallenges where id = ? and factorId = ? and madeAt >= ?",
    String(id),
    factor.id,
    clock.now() - challengeLivesMs,
  );
  return challenge !== undefined;
}

/** Each code works once, so one that was read over a shoulder is worth nothing. */
function takeCode({ store, clock }: Platform, factor: StoredFactor, code: unknown): boolean {
  const step = stepOfCode(factor.secret, String(code), clock.now());
  if (step === undefined) return false;
  // A code is accepted from one step before the present one, so older records can't matter any
  // more. At step 100 those below 99 go.
  store.run("delete from hostedUsedCodes where step < ?", stepAt(clock.now()) - 1);
  // The insert is check and record in one: it changes one row the first time and none if the pair
  // is already there. This relies on factorId and step being unique together.
  return (
    store.run("insert or ignore into hostedUsedCodes (factorId, step) values (?, ?)", factor.id, step) === 1
  );
}
