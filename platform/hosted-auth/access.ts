// What an access token says about who is asking. The API reads it on every request.
import type { Platform } from "../core/platform.ts";

export type Access = {
  userId: string;
  email: string;
  sessionId: string;
  level: "aal1" | "aal2";
  /** The account has a verified second factor that this session has not passed. */
  needsSecondFactor: boolean;
  operator: boolean;
};

/** Null for a missing, foreign, expired or revoked token. */
export function readAccess(_platform: Platform, _token: string | undefined): Access | null {
  return null;
}
