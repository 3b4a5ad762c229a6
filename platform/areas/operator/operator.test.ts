/*
 * These tests follow the operator from the console into a seat and out again. Each opens its own
 * clinic, so no switch or trail carries over from another test. enter makes the switch, get reads
 * the console's answers, and trailOf shows what was recorded, newest first. Where time matters,
 * the platform's clock is moved by hand.
 */
import { expect, test } from "vitest";
import { type Ask, openClinic } from "../../clinic-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { putPortalPatient } from "../portal/patient-fixture.ts";
import { EXIT, enter } from "./operator-fixture.ts";

const { nakhla, dhifaf } = clinics;
const api = "/api/staff/superadmin";
/**
 * Gives the body alone; tests that care about the status call the person's function directly.
 */
const get = async (who: Ask, path: string) => (await who("GET", `${api}/${path}`)).body;
const trailOf = async (operator: Ask) => (await get(operator, "audit?limit=40")).rows;

test("only the operator as themselves uses the console: nobody else, and not they from inside a seat", async () => {
  const { as, operatorAs } = openClinic();
  const routes = [
    ["GET", "clinics"],
    ["GET", `seats?clinic=${nakhla.id}`],
    ["GET", "audit"],
    ["POST", "switch"],
    ["POST", "enter-portal"],
    ["POST", "theme"],
  ] as const;
  // inSeat is the operator too, but acting from an owner's seat, and has to be refused like the
  // others.
  const people = { owner: as("owner"), reception: as("reception"), inSeat: operatorAs("owner") };
  for (const [who, asks] of Object.entries(people)) {
    for (const [method, path] of routes) {
      // The body is a complete switch, so that a refusal comes from who is asking and not from a
      // missing field.
      const body = method === "POST" ? { clinicId: nakhla.id, role: "sub_admin", minutes: 30 } : undefined;
      const { status } = await asks(method, `${api}/${path}`, body);
      expect([who, path, status]).toEqual([who, path, 403]);
    }
  }
});

test("the console counts what it lists: seats also without a sign-in, patients only with an account", async () => {
  const { as, platform } = openClinic();
  const { store } = platform;
  // Losing the sign-in keeps a seat in the count, while being archived takes it out. That leaves
  // three seats at the first clinic and one at the second.
  store.run("update seats set userId = null where id = ?", seats.secondOwner.id);
  store.run("update seats set archivedAt = 'then' where id = ?", seats.secure.id);
  putPortalPatient(platform);
  // Of the three patients one is left to count: PATIENT_SEATS wants both the patient and the
  // account unarchived, and gone1 and gone2 each fail that.
  putPortalPatient(platform, { username: "gone1", archivedAt: "then" });
  const withoutAccount = putPortalPatient(platform, { username: "gone2" });
  store.run("update portalUsers set archivedAt = 'then' where patientId = ?", withoutAccount);
  const operator = as("operator");
  const { clinics: listed } = await get(operator, "clinics");
  expect(listed.slice(0, 2)).toMatchObject([
    { id: nakhla.id, nameAr: nakhla.nameAr, staffCount: 3, patientSeatCount: 1, korvaleUrl: null },
    { id: dhifaf.id, city: "Basra", staffCount: 1, patientSeatCount: 0, palette: null, brandGrade: null },
  ]);
  const { staff, patients } = await get(operator, `seats?clinic=${nakhla.id}`);
  expect(staff.map(({ id }: { id: string }) => id)).toEqual(
    [seats.owner, seats.dentist, seats.reception].map(({ id }) => id),
  );
  expect(patients).toEqual([
    { portalUserId: expect.any(String), name: "Sara Ali", nameAr: "سارة علي", username: "sara1" },
  ]);
  // linked is false because the seat's userId was set to null above.
  expect((await get(operator, `seats?clinic=${dhifaf.id}`)).staff).toMatchObject([
    { name: seats.secondOwner.fullName, isSuperAdmin: true, linked: false },
  ]);
  expect((await operator("GET", `${api}/seats?clinic=nowhere`)).status).toBe(404);
});

test.each([
  ["clinician", nakhla.id, "dentist"],
  ["receptionist", nakhla.id, "reception"],
  ["sub_admin", nakhla.id, "owner"],
  // She is the clinic's only dentist.
  ["clinician", dhifaf.id, "secondOwner"],
] as const)("as %s the operator takes the first seat of that kind", async (role, clinicId, person) => {
  const { as, platform } = openClinic();
  const operator = as("operator");
  expect((await enter(operator, role, { clinicId, minutes: 120 })).body).toEqual({ ok: true });
  const { id, fullName, fullNameAr } = seats[person];
  // While the switch is open the session is that of the seat, without the operator's own standing.
  expect((await operator("GET", "/api/staff/session")).body).toMatchObject({
    clinician: { id },
    clinic: { id: clinicId },
    isPlatformSuper: false,
  });
  expect(await get(operator, "status")).toMatchObject({
    ...{ active: true, role, clinicId, seatName: fullName, seatNameAr: fullNameAr },
    // Two hours after the clock of the tests began.
    expiresAt: expect.stringMatching(/^2025-03-09T10:00:/),
  });
  // Moves time on by a second, so that the exit is later than the switch and the order of the
  // trail doesn't hang on a tie.
  platform.clock.advance(1000);
  await operator("POST", EXIT);
  expect(await trailOf(operator)).toMatchObject([
    { action: "exit", clinicId },
    { action: "switch", clinicId, role, detail: { seatName: fullName, seatNameAr: fullNameAr } },
  ]);
});

