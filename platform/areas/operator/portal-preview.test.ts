/*
 * The tests start from openSwitched, where the operator already has a switch to a patient, and
 * then post to OPEN to get the preview's two cookies. sentBack turns the cookies of an answer into
 * the header of the next request. Reading /api/portal/me with it shows whose portal is seen, and
 * 401 means that the preview is over. Most of the file is about how a preview ends, and what
 * happens to a patient's own sign-in on the same device.
 */
import { expect, test } from "vitest";
import { type Ask, openClinic } from "../../clinic-fixture.ts";
import { endSessions, removeAccount } from "../../identity/accounts.ts";
import { seats } from "../../seed/people.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";
import { EXIT, enter } from "./operator-fixture.ts";

const OPEN = "/api/staff/superadmin/enter-portal";

/** The operator has switched to a patient for an hour. */
async function openSwitched() {
  const clinic = openClinic();
  const patientId = putPortalPatient(clinic.platform);
  const operator = clinic.as("operator");
  // Checked here, so that a failed set-up isn't mistaken for a failure of the preview.
  expect((await enter(operator, "patient")).body).toEqual({ ok: true });
  return { ...clinic, patientId, operator };
}

/**
 * The body says what to end: a scope for the session that asks, or the id of a session.
 */
const signOut = (who: Ask, how: object) =>
  who("POST", "/hosted-auth/sign-out", how, { "x-client-key": "tavrin-local" });

/**
 * getSetCookie keeps the cookies apart; headers.get would join them with commas.
 */
const cookiesOf = ({ headers }: { headers: Headers }) => headers.getSetCookie();
/** As the browser sends them from then on. */
const sentBack = (answer: { headers: Headers }) =>
  cookiesOf(answer)
    .map((cookie) => cookie.split(";")[0])
    .join("; ");

test("the operator reads a patient's portal and changes nothing there, until they leave it", async () => {
  const { ask, operator, patientId } = await openSwitched();
  const entered = await operator("POST", OPEN);
  expect([entered.status, entered.body]).toEqual([200, { ok: true }]);
  const [session = "", mark] = cookiesOf(entered);
  // 3600 seconds are the 60 minutes of the switch. This cookie is HttpOnly, while the mark below
  // isn't, so scripts of the page can read and delete the mark.
  expect(session).toContain("Max-Age=3600; Path=/; HttpOnly");
  expect(mark).toBe("pp-impersonating=1; Max-Age=3600; Path=/; SameSite=Lax");
  const headers = { cookie: sentBack(entered) };
  const read = (path: string) => ask("GET", `/api/portal/${path}`, undefined, headers);
  expect((await read("me")).body).toMatchObject({ patientId, status: "active" });
  // A preview isn't asked for consent, which it couldn't give: posting it is refused below.
  expect((await read("consent")).body).toEqual({ needed: false });
  for (const [method, path] of [
    ["POST", "portal/consent"],
    ["POST", "portal/queries"],
    ["POST", "portal/account/delete"],
    ["POST", "portal/booking"],
    ["POST", "portal/push/register"],
    ["PATCH", "portal/notifications/read"],
    ["POST", "site/booking"],
  ] as const) {
    // The same body goes to every route. The last of them lies outside the portal's paths and has
    // to notice the preview as well.
    const { status, body } = await ask(method, `/api/${path}`, { body: "?", confirm: true }, headers);
    expect([path, status, body]).toEqual([path, 403, { error: "preview" }]);
  }
  const left = await operator("POST", EXIT, undefined, headers);
  expect(cookiesOf(left).map((cookie) => cookie.split("; ").slice(0, 2))).toEqual([
    ["portal-preview=", "Max-Age=0"],
    ["pp-impersonating=", "Max-Age=0"],
  ]);
  // The old cookies are sent again on purpose: the platform itself has to refuse them, even if a
  // browser didn't drop them.
  expect((await read("me")).status).toBe(401);
});

type Switched = Awaited<ReturnType<typeof openSwitched>>;

// Each row ends the preview in its own way, from the same browser, from another session or
// directly on the platform. Another switch to the same patient counts too, because a preview
// belongs to one switch and not to the patient.
test.each<[string, (at: Switched) => unknown]>([
  ["the switch is closed in another browser", ({ operator }) => operator("POST", EXIT)],
  ["the switch has run out", ({ platform }) => platform.clock.advance(60 * 60_000)],
  ["another switch follows", ({ operator }) => enter(operator, "patient")],
  ["the operator signs out", ({ operator }) => signOut(operator, { scope: "local" })],
  ["they sign out everywhere, elsewhere", ({ as }) => signOut(as("operator"), { scope: "global" })],
  ["their sessions are revoked", ({ platform }) => endSessions(platform, seats.operator.userId)],
  ["their account is removed", ({ platform }) => removeAccount(platform, seats.operator.userId)],
])("a preview is over when %s, whatever the device still sends", async (_, end) => {
  const clinic = await openSwitched();
  const { ask, operator } = clinic;
  const cookie = sentBack(await operator("POST", OPEN));
  // Proves that the cookie worked before, so that the 401 afterwards comes from the ending.
  expect((await ask("GET", "/api/portal/me", undefined, { cookie })).status).toBe(200);
  await end(clinic);
  expect((await ask("GET", "/api/portal/me", undefined, { cookie })).status).toBe(401);
});

