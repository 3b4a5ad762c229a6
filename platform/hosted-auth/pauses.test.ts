// Strangers who try out passwords from elsewhere: the staff notice nothing of it.
import { expect, test } from "vitest";
import { changeEmail } from "../identity/accounts.ts";
import { countAttempt } from "../identity/attempts.ts";
import { startService } from "./service-fixture.ts";

/**
 * Two networks that requests are said to come from. Attempts are counted separately for each.
 */
const STRANGER = "198.51.100.7";
const CLINIC = "203.0.113.5";
const email = "sara@clinic.example";

// The kind has to be the name under which the route counts its attempts, since the test adds to
// that count directly. The number is the status of an attempt that no pause holds back.
test.each([
  ["sign-in", "/hosted-auth/sign-in", 400],
  ["e-mail question", "/api/auth/email-exists", 200],
  ["password reset", "/api/auth/reset-request", 200],
] as const)("a %s that a stranger tries too often works everywhere else", async (kind, path, tried) => {
  const { ask, platform } = startService();
  // One body serves all three routes, and the fields in typed replace the usual ones.
  const statusFrom = async (from: string, typed: object) =>
    (await ask("POST", path, { email, password: "a guess", ...typed }, undefined, from)).status;
  for (let tries = 0; tries < 5; tries++) expect(await statusFrom(STRANGER, {})).toBe(tried);
  expect(await statusFrom(STRANGER, {})).toBe(429);
  // The pause holds for this address from the stranger's network, not for the address everywhere.
  expect(await statusFrom(CLINIC, {})).toBe(tried);

  // Adds 94 attempts to the five above, each for another address so that no single address is
  // paused. The next request is the network's hundredth and still goes through; the one after it
  // is refused, although its address was never tried.
  for (let tries = 5; tries < 99; tries++) countAttempt(platform, kind, `${tries}@clinic.example`, STRANGER);
  expect(await statusFrom(STRANGER, { email: "last@clinic.example" })).toBe(tried);
  expect(await statusFrom(STRANGER, { email: "next@clinic.example" })).toBe(429);
  expect(await statusFrom(CLINIC, { email: "next@clinic.example" })).toBe(tried);
});

test("a guest in the clinic's Wi-Fi who tries out passwords keeps nobody out who was signed in there within 90 days", async () => {
  const { signIn, ask, platform } = startService();
  const statusOf = async (email: string, password: string) => (await signIn(email, password, CLINIC)).status;
  const days = (count: number) => platform.clock.advance(count * 24 * 60 * 60_000);
  // A hundred attempts for a hundred addresses use up what the whole network is allowed.
  const tryOthers = () => {
    for (let tries = 0; tries < 100; tries++)
      countAttempt(platform, "sign-in", `${tries}@clinic.example`, CLINIC);
  };
  // She signed in elsewhere, and her session goes on here.
  const { refresh_token } = (await signIn(email, " Ward 7 ", "192.0.2.9")).body;
  // Refreshing a session is enough to make her known in this network; she never typed her password
  // here.
  expect((await ask("POST", "/hosted-auth/refresh", { refresh_token }, undefined, CLINIC)).status).toBe(200);
  // Being known belongs to the account, so it outlasts a change of address. The old address is now
  // nobody's and is treated like any stranger's below.
  changeEmail(platform, "sara", "sara.ali@clinic.example");
  days(89);
  tryOthers();
  // Nobody learns here whether an account exists that has never been used in this network.
  for (const stranger of ["secure@clinic.example", "nobody@clinic.example", email])
    expect([stranger, await statusOf(stranger, "Ward 8")]).toEqual([stranger, 429]);
  const known = "sara.ali@clinic.example";
  // The network's pause doesn't touch her, so even a wrong guess is checked and gets 400 rather
  // than 429.
  expect([await statusOf(known, "a guess"), await statusOf(known, " Ward 7 ")]).toEqual([400, 200]);
  // Four more guesses make five with the one above: the successful sign-in in between didn't clear
  // the count. Being known here doesn't lift the limit for her own address.
  for (let tries = 1; tries < 5; tries++) expect(await statusOf(known, "a guess")).toBe(400);
  expect(await statusOf(known, " Ward 7 ")).toBe(429);

  // The 89 days run from her last sign-in here, which renewed the time, and not from the first
  // visit. After a full 90 days without one she is a stranger again.
  days(89);
  tryOthers();
  expect(await statusOf(known, " Ward 7 ")).toBe(200);
  days(90);
  tryOthers();
  expect(await statusOf(known, " Ward 7 ")).toBe(429);
});

