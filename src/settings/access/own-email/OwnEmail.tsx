// The owner changes the e-mail with which they sign in.
import type { OwnSignIn } from "../../../data/records/administration.ts";

/** `onChanged` reads the roster again: the e-mail may have changed, or may not be changed for now. */
export function OwnEmail(_: { own: OwnSignIn; onChanged: () => Promise<void> }) {
  return null;
}
