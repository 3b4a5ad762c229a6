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
  expect(session).toContain("Max-Age=3600; Path=/; HttpOnly");
  expect(mark).toBe("pp-impersonating=1; Max-Age=3600; Path=/; SameSite=Lax");
  const headers = { cookie: sentBack(entered) };
  const read = (path: string) => ask("GET", `/api/portal/${path}`, undefined, headers);
  expect((await read("me")).body).toMatchObject({ patientId, status: "active" });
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
    const { status, body } = await ask(method, `/api/${path}`, { body: "?", confirm: true }, headers);
    expect([path, status, body]).toEqual([path, 403, { error: "preview" }]);
  }
  const left = await operator("POST", EXIT, undefined, headers);
  expect(cookiesOf(left).map((cookie) => cookie.split("; ").slice(0, 2))).toEqual([
    ["portal-preview=", "Max-Age=0"],
    ["pp-impersonating=", "Max-Age=0"],
  ]);
  expect((await read("me")).status).toBe(401);
});

test("a preview ends with its switch: closed in another browser, run out, or followed by another one", async () => {
  for (const end of ["closed", "over", "followed"]) {
    const { ask, operator, platform } = await openSwitched();
    const cookie = sentBack(await operator("POST", OPEN));
    expect((await ask("GET", "/api/portal/me", undefined, { cookie })).status).toBe(200);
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

test("a patient who is signed in on the operator's device stays so, whichever way the preview ends", async () => {
  const clinic = await openSwitched();
  const { platform, ask, operator } = clinic;
  const ownId = putPortalPatient(platform, { username: "omar1" });
  const login = await ask("POST", "/api/portal/login", { username: "omar1", phone: "07701234567" });
  const own = sentBack(login);
  const shown = async (cookie: string) =>
    (await ask("GET", "/api/portal/me", undefined, { cookie })).body.patientId;

  const both = `${own}; ${sentBack(await operator("POST", OPEN))}`;
  expect(await shown(both)).toBe(clinic.patientId);
  // The page has deleted the mark, and the platform hasn't heard of the end yet.
  const unmarked = both.replace("; pp-impersonating=1", "");
  expect(await shown(unmarked)).toBe(ownId);
  for (const [path, cookie] of [
    [EXIT, unmarked],
    ["/api/portal/logout", both],
  ] as const) {
    const gone = cookiesOf(await operator("POST", path, {}, { cookie })).map((one) => one.split("=")[0]);
    expect([path, gone]).toEqual([path, ["portal-preview", "pp-impersonating"]]);
    expect(await shown(own)).toBe(ownId);
  }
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
