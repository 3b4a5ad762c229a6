/*
 * Follows a session from the password through refreshes to its end by sign-out, by a changed
 * password or by long disuse. Most tests talk to the service over HTTP and move its still clock.
 * The clean-up tests use a whole clinic and call the session functions directly, and a few spy on
 * the store to hit a moment or a failure that requests alone can't bring about. Tokens from one
 * answer feed the next call, so the order of steps within a test is part of what it checks.
 */
import { scryptSync } from "node:crypto";
import { expect, test, vi } from "vitest";
import { openClinic } from "../clinic-fixture.ts";
import type { Platform } from "../core/platform.ts";
import { readAccess } from "../identity/access.ts";
import { changePassword, findAccount, keepDemoPassword } from "../identity/accounts.ts";
import { hashPasswordAtStart } from "../identity/passwords.ts";
import { startService } from "./service-fixture.ts";
import { refreshSession } from "./sessions.ts";
import { expireTokens } from "./switches.ts";

const DAY = 24 * 60 * 60_000;

test("the e-mail counts trimmed and in any case, the password exactly as typed", async () => {
  const { signIn } = startService();
  const answer = await signIn("  SARA@clinic.example ", " Ward 7 ");
  // The expiry is in seconds, not milliseconds: 08:00 on the still clock plus 3600 seconds is
  // 09:00.
  expect(answer.body).toMatchObject({
    expires_at: Date.parse("2025-03-09T09:00:00Z") / 1000,
    user: { id: "sara", email: "sara@clinic.example", app_metadata: {}, factors: [] },
  });
  // A wrong password and an unknown address get the same answer, so the refusal doesn't tell which
  // of the two it was.
  for (const [email, password] of [
    ["sara@clinic.example", "Ward 7"],
    ["nobody@clinic.example", " Ward 7 "],
  ] as const) {
    expect(await signIn(email, password)).toMatchObject({
      status: 400,
      body: { status: 400, code: "invalid_credentials" },
    });
  }
});

// The unknown address has to be paused as well, or the pause itself would show which accounts
// exist.
test.each(["sara@clinic.example", "nobody@clinic.example"])("five failures pause %s", async (email) => {
  const { signIn, sara, platform } = startService();
  // Sent at the same moment, so that none waits for the refusal of another.
  const guesses = await Promise.all(Array.from({ length: 8 }, (_, i) => signIn(email, `guess ${i}`)));
  // Sorted, because the answers have no fixed order. Five guesses are checked and the other three
  // refused.
  expect(guesses.map((guess) => guess.status).sort()).toEqual([400, 400, 400, 400, 400, 429, 429, 429]);

  platform.clock.advance(60_000);
  // The right password doesn't help during the pause, and neither does another spelling of the
  // address.
  const paused = await signIn(email.toUpperCase(), " Ward 7 ");
  expect(paused).toMatchObject({ status: 429, body: { code: "over_request_rate_limit" } });
  // Ten minutes are 600 seconds, of which 60 have passed.
  expect(paused.headers.get("retry-after")).toBe("540");

  platform.clock.advance(540_000);
  await sara();
});

test("asking whether an e-mail exists is limited too, and doesn't use up sign-in attempts", async () => {
  const { ask, sara } = startService();
  const exists = (email: string) => ask("POST", "/api/auth/email-exists", { email });
  expect((await exists("nobody@clinic.example")).body).toEqual({ exists: false });
  // The sixth question about this address is refused, although it is spelled differently from the
  // five before.
  for (let i = 0; i < 5; i++) expect((await exists(" Sara@clinic.example")).body).toEqual({ exists: true });
  expect((await exists("sara@clinic.example")).status).toBe(429);
  // Questions by account id are still answered after those by e-mail have reached their limit.
  const accounts = ["sara", "gone"].map((account) => ask("POST", "/api/auth/email-exists", { account }));
  expect((await Promise.all(accounts)).map(({ body }) => body.exists)).toEqual([true, false]);
  // This would throw if the questions had counted as sign-in attempts.
  await sara();
});