test("an owner's seat without a sign-in can be taken, so that somebody can be invited to it", async () => {
  const { as, platform } = openClinic();
  platform.store.run("update seats set userId = null where id = ?", seats.secondOwner.id);
  const operator = as("operator");
  // The operator takes the very seat they then invite somebody to, since the invitation is sent
  // from inside that clinic.
  await enter(operator, "sub_admin", { clinicId: dhifaf.id });
  const invited = await operator("POST", `/api/staff/seats/${seats.secondOwner.id}/invite`, {
    email: "next@second.example",
  });
  expect(invited.body).toEqual({ invite: "sent" });
});

test("a refused switch says why and changes nothing, not even an open one", async () => {
  const { as, platform } = openClinic();
  const operator = as("operator");
  const enterDhifaf = (role: "receptionist" | "patient") => enter(operator, role, { clinicId: dhifaf.id });
  putPortalPatient(platform);
  // This is the open switch that has to survive the refusals below.
  await enter(operator, "patient");
  expect((await enterDhifaf("receptionist")).body).toEqual({ error: "no_seat" });
  expect((await enterDhifaf("patient")).body).toEqual({ error: "no_seat" });
  // Now an account exists but is suspended, which is told apart from having none: the answer
  // changes from no_seat to seat_banned.
  const suspended = putPortalPatient(platform, { clinicId: dhifaf.id });
  platform.store.run("update portalUsers set status = 'suspended' where patientId = ?", suspended);
  expect((await enterDhifaf("patient")).body).toEqual({ error: "seat_banned" });
  const whole = { clinicId: nakhla.id, role: "clinician", minutes: 30 };
  // Each case spoils one field of a valid request. Minutes have to be a number from the allowed
  // set, so 45 and the text "30" both get 400, while an unknown clinic gets 404.
  for (const wrong of [{ minutes: 45 }, { minutes: "30" }, { role: "owner" }, { clinicId: "nowhere" }]) {
    const { status } = await operator("POST", `${api}/switch`, { ...whole, ...wrong });
    expect([wrong, status]).toEqual([wrong, "clinicId" in wrong ? 404 : 400]);
  }
  expect(await get(operator, "status")).toMatchObject({ active: true, role: "patient", clinicId: nakhla.id });
  // The single entry is the first switch; refused ones leave no trace in the trail.
  expect(await trailOf(operator)).toHaveLength(1);
});

test("a seat whose time ran out was left then, however late the switch is closed", async () => {
  const { as, platform } = openClinic();
  putPortalPatient(platform);
  const began = platform.clock.now();
  // A look at a portal is just over then, and nobody has to leave it.
  for (const role of ["clinician", "patient"] as const) {
    await enter(as("operator"), role, { minutes: 30 });
    // Ten hours pass on a switch of 30 minutes before it is closed.
    platform.clock.advance(10 * 60 * 60_000);
    await as("operator")("POST", EXIT);
  }
  const trail: { action: string; at: string }[] = await trailOf(as("operator"));
  const minutes = trail.map(({ action, at }) => [action, Math.floor((Date.parse(at) - began) / 60_000)]);
  // Read from the bottom: the clinician's switch begins at 0 and its exit is dated 30, when the
  // time ran out, not 600, when it was closed. The patient's switch begins at 600 and gets no exit
  // entry.
  expect(minutes).toEqual([
    ["switch", 600],
    ["exit", 30],
    ["switch", 0],
  ]);
});

test("the sign-in service closes a switch too, and that is in the trail once", async () => {
  const { as } = openClinic();
  const operator = as("operator");
  await enter(operator, "clinician");
  const close = () =>
    operator("POST", "/hosted-auth/rpc/superadmin_exit", undefined, { "x-client-key": "tavrin-local" });
  // The calls run in the order of the list, so the first closes the switch and the second finds
  // none open.
  expect([(await close()).body, (await close()).body]).toEqual([{ closed: 1 }, { closed: 0 }]);
  // An exit after that must not add a second entry.
  await operator("POST", EXIT);
  expect((await trailOf(operator)).map(({ action }: { action: string }) => action)).toEqual([
    "exit",
    "switch",
  ]);
});
