// Runs the client against the real sign-in service, to see that they understand each other.
import type { AddressInfo } from "node:net";
import { serve } from "@hono/node-server";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
// biome-ignore lint/style/noRestrictedImports: this test is where the two sides meet
import { pageOrigin, startService } from "../../../platform/hosted-auth/service-fixture.ts";
// biome-ignore lint/style/noRestrictedImports: this test is where the two sides meet
import { expireTokens } from "../../../platform/hosted-auth/switches.ts";
// biome-ignore lint/style/noRestrictedImports: this test is where the two sides meet
import { codeOfStep, stepAt } from "../../../platform/hosted-auth/totp.ts";
import type { CookieStore } from "./cookie-store.ts";
import { readClaims } from "./held-session.ts";
import { createHostedClient } from "./hosted-client.ts";

/**
 * All tests here share this one service and its data, so their order counts. The authenticator
 * test needs an account without factors and removes its own at the end, and the staff seat is
 * added only in the last test, after others have found none.
 */
const service = startService();
let server: ReturnType<typeof serve>;
let address = "";

beforeAll(async () => {
  // Port 0 lets the system choose a free port, which is known only once the server listens. The
  // address has to be set before a test calls browser(), which reads it at that moment.
  const { port } = await new Promise<AddressInfo>((resolve) => {
    server = serve({ fetch: service.app.fetch, hostname: "127.0.0.1", port: 0 }, resolve);
  });
  address = `http://127.0.0.1:${port}/hosted-auth`;
});
afterAll(() => server.close());
beforeEach(() => vi.unstubAllGlobals());

/**
 * Each call is a separate device with its own cookies. An empty value deletes the cookie, because
 * the client removes one by writing it empty with a maxAge of 0, and this store ignores the
 * options.
 */
function browser() {
  const kept = new Map<string, string>();
  const cookies: CookieStore = {
    getAll: () => Array.from(kept, ([name, value]) => ({ name, value })),
    setAll: (written) => {
      for (const { name, value } of written) value ? kept.set(name, value) : kept.delete(name);
    },
  };
  return { client: createHostedClient({ address, key: "tavrin-local", cookies }), kept };
}

test("a session is begun, kept alive, renewed when its tokens expire, and ended", async () => {
  const { client, kept } = browser();
  const refusal = await client.signInWithPassword("sara@clinic.example", "wrong");
  expect(refusal.error).toMatchObject({ status: 400, code: "invalid_credentials" });

  const begun = await client.signInWithPassword("sara@clinic.example", " Ward 7 ");
  expect((await client.readSession()).data).toEqual(begun.data);
  expect((await client.readUser()).data).toMatchObject({ id: "sara" });
  expect(await client.readEffectiveProfile()).toEqual({ data: null, error: null });

  // The client's cookies still give the old end time, so it sends the old token. The service's
  // refusal is what makes it refresh and ask again, all within the one readUser call.
  expireTokens(service.platform, "sara@clinic.example");
  expect((await client.readUser()).data).toMatchObject({ id: "sara" });
  const renewed = (await client.readSession()).data;
  expect(renewed?.refresh_token).not.toBe(begun.data?.refresh_token);

  const otherTab = browser();
  // The copy has the same session in a store of its own, so it can't see the sign-out in its
  // cookies. It learns of it only when its refresh token is refused, and then empties them.
  for (const [name, value] of kept) otherTab.kept.set(name, value);
  expect(await client.signOut("local")).toEqual({ data: null, error: null });
  expect((await otherTab.client.refreshSession()).error).toMatchObject({ code: "refresh_token_invalid" });
  expect(otherTab.kept.size).toBe(0);
});

test("the code of the second factor raises the session", async () => {
  const { client } = browser();
  // Reads the level from the token held now, so it changes only if the client has stored the
  // session that came with the verified code.
  const level = async () => readClaims((await client.readSession()).data?.access_token ?? "").aal;
  const begun = await client.signInWithPassword("secure@clinic.example", "Ward 8");
  expect(begun.data?.user.factors).toMatchObject([{ status: "verified" }]);
  expect(await level()).toBe("aal1");

  const factor = (await client.listFactors()).data?.[0]?.id ?? "";
  const challenge = (await client.challengeFactor(factor)).data?.id ?? "";
  const code = service.code();
  // Any fixed code could happen to be the right one, so the wrong one gives way: if the right code
  // is 000000, 000001 is sent.
  const wrong = code === "000000" ? "000001" : "000000";
  // A 422 is no reason to renew the token, and the refusal is not stored as a session. The same
  // challenge still takes the right code afterwards.
  expect((await client.verifyFactor(factor, challenge, wrong)).error).toMatchObject({ status: 422 });
  expect((await client.verifyFactor(factor, challenge, code)).error).toBeNull();
  expect(await level()).toBe("aal2");
});