test("two tabs that refresh at the same moment get the same session, and a token replaced long ago is refused", async () => {
  const { sara, refresh, platform } = startService();
  const first = await sara();
  platform.clock.advance(60_000);
  const [one, other] = await Promise.all([refresh(first.refresh_token), refresh(first.refresh_token)]);
  expect(one.body.refresh_token).not.toBe(first.refresh_token);
  // Equal down to the access token, because its dates come from the stored refresh token and not
  // from the moment of asking.
  expect(other.body).toEqual(one.body);

  // One tab has refreshed again meanwhile: the late one gets the newest token, not one that is about to expire.
  platform.clock.advance(10_000);
  const next = await refresh(one.body.refresh_token);
  // The first token was replaced 10 seconds ago, within its 30 seconds of grace. The refresh
  // follows the chain from it to the second token, finds that one replaced too, and ends at the
  // third.
  expect((await refresh(first.refresh_token)).body).toEqual(next.body);

  // Now the newest token has been used too, so that nobody needs the ones before it.
  await refresh(next.body.refresh_token);
  platform.clock.advance(31_000);
  // Both old tokens are past their 30 seconds, and the token after each isn't the session's
  // newest. The undefined one leaves the body without any refresh_token, since JSON drops it.
  for (const token of [first.refresh_token, one.body.refresh_token, "made up", undefined]) {
    expect(await refresh(token as string)).toMatchObject({
      status: 401,
      body: { status: 401, code: "refresh_token_invalid" },
    });
  }
  // This one was replaced 31 seconds ago as well, but its successor is the session's newest and
  // still unused, so it may be repeated.
  expect((await refresh(next.body.refresh_token)).status).toBe(200);
});

test("a refresh whose answer got lost can be repeated until its new token has been used", async () => {
  const { sara, refresh, platform } = startService();
  const held = await sara();
  const lost = await refresh(held.refresh_token);
  // Three hours are longer than both the 30 seconds of a replaced token and the one hour of an
  // access token.
  platform.clock.advance(3 * 60 * 60_000);
  const { body } = await refresh(held.refresh_token);
  expect(body.refresh_token).toBe(lost.body.refresh_token);
  // Without a new date on the stored refresh token, this access token would have run out two hours
  // ago.
  expect(readAccess(platform, body.access_token)).not.toBeNull();

  // Using the new token shows that its answer has arrived, so the held one has only its 30 seconds
  // left.
  await refresh(body.refresh_token);
  platform.clock.advance(31_000);
  expect((await refresh(held.refresh_token)).status).toBe(401);
});

test("sessions that nobody has used for 400 days leave no rows, a few at a time, and all others can be renewed", () => {
  const { platform, session, tidyUp } = openClinic();
  const { store, clock } = platform;
  const rows = () =>
    ["hostedSessions", "hostedRefreshTokens"].map((table) => store.all(`select 1 from ${table}`).length);
  const days = (count: number) => clock.advance(count * DAY);

  const held = session("dentist");
  // More than the 2000 that one clean-up ends, so that it takes two.
  for (let i = 0; i < 3000; i++) session("reception");
  days(390);
  // The answer got lost, and the dentist comes back long after the token that they hold has had its time.
  refreshSession(platform, held.refresh_token);
  const away = session("reception");
  days(20);
  // Day 410: the tokens of day 0 are older than 400 days, but this run only notes that. Nothing is
  // ended until the note is 30 days old.
  tidyUp();
  days(31);
  tidyUp();
  // Day 441: the note is 31 days old, so the first 2000 of the 3000 go. The dentist's session
  // stays because it also has a token of day 390.
  const [left = 0] = rows();
  expect(left).toBeGreaterThan(2);
  expect(left).toBeLessThan(3000);
  tidyUp();
  // Two sessions are left, the dentist's and the one begun on day 390. The dentist's has two
  // tokens, the held one and its successor.
  expect(rows()).toEqual([2, 3]);
  // Day 781: the tokens of day 390 are 391 days old, still within the 400.
  days(340);
  tidyUp();
  for (const { refresh_token } of [held, away])
    expect(refreshSession(platform, refresh_token)).not.toBeNull();
});

test.each([
  ["ahead", 3000],
  ["behind", -3000],
])("nobody has to sign in again because the machine's clock was %s for a week", (_which, days) => {
  // With the clock ahead, the earlier session looks unused for 3000 days. With it behind, the
  // later one does, once the clock is right again. Either is only noted as old, and a week is less
  // than the 30 days that must follow.
  const { platform, session, tidyUp } = openClinic();
  const { clock } = platform;
  const before = session("dentist");
  clock.advance(days * DAY);
  const meanwhile = session("reception");
  tidyUp();
  clock.advance(7 * DAY);
  tidyUp();
  // Puts the clock right: only the seven days remain of all the moves.
  clock.advance(-days * DAY);
  tidyUp();
  for (const { refresh_token } of [before, meanwhile])
    expect(refreshSession(platform, refresh_token)).not.toBeNull();
});

