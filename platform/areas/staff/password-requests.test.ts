/*
 * Tests how a requested password comes into force, is rejected or is withdrawn, through the HTTP
 * routes and with a look at the stored rows. Each test opens a clinic of its own with
 * openRequests, lets somebody ask, and then checks four things that have to agree: the lists, the
 * alerts, the answer to a decision and the password that the account accepts. Where a state can't
 * be reached through a route, such as a row from an earlier version or a seat that was archived,
 * the test writes it into the store.
 */
import { expect, test } from "vitest";
import { openClinic, PASSWORD, type Person } from "../../clinic-fixture.ts";
import { readOutbox } from "../../core/outbox.ts";
import { accountOf } from "../../identity/accounts.ts";
import { checkPassword } from "../../identity/passwords.ts";
import { seats } from "../../seed/people.ts";

const requests = "/api/staff/password-requests";

function openRequests() {
  const clinic = openClinic();
  const { as, platform } = clinic;
  const list = async (person: Person) => (await as(person)("GET", requests)).body;
  return {
    ...clinic,
    list,
    // Gives back the id of the request just made. The list has the newest first and shows people
    // their own requests, so it is the first entry. The present password is sent for everybody,
    // though only an owner's request depends on it.
    ask: async (person: Person, newPassword = "Another 1") => {
      const fields = { newPassword, currentPassword: PASSWORD };
      expect((await as(person)("POST", requests, fields)).body).toEqual({ ok: true });
      return (await list(person))[0].id as string;
    },
    decide: async (person: Person, id: string, approve = true) =>
      (await as(person)("POST", `${requests}/${id}`, { approve })).body,
    // Goes the whole way of somebody who forgot their password: asks for the mail, takes the link
    // from the end of the newest one, and posts the form. The new password is typed twice, as
    // `password` and `again`.
    chooseByMail: async (email: string, password: string) => {
      await clinic.ask("POST", "/api/auth/reset-request", { email });
      const mail = readOutbox(platform).at(-1)?.content as { text: string };
      const body = new URLSearchParams({ password, again: password });
      const link = /\S+$/.exec(mail.text)?.[0] ?? "";
      expect((await clinic.fetch(new Request(link, { method: "POST", body }))).status).toBe(200);
    },
    alerts: async (person: Person) => (await as(person)("GET", "/api/staff/notifications")).body,
    // Compares with the stored hash and doesn't sign in, so looking opens no session and counts no
    // attempt.
    has: async (person: Person, password: string) =>
      (await checkPassword(accountOf(platform, seats[person].userId)?.passwordHash, password)).isRight,
  };
}

test("an approved password takes effect and ends the sessions of the old one", async () => {
  const { as, ask, decide, alerts, has, list, platform } = openRequests();
  // Opened before the approval, to see below that it ends with the old password.
  const oldSession = as("dentist");
  const id = await ask("dentist");
  expect(JSON.stringify(platform.store.all("select * from passwordRequests"))).not.toContain("Another 1");
  expect(await list("owner")).toEqual([
    {
      id,
      requesterKind: "staff",
      requesterStaffId: seats.dentist.id,
      requesterLabel: seats.dentist.fullName,
      status: "pending",
      createdAt: expect.any(String),
    },
  ]);
  expect(await alerts("owner")).toMatchObject([{ type: "password", ref: id, toStaffId: seats.owner.id }]);
  expect(await has("dentist", "Another 1")).toBe(false);

  expect(await decide("owner", id)).toEqual({ ok: true, status: "approved" });
  expect(await has("dentist", "Another 1")).toBe(true);
  // The session was good until the approval; changing the password is what ended it.
  expect((await oldSession("GET", requests)).status).toBe(401);
  expect(await alerts("owner")).toEqual([]);
  // The first answer may have been lost.
  expect(await decide("owner", id)).toEqual({ ok: true, status: "approved" });
  // The same person with the opposite answer is no repeat. The hash is gone by now, so the request
  // can't be decided again and stays approved.
  expect(await decide("owner", id, false)).toEqual({ ok: false });
  expect(platform.store.all("select status, passwordHash from passwordRequests")).toEqual([
    { status: "approved", passwordHash: null },
  ]);
});

