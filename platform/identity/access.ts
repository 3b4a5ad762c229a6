// What an access token says about who is asking. The API reads it on every request.
import type { AssuranceLevel } from "../../src/data/records/hosted-account.ts";
import type { Platform } from "../core/platform.ts";
import { readToken } from "./tokens.ts";

export type Access = {
  userId: string;
  email: string;
  sessionId: string;
  level: AssuranceLevel;
  /** The account has a verified second factor that this session has not passed. */
  needsSecondFactor: boolean;
  operator: boolean;
};

/** SQL condition on `hostedSessions`: the session needs no further factor. */
export const IS_FULLY_SIGNED_IN = `(
  hostedSessions.level = 'aal2'
  or not exists (select 1 from hostedFactors where hostedFactors.userId = hostedSessions.userId and verified)
)`;

/** Null for a missing, foreign, expired or revoked token. */
export function readAccess(platform: Platform, token: string | undefined): Access | null {
  const claims = token ? readToken(platform, token) : null;
  if (!claims || claims.exp * 1000 <= platform.clock.now()) return null;
  const session = platform.store.get<{ email: string; operator: boolean; factors: number }>(
    `select a.email, a.operator,
       (select count(*) from hostedFactors f where f.userId = a.id and f.verified = 1) as factors
     from hostedSessions s join hostedAccounts a on a.id = s.userId
     where s.id = ? and s.generation = ?`,
    claims.session_id,
    claims.generation,
  );
  if (!session) return null;
  return {
    userId: claims.sub,
    email: session.email,
    sessionId: claims.session_id,
    level: claims.aal,
    needsSecondFactor: session.factors > 0 && claims.aal !== "aal2",
    operator: session.operator,
  };
}