test("signing out ends this session or all of the account's, also with an expired token", async () => {
  const { sara, secure, ask, refresh, platform } = startService();
  const [here, there, elsewhere, colleague] = [await sara(), await sara(), await sara(), await secure()];
  const user = async (token: string) => (await ask("GET", "/hosted-auth/user", undefined, token)).status;
  const signOut = (scope: string, token: string) => ask("POST", "/hosted-auth/sign-out", { scope }, token);

  expect((await signOut("local", here.access_token)).body).toEqual({});
  expect(await user(here.access_token)).toBe(401);
  expect((await refresh(here.refresh_token)).status).toBe(401);
  expect(await user(there.access_token)).toBe(200);

  // The token of an ended session can't end others.
  expect((await signOut("global", here.access_token)).status).toBe(401);
  expect(await user(there.access_token)).toBe(200);

  // From here on the access token no longer opens anything, but the sign-out still accepts it as
  // long as its session lives.
  expireTokens(platform, "sara@clinic.example");
  expect(await user(there.access_token)).toBe(401);
  expect((await signOut("global", there.access_token)).status).toBe(200);
  expect((await refresh(elsewhere.refresh_token)).status).toBe(401);
  // Signing out everywhere stops at the account's own sessions.
  expect(await user(colleague.access_token)).toBe(200);
});

test("a session's id ends it, and only it", async () => {
  const { sara, ask, refresh } = startService();
  const [here, there] = [await sara(), await sara()];
  // The id stands in the payload, the middle part of the token. The sign-out below sends no token,
  // only this id.
  const { session_id } = JSON.parse(atob(here.access_token.split(".")[1] ?? ""));
  // The second time the session is already gone, and the answer is the same: repeating a sign-out
  // is no error.
  for (const _ of ["first", "again"]) {
    expect((await ask("POST", "/hosted-auth/sign-out", { session_id })).body).toEqual({});
  }
  expect((await refresh(here.refresh_token)).status).toBe(401);
  expect((await refresh(there.refresh_token)).status).toBe(200);
});

test("an access token is valid for one hour, and only unchanged", async () => {
  const { sara, platform } = startService();
  const { access_token: token } = await sara();
  const [header = "", payload = "", signature = ""] = token.split(".");
  const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString("base64url");
  const claims = JSON.parse(Buffer.from(payload, "base64url").toString());
  expect(claims).toMatchObject({ sub: "sara", email: "sara@clinic.example", aal: "aal1" });
  expect(readAccess(platform, token)).toMatchObject({ userId: "sara", operator: false });

  const raised = encode({ ...claims, sub: "secure", aal: "aal2" });
  // The first has other claims under the old signature, the next two claim to need no signature,
  // and the rest lack theirs or are empty.
  const forged = [
    `${header}.${raised}.${signature}`,
    `${encode({ alg: "none", typ: "JWT" })}.${payload}.`,
    `${encode({ alg: "none", typ: "JWT" })}.${payload}.${signature}`,
    `${header}.${payload}.`,
    `${header}.${payload}`,
    "",
  ];
  expect(forged.map((text) => readAccess(platform, text))).toEqual(forged.map(() => null));

  // The hour's last millisecond still counts, the full hour no longer does.
  platform.clock.advance(60 * 60_000 - 1);
  expect(readAccess(platform, token)).not.toBeNull();
  platform.clock.advance(1);
  expect(readAccess(platform, token)).toBeNull();
});

test("a changed password ends all sessions except the one that changed it", async () => {
  const { sara, signIn, platform } = startService();
  const [here, there] = [await sara(), await sara()];
  // The last argument names the session to spare. Without it, this one would end as well.
  changePassword(
    platform,
    "sara",
    hashPasswordAtStart("new"),
    readAccess(platform, here.access_token)?.sessionId,
  );
  expect(readAccess(platform, here.access_token)).not.toBeNull();
  expect(readAccess(platform, there.access_token)).toBeNull();
  expect((await signIn("sara@clinic.example", " Ward 7 ")).status).toBe(400);
});

// Each case prepares what the store holds before the starts and names the password that has to
// work after them. One that a person chose stays, even if it equals the one in the settings. One
// that nobody chose follows the settings.
test.each<[string, string, (platform: Platform) => void]>([
  ["nobody has changed", "Garden 14", () => {}],
  [
    "somebody has only approved",
    "Garden 14",
    (platform) =>
      changePassword(platform, "sara", findAccount(platform, "sara@clinic.example")?.passwordHash ?? ""),
  ],
  [
    "a person has changed",
    "Lantern 56",
    (platform) => changePassword(platform, "sara", hashPasswordAtStart("Lantern 56")),
  ],
  [
    "a person has changed to the one in the settings",
    "Garden 13",
    (platform) => changePassword(platform, "sara", hashPasswordAtStart("Garden 13")),
  ],
  ["an earlier version left, unlike the one in the settings,", " Ward 7 ", ofEarlierVersion],
  [
    "an earlier version left, like the one in the settings,",
    "Garden 14",
    (platform) => {
      changePassword(platform, "sara", hashPasswordAtStart("Garden 13"));
      // Comes after the change, so that the mark is null whatever the change has written there.
      ofEarlierVersion(platform);
    },
  ],
])(
  "a demonstration password that %s is %j after two starts with others in the settings",
  async (_name, password, prepare) => {
    const { signIn, platform } = startService();
    prepare(platform);
    // The last start has no password in the settings and must leave the stored one alone: Garden
    // 14 still works after it.
    for (const demoPassword of ["Garden 13", "Garden 14", null]) {
      platform.settings.demoPassword = demoPassword;
      await keepDemoPassword(platform, () => {});
    }
    expect((await signIn("sara@clinic.example", password)).status).toBe(200);
  },
);

