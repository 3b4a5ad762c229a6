/*
 * Follows a password reset from the request through the mail to the form behind the link. The
 * tests read the link from the platform's outbox, post the form to it and then sign in to see
 * which password counts. They also cover when links die, how often a person may ask, and which
 * host and page a link may lead to.
 */
import { expect, test } from "vitest";
import { readOutbox } from "../core/outbox.ts";
import { changeEmail } from "../identity/accounts.ts";
import { startService } from "./service-fixture.ts";

type Service = ReturnType<typeof startService>;

/**
 * The extra fields are spread last, so a test can also replace the missing captcha token.
 */
const ask = (service: Service, email: unknown, more: object = {}) =>
  service.ask("POST", "/api/auth/reset-request", { email, turnstileToken: null, ...more });

/** The link of the last mail. */
function mailedLink({ platform }: Service): string {
  // Takes the last run of characters without a space, so the link has to stay at the very end of
  // the mail's text.
  const mail = readOutbox(platform).at(-1)?.content as { text: string };
  return /\S+$/.exec(mail.text)?.[0] ?? "";
}

/**
 * The second entry repeats the first unless a test wants them to differ.
 */
async function choose({ app }: Service, link: string, password: string, again = password) {
  const answer = await app.request(link, { method: "POST", body: new URLSearchParams({ password, again }) });
  return { status: answer.status, page: await answer.text() };
}

test("the mail's link lets a person choose a password, once, and ends every session", async () => {
  const service = startService();
  const before = await service.sara();
  // Five wrong guesses start a pause in which even the right password gets 429. The clock stands
  // still from here on, so the sign-in that succeeds further down shows that the reset also lifts
  // the pause.
  for (let i = 0; i < 5; i++) await service.signIn("sara@clinic.example", `guess ${i}`);
  expect((await service.signIn("sara@clinic.example", " Ward 7 ")).status).toBe(429);

  // Spaces and capitals in what was typed don't matter; the mail goes to the address as the
  // account has it.
  expect(await ask(service, " SARA@clinic.example ")).toMatchObject({
    status: 200,
    body: { status: "sent" },
  });
  const link = mailedLink(service);
  expect(readOutbox(service.platform)).toMatchObject([{ kind: "mail", recipient: "sara@clinic.example" }]);
  // Mail programs open the link before the person does.
  for (let i = 0; i < 2; i++) {
    expect(await (await service.app.request(link)).text()).toContain("sara@clinic.example");
  }
  // This has nine characters, so by the rule the page states it is the missing digit that makes it
  // weak. Neither this refusal nor the next uses up the link.
  expect(await choose(service, link, "too short")).toMatchObject({ status: 422 });
  expect(await choose(service, link, "New ward 9", "New ward 8")).toMatchObject({ status: 422 });
  expect(await choose(service, link, "New ward 9")).toMatchObject({
    status: 200,
    page: expect.stringContaining('href="/login"'),
  });

  expect((await service.signIn("sara@clinic.example", "New ward 9")).status).toBe(200);
  // The old password, the old session and the used link must all have stopped working.
  expect((await service.signIn("sara@clinic.example", " Ward 7 ")).status).toBe(400);
  expect((await service.refresh(before.refresh_token)).status).toBe(401);
  expect((await choose(service, link, "Another 10")).status).toBe(410);
});

test("a link is valid for an hour, and not after the account's e-mail has changed", async () => {
  const service = startService();
  await ask(service, "sara@clinic.example");
  const link = mailedLink(service);
  // One millisecond past the hour, both sending the form and opening the page are refused.
  service.platform.clock.advance(60 * 60_000 + 1);
  expect((await choose(service, link, "New ward 9")).status).toBe(410);
  expect((await service.app.request(link)).status).toBe(410);

  await ask(service, "sara@clinic.example");
  // The link is new, so only the changed address can have ended it. The old password goes on
  // working with the new address.
  changeEmail(service.platform, "sara", "sara@elsewhere.example");
  expect((await choose(service, mailedLink(service), "New ward 9")).status).toBe(410);
  expect((await service.signIn("sara@elsewhere.example", " Ward 7 ")).status).toBe(200);
});

test("an unknown address gets no mail, and after many requests a person has to wait", async () => {
  const service = startService();
  // Requests for unknown addresses count as well. The sixth is refused, while the same caller can
  // still ask for another address.
  for (let i = 0; i < 5; i++) {
    expect((await ask(service, "nobody@clinic.example")).body).toEqual({ status: "unknown" });
  }
  expect((await ask(service, "nobody@clinic.example")).status).toBe(429);
  expect(readOutbox(service.platform)).toEqual([]);
  expect((await ask(service, "sara@clinic.example")).body).toEqual({ status: "sent" });
});

test("after the reset the page leads back to where the person came from, if that is a known page", async () => {
  const service = startService();
  // A browser reads an address with two leading slashes as another host, so this would lead away
  // from the platform after signing in.
  expect((await ask(service, "sara@clinic.example", { next: "//elsewhere.example" })).status).toBe(400);
  await ask(service, "sara@clinic.example", { next: "/studio" });
  const { page } = await choose(service, mailedLink(service), "New ward 9");
  expect(page).toContain('href="/login?next=/studio"');
});

test("a link never leads to a host that the request made up", async () => {
  const service = startService();
  // An absolute address sets the host that the request claims to be for, which is where the mailed
  // link would get its host from.
  for (const origin of ["http://elsewhere.example", "http://203.0.113.7"]) {
    const answer = await service.app.request(`${origin}/api/auth/reset-request`, {
      method: "POST",
      body: JSON.stringify({ email: "sara@clinic.example" }),
    });
    expect(answer.status).toBe(421);
  }
  expect(readOutbox(service.platform)).toEqual([]);
});

test.each([
  ["http://localhost:9999", "http://localhost:4310"],
  ["http://127.0.0.1", "http://127.0.0.1:4310"],
  ["https://127.0.0.1:9999", "https://127.0.0.1"],
  ["http://clinic.example:9999", "https://clinic.example:8443"],
  ["https://clinic.example", "https://clinic.example:8443"],
])("a link for a request to %s leads to %s", async (asked, mailed) => {
  const service = startService();
  service.platform.port = 4310;
  // The first two entries must not find their way into any of the links expected above.
  service.platform.settings.pageOrigins = [
    "https://localhost",
    "tavrin://app",
    "https://clinic.example:8443",
  ];
  await service.app.request(`${asked}/api/auth/reset-request`, {
    method: "POST",
    body: JSON.stringify({ email: "sara@clinic.example" }),
  });
  expect(new URL(mailedLink(service)).origin).toBe(mailed);
});

test("the platform can insist on a captcha token", async () => {
  const service = startService();
  // The setting is off in the other tests, where a request without a token goes through.
  service.platform.settings.insistOnCaptcha = true;
  expect((await ask(service, "sara@clinic.example")).status).toBe(403);
  const answer = await ask(service, "sara@clinic.example", { turnstileToken: "token" });
  expect(answer.body).toEqual({ status: "sent" });
});
