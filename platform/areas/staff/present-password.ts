// Whoever changes how they sign in proves with their present password that the open page is theirs. Wrong ones count as at the
// sign-in: otherwise passwords could be tried out here.
import { hash } from "node:crypto";
import { optional, readFields, text } from "../../core/fields.ts";
import type { Call } from "../../core/route.ts";
import { accountOf, emailKey } from "../../identity/accounts.ts";
import { countAttempt } from "../../identity/attempts.ts";
import { isSamePassword } from "../../identity/passwords.ts";
import { secondsToPassword, type TriedPassword, tryPassword } from "../../identity/tried-passwords.ts";
import type { Staff } from "./staff-access.ts";

export type PresentPassword = {
  isTyped: boolean;
  tried: TriedPassword | null;
  /** The same for a request that is sent again; empty for one without a `clientRef`. */
  request: string;
};

/** For a route's `prepare`, because the check is slow. */
export async function readPresentPassword({ platform, who, body }: Call<Staff>): Promise<PresentPassword> {
  const { currentPassword } = readFields(body, { currentPassword: optional(text(), "") });
  const isTyped = currentPassword !== "";
  return {
    isTyped,
    tried: isTyped ? await tryPassword(platform, who.access.email, currentPassword, who.network) : null,
    request: body.clientRef ? hash("sha256", JSON.stringify([body.clientRef, currentPassword])) : "",
  };
}

/** Each person's last wrong request: one that is sent again because its answer got lost counts once. */
const lastWrong = new Map<string, string>();

/**
 * Null when it is the right one. "unavailable": there were too many wrong ones. A wrong one is counted, so the route has to
 * return its refusal, and not to throw it.
 */
export function whyUnproven(
  { platform, who }: Call<Staff>,
  { isTyped, tried, request }: PresentPassword,
): "password_required" | "password_incorrect" | "unavailable" | null {
  if (!isTyped) return "password_required";
  const { userId, email } = who.access;
  if (request && lastWrong.get(userId) === request) return "password_incorrect";
  if (!tried || secondsToPassword(platform, email, who.network)) return "unavailable";
  // The password may have been changed while we checked it.
  if (tried.isRight && isSamePassword(accountOf(platform, userId)?.passwordHash, tried.stored)) return null;
  countAttempt(platform, "sign-in", emailKey(email), who.network);
  lastWrong.set(userId, request);
  return "password_incorrect";
}
