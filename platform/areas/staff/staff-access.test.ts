/*
 * Sends requests to a clinic opened afresh in each test and checks who is let in, which seat they
 * act from and what they are refused. The tests first cover how a request proves its sender, then
 * what a seat's rights and clinic let that person see. The last ones follow an operator, who
 * borrows a seat through a switch that has to be closed explicitly. Some tests edit the store or
 * move the clock between requests, so the order of steps within a test matters.
 */
import { expect, test } from "vitest";
import type { HostedSession } from "../../../src/data/records/hosted-account.ts";
import { openClinic, origin } from "../../clinic-fixture.ts";
import { startSession } from "../../hosted-auth/sessions.ts";
import { clinics, seats } from "../../seed/people.ts";
import { enter } from "../operator/operator-fixture.ts";

/** The session's cookies as the sign-in pages write them: in parts, here in another order and among others. */
function cookies(session: HostedSession): string {
  // The text is cut at 300 characters into parts numbered 0 and 1. Because they are sent as 1 and
  // then 0, a reader that joined them in the order of arrival would get broken JSON.
  const text = Buffer.from(JSON.stringify(session)).toString("base64url");
  const parts = [text.slice(0, 300), text.slice(300)].map((part, i) => `hosted-auth-token.${i}=${part}`);
  return ["tvr_lang=ar", ...parts.reverse()].join("; ");
}

test("a request is signed in by a bearer token or by session cookies, which count only from known pages", async () => {
  const { ask, session } = openClinic({ pageOrigins: ["https://app.example"] });
  const cookie = cookies(session("dentist"));
  // The cookie belongs to the dentist and the token to the reception, so the name in the answer
  // tells which of the two was used.
  const authorization = `Bearer ${session("reception").access_token}`;
  const foreign = { origin: "https://elsewhere.example" };

  // Each row holds the method, the headers, the expected status, and the expected error code or
  // name. A bad bearer token gives 401 even beside a good cookie, so there is no falling back. A
  // foreign origin stops only a POST that rests on the cookie: with a bearer token the same POST
  // passes, and so does a GET with the cookie.
  const cases: [string, Record<string, string>, number, string][] = [
    ["GET", {}, 401, "unauthorized"],
    ["GET", { authorization: "Bearer nonsense", cookie }, 401, "unauthorized"],
    ["GET", { cookie: "hosted-auth-token=nonsense" }, 401, "unauthorized"],
    ["GET", { cookie }, 200, seats.dentist.fullName],
    ["GET", { authorization, cookie }, 200, seats.reception.fullName],
    ["POST", { cookie }, 200, ""],
    ["POST", { cookie, origin }, 200, ""],
    ["POST", { cookie, origin: "https://app.example" }, 200, ""],
    ["POST", { cookie, ...foreign }, 403, "foreign_origin"],
    ["POST", { cookie, origin: "null" }, 403, "foreign_origin"],
    ["POST", { authorization, cookie, ...foreign }, 200, ""],
    ["GET", { cookie, ...foreign }, 200, seats.dentist.fullName],
  ];
  for (const [method, headers, status, told] of cases) {
    const path = method === "GET" ? "/api/staff/session" : "/api/staff/consent";
    const answer = await ask(method, path, undefined, headers);
    // An error code comes first, then the name from the session. A successful consent has neither,
    // hence the empty strings in the POST rows.
    const says = answer.body.error ?? answer.body.clinician?.fullName ?? "";
    // The method and headers stand on both sides only so that a failure shows which row it was.
    expect([method, headers, answer.status, says]).toEqual([method, headers, status, told]);
  }
});

test("a page counts as the server's own under an IP address or the server's names, not under any other domain", async () => {
  const { ask, session } = openClinic({ host: "clinic.example" });
  const cookie = cookies(session("dentist"));
  for (const [page, status] of [
    ["http://localhost:4310", 200],
    ["http://192.168.1.5:4310", 200],
    ["http://[fe80::5]:4310", 200],
    ["http://clinic.example:4310", 200],
    // Somebody else's domain, pointed at this machine. The request then has the same host, too.
    ["http://elsewhere.example:4310", 403],
  ] as const) {
    // The page serves as both the address and the origin, so the two agree in every row. Merely
    // comparing them would let the last row through; the host name itself has to be known.
    const answer = await ask("POST", `${page}/api/staff/consent`, undefined, { cookie, origin: page });
    expect([page, answer.status]).toEqual([page, status]);
  }
});

test("an account with a second factor is let in once the session has passed it", async () => {
  const { platform, ask, as } = openClinic();
  // "aal1" marks a session that has not passed the second factor. It can't read the staff session,
  // yet it may still close an operator's switch.
  const { access_token } = startSession(platform, seats.secure.userId, "aal1");
  const headers = { authorization: `Bearer ${access_token}` };
  expect((await ask("GET", "/api/staff/session", undefined, headers)).status).toBe(401);
  expect((await ask("POST", "/api/staff/superadmin/exit", undefined, headers)).status).toBe(200);
  expect((await as("secure")("GET", "/api/staff/session")).status).toBe(200);
});

