/*
 * Tests the seats of a clinic through its HTTP routes: the roster, new colleagues, invitations,
 * password resets, roles, revoking, and coming back. Each test opens a clinic of its own with
 * openSeats, acts as the owner or as an operator, and then looks at what others would notice, such
 * as whether a session still works, who can sign in, what the roster shows and what was logged.
 * Direct writes to the store stand for what no route here does, such as a restored backup. The
 * roster starts with four people, from which the expected lengths follow.
 */
import { expect, test } from "vitest";
import { openClinic, origin, PASSWORD } from "../../clinic-fixture.ts";
import { readOutbox } from "../../core/outbox.ts";
import { changePassword, findAccount } from "../../identity/accounts.ts";
import { hashPassword } from "../../identity/passwords.ts";
import { putBooking, putColleague, putPatient, putVisit } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { EXIT, enter } from "../operator/operator-fixture.ts";

const path = "/api/staff/seats";
/**
 * The e-mail and the name have spaces around them that must be gone in the answer, while the
 * capital letter of the e-mail stays. The digits of the password are Arabic ones, which have to
 * count as digits.
 */
const noor = {
  email: " Noor@clinic.example ",
  password: "Harbour ٣٤",
  role: "receptionist",
  fullName: " Noor Adil ",
};

/**
 * Rate limits are on, so a test that signs in wrongly five times really does meet the pause.
 */
function openSeats() {
  const clinic = openClinic({ rateLimits: true });
  const { ask, as, platform } = clinic;
  const owner = as("owner");
  return {
    ...clinic,
    owner,
    /** The token of a new session; none when the sign-in is refused. */
    signIn: async (email: string, password?: string): Promise<string | undefined> =>
      (await clinic.signIn(email, password)).body.access_token,
    // Asks anew at each call, so tests can compare the state before and after a change.
    roster: async () => (await owner("GET", path)).body,
    /** The status of their next request, with the session of this token. */
    reach: async (token = "") =>
      (await ask("GET", "/api/staff/session", undefined, { authorization: `Bearer ${token}` })).status,
    /** A seat that came back from a backup. */
    putUnlinked: () => {
      const id = crypto.randomUUID();
      // No userId is given, and that is what makes the seat unlinked. The order of 9 leaves a gap
      // on purpose: the roster has to number people without gaps.
      const restored = { clinicId: clinics.nakhla.id, role: "clinician", fullName: "Dr. Ali", seatOrder: 9 };
      platform.store.insert("seats", { ...restored, id });
      return id;
    },
    // In the order in which the entries were written, whatever their time, because the clock of a
    // test may stand still.
    journaled: () =>
      platform.store
        .all<{ action: string }>("select action from activity order by rowid")
        .map((a) => a.action),
  };
}

test("the owner sees who works here, numbered within their role, and who has no sign-in", async () => {
  const { roster, putUnlinked } = openSeats();
  const ali = putUnlinked();
  const common = { isOwner: false, linked: true };
  const { id, fullName, fullNameAr, email } = seats.reception;
  const answer = await roster();
  expect(answer).toMatchObject({
    isOwner: true,
    unlinked: 1,
    own: { id: seats.owner.id, email: seats.owner.email, changesLeft: 1, nextEditableAt: null },
  });
  // The four people of the clinic and Dr. Ali.
  expect(answer.roster).toHaveLength(5);
  expect(answer.roster[0]).toMatchObject({ id: seats.owner.id, isOwner: true, seatOrder: 1 });
  // Dr. Ali is stored with the order 9 but shown as 4, the fourth clinician, while reception is
  // number 1 of another role. An unlinked seat has no e-mail to show.
  expect(answer.roster.slice(3)).toEqual([
    { ...common, id, fullName, fullNameAr, email, role: "receptionist", seatOrder: 1 },
    {
      ...common,
      id: ali,
      fullName: "Dr. Ali",
      fullNameAr: "",
      role: "clinician",
      seatOrder: 4,
      linked: false,
    },
  ]);
});