test("an authenticator is added, counts from its first code on, and is removed again", async () => {
  const { client } = browser();
  await client.signInWithPassword("sara@clinic.example", " Ward 7 ");
  const { data } = await client.enrolFactor("Sara’s phone");
  const { id = "", totp } = data ?? {};
  expect(totp?.qr_code).toMatch(/^<svg /);
  const factor = { id, factor_type: "totp", friendly_name: "Sara’s phone" };
  expect((await client.listFactors()).data).toEqual([{ ...factor, status: "unverified" }]);

  const challenge = (await client.challengeFactor(id)).data?.id ?? "";
  // The code is worked out for the step of the service's own clock. This machine's clock might be
  // in another step, and the code would be refused.
  const code = codeOfStep(totp?.secret ?? "", stepAt(service.platform.clock.now()));
  const raised = await client.verifyFactor(id, challenge, code);
  expect(raised.data?.user.factors).toEqual([{ ...factor, status: "verified" }]);

  // A password alone removes nothing.
  const thief = browser().client;
  await thief.signInWithPassword("sara@clinic.example", " Ward 7 ");
  // This session has passed only the password, while the first client's was raised by
  // verifyFactor. That is why the same removal succeeds in the next line.
  expect((await thief.unenrolFactor(id)).error).toMatchObject({ status: 403, code: "insufficient_aal" });
  expect(await client.unenrolFactor(id)).toEqual({ data: { id }, error: null });
  expect((await client.listFactors()).data).toEqual([]);
  expect((await client.unenrolFactor(id)).error).toMatchObject({ status: 404 });
});

test("a sign-in with the provider returns to the device that began it", async () => {
  const stored = new Map<string, string>();
  // The client resolves the provider's address against location and keeps its verifier in the
  // browser between the two calls. Node has no page to offer either, so both are stood in for
  // here.
  vi.stubGlobal("location", { href: `${pageOrigin}/login` });
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  const { client } = browser();
  const begun = await client.startOAuth("google", `${pageOrigin}/auth/callback`, { skipRedirect: true });
  // Plays the person choosing an account on the provider's page. The redirect is not followed,
  // because the code has to be read from its location header.
  const chosen = await fetch(begun.data?.url ?? "", {
    method: "POST",
    body: new URLSearchParams({ account: "sara" }),
    redirect: "manual",
  });
  const code = new URL(chosen.headers.get("location") ?? "").searchParams.get("code") ?? "";
  expect((await client.exchangeCode(code)).data?.user.id).toBe("sara");
});

test("a person's place among the staff is found until it is archived, and an operator's visits can be ended", async () => {
  const { client } = browser();
  await client.signInWithPassword("sara@clinic.example", " Ward 7 ");
  expect(await client.readStaffProfile("sara")).toEqual({ data: null, error: null });

  const { store, clock } = service.platform;
  // Written straight into the service's database, as the client has no call for it. The visit's
  // end lies far ahead, so that it still counts as open when it is closed below.
  store.exec(`
    insert into clinics (id, name, nameAr, initial, initialAr, city, cityAr)
    values ('clinic', 'Clinic', 'عيادة', 'C', 'ع', 'Basra', 'البصرة');
    insert into seats (id, clinicId, userId, role, fullName, seatOrder)
    values ('seat', 'clinic', 'sara', 'clinician', 'Sara', 1);
    insert into operatorSwitches (id, userId, clinicId, role, seatName, startedAt, expiresAt)
    values ('switch', 'sara', 'clinic', 'patient', 'Salim', '${clock.iso()}', '2099-01-01');
  `);
  expect((await client.readStaffProfile("sara")).data).toEqual({ id: "seat" });
  expect((await client.endOperatorSwitches()).data).toEqual({ closed: 1 });
  // The first call has closed the one visit, so a repeat finds none and is no error.
  expect((await client.endOperatorSwitches()).data).toEqual({ closed: 0 });
  store.exec("update seats set archivedAt = '2025-01-01'");
  expect((await client.readStaffProfile("sara")).data).toBeNull();
});
