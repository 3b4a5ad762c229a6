/*
 * Sends the change of a person's own e-mail through the PATCH of their staff seat, and checks the
 * answer, the changes left and which e-mails still sign in. Each case opens a clinic of its own
 * through `openOwner`, which adds the owner's requests and shortcuts for these three checks.
 * Within a test the steps share one store and one clock, so their order matters: a change made
 * early uses up the allowance that later lines read.
 */
import { expect, test } from "vitest";
import { openClinic, PASSWORD } from "../../clinic-fixture.ts";
import { seats } from "../../seed/people.ts";
import { emailAllowance } from "./own-email.ts";

/**
 * Must name the caller's own seat: any other id is refused before the password is looked at.
 */
const path = `/api/staff/staff/${seats.owner.id}`;
const old = seats.owner.email;

function openOwner(settings = {}) {
  const clinic = openClinic(settings);
  const owner = clinic.as("owner");
  return {
    ...clinic,
    owner,
    // An undefined password falls back to the right one here, so a case without a password has to
    // call `owner` itself.
    change: async (email: unknown, currentPassword: unknown = PASSWORD, more = {}) => {
      const { status, body } = await owner("PATCH", path, { email, currentPassword, ...more });
      return [status, body];
    },
    signIn: async (email: string, typed?: string) => (await clinic.signIn(email, typed)).status,
    allowance: () => emailAllowance(clinic.platform, seats.owner.userId),
  };
}

test("the new e-mail signs in at once and the old one no longer, once in 30 days", async () => {
  const { owner, change, signIn, allowance, platform } = openOwner();
  expect(allowance()).toEqual({ changesLeft: 1, nextEditableAt: null });
  // The spaces are trimmed, but the capital is kept in the account. Signing in with small letters
  // works all the same.
  expect(await change(" New@clinic.example ")).toEqual([200, { ok: true, previousEmail: old }]);
  expect([await signIn("new@clinic.example"), await signIn(old)]).toEqual([200, 400]);
  // Who has changed it stays signed in.
  expect((await owner("GET", "/api/staff/session")).status).toBe(200);
  const { changesLeft, nextEditableAt } = allowance();
  // The time of the change plus 30 days: 2025-04-08 means that the clinic's clock stood at
  // 2025-03-09.
  expect([changesLeft, nextEditableAt?.slice(0, 10)]).toEqual([0, "2025-04-08"]);

  expect(await change("third@clinic.example")).toEqual([200, { ok: false, reason: "limit_reached" }]);
  // The clock was ahead when the e-mail was changed.
  platform.clock.advance(-60_000);
  expect(allowance()).toEqual({ changesLeft: 1, nextEditableAt: null });
  // The very moment named in `nextEditableAt` is already free, because the limit compares with
  // `<=`.
  platform.clock.set(Date.parse(nextEditableAt ?? ""));
  expect(allowance()).toEqual({ changesLeft: 1, nextEditableAt: null });
});

test("the present e-mail can be saved again, and a change sent twice counts once", async () => {
  const { change, signIn, allowance, platform } = openOwner();
  // Only the spelling differs, so it is stored without a row in `emailChanges` and without using
  // the allowance. There is no earlier change either, hence no `previousEmail` in the answer.
  expect(await change(old.toUpperCase())).toEqual([200, { ok: true }]);
  expect(allowance().changesLeft).toBe(1);

  // A refused try leaves nothing behind that would make the next one look as if it had been done.
  const clientRef = { clientRef: "one change" };
  expect(await change("new@clinic.example", "Garden 13", clientRef)).toEqual([
    400,
    { reason: "password_incorrect" },
  ]);
  // In capitals, because the first save has replaced the account's spelling.
  const done = [200, { ok: true, previousEmail: old.toUpperCase() }];
  expect(await change("new@clinic.example", PASSWORD, clientRef)).toEqual(done);
  expect(await change("new@clinic.example", PASSWORD, clientRef)).toEqual(done);
  // Without a `clientRef` too: the address is already in place, so neither the limit nor a second
  // row comes into play.
  expect(await change("new@clinic.example")).toEqual(done);
  expect(await signIn("new@clinic.example")).toBe(200);
  expect(platform.store.all("select * from emailChanges")).toHaveLength(1);
});

// The right password goes with the faulty addresses and a valid address with the faulty passwords,
// so each row has one reason to fail. A space before the password counts as part of it. In the
// last row the password alone makes the body a change of e-mail, which then lacks its address.
test.each([
  ["reception@clinic.example", PASSWORD, 409, { error: "email_in_use" }],
  ["owner at clinic", PASSWORD, 400, { error: "invalid email" }],
  ["", PASSWORD, 400, { error: "invalid email" }],
  ["new@clinic.example", "", 400, { reason: "password_required" }],
  ["new@clinic.example", undefined, 400, { reason: "password_required" }],
  ["new@clinic.example", ` ${PASSWORD}`, 400, { reason: "password_incorrect" }],
  [undefined, PASSWORD, 400, { error: "bad_request", detail: "email" }],
])("no change to %j with the password %j", async (email, typed, status, body) => {
  const { owner, signIn, allowance } = openOwner();
  const answer = await owner("PATCH", path, { email, currentPassword: typed });
  expect([answer.status, answer.body]).toEqual([status, body]);
  // A refused change must cost nothing: the old e-mail signs in and the one change is still left.
  expect([await signIn(old), allowance().changesLeft]).toEqual([200, 1]);
});

test("passwords can't be tried out here, nor here and at the sign-in in turn", async () => {
  const { change, signIn } = openOwner({ rateLimits: true });
  for (let i = 0; i < 2; i++) expect(await signIn(old, "wrong")).toBe(400);
  for (let i = 0; i < 3; i++) expect((await change("new@clinic.example", "wrong"))[0]).toBe(400);
  // Two wrong tries at the sign-in and three here make five in one shared count. From then on even
  // the right password is turned away, here and at the sign-in.
  expect(await change("new@clinic.example")).toEqual([200, { ok: false, reason: "unavailable" }]);
  expect(await signIn(old)).toBe(429);
});

test("nobody changes another person's e-mail, not even the owner or an operator in the owner's seat", async () => {
  const { as, operatorAs, owner, signIn } = openOwner();
  const fields = { email: "new@clinic.example", currentPassword: PASSWORD };
  const statusOf = async (ask: typeof owner, id: string) =>
    (await ask("PATCH", `/api/staff/staff/${id}`, fields)).status;
  expect(await statusOf(owner, seats.dentist.id)).toBe(403);
  expect(await statusOf(as("dentist"), seats.owner.id)).toBe(403);
  expect(await statusOf(as("secondOwner"), seats.owner.id)).toBe(404);

  // The id in the path fits the seat this time, so it is the check of `operatorEmail` that
  // refuses. Without it the change would reach the operator's own account, which is why the
  // operator signs in below as well.
  expect(await statusOf(operatorAs("owner"), seats.owner.id)).toBe(403);
  for (const { email } of [seats.owner, seats.dentist, seats.operator]) expect(await signIn(email)).toBe(200);
});
