/*
 * Runs the deletion of a staff account through the routes and checks what it leaves behind: closed
 * sessions, alerts to the colleagues, a line in the activity, and patients who stay with the
 * clinic. Each test opens a clinic of its own and acts as the people seeded there, sometimes with
 * records put straight into its store. Several tests read the same thing before and after the
 * deletion, so that the difference can come from nothing else. The last ones check requests that
 * must delete nothing.
 */
import { expect, test } from "vitest";
import { openClinic, type Person } from "../../clinic-fixture.ts";
import { putBooking, putColleague, putPatient, putService } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";

const path = "/api/staff/account/delete";

/**
 * Adds two readers to the clinic: a person's alerts, fetched through the route as that person, and
 * the newest row of the activity, taken straight from the store.
 */
function openAccounts() {
  const clinic = openClinic();
  return {
    ...clinic,
    alerts: async (person: Person) => (await clinic.as(person)("GET", "/api/staff/notifications")).body,
    lastActivity: () => clinic.platform.store.all("select * from activity order by rowid").at(-1),
  };
}

test("who deletes their account can't sign in any more, and the owner reads why they left", async () => {
  const { as, signIn, alerts, lastActivity } = openAccounts();
  const { id, email, fullName } = seats.dentist;
  // Two sessions of the same person, as on two devices. The deletion is sent from the first and
  // has to end both.
  const [here, elsewhere] = [as("dentist"), as("dentist")];
  // Signing in works beforehand, so the refusal after the deletion isn't due to the address or the
  // fixture.
  expect((await signIn(email)).status).toBe(200);
  const patient = { fullName: "Huda Salim", sex: "female", mobilePhone: "07701234567" };
  expect((await here("POST", "/api/staff/patients", patient)).status).toBe(200);
  // Leaves an open request with the owner, which has to be gone once the dentist has left.
  await here("POST", "/api/staff/password-requests", { newPassword: "Another 1" });
  expect(await alerts("owner")).toMatchObject([{ type: "password" }]);

  // The spaces around the reason are deliberate: the pattern below ends right after "Basra", so
  // they must have been trimmed.
  expect((await here("POST", path, { confirm: true, reason: " Moving to Basra " })).status).toBe(200);
  for (const device of [here, elsewhere])
    expect((await device("GET", "/api/staff/session")).status).toBe(401);
  expect((await signIn(email)).status).toBe(400);

  const owner = as("owner");
  // `toMatchObject` compares the length of an array too. One alert is left, so the password
  // request from before is no longer listed.
  expect(await alerts("owner")).toMatchObject([
    {
      type: "change",
      toStaffId: seats.owner.id,
      body: expect.stringMatching(`${fullName} .* Moving to Basra$`),
    },
  ]);
  const team = (await owner("GET", "/api/staff/staff")).body;
  expect(team.map((member: { id: string }) => member.id)).not.toContain(id);
  expect((await owner("GET", "/api/staff/patients")).body).toMatchObject([patient]);
  // Who left is both the actor and the subject of the entry.
  expect(lastActivity()).toMatchObject({
    action: "staff.seat_revoke",
    actorId: id,
    entityId: id,
  });
});

test("when the owner leaves, the colleagues hear of it and go on working", async () => {
  const { as, alerts } = openAccounts();
  // Sent without a reason, which is optional.
  expect((await as("owner")("POST", path, { confirm: true })).status).toBe(200);
  for (const person of ["dentist", "reception"] as const) {
    expect(await alerts(person)).toMatchObject([{ type: "change", ref: seats.owner.id }]);
  }
  // This alerts whoever is responsible for the clinic now.
  const request = await as("reception")("POST", "/api/staff/password-requests", { newPassword: "Another 1" });
  // With the owner gone, the request must still find somebody to go to and not fail.
  expect(request.body).toEqual({ ok: true });
});