/**
 * Without the mark, only a comparison with the settings can tell whether the password is a
 * person's own: if it differs it stays, if it matches it follows the settings.
 */
function ofEarlierVersion({ store }: Platform): void {
  store.run("update hostedAccounts set passwordChanged = null");
}

test.each([
  ["names no parameters", 16_384, ""],
  ["names others than those of today", 1024, ".1024.8.1"],
])("a hash that %s works, and is renewed at the next right password", async (_name, cost, parameters) => {
  const { signIn, platform } = startService();
  const salt = Buffer.from("sixteen letters.");
  // Salt and key in base64, then perhaps cost, block size and parallelization. The last two, 8 and
  // 1, are Node's defaults, so only the cost is passed here. A hash without parameters counts as
  // one of cost 16,384.
  const old = `${salt.toString("base64")}.${scryptSync("Ward 9", salt, 32, { cost }).toString("base64")}${parameters}`;
  changePassword(platform, "sara", old);
  const stored = () => findAccount(platform, "sara@clinic.example")?.passwordHash;

  expect((await signIn("sara@clinic.example", "Ward 7")).status).toBe(400);
  // A wrong password must not renew the hash, since only the right one can be hashed anew.
  expect(stored()).toBe(old);
  // Two devices at the same moment: neither is refused because the other's sign-in has renewed the hash.
  const both = await Promise.all([1, 2].map(() => signIn("sara@clinic.example", "Ward 9")));
  expect(both.map(({ status }) => status)).toEqual([200, 200]);
  expect(stored()).toMatch(/\.16384\.8\.1$/);
  expect(stored()).not.toBe(old);
  expect((await signIn("sara@clinic.example", "Ward 9")).status).toBe(200);
});

test("nobody waits while a password is checked", async () => {
  const { signIn, refresh } = startService();
  const answered: string[] = [];
  await Promise.all([
    signIn("nobody@clinic.example", " Ward 7 ").then(() => answered.push("sign-in")),
    refresh("made up").then(() => answered.push("refresh")),
  ]);
  // The sign-in was sent first but is answered last, so its check leaves room for other requests.
  // This holds for an unknown address too.
  expect(answered).toEqual(["refresh", "sign-in"]);
});

test("a password that is changed while it is being checked doesn't sign in", async () => {
  const { signIn, platform } = startService();
  // Taken before the spy replaces it, and called below with the store as its this, which a bare
  // call would lose.
  const read = platform.store.get;
  // Only the first read is replaced. It returns the account with its old hash, but the password
  // has changed by the time the sign-in goes on. The old password then matches what was read, so
  // the sign-in has to notice the change before it begins a session.
  vi.spyOn(platform.store, "get").mockImplementationOnce((...query: unknown[]) => {
    const account = Reflect.apply(read, platform.store, query);
    changePassword(platform, "sara", hashPasswordAtStart("new"));
    return account;
  });
  expect((await signIn("sara@clinic.example", " Ward 7 ")).status).toBe(400);
  expect((await signIn("sara@clinic.example", "new")).status).toBe(200);
});

test("when the disk is full, the sign-in says so", async () => {
  const { signIn, platform } = startService();
  // Every write fails in the way SQLite reports a full disk, so it doesn't matter which one the
  // sign-in tries first.
  vi.spyOn(platform.store, "run").mockImplementation(() => {
    throw Object.assign(new Error("database or disk is full"), { errcode: 13 });
  });
  const answer = await signIn("sara@clinic.example", " Ward 7 ");
  expect(answer).toMatchObject({ status: 507, body: { code: "disk_full" } });
});

test("a request without the client key is refused", async () => {
  const { app } = startService();
  // Sent through app, because ask would add the client key by itself.
  const response = await app.request("/hosted-auth/refresh", { method: "POST", body: "{}" });
  expect(response.status).toBe(401);
  expect(await response.json()).toMatchObject({ code: "client_key_invalid" });
});