test("a new colleague can sign in at once, and a lost answer doesn't make them twice", async () => {
  const { owner, roster, signIn, reach, ask, journaled } = openSeats();
  // The clientRef marks the form, so the same form sent again below is recognized as a repeat.
  const made = await owner("POST", path, { ...noor, clientRef: "form" });
  expect(made.body).toMatchObject({
    ...{
      email: "Noor@clinic.example",
      fullName: "Noor Adil",
      role: "receptionist",
      seatOrder: 2,
      linked: true,
    },
  });
  expect((await owner("POST", path, { ...noor, clientRef: "form" })).body).toEqual(made.body);
  expect((await roster()).roster.at(-1)).toEqual(made.body);
  // One entry for two calls: the repeat logs nothing.
  expect(journaled()).toEqual(["staff.seat_create"]);

  const token = await signIn("noor@clinic.example", noor.password);
  // No mail or approval stands between making the seat and the first request with it. The e-mail
  // is typed in small letters here, which has to lead to the same account.
  expect(await reach(token)).toBe(200);
  const session = await ask("GET", "/api/staff/session", undefined, { authorization: `Bearer ${token}` });
  expect(session.body).toMatchObject({ role: "receptionist", isSuperAdmin: false, isContentAdmin: true });
});

// The first address differs from the dentist's in its capitals alone, and the second belongs to
// the owner of another clinic: an address is taken whatever its case and wherever it is used. An
// owner can't be made by naming that role.
test.each([
  [{ email: "DENTIST@clinic.example" }, 409, "email_in_use"],
  [{ email: seats.secondOwner.email }, 409, "email_in_use"],
  [{ email: "noor@clinic" }, 400, "invalid_email"],
  [{ email: "  " }, 400, "bad_request"],
  [{ password: "only letters" }, 400, "weak_password"],
  [{ fullName: "  " }, 400, "bad_request"],
  [{ role: "owner" }, 400, "bad_request"],
])("no seat is made with %j", async (wrong, status, error) => {
  const { owner, roster } = openSeats();
  const before = await roster();
  expect(await owner("POST", path, { ...noor, ...wrong })).toMatchObject({ status, body: { error } });
  // A refusal must leave nothing behind, so the whole roster is compared and not just its length.
  expect(await roster()).toEqual(before);
});

test("a seat without a sign-in gets one by mail, with a link to choose the password", async () => {
  const { owner, putUnlinked, roster, signIn, reach, platform, fetch } = openSeats();
  const id = putUnlinked();
  const [invite, reset] = [`${path}/${id}/invite`, `${path}/${id}/reset-credential`];
  // There is no account yet whose password could be changed, so the reset is refused and the
  // invitation is the way in.
  expect(await owner("POST", reset)).toMatchObject({ status: 409, body: { error: "not_linked" } });
  expect((await owner("POST", invite, { email: seats.dentist.email })).body.error).toBe("email_in_use");
  expect((await owner("POST", invite, { email: "ali@clinic.example" })).body).toEqual({ invite: "sent" });
  // The first invitation has linked the seat at once, before any password was chosen, so a second
  // one is refused even for another address.
  expect((await owner("POST", invite, { email: "ali2@clinic.example" })).body.error).toBe("already_linked");
  expect(await roster()).toMatchObject({ unlinked: 0 });

  const mails = readOutbox(platform);
  // One mail for three invitations: the two that were refused sent none.
  expect(mails.map((mail) => mail.recipient)).toEqual(["ali@clinic.example"]);
  // Takes the link from its path to the end of the text; the origin is put in front again below.
  const link = /hosted-auth\S+$/.exec((mails[0]?.content as { text: string } | undefined)?.text ?? "")?.[0];
  const body = new URLSearchParams({ password: "Lantern 56", again: "Lantern 56" });
  expect((await fetch(new Request(`${origin}/${link}`, { method: "POST", body }))).status).toBe(200);
  expect(await reach(await signIn("ali@clinic.example", "Lantern 56"))).toBe(200);
});