test("attempts of a time when the clock was ahead keep nobody out, now or when that date comes", async () => {
  const { signIn, platform } = startService();
  const statusOf = async (password: string) => (await signIn(email, password, CLINIC)).status;
  const ahead = 365 * 24 * 60 * 60_000;
  // Five guesses are recorded with dates a year ahead, and while the clock stands there they cause
  // a pause as usual.
  platform.clock.advance(ahead);
  for (let tries = 0; tries < 5; tries++) await statusOf("a guess");
  expect(await statusOf(" Ward 7 ")).toBe(429);
  platform.clock.advance(-ahead);
  expect([await statusOf("a guess"), await statusOf(" Ward 7 ")]).toEqual([400, 200]);
  // The clock is back at the moment of those guesses. If they still counted, they would be fresh
  // again and pause the sign-in.
  platform.clock.advance(ahead);
  expect(await statusOf(" Ward 7 ")).toBe(200);
});

test("hundreds of guesses sent at once keep nobody waiting who signs in elsewhere", async () => {
  const { signIn } = startService();
  const answered: string[] = [];
  // Each guess is for another address, and forty stay below the network's limit, so it is waiting
  // for checks that is tested here and not a pause.
  const guesses = Array.from({ length: 40 }, (_, i) =>
    signIn(`${i}@clinic.example`, "a guess", STRANGER).then(() => answered.push("guess")),
  );
  await signIn(email, " Ward 7 ", CLINIC);
  // The forty guesses were sent first, yet fewer than ten are answered by now, so the sign-in
  // didn't have to wait for all of them.
  expect(answered.length).toBeLessThan(10);
  await Promise.all(guesses);
});

test("during a pause no password is checked, which is slow", async () => {
  const { signIn } = startService();
  for (let tries = 0; tries < 5; tries++) await signIn(email, "a guess", STRANGER);
  // Holds the statuses in the order in which the answers came, not in which the requests were
  // sent.
  const answered: number[] = [];
  // More than are checked at the same time, so that one more check would have to wait.
  const colleagues = Array.from({ length: 6 }, (_, i) => `203.0.113.${i}`);
  await Promise.all(
    [...colleagues, STRANGER].map(async (from) =>
      answered.push((await signIn(email, " Ward 7 ", from)).status),
    ),
  );
  // The stranger asked last and is answered first, even though the password was right: the refusal
  // came without waiting for a check.
  expect(answered).toEqual([429, ...colleagues.map(() => 200)]);
});

test("hundreds of guesses during a pause are refused little by little, so that others get their turn", async () => {
  const { signIn, platform } = startService();
  // Starts the pause by counting directly, which spares five slow password checks.
  for (let tries = 0; tries < 5; tries++) countAttempt(platform, "sign-in", email, STRANGER);
  let refused = 0;
  const guesses = Array.from({ length: 40 }, async () => {
    await signIn(email, "a guess", STRANGER);
    refused++;
  });
  // Lets the event loop turn until the first refusal has arrived. If all forty were refused in one
  // go, the count would already be far above ten here.
  while (refused === 0) await new Promise(setImmediate);
  expect(refused).toBeLessThan(10);
  await Promise.all(guesses);
});
