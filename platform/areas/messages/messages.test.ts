/*
 * Tests messages between staff, the alerts that come with them, and alerts to patients with a
 * portal account. Messages are posted over the routes and read back from several seats, since who
 * sees what is the main question. Where a case needs a past date, a colleague who has left or a
 * portal account, the test writes to the store directly. Lists are expected newest first, so fixed
 * positions in them depend on the order of sending.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { putPhone, sentPushes } from "../alerts/devices-fixture.ts";
import { enter } from "../operator/operator-fixture.ts";
import { signIn } from "../portal/patient-fixture.ts";

const comms = "/api/staff/comms";
type WithBody = { body: string };
const bodies = (messages: WithBody[]) => messages.map(({ body }) => body);

test("a message and its alert reach their audience; one to a colleague is nobody else’s business", async () => {
  const { platform, as } = openClinic();
  const writer = as("dentist");
  const { secure, reception, dentist } = seats;
  // The message to the dentists also names reception in `toId`. That must not widen its audience:
  // reception is expected not to see it.
  const sent = [
    { audience: "direct", toId: reception.id, body: "to reception" },
    { audience: "some", recipients: [secure.id], body: "to Hayder", urgent: true },
    { audience: "all_doctors", toId: reception.id, body: "to the dentists" },
    { audience: "everyone", recipients: [], body: "to all" },
  ];
  for (const message of sent) {
    platform.clock.advance(1); // alerts of the same moment have no order
    expect((await writer("POST", comms, message)).status).toBe(200);
  }

  const read = async (path: string) => ({
    writer: bodies((await writer("GET", path)).body),
    owner: bodies((await as("owner")("GET", path)).body),
    secure: bodies((await as("secure")("GET", path)).body),
    reception: bodies((await as("reception")("GET", path)).body),
    elsewhere: bodies((await as("secondOwner")("GET", path)).body),
  });
  // Writers see their own messages. The owner gets no special view: what went to reception or to
  // Hayder alone is missing from their list.
  expect(await read(comms)).toEqual({
    writer: ["to all", "to the dentists", "to Hayder", "to reception"],
    owner: ["to all", "to the dentists"],
    secure: ["to all", "to the dentists", "to Hayder"],
    reception: ["to all", "to reception"],
    elsewhere: [],
  });
  // The same as the messages but for one entry: a direct message gives its writer no alert.
  expect(await read("/api/staff/notifications")).toEqual({
    writer: ["to all", "to the dentists", "to Hayder"],
    owner: ["to all", "to the dentists"],
    secure: ["to all", "to the dentists", "to Hayder"],
    reception: ["to all", "to reception"],
    elsewhere: [],
  });
  // Position 2 is "to Hayder" in both lists, the oldest that this seat can see. `toStaffId` of the
  // alert names the writer of the message, not its reader.
  const alert = (await as("secure")("GET", "/api/staff/notifications")).body[2];
  const message = (await as("secure")("GET", comms)).body[2];
  expect(alert).toMatchObject({ type: "chat", ref: message.id, toStaffId: dentist.id, urgent: true });
  const toReception = (await as("reception")("GET", "/api/staff/notifications")).body[1];
  expect(toReception).toMatchObject({
    ...{ toStaffId: dentist.id, audience: "direct" },
    writer: `${dentist.fullNameAr} · ${dentist.fullName}`,
  });
});

test("messages are read by years from the newest on, past years without any, until there are none", async () => {
  const { as, platform } = openClinic();
  // In Baghdad it is the 1st of March from 21:00 on.
  const times = [
    "2018-06-01T09:00",
    "2018-07-01T09:00",
    "2023-04-01T09:00",
    "2024-02-29T20:59",
    "2024-02-29T21:00",
  ];
  // The text of each message is its own time, so that the loop below can build the next `before`
  // from the last text of a page. The date is set afterwards in the store.
  for (const time of times) {
    const { body } = await as("dentist")("POST", comms, { audience: "everyone", body: time });
    platform.store.update("comms", body.id, { createdAt: `${time}:00.000Z` });
  }
  // Older than the rest and not visible to reception. It must not lead to a further page, or the
  // reader could tell that it exists.
  const other = await as("owner")("POST", comms, {
    audience: "direct",
    toId: seats.secure.id,
    body: "secret",
  });
  platform.store.update("comms", other.body.id, { createdAt: "2016-06-01T09:00:00.000Z" });

  const pages: string[][] = [];
  // The first round asks without `before`, as `pages` is still empty and the length is undefined,
  // not 0. Each further round asks for what is older than the last message read, until a page
  // comes back empty.
  for (let query = ""; pages.at(-1)?.length !== 0; query = `?before=${pages.at(-1)?.at(-1)}:00.000Z`) {
    pages.push(bodies((await as("reception")("GET", comms + query)).body));
  }
  const [first, second, third, fourth, fifth] = times;
  // The fifth and fourth are a minute apart but on different days in Baghdad, and the border
  // between two pages falls there. The third is less than a year older than the fourth and shares
  // its page. The empty years down to 2018 give no empty pages, which would end the loop too
  // early.
  expect(pages).toEqual([[fifth], [fourth, third], [second, first], []]);
  expect((await as("reception")("GET", `${comms}?before=yesterday`)).status).toBe(400);
});

test("a reply to an alert needs only a text and a recipient, and is stored once", async () => {
  const { as } = openClinic();
  // Both requests carry the same `clientRef`, which marks the second as a repeat of the first.
  const reply = { audience: "direct", toId: seats.dentist.id, ref: "alert", body: "Room 2", clientRef: "1" };
  const [first, again] = [
    await as("reception")("POST", comms, reply),
    await as("reception")("POST", comms, reply),
  ];
  // Shows what is filled in when it is not sent: `topic` becomes "general", `bodyAr` takes the
  // text of `body`, and `recipients` is an empty list. `clientRef` is not part of the answer.
  expect(first.body).toEqual({
    id: expect.any(String),
    clinicId: clinics.nakhla.id,
    fromId: seats.reception.id,
    fromName: seats.reception.fullName,
    toId: seats.dentist.id,
    audience: "direct",
    recipients: [],
    patientId: null,
    topic: "general",
    body: "Room 2",
    bodyAr: "Room 2",
    urgent: false,
    resolved: false,
    ref: "alert",
    replyTo: null,
    createdAt: expect.any(String),
  });
  // The same id and time come back, and the next two checks find one alert and one message.
  expect(again.body).toEqual(first.body);
  expect(bodies((await as("dentist")("GET", "/api/staff/notifications")).body)).toEqual(["Room 2"]);
  expect((await as("dentist")("GET", comms)).body).toEqual([first.body]);

  const path = `${comms}/${first.body.id}`;
  // The request has no body and flips `resolved`: true at the first call, false at the second.
  // Recipient and writer may both do it; somebody who can't see the message gets 404.
  expect((await as("dentist")("PATCH", path)).body.resolved).toBe(true);
  expect((await as("reception")("PATCH", path)).body.resolved).toBe(false);
  expect((await as("secure")("PATCH", path)).status).toBe(404);
});

test("a message to several colleagues, one of whom has left, reaches the others", async () => {
  const { as, platform } = openClinic();
  const { secure, reception } = seats;
  // A seat with `archivedAt` stands for a colleague who has left.
  platform.store.update("seats", secure.id, { archivedAt: platform.clock.iso() });
  const message = { audience: "some", recipients: [secure.id, reception.id], body: "Room 2" };
  // The one who left is dropped from the stored list and the message still goes out. It is refused
  // when nobody valid remains, as the table of refusals below shows.
  expect((await as("dentist")("POST", comms, message)).body.recipients).toEqual([reception.id]);
  expect((await as("reception")("GET", comms)).body).toMatchObject([{ body: "Room 2" }]);
});

test("a message keeps its writer's name after they have left, also one that was stored without it", async () => {
  const { as, platform } = openClinic();
  for (const body of ["old", "new"]) await as("secure")("POST", comms, { audience: "everyone", body });
  // Without the stored name the answer has to find it elsewhere. The seat's row still exists after
  // the next step, which archives it and does not delete it.
  platform.store.run("update comms set fromName = null where body = 'old'");
  platform.store.update("seats", seats.secure.id, { archivedAt: platform.clock.iso() });
  const { fullName: fromName } = seats.secure;
  const read = (await as("dentist")("GET", comms)).body;
  expect(read).toMatchObject([
    { body: "new", fromName },
    { body: "old", fromName },
  ]);
});

test("a chat with somebody who has left says who they were, and takes nothing new", async () => {
  const { as, platform } = openClinic();
  const { id, fullName, fullNameAr } = seats.secure;
  // `audience` is left out: a `toId` alone is enough for a message to one colleague.
  const write = (body: string) => as("reception")("POST", comms, { toId: id, body });
  await as("secure")("POST", comms, { toId: seats.reception.id, body: "Allergic to latex" });
  // While the colleague still works at the clinic the answer has no `former`.
  expect((await write("Thank you")).body.former).toBeUndefined();
  platform.store.update("seats", id, { archivedAt: platform.clock.iso() });
  const former = { id, fullName, fullNameAr };
  // `former` describes the other person in the chat, so it stands on the message they wrote as
  // well as on the one they received.
  expect((await as("reception")("GET", comms)).body).toMatchObject([
    { body: "Thank you", former },
    { body: "Allergic to latex", former },
  ]);
  expect(await write("Are you there?")).toMatchObject({
    status: 400,
    body: { messageEn: "Not sent: this person no longer works at the clinic." },
  });
});

test("an operator in the seat of an owner who has left is no former colleague of theirs", async () => {
  const { as, platform } = openClinic();
  await as("reception")("POST", comms, { toId: seats.owner.id, body: "Good morning" });
  // The seat loses its user but is not archived, so the operator can take it and reads what was
  // sent to the owner.
  platform.store.update("seats", seats.owner.id, { userId: null });
  await enter(as("operator"), "sub_admin");
  const [message] = (await as("operator")("GET", comms)).body;
  expect([message.body, message.former]).toEqual(["Good morning", undefined]);
});

// The fields of a case are laid over a valid text, so each row shows just what is wrong with it.
// Bad or missing fields give 400; a patient or message that can't be found for the writer gives
// 404.
test.each([
  ["a direct message to nobody", { audience: "direct", toId: null }, 400],
  ["somebody of another clinic", { audience: "direct", toId: seats.secondOwner.id }, 400],
  ["some, but nobody named", { audience: "some", recipients: [] }, 400],
  ["some, but nobody of this clinic", { audience: "some", recipients: [seats.secondOwner.id] }, 400],
  ["no text", { audience: "everyone", body: " " }, 400],
  ["an unknown patient", { audience: "everyone", patientId: "pending:1" }, 404],
  ["an answer to a message that the writer cannot see", { audience: "everyone", replyTo: "x" }, 404],
])("refused: %s", async (_name, fields, status) => {
  const { as } = openClinic();
  expect((await as("dentist")("POST", comms, { body: "Hello", ...fields })).status).toBe(status);
  // A refused message must leave nothing behind, not even for its writer.
  expect((await as("dentist")("GET", comms)).body).toEqual([]);
});

test("an alert to patients reaches those with an active portal account", async () => {
  const clinic = openClinic();
  const { as, platform } = clinic;
  // Writes the account straight to the store, with the username also as its id, and returns the
  // patient, whom the alerts are addressed to.
  const putAccount = (username: string, status: string, clinicId: string = clinics.nakhla.id) => {
    const patientId = putPatient(platform, { clinicId });
    const account = { clinicId, patientId, username, status, createdAt: platform.clock.iso() };
    platform.store.insert("portalUsers", { id: username, ...account });
    return patientId;
  };
  const [first, second] = [putAccount("one", "active"), putAccount("two", "active")];
  const suspended = putAccount("three", "suspended");
  const foreign = putAccount("four", "active", clinics.dhifaf.id);
  await putPhone(await signIn(clinic, "one"), "portal", "first", "private");
  await putPhone(await signIn(clinic, "two"), "portal", "second", "private");
  const alert = { kind: "urgent", body: "", bodyAr: "العيادة مغلقة غداً" };
  const notify = (fields: object) => as("reception")("POST", "/api/staff/notify-patients", fields);

  // The suspended account is passed over without an error and is missing from the count.
  expect((await notify({ ...alert, patientIds: [first, suspended] })).body).toEqual({ ok: true, sent: 1 });
  for (const _ of ["first", "the answer was lost"]) {
    // The second round repeats the request as a client would after losing the answer. It gets the
    // same count, 2, but nothing is sent again. `all` leaves out the suspended account and the one
    // of the other clinic.
    const sent = await notify({ ...alert, all: true, clientRef: "once" });
    expect(sent.body).toEqual({ ok: true, sent: 2 });
  }
  // One alert from the request with named patients and two from the one to all make three rows;
  // without `clientRef` being honoured there would be five.
  const told = platform.store.all("select patientId, kind, body, bodyAr from patientAlerts order by rowid");
  expect(told).toEqual([first, first, second].map((patientId) => ({ patientId, ...alert })));
  expect(sentPushes(platform).map(({ token }) => token)).toEqual(["first", "first", "second"]);
  // The push must not carry the text of the alert.
  expect(JSON.stringify(sentPushes(platform))).not.toContain(alert.bodyAr);

  expect((await notify({ ...alert, patientIds: [foreign] })).status).toBe(404);
  // In turn: no recipients given at all, an empty list of them, and no text in either language.
  for (const wrong of [alert, { ...alert, patientIds: [] }, { ...alert, all: true, bodyAr: " " }]) {
    expect((await notify(wrong)).status).toBe(400);
  }
  // Still the three from before, so the refused requests sent nothing.
  expect(sentPushes(platform)).toHaveLength(3);
});
