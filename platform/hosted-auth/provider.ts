// Signing in through Google, as far as one machine can: a page of our own stands in for Google's. The device that
// begins keeps a secret verifier. A code works only together with it, so a stolen or planted code opens nothing.
import type { Context, Hono } from "hono";
import { isAtThisMachine, isKnownPage } from "../core/origins.ts";
import type { Platform } from "../core/platform.ts";
import { badRequest } from "../core/refusal.ts";
import { readForm } from "../core/request-body.ts";
import { demoAccounts } from "../identity/accounts.ts";
import { newSecret, textDigest } from "../identity/tokens.ts";
import { providerPage } from "./provider-page.ts";
import { openRoutes, refusal } from "./requests.ts";
import { startSession } from "./sessions.ts";

const codeLivesMs = 5 * 60_000;

export function providerRoutes(service: Hono, platform: Platform): void {
  const { store, clock } = platform;

  service.get("/authorize", (c) => {
    const { returnTo } = requireKnownStart(platform, c);
    if (!mayChoose(platform, c)) return c.redirect(`${returnTo}?error=access_denied`);
    return c.html(providerPage(demoAccounts(platform)));
  });

  // The form is sent to the page's own address, with the chosen account.
  service.post("/authorize", async (c) => {
    const { returnTo, challenge } = requireKnownStart(platform, c);
    if (!mayChoose(platform, c)) return c.redirect(`${returnTo}?error=access_denied`, 303);
    const account = (await readForm(c.req.raw)).get("account") ?? "";
    const chosen = demoAccounts(platform).find(({ id }) => id === account);
    if (!chosen) throw refusal(400, "bad_request", "This account cannot be chosen here");
    const code = newSecret();
    store.transaction(() => {
      store.run("delete from hostedSignInCodes where madeAt < ?", clock.now() - codeLivesMs);
      store.run(
        "insert into hostedSignInCodes (hash, userId, challenge, madeAt) values (?, ?, ?, ?)",
        textDigest(code),
        chosen.id,
        challenge,
        clock.now(),
      );
    });
    return c.redirect(`${returnTo}?code=${code}`, 303);
  });

  openRoutes(service, platform).post("/exchange", ({ body: { code, code_verifier: verifier } }) => {
    const kept = store.get<{ hash: string; userId: string }>(
      "select hash, userId from hostedSignInCodes where hash = ? and challenge = ? and madeAt >= ?",
      textDigest(String(code)),
      textDigest(String(verifier)),
      clock.now() - codeLivesMs,
    );
    if (!kept) throw refusal(400, "invalid_code", "The code is used, too old or not of this device");
    store.run("delete from hostedSignInCodes where hash = ?", kept.hash);
    return startSession(platform, kept.userId, "aal1");
  });
}

/** This page asks for no password, so only people at this machine may use it, and only where a setting opens it. */
const mayChoose = ({ settings }: Platform, c: Context) =>
  settings.googleStandIn && isAtThisMachine(settings, c.req.raw);

/** Returns people only to our own pages and to the phone app. Any other site would get a code that signs in. */
function requireKnownStart({ settings }: Platform, c: Context): { returnTo: string; challenge: string } {
  const returnTo = c.req.query("redirect_to") ?? "";
  const page = URL.parse(returnTo)?.origin ?? "";
  const toPage = returnTo === `${page}/auth/callback` && isKnownPage(settings, new URL(c.req.url), page);
  if (!toPage && returnTo !== `${settings.phoneAppId}://auth/callback`) {
    throw refusal(400, "redirect_to_refused", "This address may not be returned to");
  }
  if (c.req.query("provider") !== "google") throw badRequest("provider");
  const challenge = c.req.query("code_challenge") ?? "";
  if (c.req.query("code_challenge_method") !== "S256" || !/^[\w-]{43}$/.test(challenge)) {
    throw badRequest("code_challenge");
  }
  return { returnTo, challenge };
}
