// Whether an account has an authenticator app, and whether this session has passed its code.
import { readClaims } from "../../data/requests/held-session.ts";

type SomeFactor = { id: string; factor_type: string; status: string };
type FactorOwner = { factors?: readonly SomeFactor[] | null };

/** The factor whose code the person is asked for. */
export function findVerifiedTotpFactorId(factors: readonly SomeFactor[] | null | undefined): string | null {
  return factors?.find((factor) => factor.factor_type === "totp" && factor.status === "verified")?.id ?? null;
}

export function hasVerifiedTotpFactor(user: FactorOwner | null | undefined): boolean {
  return findVerifiedTotpFactorId(user?.factors) !== null;
}

/** A token that cannot be read counts as one that has not passed. */
export function stepUpRequiredFor(user: FactorOwner | null | undefined, accessToken: string | null): boolean {
  return hasVerifiedTotpFactor(user) && readClaims(accessToken ?? "").aal !== "aal2";
}