test("an owner who left is followed by somebody in a seat of their own, and old visits stay the former owner's", async () => {
  const { as, operatorAs, platform, signIn, ask, journaled } = openSeats();
  // The visit is made while the first owner is still here, to see at the end whose it is.
  const visitId = putVisit(platform, putPatient(platform), { clinicianId: seats.owner.id });
  await as("owner")("POST", "/api/staff/account/delete", { confirm: true });
  const operator = operatorAs("owner");
  // The seat of the owner who left stays on the roster, still as the owner's but unlinked, so that
  // there is something to invite a successor to.
  expect((await operator("GET", path)).body).toMatchObject({
    unlinked: 1,
    roster: [{ id: seats.owner.id, isOwner: true, linked: false }, {}, {}, {}],
  });
  const invite = `${path}/${seats.owner.id}/invite`;
  expect((await operator("POST", invite, { email: "ali@clinic.example" })).body).toEqual({ invite: "sent" });
  // The operator was working in the former owner's seat. The successor gets a new one, so the seat
  // that the operator had entered can't be used any more.
  expect(await operator("GET", path)).toMatchObject({ status: 409, body: { error: "switch_invalid" } });

  const account = findAccount(platform, "ali@clinic.example");
  // Sets the password directly, since the way through the mailed link has a test of its own.
  changePassword(platform, account?.id ?? "", await hashPassword("Lantern 56"));
  const authorization = `Bearer ${await signIn("ali@clinic.example", "Lantern 56")}`;
  const session = (await ask("GET", "/api/staff/session", undefined, { authorization })).body;
  expect(session).toMatchObject({
    isSuperAdmin: true,
    role: "clinician",
    clinician: { fullName: "Clinic owner" },
  });
  const { roster, unlinked } = (await ask("GET", path, undefined, { authorization })).body;
  // Still four people, as the successor's seat takes the place of the former one in the roster and
  // doesn't come on top of it.
  expect([roster.length, unlinked, roster[0].id]).toEqual([4, 0, session.clinician.id]);
  expect(session.clinician.id).not.toBe(seats.owner.id);
  // This is why the successor has a seat of their own: in the old one, the former owner's visits
  // would become theirs.
  expect(platform.store.get("select clinicianId from visits where id = ?", visitId)).toEqual({
    clinicianId: seats.owner.id,
  });
  // The owner who deleted their account is logged as a revoked seat, before the invitation.
  expect(journaled()).toEqual(["staff.seat_revoke", "staff.seat_invite"]);
});

test("when an owner's successor was invited by a wrong e-mail, the operator invites them again", async () => {
  const { as, owner: former, platform, fetch } = openSeats();
  await former("POST", "/api/staff/account/delete", { confirm: true });
  const operator = as("operator");
  // Enters and leaves the clinic for each invitation, because inviting an owner replaces the seat.
  // The id is therefore read from the roster each time and not kept from the last round.
  const inviteOwner = async (email: string) => {
    await enter(operator, "sub_admin");
    const [owner] = (await operator("GET", path)).body.roster;
    const invited = await operator("POST", `${path}/${owner.id}/invite`, { email });
    await operator("POST", EXIT);
    return invited.body;
  };
  // The first address has a typing mistake, the second is the one that was meant.
  for (const email of ["ail@clinic.example", "ali@clinic.example"]) {
    expect(await inviteOwner(email)).toEqual({ invite: "sent" });
  }
  const choose = ({ content }: { content: unknown }) => {
    const link = /hosted-auth\S+$/.exec((content as { text: string }).text)?.[0];
    const body = new URLSearchParams({ password: "Lantern 56", again: "Lantern 56" });
    return fetch(new Request(`${origin}/${link}`, { method: "POST", body }));
  };
  // Both mailed links are tried, the one to the wrong address too. The second invitation has made
  // the first link useless, so whoever got that mail can't become the owner.
  const answers = await Promise.all(readOutbox(platform).map(choose));
  expect(answers.map(({ status }) => status)).toEqual([410, 200]);
  // Now somebody owns the clinic.
  expect(await inviteOwner("else@clinic.example")).toEqual({ error: "already_linked" });
});

test("after a restore, people can have the e-mail that they had before", async () => {
  const { as, owner, platform, signIn, roster } = openSeats();
  const dentist = as("dentist");
  // A restored seat has lost its link, while the account with this e-mail still exists. The
  // invitation must not call the address taken because of that leftover.
  platform.store.update("seats", seats.dentist.id, { userId: null });
  const { email, id } = seats.dentist;
  expect((await owner("POST", `${path}/${id}/invite`, { email })).body).toEqual({ invite: "sent" });
  expect((await roster()).roster[1]).toMatchObject({ id, linked: true, email });
  // The account from before is gone.
  expect((await dentist("GET", "/api/staff/session")).status).toBe(401);
  // The old password went with the old account; a new one has to be chosen through the mail.
  expect(await signIn(email)).toBeUndefined();
});