test("the owner decides the others' requests, a colleague the owner's, and nobody their own", async () => {
  const { ask, decide, alerts, has, list } = openRequests();
  const [dentists, owners] = [await ask("dentist"), await ask("owner")];
  const ids = async (person: Person) => (await list(person)).map(({ id }: { id: string }) => id);
  // The owner sees all requests of the clinic, newest first. The dentist sees the owner's and
  // their own, reception just the owner's, and the owner of another clinic none.
  expect([
    await ids("owner"),
    await ids("dentist"),
    await ids("reception"),
    await ids("secondOwner"),
  ]).toEqual([[owners, dentists], [owners, dentists], [owners], []]);
  const refs = async (person: Person) => (await alerts(person)).map(({ ref }: { ref: string }) => ref);
  // Alerts go to those who can decide, so they are narrower than the lists: nobody is alerted to
  // their own request, and reception hears nothing of the dentist's.
  expect([await refs("owner"), await refs("dentist"), await refs("reception")]).toEqual([
    [dentists],
    [owners],
    [owners],
  ]);

  // The first two try to decide their own request. The third is a colleague deciding for a
  // colleague, where neither is the owner.
  for (const [person, id] of [
    ["owner", owners],
    ["dentist", dentists],
    ["reception", dentists],
  ] as const) {
    expect(await decide(person, id)).toEqual({ ok: false });
  }
  // The request is looked up within the decider's clinic, so for an owner elsewhere it doesn't
  // exist.
  expect((await decide("secondOwner", owners)).error).toBe("not_found");
  expect(await decide("reception", owners)).toEqual({ ok: true, status: "approved" });
  expect(await decide("owner", dentists, false)).toEqual({ ok: true, status: "rejected" });
  expect([await has("owner", "Another 1"), await has("dentist", "Another 1")]).toEqual([true, false]);
});

test("an owner's request from a version that didn't ask for the present password is withdrawn", async () => {
  const { alerts, ask, decide, has, platform, tidyUp } = openRequests();
  const id = await ask("owner");
  // Puts the row in the state that the column's default gives to requests made before the column
  // existed.
  platform.store.run("update passwordRequests set isProven = false");
  tidyUp();
  expect(await alerts("reception")).toEqual([]);
  // Reception could have approved this a moment ago. Withdrawing it cleared the hash, and without
  // a hash there is nothing to decide.
  expect(await decide("reception", id)).toEqual({ ok: false });
  expect(await has("owner", "Another 1")).toBe(false);
});

test("a newer request replaces the older one", async () => {
  const { ask, decide, alerts, has, list } = openRequests();
  const older = await ask("dentist", "Another 1");
  const newer = await ask("dentist", "Another 2");
  expect((await list("owner")).map(({ id }: { id: string }) => id)).toEqual([newer]);
  // One alert and not two, because withdrawing the older request closes its alert as well.
  expect(await alerts("owner")).toHaveLength(1);
  expect(await decide("owner", older)).toEqual({ ok: false });
  expect(await decide("owner", newer)).toEqual({ ok: true, status: "approved" });
  expect(await has("dentist", "Another 2")).toBe(true);
});

test("a password chosen with a mailed link is not undone by a late approval", async () => {
  const { ask, chooseByMail, decide, alerts, has, list } = openRequests();
  const id = await ask("dentist", "Another 1");
  await chooseByMail("dentist@clinic.example", "Another 2");
  // Choosing a password by mail withdrew the request, so it has left the list and its alert is
  // closed before the owner tries to approve it.
  expect([await list("owner"), await alerts("owner")]).toEqual([[], []]);
  expect(await decide("owner", id)).toEqual({ ok: false });
  expect(await has("dentist", "Another 2")).toBe(true);
});

test.each(["short 1", "only letters", "1234567890"])(
  "no request for a password like %j",
  async (newPassword) => {
    const { as, list } = openRequests();
    // The dentist isn't an owner, so the missing present password plays no part and the weak one
    // is the reason for the refusal.
    const answer = await as("dentist")("POST", requests, { newPassword });
    expect(answer.body).toEqual({ ok: false, reason: "weak_password" });
    expect(await list("owner")).toEqual([]);
  },
);

test("a person who has left gets no new password, and the operator can't ask for one in somebody's seat", async () => {
  const { operatorAs, ask, decide, list, platform } = openRequests();
  const id = await ask("dentist");
  // Archives just the seat. The request keeps its hash and its pending status, so the list and the
  // decision each have to look at the seat.
  platform.store.update("seats", seats.dentist.id, { archivedAt: platform.clock.iso() });
  expect(await list("owner")).toEqual([]);
  expect(await decide("owner", id)).toEqual({ ok: false });

  expect((await operatorAs("reception")("POST", requests, { newPassword: "Another 1" })).status).toBe(403);
});
