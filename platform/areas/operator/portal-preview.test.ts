import { expect, test } from "vitest";
import { openClinic } from "../../test-clinic.ts";
import { putPortalPatient, signIn } from "../portal/test-patient.ts";
import { EXIT, enter } from "./test-operator.ts";

const OPEN = "/api/staff/superadmin/enter-portal";

/** The operator has switched to a patient for an hour. */
async function openSwitched() {
  const clinic = openClinic();
  const patientId = putPortalPatient(clinic.platform);
  const operator = clinic.as("operator");
  expect((await enter(operator, "patient")).body).toEqual({ ok: true });
  return { ...clinic, patientId, operator };
}

const cookiesOf = ({ headers }: { headers: Headers }) => headers.getSetCookie();

test("the operator reads a patient's portal and changes nothing there, until they leave it", async () => {
  const { ask, operator, patientId } = await openSwitched();
  const entered = await operator("POST", OPEN);
  expect([entered.status, entered.body]).toEqual([200, { ok: true }]);
  const [session = "", mark] = cookiesOf(entered);
  expect(session).toContain("Max-Age=3600; Path=/; HttpOnly");
  expect(mark).toBe("pp-impersonating=1; Max-Age=3600; Path=/; SameSite=Lax");
  const headers = { cookie: session.split(";")[0] ?? "" };
  const read = (path: string) => ask("GET", `/api/portal/${path}`, undefined, headers);
  expect((await read("me")).body).toMatchObject({ patientId, status: "active" });
  expect((await read("consent")).body).toEqual({ needed: false });
  for (const [method, path] of [
    ["POST", "consent"],
    ["POST", "queries"],
    ["POST", "account/delete"],
    ["POST", "booking"],
    ["POST", "push/register"],
    ["PATCH", "notifications/read"],
  ] as const) {
    const { status, body } = await ask(method, `/api/portal/${path}`, { body: "?", confirm: true }, headers);
    expect([path, status, body]).toEqual([path, 403, { error: "preview" }]);
  }
  const left = await operator("POST", EXIT, undefined, headers);
  expect(cookiesOf(left).map((cookie) => cookie.split("; ").slice(0, 2))).toEqual([
    ["portal-session=", "Max-Age=0"],
    ["pp-impersonating=", "Max-Age=0"],
  ]);
  expect((await read("me")).status).toBe(401);
});

test("a preview ends with its switch: closed in another browser, run out, or followed by another one", async () => {
  for (const end of ["closed", "over", "followed"]) {
    const { ask, operator, platform } = await openSwitched();
    const cookie = cookiesOf(await operator("POST", OPEN))[0]?.split(";")[0] ?? "";
    if (end === "closed") await operator("POST", EXIT);
    else if (end === "over") platform.clock.advance(60 * 60_000);
    else await enter(operator, "patient");
    expect([end, (await ask("GET", "/api/portal/me", undefined, { cookie })).status]).toEqual([end, 401]);
  }
  const { platform, as } = await openSwitched();
  platform.clock.advance(60 * 60_000);
  const operator = as("operator");
  expect((await operator("GET", "/api/staff/superadmin/status")).body).toEqual({ ok: true, active: false });
  expect((await operator("GET", "/api/staff/session")).status).toBe(200);
  expect((await operator("POST", OPEN)).status).toBe(409);
});

test("the operator sees the patient whose name the trail has, or nobody once the account is suspended", async () => {
  const { operator, platform, patientId } = await openSwitched();
  putPortalPatient(platform, { username: "omar1", createdAt: "2020-01-01T00:00:00.000Z" });
  platform.store.run("update portalUsers set status = 'suspended' where patientId = ?", patientId);
  expect((await operator("POST", OPEN)).status).toBe(409);
});

test("without a switch nobody gets in, and a sign-out of staff leaves a patient on the same device signed in", async () => {
  const clinic = await openSwitched();
  expect((await clinic.as("owner")("POST", OPEN)).status).toBe(403);
  await clinic.operator("POST", EXIT);
  expect((await clinic.operator("POST", OPEN)).status).toBe(409);

  const patient = await signIn(clinic);
  const authorization = `Bearer ${clinic.session("dentist").access_token}`;
  expect(cookiesOf(await patient("POST", EXIT, undefined, { authorization }))).toEqual([]);
  expect((await patient("GET", "/api/portal/me")).status).toBe(200);
});