test("staff see their own clinic, with their own rights", async () => {
  const { as, platform } = openClinic();
  // Any text archives a seat, since an active one is recognised by `archivedAt` being null. The
  // dentist must therefore be missing from the lists below.
  platform.store.run("update seats set archivedAt = 'long ago' where id = ?", seats.dentist.id);
  const rights = {
    isSuperAdmin: false,
    isContentAdmin: false,
    isStudioContentAdmin: false,
    isPlatformSuper: false,
  };
  // The spread of `rights` has to come before the exceptions, because later keys win. The owner's
  // two true flags would otherwise be reset to false.
  const sessions = [
    ["owner", { role: "clinician", ...rights, isSuperAdmin: true, isContentAdmin: true }],
    ["secure", { role: "clinician", ...rights }],
    ["reception", { role: "receptionist", ...rights, isContentAdmin: true }],
  ] as const;
  for (const [person, session] of sessions) {
    expect((await as(person)("GET", "/api/staff/session")).body).toMatchObject(session);
    const staff = (await as(person)("GET", "/api/staff/staff")).body;
    // The ids are compared in order, and everyone gets the same three, the receptionist included.
    expect(staff.map((member: { id: string }) => member.id)).toEqual(
      [seats.owner, seats.secure, seats.reception].map((seat) => seat.id),
    );
  }
});

test("the session names the public site in full, at the address that was asked", async () => {
  const { as } = openClinic();
  // A full address replaces the fixture's usual one, and the expected `siteUrl` is that same
  // origin followed by /site.
  const { body } = await as("dentist")("GET", "https://tavrin.example/api/staff/session");
  expect(body.siteUrl).toBe("https://tavrin.example/site");
  expect(body).not.toHaveProperty("hostIsTenant");
});

test("without an active seat no data is shown, but the operator's switch can still be read and closed", async () => {
  const { as, platform } = openClinic();
  const dentist = as("dentist");
  platform.store.run("update seats set archivedAt = 'now' where id = ?", seats.dentist.id);
  expect(await dentist("GET", "/api/staff/session")).toMatchObject({
    status: 403,
    body: { error: "no_staff_profile" },
  });
  expect((await dentist("GET", "/api/staff/superadmin/status")).body).toEqual({ ok: true, active: false });
  // Closing succeeds even though no switch is open.
  expect((await dentist("POST", "/api/staff/superadmin/exit")).status).toBe(200);
});

test("an operator's page of a clinic that they have left since gets nothing of another one, and writes nothing there", async () => {
  const { as, platform, operatorAs } = openClinic();
  const operator = operatorAs("dentist");
  const page = `comms?clinicId=${seats.dentist.clinicId}`;
  const write = (who = operator) =>
    who("POST", `/api/staff/${page}`, { audience: "everyone", body: "Hello" });
  // The count covers the whole table, not one clinic, so a message that landed in the wrong clinic
  // would show up too.
  const messages = () => platform.store.all("select 1 from comms where body = 'Hello'").length;
  expect((await write()).status).toBe(200);
  expect(messages()).toBe(1);

  // From here on the operator is no longer in the clinic that the page's address names, and that
  // mismatch is what gives 409 for reading and writing alike.
  await operator("POST", "/api/staff/superadmin/exit");
  const refused = { status: 409, body: { error: "switch_invalid" } };
  expect(await write()).toMatchObject(refused);
  expect(await operator("GET", `/api/staff/${page}`)).toMatchObject(refused);
  // They may not do this where they are now, but that must not throw away what waits for the clinic they left.
  await enter(operator, "receptionist", { clinicId: clinics.nakhla.id });
  // The operator now sits in one clinic as a receptionist while this address names another. The
  // route is for owners only, so getting `switch_invalid` shows that the clinic is compared before
  // the rights.
  const owners = `/api/staff/seats/${seats.dentist.id}?clinicId=${clinics.dhifaf.id}`;
  expect(await operator("PATCH", owners, { isContentAdmin: true })).toMatchObject(refused);
  expect(messages()).toBe(1);
  // The same address works for somebody who is not an operator, so the refusals above don't come
  // from the address itself.
  expect((await write(as("secondOwner"))).status).toBe(200);
});

test.each(["runs out", "loses its seat"])(
  "the operator sits in a clinic's seat until the switch %s",
  async (end) => {
    const { as, platform } = openClinic();
    const { store, clock } = platform;
    const operator = as("operator");
    await enter(operator, "clinician", { minutes: 30 });
    // Kept in a variable because the same status is expected again after the switch has ended. The
    // pattern fixes the minute and leaves the seconds open.
    const status = {
      active: true,
      seatName: seats.dentist.fullName,
      role: "clinician",
      clinicName: "Nakhla Dental Clinic",
      // Half an hour after the clock of the tests began.
      expiresAt: expect.stringMatching(/^2025-03-09T08:30:/),
    };

    expect((await operator("GET", "/api/staff/session")).body).toMatchObject({
      clinician: { id: seats.dentist.id },
      clinic: { id: seats.dentist.clinicId },
      isSuperAdmin: false,
      isPlatformSuper: false,
    });
    expect((await operator("GET", "/api/staff/superadmin/status")).body).toMatchObject(status);

    // The clock moves by 1,800,000 milliseconds, exactly the 30 minutes asked for above. The other
    // case leaves the time alone and archives the borrowed seat.
    if (end === "runs out") clock.advance(30 * 60_000);
    else store.run("update seats set archivedAt = 'now' where id = ?", seats.dentist.id);
    expect(await operator("GET", "/api/staff/session")).toMatchObject({
      status: 409,
      body: { error: "switch_invalid" },
    });
    // An ended switch still reads as active until it is closed. The operator is not quietly moved
    // back to their own seat, where a page left open could act for the wrong clinic.
    expect((await operator("GET", "/api/staff/superadmin/status")).body).toMatchObject(status);

    expect((await operator("POST", "/api/staff/superadmin/exit")).body).toEqual({ ok: true, closed: 1 });
    // Only after closing do the operator's own seat and platform rights return; inside the
    // borrowed seat `isPlatformSuper` was false.
    expect((await operator("GET", "/api/staff/session")).body).toMatchObject({
      clinician: { id: seats.operator.id },
      isPlatformSuper: true,
    });
  },
);
