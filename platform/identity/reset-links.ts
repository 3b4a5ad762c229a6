// Mails with a link for choosing a password: for people who forgot theirs, and for those who have none yet.
import { mailedOrigin } from "../core/origins.ts";
import { send } from "../core/outbox.ts";
import type { Platform } from "../core/platform.ts";
import { Refusal } from "../core/refusal.ts";
import { newSecret, textDigest } from "./tokens.ts";

export const RESET_LINK_LIVES_MS = 60 * 60_000;

/** A sender can make up the host. The mail would then lead there, and give its owner the link's secret. */
export function requireOwnOrigin(platform: Platform, url: URL): string {
  const origin = mailedOrigin(platform, url);
  if (!origin) throw new Refusal(421, "unknown_host");
  return origin;
}

/** `url` is the request's. `next`: the page to continue to after signing in. */
export function mailResetLink(
  platform: Platform,
  account: { id: string; email: string },
  url: URL,
  mailWith: (link: string) => { subject: string; text: string },
  next: string | null = null,
): void {
  const { store, clock } = platform;
  const origin = requireOwnOrigin(platform, url);
  const secret = newSecret();
  store.run("delete from hostedResetLinks where madeAt < ?", clock.now() - RESET_LINK_LIVES_MS);
  store.insert("hostedResetLinks", {
    hash: textDigest(secret),
    userId: account.id,
    next,
    madeAt: clock.now(),
  });
  const link = `${origin}/hosted-auth/new-password?link=${secret}`;
  send(platform, "mail", account.email, mailWith(link));
}
