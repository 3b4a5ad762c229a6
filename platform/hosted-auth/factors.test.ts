/*
 * Drives the one-time-code routes of a freshly started service and checks both the answers and
 * what the access tokens then say. Most tests sign in, then let the verify helper fetch a
 * challenge and answer it with a code; the session that comes back is the raised one. Time passes
 * only through the platform's clock, so steps, challenges and pauses run out without waiting. A
 * second helper turns the QR drawing of a new authenticator back into its text.
 */
import { decodeQR } from "qr/decode.js";
import { expect, test } from "vitest";
import type { HostedSession } from "../../src/data/records/hosted-account.ts";
import { readAccess } from "../identity/access.ts";
import { startService } from "./service-fixture.ts";
import { codeOfStep, stepAt } from "./totp.ts";

type Service = ReturnType<typeof startService>;

/**
 * Fetches a new challenge on each call, so a refusal here never comes from a challenge that was
 * used up or is too old. If the challenge itself is refused, its id is undefined and the verify
 * request still goes out; the caller sees the answer to that one. The factor parameter lets a test
 * use a factor that the session's user doesn't list.
 */
async function verify(
  { ask }: Service,
  session: HostedSession,
  code: string,
  factor = session.user.factors[0],
) {
  const path = `/hosted-auth/factors/${factor?.id}`;
  const challenge = await ask("POST", `${path}/challenge`, undefined, session.access_token);
  return ask("POST", `${path}/verify`, { challengeId: challenge.body.id, code }, session.access_token);
}

test("a session says whether it has passed the account's second factor", async () => {
  const service = startService();
  const { platform, refresh } = service;
  const before = await service.secure();
  expect(readAccess(platform, before.access_token)).toMatchObject({ level: "aal1", needsSecondFactor: true });

  const { body: after } = await verify(service, before, service.code());
  expect(readAccess(platform, after.access_token)).toMatchObject({ level: "aal2", needsSecondFactor: false });
  // The level stays what it was when a token was issued, so the raise reaches a client only with
  // the new tokens.
  expect(readAccess(platform, before.access_token)).toMatchObject({ needsSecondFactor: true });

  // Another tab may still hold the old refresh token.
  for (const token of [before.refresh_token, after.refresh_token]) {
    // Both refresh tokens lead to aal2 because the level is raised on the session, not on one of
    // its tokens.
    expect(readAccess(platform, (await refresh(token)).body.access_token)?.level).toBe("aal2");
  }
  // The replaced refresh token is still taken for a short while, for that other tab. After 31
  // seconds that is over.
  platform.clock.advance(31_000);
  expect((await refresh(before.refresh_token)).status).toBe(401);
});

test("a code works once, from one step before to one after", async () => {
  const service = startService();
  const session = await service.secure();
  // If this is the code of step n, the clock then moves 30 seconds to n + 1, where the next code
  // is the current one. Both are tried there: each is taken the first time and refused the second.
  const present = service.code();
  service.platform.clock.advance(30_000);
  const next = service.code();
  const statuses: number[] = [];
  for (const code of [present, present, next, next]) {
    statuses.push((await verify(service, session, code)).status);
  }
  // The clock is now at step n + 3 and the code belongs to n + 1, which is two steps back and so
  // outside the accepted range, used or not.
  service.platform.clock.advance(60_000);
  const late = await verify(service, session, next);
  expect(statuses).toEqual([200, 422, 200, 422]);
  expect(late).toMatchObject({ status: 422, body: { code: "invalid_code" } });
});

test("a challenge is valid for five minutes", async () => {
  const { ask, secure, code, platform } = startService();
  const { access_token: token, user } = await secure();
  const path = `/hosted-auth/factors/${user.factors[0]?.id}`;
  const { body } = await ask("POST", `${path}/challenge`, undefined, token);
  // One millisecond past the limit. The code is computed after the clock has moved, so it is
  // current and only the challenge can cause the refusal.
  platform.clock.advance(5 * 60_000 + 1);
  const answer = await ask("POST", `${path}/verify`, { challengeId: body.id, code: code() }, token);
  expect(answer.status).toBe(422);
});

test("six digits cannot be tried out: after five wrong codes the right one is refused too", async () => {
  const service = startService();
  const session = await service.secure();
  // The right code could happen to be 000000; then another one has to serve as the wrong code.
  const wrong = service.code() === "000000" ? "000001" : "000000";
  for (let i = 0; i < 5; i++) expect((await verify(service, session, wrong)).status).toBe(422);
  // Neither a new sign-in nor a new challenge begins the count again.
  expect(await verify(service, await service.secure(), service.code())).toMatchObject({
    status: 429,
    body: { code: "over_request_rate_limit" },
  });
  // The pause ends by itself. Ten minutes later a current code is accepted, even with the session
  // that made the wrong guesses.
  service.platform.clock.advance(10 * 60_000);
  expect((await verify(service, session, service.code())).status).toBe(200);
});

