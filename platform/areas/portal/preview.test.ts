/*
 * Checks the operator's preview of a patient's portal through real requests. A switch row is put
 * straight into the store, the enter route turns it into a portal session cookie, and that cookie
 * then reads the portal. The tests follow the preview to its end by exit, by closing elsewhere and
 * by the clock, and check who is refused. Sessions are told apart by the headers a request
 * carries, so it matters which cookie or token goes with each one.
 */
import { expect, test } from "vitest";
import { clinics, seats } from "../../seed/people.ts";
import { openClinic } from "../../test-clinic.ts";
import { putPortalPatient, signIn } from "./test-patient.ts";

const enter = "/api/staff/superadmin/enter-portal";
const exit = "/api/staff/superadmin/exit";

/** The operator has switched to a patient for an hour. */
function openSwitched(role = "patient") {
  const clinic = openClinic();
  const { platform, as } = clinic;
  const patientId = putPortalPatient(platform);
  // A switch to a patient has no seat. With any other role it gets one, and that makes enterPortal
  // answer 403.
  platform.store.insert("operatorSwitches", {
    ...{ id: "s1", userId: seats.operator.userId, clinicId: clinics.nakhla.id, role, seatName: "Sara Ali" },
    seatId: role === "patient" ? null : seats.dentist.id,
    startedAt: platform.clock.iso(),
    expiresAt: new Date(platform.clock.now() + 60 * 60_000).toISOString(),
  });
  return { ...clinic, patientId, operator: as("operator") };
}

const cookiesOf = ({ headers }: { headers: Headers }) => headers.getSetCookie();

test("the operator reads a patient's portal and changes nothing there, until they leave it", async () => {
  const { ask, operator, patientId } = openSwitched();
  const entered = await operator("POST", enter);
  expect([entered.status, entered.body]).toEqual([200, { ok: true }]);
  // enterPortal sends the session first and the mark for the pages second, and this relies on that
  // order.
  const [session = "", mark] = cookiesOf(entered);
  expect(session).toContain("Max-Age=3600; Path=/; HttpOnly");
  expect(mark).toBe("pp-impersonating=1; Max-Age=3600; Path=/; SameSite=Lax");
  // A browser sends back the name and value alone, so the attributes are cut off.
  const headers = { cookie: session.split(";")[0] ?? "" };
  const read = (path: string) => ask("GET", `/api/portal/${path}`, undefined, headers);
  expect((await read("me")).body).toMatchObject({ patientId, status: "active" });
  expect((await read("consent")).body).toEqual({ needed: false });
  for (const path of ["consent", "queries", "account/delete", "booking"]) {
    const { status, body } = await ask("POST", `/api/portal/${path}`, { body: "?", confirm: true }, headers);
    expect([path, status, body]).toEqual([path, 403, { error: "preview" }]);
  }
  // The preview's cookie goes along with the operator's own sign-in, because endPreview answers
  // cookies just for a request that carries a preview session.
  const left = await operator("POST", exit, undefined, headers);
  expect(cookiesOf(left).map((cookie) => cookie.split("; ").slice(0, 2))).toEqual([
    ["portal-session=", "Max-Age=0"],
    ["pp-impersonating=", "Max-Age=0"],
  ]);
  // The old cookie is sent once more: the session must have ended on the server, not merely in the
  // browser.
  expect((await read("me")).status).toBe(401);
});

test("a preview ends with its switch, also when that is closed in another browser or runs out", async () => {
  for (const end of ["closed", "over"]) {
    const { ask, operator, platform } = openSwitched();
    const cookie = cookiesOf(await operator("POST", enter))[0]?.split(";")[0] ?? "";
    // No preview cookie goes with this exit, as from another browser. The session must end all the
    // same.
    if (end === "closed") await operator("POST", exit);
    else platform.clock.advance(60 * 60_000);
    expect([end, (await ask("GET", "/api/portal/me", undefined, { cookie })).status]).toEqual([end, 401]);
  }
  const { platform, as } = openSwitched();
  platform.clock.advance(60 * 60_000);
  const operator = as("operator");
  expect((await operator("GET", "/api/staff/superadmin/status")).body).toEqual({ ok: true, active: false });
  // Just the switch has run out; the operator's own staff session goes on.
  expect((await operator("GET", "/api/staff/session")).status).toBe(200);
});

test("nobody else gets in, and a sign-out of staff leaves a patient on the same device signed in", async () => {
  const clinic = openSwitched();
  expect((await clinic.as("owner")("POST", enter)).status).toBe(403);
  expect((await openSwitched("clinician").operator("POST", enter)).status).toBe(403);
  await clinic.operator("POST", exit);
  // After the exit no switch is open, which is a 409 for an operator, while people without the
  // right get 403.
  expect((await clinic.operator("POST", enter)).status).toBe(409);

  const patient = await signIn(clinic);
  const authorization = `Bearer ${clinic.session("dentist").access_token}`;
  // The request carries a patient's own portal cookie, so endPreview finds no preview and must
  // clear nothing.
  expect(cookiesOf(await patient("POST", exit, undefined, { authorization }))).toEqual([]);
  expect((await patient("GET", "/api/portal/me")).status).toBe(200);
});