test("nobody can book an owner who has left, and no time is free because of them", async () => {
  const { as, ask, operatorAs, platform } = openClinic();
  // This is 11:00 on the clinic's clock, three hours ahead of UTC, and the time that `read` looks
  // up in both lists.
  const slotStart = "2025-03-10T08:00:00.000Z";
  // With these two booked, the owner is the one person still free at that time. It is open before
  // the owner leaves and has to be taken afterwards.
  for (const { id } of [seats.dentist, seats.secure])
    putBooking(platform, { slotStart, assignedClinicianId: id });
  const teamId = putColleague(platform, { staffId: seats.owner.id });
  const reception = as("reception");
  // Reads the staff's side and the public site's side together, since both have to agree on who
  // can be booked.
  const read = async () => {
    const staff = (await reception("GET", "/api/staff/staff")).body;
    const { hours } = (await reception("GET", "/api/staff/slots?dayOffset=1&minutes=30")).body;
    const [day] = (await ask("GET", "/api/site/slots?dayOffset=1&minutes=30")).body;
    const { members } = (await ask("GET", "/api/site/team")).body;
    return {
      staff: staff.map(({ id }: { id: string }) => id),
      takenForStaff: hours.find(({ time }: { time: string }) => time === "11:00").quarters[0].taken,
      takenOnSite: day.quarters.find(({ t }: { t: string }) => t === "11:00").taken,
      isBookable: members[0].bookable,
    };
  };
  expect(await read()).toMatchObject({ takenForStaff: false, takenOnSite: false, isBookable: true });
  await as("owner")("POST", path, { confirm: true });
  // The owner's entry is still on the site's team page, but can't be booked there.
  expect(await read()).toEqual({
    staff: [seats.dentist.id, seats.secure.id, seats.reception.id],
    takenForStaff: true,
    takenOnSite: true,
    isBookable: false,
  });
  // The operator in this seat sees the times of the whole clinic.
  const ownTimes = `/api/staff/slots?dayOffset=1&minutes=30&clinician=${seats.owner.id}`;
  // The owner's seat is named as the filter, yet none is applied.
  expect((await operatorAs("owner")("GET", ownTimes)).body.teamFilter).toBeNull();

  const visit = { name: "Sara Ali", mobilePhone: "07701234567", sex: "female", chiefComplaint: "Pain" };
  const byStaff = { ...visit, duration: "30", slotStart, slotMinutes: 30, visitIntent: "follow_up" };
  // The owner has no booking at this time, so the refusal has to be about the person, as its
  // detail says.
  const toOwner = { ...byStaff, patientId: null, assignedClinicianId: seats.owner.id };
  expect((await reception("POST", "/api/staff/reservations", toOwner)).body.detail).toBe(
    "assignedClinicianId",
  );
  // Asks for 12:00 and not for 11:00, which is full by now, so that the refusal is about the team
  // member and not the time.
  const online = { ...visit, serviceId: putService(platform), teamId, dateKey: "2025-03-10", time: "12:00" };
  expect((await ask("POST", "/api/site/booking", online)).body.detail).toBe("team");
});

test("a colleague sees the patients of an owner who has left", async () => {
  const { as, alerts, platform } = openAccounts();
  putPatient(platform);
  // Assigned while the owner is still there; the deletion comes between the booking and the
  // patient's arrival.
  const id = putBooking(platform, { assignedClinicianId: seats.owner.id });
  await as("owner")("POST", path, { confirm: true });
  const arrived = await as("reception")("POST", `/api/staff/reservations/${id}/arrive`);
  // The visit goes to the dentist although the booking named the owner, and the dentist is
  // alerted. That alert is read by its place, because the one about the owner's leaving is in the
  // list too.
  expect(arrived.body.visit.clinicianId).toBe(seats.dentist.id);
  expect((await alerts("dentist"))[0]).toMatchObject({ type: "arrived", ref: id });
});

// The confirmation has to be `true` itself: a missing one, `false` and the word "yes" are refused.
// The last body is confirmed, but its reason of 501 characters is too long.
test.each([{}, { confirm: false }, { confirm: "yes" }, { confirm: true, reason: "x".repeat(501) }])(
  "a request with wrong fields deletes nothing (%#)",
  async (body) => {
    const { as } = openAccounts();
    const dentist = as("dentist");
    expect((await dentist("POST", path, body)).status).toBe(400);
    // The session still works, so the refusal came before anything was deleted.
    expect((await dentist("GET", "/api/staff/session")).status).toBe(200);
  },
);

// The operator gets a 403 for the request that the dentist could make, and the dentist's own
// session goes on.
test("an operator in somebody's seat can't delete an account", async () => {
  const { as, operatorAs } = openAccounts();
  expect((await operatorAs("dentist")("POST", path, { confirm: true })).status).toBe(403);
  expect((await as("dentist")("GET", "/api/staff/session")).status).toBe(200);
});