test("a new password works at once and ends the old sessions, but not the owner's own", async () => {
  const { as, owner, signIn, reach, platform } = openSeats();
  const dentist = as("dentist");
  await dentist("POST", "/api/staff/password-requests", { newPassword: "Another 1" });
  // Five wrong tries pause the sign-in for this address. The reset has to lift that, or the new
  // password below would be refused as well.
  for (let guess = 0; guess < 5; guess++) await signIn(seats.dentist.email, "wrong");

  const { password } = (await owner("POST", `${path}/${seats.dentist.id}/reset-credential`)).body;
  expect((await dentist("GET", "/api/staff/session")).status).toBe(401);
  expect(await reach(await signIn(seats.dentist.email, password))).toBe(200);
  // Without a second argument this signs in with the password that everybody has at the start,
  // here the one just replaced.
  expect(await signIn(seats.dentist.email)).toBeUndefined();
  // A late approval must not bring back the requested password.
  expect(platform.store.all("select passwordHash from passwordRequests")).toEqual([{ passwordHash: null }]);

  // A second session of the same owner, as if on another device.
  const elsewhere = as("owner");
  const resetOwn = `${path}/${seats.owner.id}/reset-credential`;
  // For their own account, owners have to give the present password, which the reset for the
  // dentist above didn't need.
  const own = (await owner("POST", resetOwn, { currentPassword: PASSWORD })).body;
  // The reset keeps the session that asked for it and ends the owner's others, so they can read
  // the new password and go on working.
  expect((await owner("GET", path)).status).toBe(200);
  expect((await elsewhere("GET", path)).status).toBe(401);
  expect(await reach(await signIn(seats.owner.email, own.password))).toBe(200);
});

test.each([true, false])(
  "a role changed by mistake and back leaves website editing %j",
  async (isContentAdmin) => {
    const { as, owner, journaled, platform } = openSeats();
    // Runs with the right given and not given, so a role change that set it to a fixed value would
    // fail in one of the two.
    platform.store.update("seats", seats.reception.id, { isContentAdmin });
    const reassign = (role: string) =>
      owner("PATCH", `${path}/${seats.reception.id}`, { action: "reassign", role });
    const session = async () => (await as("reception")("GET", "/api/staff/session")).body;
    // The second call asks for the role that the person already has. It succeeds, but the log
    // below has a single entry.
    for (let i = 0; i < 2; i++) expect((await reassign("clinician")).status).toBe(200);
    expect(await session()).toMatchObject({ role: "clinician", isContentAdmin });
    // Ownership can't be handed over as a role.
    expect((await reassign("owner")).status).toBe(400);
    expect(journaled()).toEqual(["staff.role_change"]);
    await reassign("receptionist");
    expect(await session()).toMatchObject({ role: "receptionist", isContentAdmin });
  },
);

test("a new colleague hears of what happens from now on, and not of all that ever did", async () => {
  const { as, ask, owner, signIn, platform } = openSeats();
  const tell = (body: string) => as("dentist")("POST", "/api/staff/comms", { audience: "everyone", body });
  await tell("before");
  // Puts the first message clearly before the moment at which the seat is made. The second is sent
  // without moving the clock, right after it.
  platform.clock.advance(1000);
  await owner("POST", path, noor);
  await tell("after");
  // The first sign-in comes after both messages. The new colleague still sees the second, so what
  // counts is when the seat was made and not when they first came.
  const authorization = `Bearer ${await signIn(noor.email, noor.password)}`;
  const alerts = async (headers = {}) =>
    (await ask("GET", "/api/staff/notifications", undefined, headers)).body.map(
      (a: { body: string }) => a.body,
    );
  expect(await alerts({ authorization })).toEqual(["after"]);
  // The owner was here all along and sees both, which shows that the first message did arrive.
  expect((await owner("GET", "/api/staff/notifications")).body).toHaveLength(2);
});

