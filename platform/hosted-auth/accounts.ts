// Accounts of the sign-in service, as the rest of the platform makes and changes them.
import type { Platform } from "../core/platform.ts";

export type NewAccount = {
  id: string;
  email: string;
  password: string;
  operator?: boolean;
  /** Base32 key of a second factor that is verified from the start. */
  totpSecret?: string;
};

export function createAccount(_platform: Platform, _account: NewAccount): void {
  throw new Error("not built yet");
}
