// For people who forgot their password: a mail with a link, and the page behind it, where they choose a new one.
import type { Hono } from "hono";
import { RESET_ENTRIES } from "../../src/data/tables/reset-entries.ts";
import type { Platform } from "../core/platform.ts";
import { badRequest, Refusal } from "../core/refusal.ts";
import { readForm } from "../core/request-body.ts";
import { changePassword, emailKey, findAccount } from "../identity/accounts.ts";
import { countAttempt, secondsToWait } from "../identity/attempts.ts";
import { hashPassword, isSafePassword } from "../identity/passwords.ts";
import { mailResetLink, RESET_LINK_LIVES_MS, requireOwnOrigin } from "../identity/reset-links.ts";
import { textDigest } from "../identity/tokens.ts";
import {
  deadLinkPage,
  newPasswordPage,
  type PasswordProblem,
  passwordChangedPage,
} from "./new-password-page.ts";
import { openRoutes, tooManyAttempts } from "./requests.ts";

/** Called for each person who has chosen a new password. */
export type PasswordChosen = (platform: Platform, userId: string) => void;

/**
 * The order of the checks matters. Malformed requests, a missing captcha token and a foreign host
 * are refused before anything is counted. Counting comes before the account is looked up, so
 * unknown addresses use up attempts too.
 */
export function resetRequests(app: Hono, platform: Platform): void {
  openRoutes(app, platform).post(
    "/api/auth/reset-request",
    ({ who, url, body: { email, turnstileToken, next } }) => {
      if (typeof email !== "string" || !email.trim()) throw badRequest("email");
      // Only listed pages are let through, because the value is later put into the sign-in address
      // as it is.
      if (next !== undefined && !RESET_ENTRIES.includes(String(next))) throw badRequest("next");
      if (platform.settings.insistOnCaptcha && !turnstileToken) throw new Refusal(403, "captcha_missing");
      // The mailed link is built from the request's address, so a made-up host has to be refused
      // before that.
      requireOwnOrigin(platform, url);
      // Counted by address and network together, so somebody who asks too often from elsewhere
      // doesn't keep the account's owner from asking.
      const wait = secondsToWait(platform, "password reset", emailKey(email), who.network);
      if (wait) return tooManyAttempts(wait).answer();
      countAttempt(platform, "password reset", emailKey(email), who.network);

      const account = findAccount(platform, email);
      if (!account) return { status: "unknown" };
      mailResetLink(platform, account, url, mailWith, next ? String(next) : null);
      return { status: "sent" };
    },
  );
}

/**
 * The link stands alone at the end of the plain text, where no punctuation can become part of it.
 */
const mailWith = (link: string) => ({
  subject: "كلمة مرور جديدة في تافرين · A new password for Tavrin",
  text: `اختر كلمة مرور جديدة من هذا الرابط. يعمل مرة واحدة ولمدة ساعة. إن لم تطلبه فتجاهل هذه الرسالة.

Choose a new password with this link. It works once, for one hour. If you did not ask for it, ignore this mail.

${link}`,
});

/**
 * The callback runs inside the transaction that changes the password, and nothing waits for a
 * promise it might return, so its work has to be synchronous.
 */
export function newPasswordRoutes(service: Hono, platform: Platform, passwordChosen: PasswordChosen): void {
  const { store, clock } = platform;

  /** Opening the page doesn't use up the link: mail programs open links before people do. */
  const readLink = (secret = "") =>
    store.get<{ userId: string; email: string; next: string | null }>(
      `select l.userId, a.email, l.next from hostedResetLinks l join hostedAccounts a on a.id = l.userId
       where l.hash = ? and l.madeAt >= ?`,
      textDigest(secret),
      clock.now() - RESET_LINK_LIVES_MS,
    );

  service.get("/new-password", (c) => {
    const link = readLink(c.req.query("link"));
    return link ? c.html(newPasswordPage(link.email)) : c.html(deadLinkPage(), 410);
  });

  // The form is sent to the page's own address.
  service.post("/new-password", async (c) => {
    // Read again for every form, since the link may have expired while the page was open.
    const link = readLink(c.req.query("link"));
    if (!link) return c.html(deadLinkPage(), 410);
    const fields = await readForm(c.req.raw);
    const password = fields.get("password") ?? "";
    const problem = problemOf(password, fields.get("again"));
    if (problem) return c.html(newPasswordPage(link.email, problem), 422);
    // Hashing is asynchronous, so it has to be finished before the synchronous transaction begins.
    // If two forms with the same link get this far, the first deletes the link and the second
    // finds it gone in the transaction and gets 410.
    const passwordHash = await hashPassword(password);
    const isChanged = store.transaction(() => {
      // The link may have been used while we waited.
      if (!readLink(c.req.query("link"))) return false;
      // Also deletes the account's links and ends its sessions.
      changePassword(platform, link.userId, passwordHash);
      passwordChosen(platform, link.userId);
      return true;
    });
    if (!isChanged) return c.html(deadLinkPage(), 410);
    // Uses what was read before the change, as the link's row is deleted by now. With next set to
    // /studio the button leads to /login?next=/studio, otherwise to /login.
    return c.html(passwordChangedPage(link.next ? `/login?next=${link.next}` : "/login"));
  });
}

/**
 * Weakness is judged first, so a weak password that was also repeated wrongly is reported as weak.
 * A missing second field is null and counts as different.
 */
function problemOf(password: string, again: string | null): PasswordProblem | undefined {
  if (!isSafePassword(password)) return "weak";
  return password === again ? undefined : "different";
}