test("a revoked person is out at once, and may come back with the same e-mail", async () => {
  const { as, ask, owner, roster, signIn, reach, journaled } = openSeats();
  const reception = as("reception");
  // Leaves a waiting request and an alert to the owner, both of which lose their sense once the
  // person is revoked.
  await reception("POST", "/api/staff/password-requests", { newPassword: "Another 1" });
  const revoke = () => owner("PATCH", `${path}/${seats.reception.id}`, { action: "revoke" });
  // Revoking twice succeeds twice but is logged once, as the last line of the test shows.
  for (let i = 0; i < 2; i++) expect((await revoke()).status).toBe(200);
  expect((await reception("GET", "/api/staff/session")).status).toBe(401);
  // They try again and again, until the sign-in pauses.
  for (let i = 0; i < 5; i++) expect(await signIn(seats.reception.email)).toBeUndefined();
  // The alert about the password request is closed, as nobody is left for whom it could be
  // decided.
  expect((await owner("GET", "/api/staff/notifications")).body).toEqual([]);
  expect((await roster()).roster).toHaveLength(3);

  // Asks for a reset link while nobody has this address, which must not get in the way of giving
  // it out again.
  await ask("POST", "/api/auth/reset-request", { email: seats.reception.email });
  // No `former` is sent, so the person gets a new seat. They are number 1 again, because the
  // revoked receptionist no longer counts.
  const back = await owner("POST", path, { ...noor, email: seats.reception.email });
  expect(back.body).toMatchObject({ email: seats.reception.email, seatOrder: 1 });
  expect(back.body.id).not.toBe(seats.reception.id);
  // The five refused tries above were counted for this address. They must not lock out the account
  // that is made for it now.
  expect(await reach(await signIn(seats.reception.email, noor.password))).toBe(200);
  expect(await signIn(seats.reception.email)).toBeUndefined();
  expect(journaled()).toEqual(["staff.password_request", "staff.seat_revoke", "staff.seat_create"]);
});

test("who comes back has their old seat, and a new colleague's rights", async () => {
  const { as, ask, owner, roster, signIn, platform } = openSeats();
  const { id, email } = seats.secure;
  const notesPath = `/api/staff/patients/${putPatient(platform)}/annotations`;
  // Written from the seat that is about to be revoked, to see whether the same person can read it
  // after coming back.
  expect((await as("secure")("POST", notesPath, { body: "private" })).status).toBe(200);
  // Rights that a new clinician doesn't get by default, so their absence at the end shows that
  // they were taken away.
  platform.store.update("seats", id, { isContentAdmin: true, isStudioContentAdmin: true });
  await owner("PATCH", `${path}/${id}`, { action: "revoke" });
  const hayder = { ...noor, email, fullName: "حيدر", role: "clinician", clientRef: "form" };
  // With "ask" the server makes nothing when it finds a likely former colleague, but answers with
  // the candidates, among which the owner chooses.
  const asked = await owner("POST", path, { ...hayder, former: "ask" });
  const former = {
    id,
    fullName: seats.secure.fullName,
    fullNameAr: seats.secure.fullNameAr,
    role: "clinician",
  };
  expect(asked).toMatchObject({ status: 409, body: { error: "former_colleague" } });
  expect(asked.body.former).toEqual([{ ...former, leftAt: expect.stringMatching(/^2025-03-09T08/) }]);
  expect((await roster()).roster).toHaveLength(3);

  // The form keeps its clientRef from the question above. The refusal there must not count as its
  // answer, and the second round here must not make or change anything more.
  for (let i = 0; i < 2; i++) {
    // The seat keeps its old names: the one typed into the form just now isn't taken over. The
    // e-mail is the one from the form.
    expect((await owner("POST", path, { ...hayder, former: id })).body).toMatchObject({ ...former, email });
  }
  expect((await roster()).roster).toHaveLength(4);
  const authorization = `Bearer ${await signIn(email, noor.password)}`;
  const session = (await ask("GET", "/api/staff/session", undefined, { authorization })).body;
  // The seat had both rights before it was revoked. Coming back starts without them, so the owner
  // has to give them again.
  expect(session).toMatchObject({ isContentAdmin: false, isStudioContentAdmin: false, clinician: { id } });
  // The note hangs on the seat and not on the account, so it is readable again with the new
  // account.
  expect((await ask("GET", notesPath, undefined, { authorization })).body).toMatchObject([
    { body: "private" },
  ]);
});

