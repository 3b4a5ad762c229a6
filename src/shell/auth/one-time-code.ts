// The six digits of an authenticator app: how they are typed, and how the sign-in service checks them.
import type { HostedSession } from "../../data/records/hosted-account.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { latinDigits } from "../../data/tables/latin-digits.ts";
import { failureOf, type SignInFailure } from "./sign-in-failure.ts";

/** For the field. It has no `maxLength`, which would cut a pasted "123 456" before its space is taken out. */
export const CODE_INPUT = { inputMode: "numeric", autoComplete: "one-time-code" } as const;

/** The first six digits of a typed or pasted code. Arabic digits count too. */
export const codeDigits = (text: string): string => latinDigits(text).replace(/\D/g, "").slice(0, 6);

export const isWholeCode = (code: string): boolean => code.length === 6;

/**
 * Null when the service has taken the code. That may be so although the answer was lost: browsers then send the code again
 * by themselves, and it is refused because it works once. `showsIt` says whether the session, as it is then, proves it.
 */
export async function checkCode(
  factorId: string,
  code: string,
  showsIt: (session: HostedSession) => boolean,
): Promise<SignInFailure | null> {
  const backend = getBackendClient();
  const challenge = await backend.challengeFactor(factorId);
  if (challenge.error) return failureOf(challenge.error);
  const { error } = await backend.verifyFactor(factorId, challenge.data.id, code);
  if (!error) return null;
  // Also because a taken code leaves the session that this browser holds only a moment to be renewed.
  const { data: session } = await backend.refreshSession();
  return session && showsIt(session) ? null : failureOf(error);
}
