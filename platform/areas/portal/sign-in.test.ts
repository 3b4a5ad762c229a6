/*
 * Tests how patients sign in to the portal, how long their session lasts and what stops guessing.
 * Most tests put one patient into a fresh clinic, change one thing about the request, the records
 * or the clock, and look at the status of the next answer. Time passes only where a test advances
 * the clinic's clock. Limits on attempts are checked in clinics opened with `rateLimits`.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { noteConnection } from "../../core/client-address.ts";
import { clinics } from "../../seed/people.ts";
import { putPortalPatient, signIn } from "./patient-fixture.ts";

const DAY = 24 * 60 * 60_000;
const login = "/api/portal/login";
const sara = { username: "sara1", phone: "07701234567" };

test("a patient signs in with username and phone, however they are written, and out again", async () => {
  const clinic = openClinic();
  // Without an Arabic name, the header read below has to fall back to the other name in both
  // fields.
  const patientId = putPortalPatient(clinic.platform, { fullNameAr: "" });
  // Blanks and invisible marks are removed and the Arabic digit is converted, which leaves
  // "SARA1"; it still has to find "sara1". The phone with its country code must give the same key
  // as 07701234567.
  const { status, body, headers } = await clinic.ask("POST", login, {
    username: " SA\u200bRA\u00a0١\u200f ",
    phone: "+964 ٧٧٠ ١٢٣ ٤٥٦٧",
  });
  const user = { id: expect.any(String), patientId, username: "sara1", status: "active" };
  expect([status, body]).toEqual([200, { ok: true, user }]);
  const cookie = headers.get("set-cookie") ?? "";
  // 34560000 seconds are 400 days. The cookie outlives the 30 days for which an unused session
  // opens the portal, so the server decides when that ends.
  expect(cookie).toMatch(/^portal-session=[\w-]{43}; Max-Age=34560000; Path=\/; HttpOnly; SameSite=Lax$/);
  const stored = JSON.stringify(clinic.platform.store.all("select * from portalSessions"));
  // "portal-session=" has 15 characters and the token 43, so 15 to 58 cuts out the token itself.
  // The table may hold its hash, but not the token.
  expect(stored).not.toContain(cookie.slice(15, 58));

  const patient = await signIn(clinic);
  expect((await patient("GET", "/api/portal/me")).body).toEqual(user);
  expect((await patient("GET", "/api/portal/patient")).body).toEqual({
    displayNameAr: "Sara Ali",
    displayNameEn: "Sara Ali",
  });
  const out = await patient("POST", "/api/portal/logout", { scope: "local" });
  expect([out.status, out.headers.get("set-cookie")]).toEqual([200, expect.stringContaining("Max-Age=0")]);
  expect((await patient("GET", "/api/portal/me")).status).toBe(401);
  // Signing out is open to strangers, so a second sign-out with a dead session still succeeds.
  expect((await patient("POST", "/api/portal/logout", { scope: "local" })).status).toBe(200);
});

test("the cookie is secure wherever it leaves this machine", async () => {
  const { platform, fetch } = openClinic();
  putPortalPatient(platform);
  // Plain http is accepted without `Secure` on this machine's own addresses. The last row makes
  // sure that a host which merely begins with "localhost" isn't taken for one of them.
  for (const [origin, isSecure] of [
    ["http://localhost:4310", false],
    ["http://127.0.0.1:4310", false],
    ["http://0.0.0.0:4310", false],
    ["https://localhost", true],
    ["http://clinic.example", true],
    ["http://192.168.1.5:4310", true],
    ["http://localhost.example", true],
  ] as const) {
    const request = new Request(origin + login, { method: "POST", body: JSON.stringify(sara) });
    const { headers } = await fetch(request);
    expect([origin, headers.get("set-cookie")?.includes("; Secure")]).toEqual([origin, isSecure]);
  }
});

// Each row has a change in SQL and, where needed, other typed fields; `select 1` changes nothing.
// In the row without a phone, an empty number must not match a file whose key is null.
test.each<[string, string, object?]>([
  ["another phone", "select 1", { phone: "07701234568" }],
  ["no phone", "update patients set phoneKey = null", { phone: "" }],
  ["an old phone number", "update patients set phoneKey = '9647809999999'"],
  ["a suspended account", "update portalUsers set status = 'suspended'"],
  ["an archived file", "update patients set archivedAt = '2025-03-01'"],
  ["an account of another clinic", `update portalUsers set clinicId = '${clinics.dhifaf.id}'`],
])("with %s nobody signs in", async (_, change, typed) => {
  const clinic = openClinic();
  putPortalPatient(clinic.platform);
  // This sign-in comes before the change, so that there is an open session which the change can
  // end.
  const patient = await signIn(clinic);
  clinic.platform.store.exec(change);
  const { status, body } = await clinic.ask("POST", login, { ...sara, ...typed });
  expect([status, body.ok]).toEqual([401, false]);
  // A suspended account and an archived file also end the open session.
  if (/status|archivedAt/.test(change)) expect((await patient("GET", "/api/portal/me")).status).toBe(401);
});

test("a session ends once nobody has opened the portal for 30 days", async () => {
  const clinic = openClinic();
  putPortalPatient(clinic.platform);
  const patient = await signIn(clinic);
  const openAfter = async (ms: number) => {
    clinic.platform.clock.advance(ms);
    return (await patient("GET", "/api/portal/me")).status;
  };
  // Each read moves the end to 30 days from then, so three gaps of a minute less than 30 days,
  // almost 90 days in all, keep the session open.
  for (let month = 1; month <= 3; month++) expect(await openAfter(30 * DAY - 60_000)).toBe(200);
  // At exactly 30 days after the last read the session is already closed.
  expect(await openAfter(30 * DAY)).toBe(401);
});

test("opening the portal writes once a day, and works on a full disk too", async () => {
  const clinic = openClinic();
  const { store, clock } = clinic.platform;
  putPortalPatient(clinic.platform);
  const patient = await signIn(clinic);
  onTestFinished(() => void vi.restoreAllMocks());
  // The spies start after the sign-in, so that its own writes don't count.
  const [write, tell] = [vi.spyOn(store, "run"), vi.spyOn(console, "error").mockReturnValue()];
  // A minute short of a day, the new end is less than a day past the stored one, and
  // prolongSession returns without writing.
  clock.advance(DAY - 60_000);
  expect((await patient("GET", "/api/portal/me")).status).toBe(200);
  expect(write).not.toHaveBeenCalled();
  const isFull = new Error("database or disk is full");
  write.mockImplementation(() => {
    throw isFull;
  });
  // This minute completes the day, so now a write is due. It fails, is logged, and the patient
  // still gets the answer.
  clock.advance(60_000);
  expect((await patient("GET", "/api/portal/me")).status).toBe(200);
  expect(tell).toHaveBeenCalledWith(isFull);
});

test("a staff token doesn't open the portal, and another site's page can't use a patient's cookie", async () => {
  const clinic = openClinic();
  putPortalPatient(clinic.platform);
  const [patient, staff] = [await signIn(clinic), clinic.as("owner")];
  const authorization = `Bearer ${clinic.session("owner").access_token}`;
  expect((await staff("GET", "/api/portal/me")).status).toBe(401);
  // The patient's cookie is valid here, yet a staff token beside it closes the portal to the
  // request.
  expect((await patient("GET", "/api/portal/me", undefined, { authorization })).status).toBe(401);

  const origin = "https://elsewhere.example";
  for (const path of ["login", "logout", "queries"]) {
    const { status, body } = await patient("POST", `/api/portal/${path}`, { ...sara, body: "?" }, { origin });
    expect([path, status, body]).toEqual([path, 403, { error: "foreign_origin" }]);
  }
});

test("wrong tries elsewhere keep no patient out, and from one network only 60 are allowed", async () => {
  const { platform, fetch } = openClinic({ rateLimits: true });
  putPortalPatient(platform);
  const signInFrom = async (address: string, typed: object) => {
    const body = JSON.stringify({ ...sara, ...typed });
    const request = new Request(`http://localhost:4310${login}`, { method: "POST", body });
    // A request made by hand has no connection behind it, so the address is noted for it before it
    // is sent.
    noteConnection(request, address);
    return (await fetch(request)).status;
  };
  const stranger = "198.51.100.7";
  for (let tries = 0; tries < 10; tries++) {
    expect(await signInFrom(stranger, { phone: `0770000000${tries}` })).toBe(401);
  }
  // Ten wrong tries for this username lock out the stranger's network, even with the right phone,
  // while the patient gets in from another one.
  expect([await signInFrom(stranger, {}), await signInFrom("203.0.113.5", {})]).toEqual([429, 200]);

  const others = { username: "noor1", phone: "07809999999" };
  // Fifty more tries make 60, as the refused one above wasn't counted. Username and phone are new
  // each time, so nothing but the network's total can reach its limit.
  for (let tries = 10; tries < 60; tries++) {
    const typed = { username: `noor${tries}`, phone: `077011111${tries}` };
    expect(await signInFrom(stranger, typed)).toBe(401);
  }
  // From the stranger's network even an untried name is now refused. Elsewhere the same fields are
  // an ordinary wrong try.
  expect([await signInFrom(stranger, others), await signInFrom("203.0.113.5", others)]).toEqual([429, 401]);
});

test("nobody can try out usernames with a phone number they know", async () => {
  const { platform, ask } = openClinic({ rateLimits: true });
  putPortalPatient(platform);
  putPortalPatient(platform, { username: "noor1", phoneKey: "9647809999999" });
  // The usernames run from sara10 to sara19 with one phone number, so it is the number that
  // collects ten attempts.
  for (let tries = 0; tries < 10; tries++) {
    const wrong = await ask("POST", login, { ...sara, username: `sara${tries + 10}` });
    expect(wrong.status).toBe(401);
  }
  expect((await ask("POST", login, sara)).status).toBe(429);
  // Another patient on the same network isn't held up by that number.
  expect((await ask("POST", login, { username: "noor1", phone: "07809999999" })).status).toBe(200);
});

test("after ten wrong tries a username has to wait", async () => {
  const clinic = openClinic({ rateLimits: true });
  const { platform, ask } = clinic;
  putPortalPatient(platform);
  putPortalPatient(platform, { username: "noor1" });
  // The phone differs each time and the spelling alternates between two cases. The lowercased name
  // has to count as one for the tenth try to close it.
  for (let tries = 0; tries < 10; tries++) {
    const wrong = await ask("POST", login, {
      username: tries % 2 ? "sara1" : "Sara1",
      phone: `0770000000${tries}`,
    });
    expect(wrong.status).toBe(401);
  }
  const { status, headers } = await ask("POST", login, sara);
  // The wait is ten minutes; the pattern leaves up to ten seconds for time that has passed since
  // the tries.
  expect([status, headers.get("retry-after")]).toEqual([429, expect.stringMatching(/^(600|59\d)$/)]);
  // This patient has the same phone number. The refused try just before didn't count against it,
  // so it is still free.
  expect((await ask("POST", login, { ...sara, username: "noor1" })).status).toBe(200);
  platform.clock.advance(10 * 60_000);
  expect((await ask("POST", login, sara)).status).toBe(200);
});

test("the host of the request says which clinic's patients sign in", async () => {
  const clinic = openClinic();
  putPortalPatient(clinic.platform, { clinicId: clinics.dhifaf.id });
  clinic.platform.store.insert("siteBrands", { clinicId: clinics.dhifaf.id, host: "dhifaf.example" });
  // The account exists, but under the host of the other requests it is looked up in a different
  // clinic.
  expect((await clinic.ask("POST", login, sara)).status).toBe(401);
  expect((await clinic.ask("POST", `https://dhifaf.example${login}`, sara)).status).toBe(200);
});