// Either the address or the name is enough for the question. "Dr." in front of a name doesn't make
// it another one.
test.each([
  ["their address with another name", { email: seats.reception.email, fullName: "Huda Salim" }, true],
  ["their name with another address", { fullName: `Dr. ${seats.reception.fullName}` }, true],
  ["neither", {}, false],
])("the owner is asked about a former colleague when somebody new has %s", async (_, like, isAsked) => {
  const { owner, roster, platform } = openSeats();
  await owner("PATCH", `${path}/${seats.reception.id}`, { action: "revoke" });
  const asked = await owner("POST", path, { ...noor, ...like, former: "ask" });
  expect(asked.status).toBe(isAsked ? 409 : 200);
  // Pages of earlier versions don't know the question.
  if (isAsked) expect((await owner("POST", path, { ...noor, ...like })).status).toBe(200);
  // Whether or not the question came up, a request that names no former seat makes a new one, and
  // the old one stays archived.
  expect((await roster()).roster.at(-1).id).not.toBe(seats.reception.id);
  expect(platform.store.get("select archivedAt from seats where id = ?", seats.reception.id)).not.toEqual({
    archivedAt: null,
  });
});

test("the address of somebody who has deleted their account isn't kept", async () => {
  const { as, owner } = openSeats();
  await as("reception")("POST", "/api/staff/account/delete", { confirm: true });
  const asked = { ...noor, email: seats.reception.email, former: "ask" };
  // After a revocation the same address leads to the question and a 409. Here the person deleted
  // the account themselves, so nothing links the address to their old seat.
  expect((await owner("POST", path, asked)).status).toBe(200);
});

test("a former owner comes back as a colleague, and nobody gets a seat in which somebody works", async () => {
  const { owner, platform, ask, signIn } = openSeats();
  const [{ id }, archivedAt] = [seats.secure, platform.clock.iso()];
  // Makes an archived seat that once belonged to an owner. Its mark as the owner's is still set
  // when the person comes back.
  platform.store.update("seats", id, { isOwner: true, archivedAt });
  const back = { ...noor, fullName: seats.secure.fullName };
  // The dentist still works here, so their seat isn't a former one. It is answered like a seat
  // that doesn't exist.
  expect((await owner("POST", path, { ...back, former: seats.dentist.id })).status).toBe(404);
  expect((await owner("POST", path, { ...back, former: id })).status).toBe(200);
  const authorization = `Bearer ${await signIn(noor.email, noor.password)}`;
  // The role comes from the form, and the mark as owner is taken off the old seat: otherwise the
  // clinic would have a second owner.
  expect((await ask("GET", "/api/staff/session", undefined, { authorization })).body).toMatchObject({
    ...{ isSuperAdmin: false, role: "receptionist", clinician: { id } },
  });
});

test("the owner learns how many coming visits somebody has, and whether the site shows them", async () => {
  const { owner, platform, as } = openSeats();
  const clinicianId = seats.dentist.id;
  // The given fields come last, so they override the clinician and the status. A negative number
  // of days puts the visit in the past.
  const put = (days: number, fields = {}) =>
    putBooking(platform, {
      slotStart: new Date(platform.clock.now() + days * 86_400_000).toISOString(),
      ...{ assignedClinicianId: clinicianId, status: "booked", ...fields },
    });
  // Two of the five count: the booked one tomorrow and the requested one in two days. Yesterday's,
  // the canceled one and the one of another clinician don't.
  put(1);
  put(2, { status: "requested" });
  put(-1);
  put(3, { status: "canceled" });
  put(4, { assignedClinicianId: seats.secure.id });
  const asked = `${path}/${clinicianId}/coming-visits`;
  // The other clinician's entry on the site must not make the dentist appear there.
  putColleague(platform, { staffId: seats.secure.id });
  // An entry that isn't published doesn't show the person on the site, so the first answer is
  // false and the one after publishing is true.
  const place = putColleague(platform, { staffId: clinicianId, published: false });
  expect((await owner("GET", asked)).body).toEqual({ visits: 2, isOnSite: false });
  platform.store.update("siteTeam", place, { published: true });
  expect((await owner("GET", asked)).body).toEqual({ visits: 2, isOnSite: true });
  // The dentist may not ask even about their own visits.
  expect((await as("dentist")("GET", asked)).status).toBe(403);
});

