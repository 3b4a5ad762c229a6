/*
 * Works the test switches through requests, as a test run outside the platform would, and checks
 * their effect on ordinary staff requests. Each test opens its own clinic, so rules, clock and log
 * start fresh. Within a test the order matters: most steps build on the state that the one before
 * has left.
 */
import { expect, test } from "vitest";
import { openClinic, origin } from "./clinic-fixture.ts";
import { send } from "./core/outbox.ts";
import { seats } from "./seed/people.ts";

const open = () => openClinic({ testSwitches: true });

test("the switches are not there unless the run is one for tests", async () => {
  const { ask } = openClinic();
  expect(await ask("GET", "/__test/log")).toMatchObject({ status: 404, body: { error: "not_found" } });
  expect((await ask("POST", "/__test/reset")).status).toBe(404);
});

test("a rule answers or breaks the connection for the given number of requests", async () => {
  const { ask, as } = open();
  // Has not consented yet, so `needed` tells whether a POST did its work: it stays true until one
  // gets through.
  const newcomer = as("secondOwner");
  const path = "/api/staff/consent";
  const needed = async () => (await newcomer("GET", path)).body.needed;
  // `rule` is spread last, so a step can override the defaults. The method keeps the GET in
  // `needed` out of the rule's reach.
  const rule = (rule: object) => ask("POST", "/__test/rule", { method: "POST", path, times: 1, ...rule });

  // Each match counts `times` down, 2 to 1 to 0, and at 0 the rule no longer applies.
  await rule({ status: 503, headers: { "retry-after": "7" }, times: 2 });
  for (const _ of [1, 2]) {
    const refused = await newcomer("POST", path, undefined, { origin });
    expect(refused.status).toBe(503);
    expect(refused.headers.get("retry-after")).toBe("7");
    // The rule names only `retry-after`, so this header shows that its answer still gets what a
    // browser needs to read it.
    expect(refused.headers.get("access-control-allow-origin")).toBe(origin);
  }
  await rule({ drop: "before" });
  await expect(newcomer("POST", path)).rejects.toThrow();
  expect(await needed()).toBe(true);

  // The work is done and only its answer is replaced: the caller sees 502, yet the consent is
  // stored.
  await rule({ drop: "after", status: 502 });
  expect((await newcomer("POST", path)).status).toBe(502);
  expect(await needed()).toBe(false);
  expect((await newcomer("POST", path)).status).toBe(200);

  // Without `times` it stays in force, and the `*` covers both paths below.
  await ask("POST", "/__test/rule", { path: "/api/staff/*", status: 500 });
  expect((await newcomer("GET", path)).status).toBe(500);
  expect((await newcomer("GET", "/api/staff/session")).status).toBe(500);
  // Replaces the rule above, as both have the same path and no method.
  await ask("POST", "/__test/rule", { path: "/api/staff/*", times: 0 });
  expect((await newcomer("GET", path)).status).toBe(200);
});

test("tokens expire with the clock or on request, and a session can be ended", async () => {
  const { ask, session } = open();
  const { access_token, refresh_token } = session("dentist");
  const isLetIn = async (token: string) =>
    (await ask("GET", "/api/staff/session", undefined, { authorization: `Bearer ${token}` })).status === 200;
  const refresh = () =>
    ask("POST", "/hosted-auth/refresh", { refresh_token }, { "x-client-key": "tavrin-local" });

  expect(await isLetIn(access_token)).toBe(true);
  await ask("POST", "/__test/clock", { advanceMs: 3_600_000 });
  expect(await isLetIn(access_token)).toBe(false);
  // Expiry is judged by the platform's clock at each request, so turning it back makes the same
  // token valid again.
  await ask("POST", "/__test/clock", { now: "2025-03-09T08:30:00Z" });
  expect(await isLetIn(access_token)).toBe(true);

  // Ends the access token only; the refresh token still gets a new one.
  await ask("POST", "/__test/sessions", { email: seats.dentist.email, expire: true });
  expect(await isLetIn(access_token)).toBe(false);
  expect(await isLetIn((await refresh()).body.access_token)).toBe(true);
  await ask("POST", "/__test/sessions", { email: seats.dentist.email, revoke: true });
  expect((await refresh()).status).toBe(401);
});

test("a reset restores the clinic of the first start, and clears the log of requests", async () => {
  const { ask, as, platform } = open();
  const newcomer = as("secondOwner");
  await newcomer("POST", "/api/staff/consent?from=gate", { some: "thing" });
  // Exactly one entry, because requests to `/__test/` are not logged.
  expect((await ask("GET", "/__test/log")).body).toEqual([
    expect.objectContaining({
      method: "POST",
      path: "/api/staff/consent?from=gate",
      body: { some: "thing" },
      status: 200,
    }),
  ]);
  send(platform, "mail", "somebody@clinic.example", { subject: "Hello" });
  expect((await ask("GET", "/__test/outbox")).body).toEqual([
    expect.objectContaining({ recipient: "somebody@clinic.example", content: { subject: "Hello" } }),
  ]);
  // Matches every path but those under `/__test/`, which go round the rules, so the reset gets
  // through. Had the rule outlived it, the session request below would get 500 instead of 401.
  await ask("POST", "/__test/rule", { path: "*", status: 500 });

  expect((await ask("POST", "/__test/reset")).status).toBe(200);
  expect((await ask("GET", "/__test/log")).body).toEqual([]);
  expect((await ask("GET", "/__test/outbox")).body).toEqual([]);
  expect((await newcomer("GET", "/api/staff/session")).status).toBe(401);
  // Needs a new sign-in, as the old one went with the reset. The consent given above is gone too.
  expect((await as("secondOwner")("GET", "/api/staff/consent")).body).toEqual({ needed: true });

  const { code } = (await ask("GET", `/__test/totp?email=${seats.secure.email}`)).body;
  expect(code).toMatch(/^\d{6}$/);
});