test("a sign-out closes the switch whose end the platform didn't hear of, but none that was begun since", async () => {
  const { operator, ask, as, session } = await openSwitched();
  const isOpen = async (who: Ask) => (await who("GET", "/api/staff/superadmin/status")).body.active;
  await signOut(operator, { scope: "local" });
  const next = as("operator");
  expect(await isOpen(next)).toBe(false);

  const { access_token: token } = session("operator");
  // The middle part of the token is its payload in base64, and the session's id is read from
  // there.
  const { session_id } = JSON.parse(atob(token.split(".")[1] ?? ""));
  const offline: Ask = (method, path, body) => ask(method, path, body, { authorization: `Bearer ${token}` });
  // The order matters: the older session switches first and the newer one after it, so the switch
  // that is open belongs to the newer one.
  await enter(offline, "patient");
  await enter(next, "patient");
  // Names the old session by its id and sends no token. A sign-out that closed whatever switch the
  // operator has open would fail the next line.
  await signOut(ask, { session_id });
  expect(await isOpen(next)).toBe(true);
});

test("a look at a portal that has run out keeps the operator from nothing", async () => {
  const { platform, as } = await openSwitched();
  // Exactly the length of the switch, so it counts as over at its last instant.
  platform.clock.advance(60 * 60_000);
  const operator = as("operator");
  expect((await operator("GET", "/api/staff/superadmin/status")).body).toEqual({ ok: true, active: false });
  expect((await operator("GET", "/api/staff/session")).status).toBe(200);
  expect((await operator("POST", OPEN)).status).toBe(409);
});

test("the operator sees the patient whose name the trail has, or nobody once the account is suspended", async () => {
  const { operator, platform, patientId } = await openSwitched();
  // This account is active and older, so it comes first in the clinic's list. Taking the first
  // active patient would show the wrong person here, where the right answer is a refusal.
  putPortalPatient(platform, { username: "omar1", createdAt: "2020-01-01T00:00:00.000Z" });
  platform.store.run("update portalUsers set status = 'suspended' where patientId = ?", patientId);
  expect((await operator("POST", OPEN)).status).toBe(409);
});

test("a patient who is signed in on the operator's device stays so, whichever way the preview ends", async () => {
  const clinic = await openSwitched();
  const { platform, ask, operator } = clinic;
  const ownId = putPortalPatient(platform, { username: "omar1" });
  const login = await ask("POST", "/api/portal/login", { username: "omar1", phone: "07701234567" });
  const own = sentBack(login);
  const shown = async (cookie: string) =>
    (await ask("GET", "/api/portal/me", undefined, { cookie })).body.patientId;

  // One browser holds the patient's own session and the preview together. With the mark the
  // preview wins, and without it the patient's own session does.
  const both = `${own}; ${sentBack(await operator("POST", OPEN))}`;
  expect(await shown(both)).toBe(clinic.patientId);
  // The page has deleted the mark, and the platform hasn't heard of the end yet.
  const unmarked = both.replace("; pp-impersonating=1", "");
  expect(await shown(unmarked)).toBe(ownId);
  // The first round closes the switch, so the second also shows that a logout clears the preview's
  // cookies after the switch has ended.
  for (const [path, cookie] of [
    [EXIT, unmarked],
    ["/api/portal/logout", both],
  ] as const) {
    const gone = cookiesOf(await operator("POST", path, {}, { cookie })).map((one) => one.split("=")[0]);
    // The patient's own cookie isn't among those cleared, and the next line shows that it still
    // works.
    expect([path, gone]).toEqual([path, ["portal-preview", "pp-impersonating"]]);
    expect(await shown(own)).toBe(ownId);
  }
});

test("a patient who signs in where an operator looks at another one's portal gets their own", async () => {
  const { platform, ask, operator } = await openSwitched();
  putPortalPatient(platform, { username: "omar1" });
  const cookie = sentBack(await operator("POST", OPEN));
  const login = { username: "omar1", phone: "07701234567" };
  const answer = await ask("POST", "/api/portal/login", login, { cookie });
  const kept = cookiesOf(answer).map((one) => one.split("; ").slice(0, 2).join(" "));
  // The login sets the patient's cookie for 400 days (34560000 seconds) and drops both cookies of
  // the preview in the same answer. If the mark stayed, the operator's view could hide the
  // patient's own.
  expect(kept).toEqual([
    expect.stringMatching(/^portal-session=.+ Max-Age=34560000$/),
    "portal-preview= Max-Age=0",
    "pp-impersonating= Max-Age=0",
  ]);
});

test("without a switch nobody gets in, and a sign-out of staff leaves a patient on the same device signed in", async () => {
  const clinic = await openSwitched();
  expect((await clinic.as("owner")("POST", OPEN)).status).toBe(403);
  await clinic.operator("POST", EXIT);
  // Still an operator, but with no switch open: 409 and not the 403 that the owner gets.
  expect((await clinic.operator("POST", OPEN)).status).toBe(409);

  const patient = await signIn(clinic);
  const authorization = `Bearer ${clinic.session("dentist").access_token}`;
  // With no preview in the browser, leaving sets no cookies at all, so the patient's session is
  // untouched.
  expect(cookiesOf(await patient("POST", EXIT, undefined, { authorization }))).toEqual([]);
  expect((await patient("GET", "/api/portal/me")).status).toBe(200);
});