test("nobody else can do this, not to the owner, nor at another clinic", async () => {
  const { as, owner } = openSeats();
  const revoke = { action: "revoke" };
  const ofDentist = `${path}/${seats.dentist.id}`;
  // The requests run one after another, and the order of the statuses is that of the calls:
  // roster, invitation, password, revoking.
  const statuses = async (person: ReturnType<typeof as>) => [
    (await person("GET", path)).status,
    (await person("POST", `${ofDentist}/invite`, { email: "me@clinic.example" })).status,
    (await person("POST", `${ofDentist}/reset-credential`)).status,
    (await person("PATCH", ofDentist, revoke)).status,
  ];
  for (const person of ["dentist", "reception"] as const)
    expect(await statuses(as(person))).toEqual([403, 403, 403, 403]);
  // This owner passes the check of who may do it and sees their own clinic's roster. The dentist's
  // seat is looked up within that clinic and isn't found.
  expect(await statuses(as("secondOwner"))).toEqual([200, 404, 404, 404]);
  for (const change of [revoke, { action: "reassign", role: "receptionist" }]) {
    // Owners can neither revoke nor reassign themselves, or the clinic would be left without one.
    expect((await owner("PATCH", `${path}/${seats.owner.id}`, change)).status).toBe(409);
  }
});

test("an operator in the owner's seat can do the same except choose colleagues' passwords, and the log says who it was", async () => {
  const { operatorAs, putUnlinked, platform, roster } = openSeats();
  const operator = operatorAs("owner");
  // `own` describes the account of whoever is signed in as the owner, and an operator has no such
  // account here.
  expect((await operator("GET", path)).body.own).toBeUndefined();
  const invited = await operator("POST", `${path}/${putUnlinked()}/invite`, { email: "ali@clinic.example" });
  // Refused because the answer would show the operator a password with which they could sign in as
  // the dentist.
  const reset = await operator("POST", `${path}/${seats.dentist.id}/reset-credential`);
  // Their second factor goes with their account.
  const revoked = await operator("PATCH", `${path}/${seats.secure.id}`, { action: "revoke" });
  expect([invited.status, reset.status, revoked.status]).toEqual([200, 403, 200]);
  const back = { ...noor, fullName: seats.secure.fullName, former: seats.secure.id };
  // Making a seat includes choosing its password, so bringing a colleague back this way is refused
  // for the same reason as the reset.
  expect(await operator("POST", path, back)).toMatchObject({ status: 403, body: { error: "only_owner" } });
  // Four people and Dr. Ali, less the one who was revoked. The refused return added nobody.
  expect((await roster()).roster).toHaveLength(4);
  const log = platform.store.all("select action, impersonatedByEmail as by from activity order by rowid");
  // The refused calls leave no entry. The others name the operator and not just the owner in whose
  // seat they worked.
  expect(log).toEqual(
    ["staff.seat_invite", "staff.seat_revoke"].map((action) => ({
      action,
      by: seats.operator.email,
    })),
  );
});

test("no password is kept as somebody typed or drew it", async () => {
  const { owner, platform, putUnlinked } = openSeats();
  // The clientRef is sent on purpose: a form that can be repeated is one more way in which its
  // password might end up in the store.
  const made = await owner("POST", path, { ...noor, clientRef: "form" });
  const reset = await owner("POST", `${path}/${made.body.id}/reset-credential`);
  await owner("POST", `${path}/${putUnlinked()}/invite`, { email: "ali@clinic.example" });
  // The names come from the database itself, so a table that is added later is searched too.
  const tables = platform.store.all<{ name: string }>("select name from sqlite_master where type = 'table'");
  const kept = JSON.stringify(tables.map(({ name }) => platform.store.all(`select * from "${name}"`)));
  // Shows that the search covers real content. Without this, an empty dump would pass the checks
  // below.
  expect(kept).toContain("ali@clinic.example");
  for (const password of [noor.password, reset.body.password]) expect(kept).not.toContain(password);
});