test("an authenticator is added by its QR code and removed again", async () => {
  const service = startService();
  const { ask, platform } = service;
  const session = await service.sara();
  const enrolled = await ask(
    "POST",
    "/hosted-auth/factors",
    { factorType: "totp", friendlyName: "Phone" },
    session.access_token,
  );
  const { id, totp } = enrolled.body;
  // The text is read back from the drawing, so this checks what an authenticator app would scan,
  // with the @ of the address written as %40.
  expect(readQr(totp.qr_code)).toBe(
    `otpauth://totp/Tavrin:sara%40clinic.example?secret=${totp.secret}&issuer=Tavrin`,
  );
  // An authenticator that was begun but not verified demands nothing yet; otherwise an abandoned
  // setup would lock the person out.
  expect(readAccess(platform, session.access_token)?.needsSecondFactor).toBe(false);

  const code = codeOfStep(totp.secret, stepAt(platform.clock.now()));
  // The session was opened before the factor existed, so the factor is passed by hand.
  const raised = await verify(service, session, code, { id, factor_type: "totp", status: "unverified" });
  const factor = { id, factor_type: "totp", status: "verified", friendly_name: "Phone" };
  expect(raised.body.user.factors).toEqual([factor]);
  const factors = await ask("GET", "/hosted-auth/factors", undefined, session.access_token);
  expect(factors.body).toEqual({ all: [factor] });

  const remove = (token: string) => ask("DELETE", `/hosted-auth/factors/${id}`, undefined, token);
  // The same access token was enough before the factor was verified. Whether a second factor is
  // needed follows the account's present state, while the token's level stays at aal1.
  expect(await remove(session.access_token)).toMatchObject({
    status: 403,
    body: { code: "insufficient_aal" },
  });
  expect((await remove(raised.body.access_token)).body).toEqual({ id });
  expect(readAccess(platform, session.access_token)?.needsSecondFactor).toBe(false);
});

test("with a password alone nobody can add a second authenticator, or change another person's", async () => {
  const service = startService();
  const { ask } = service;
  const { access_token: token, user } = await service.secure();
  expect((await ask("POST", "/hosted-auth/factors", { factorType: "totp" }, token)).status).toBe(403);

  // An authenticator that was begun before the account had a verified one.
  service.platform.store.run(
    "insert into hostedFactors (id, userId, secret, verified) values ('old', 'secure', 'GEZDGNBVGY3TQOJQ', 0)",
  );
  // The code is right for the planted authenticator, so the 403 comes from the session's missing
  // second factor and not from a wrong code.
  const code = codeOfStep("GEZDGNBVGY3TQOJQ", stepAt(service.platform.clock.now()));
  const old = { id: "old", factor_type: "totp", status: "unverified" } as const;
  expect((await verify(service, await service.secure(), code, old)).status).toBe(403);

  const stranger = await service.sara();
  // Another person's factor is answered like one that doesn't exist, even with its right code.
  expect((await verify(service, stranger, service.code(), user.factors[0])).status).toBe(404);
});

/** Turns the drawing into pixels, four for each square, and reads them as a camera would. */
function readQr(svg: string): string {
  // The view box counts squares, the border included. A drawing 33 squares wide becomes 132 pixels
  // wide.
  const side = 4 * Number(/viewBox="0 0 (\d+) /.exec(svg)?.[1]);
  const data = new Uint8Array(side * side * 4).fill(255);
  let [x, y] = [0, 0];
  for (const [, move, right, down] of svg.matchAll(/([Mm])(-?\d+) ?(-?\d+)h1v1/g)) {
    // A capital M gives a position, a small m a distance from the corner where the previous square
    // began.
    [x, y] = move === "M" ? [Number(right), Number(down)] : [x + Number(right), y + Number(down)];
    for (let row = 4 * y; row < 4 * y + 4; row++) {
      // Each pixel takes four bytes. With a side of 132, the square at 5, 4 begins in pixel row 16
      // at byte (16 * 132 + 20) * 4 = 8528, and 16 bytes cover its four pixels in that row.
      const start = (row * side + 4 * x) * 4;
      data.fill(0, start, start + 16);
    }
  }
  return decodeQR({ width: side, height: side, data });
}
