/*
 * Runs the staff routes for patients' questions against a clinic that each test opens for itself.
 * Questions are mostly put straight into the store, and the tests then answer, list or close them
 * in different roles and compare the replies. Because `putQuestion` gives its rows one and the
 * same time, those tests also prove that the order of creation decides which questions an answer
 * covers and where a page ends.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { readOutbox } from "../../core/outbox.ts";
import type { Platform } from "../../core/platform.ts";
import { putQuestion as putMessage, putPatient } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";
import { putPhone } from "../alerts/devices-fixture.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";
import type { PageOfQueries } from "./patient-queries.ts";

/**
 * Writes the row directly, without a patient who signs in. The id it returns serves as `replyTo`,
 * `upTo` or part of a path.
 */
function putQuestion(
  platform: Platform,
  patientId: string,
  body: string,
  clinicId: string = clinics.nakhla.id,
) {
  const id = crypto.randomUUID();
  platform.store.insert("patientQueries", {
    id,
    clinicId,
    patientId,
    authorRole: "patient",
    body,
    bodyAr: body,
    status: "open",
    // All at the same moment, so only the order of creation can sort them.
    createdAt: "2025-03-09T07:00:00.000Z",
  });
  return id;
}

test("one answer counts for all open questions of that patient, and for nobody else's", async () => {
  const clinic = openClinic();
  const { as, platform } = clinic;
  const [sara, ali] = [putPortalPatient(platform), putPatient(platform)];
  // With a phone registered, the answer leads to a push, which the end of this test reads from the
  // outbox.
  await putPhone(await signIn(clinic), "portal", "a phone", "private");
  const [first] = ["Does it hurt?", "And after?"].map((body) => putQuestion(platform, sara, body));
  const foreign = putQuestion(platform, ali, "When?");
  const queries = `/api/staff/patients/${sara}/queries`;
  const dentist = as("dentist");
  // Reception may count and read the questions, though the next request shows that it may not
  // answer them.
  expect((await as("reception")("GET", `${queries}?count=open`)).body).toEqual({ count: 2 });

  const reply = { body: "Only a little.", replyTo: first, clientRef: "1" };
  expect((await as("reception")("POST", `${queries}/answer`, reply)).status).toBe(403);
  expect((await dentist("POST", `${queries}/answer`, { ...reply, replyTo: foreign })).status).toBe(400);
  // Neither refused attempt has closed anything. They also leave `clientRef` "1" free, since the
  // dentist's next request uses it again and succeeds.
  expect((await dentist("GET", `${queries}?count=open`)).body).toEqual({ count: 2 });

  const answer = (await dentist("POST", `${queries}/answer`, reply)).body;
  expect(answer).toEqual({
    id: expect.any(String),
    patientId: sara,
    authorRole: "clinician",
    body: "Only a little.",
    bodyAr: "Only a little.",
    status: "answered",
    createdAt: expect.any(String),
    replyTo: first,
  });
  // The same `clientRef` brings back the first answer, with the same id, and adds no second one.
  expect((await dentist("POST", `${queries}/answer`, reply)).body).toEqual(answer);

  const statuses = async (path: string) =>
    (await dentist("GET", path)).body.items.map(({ status }: { status: string }) => status);
  // Two questions and one answer, which is itself stored as answered. A repeat that was stored
  // would make four.
  expect(await statuses(queries)).toEqual(["answered", "answered", "answered"]);
  expect(await statuses(`/api/staff/patients/${ali}/queries`)).toEqual(["open"]);
  // Just one push, although the answer was posted twice, and its text does not give away what the
  // dentist wrote.
  const [push, ...more] = readOutbox(platform);
  expect(push).toMatchObject({ kind: "push", recipient: sara, content: { data: { kind: "chat_reply" } } });
  expect(JSON.stringify(push)).not.toContain("little");
  expect(more).toEqual([]);
});

test("an answer leaves open what the patient has written since its writer looked", async () => {
  const { as, platform } = openClinic();
  const [sara, ali] = [putPatient(platform), putPatient(platform)];
  const foreign = putQuestion(platform, ali, "When?");
  const seen = ["May I eat?", "And drink?"].map((body) => putQuestion(platform, sara, body));
  putQuestion(platform, sara, "The bleeding won't stop");
  const queries = `/api/staff/patients/${sara}/queries`;
  const answer = (fields: object) =>
    as("dentist")("POST", `${queries}/answer`, { body: "Yes", clientRef: "1", ...fields });
  const statuses = async () =>
    (await as("dentist")("GET", queries)).body.items.map(({ status }: { status: string }) => status);
  // The limit has to be a message of the same patient, or nothing is answered.
  expect((await answer({ upTo: foreign })).status).toBe(400);
  // Written before there was anything to see.
  await answer({ upTo: "", clientRef: "0" });
  // The three questions keep their order, and the answer, written later, stands last.
  expect(await statuses()).toEqual(["open", "open", "open", "answered"]);

  await answer({ upTo: seen[1] });
  // The third question has the same `createdAt` as the second, so only its higher `rowid` keeps it
  // open.
  expect(await statuses()).toEqual(["answered", "answered", "open", "answered", "answered"]);
  // Sent again after a lost answer, it closes no more than it did.
  await answer({});
  // Without `upTo` a new answer would close the third question too. As `clientRef` "1" is already
  // used, nothing new is done.
  expect(await statuses()).toEqual(["answered", "answered", "open", "answered", "answered"]);
});

test("the first page has the newest messages, and each page goes from old to new", async () => {
  const { as, platform } = openClinic();
  const patient = putPatient(platform);
  for (const body of ["1", "2", "3", "4", "5"]) putQuestion(platform, patient, body);
  // The clinic's list must leave this one out.
  const elsewhere = { clinicId: clinics.dhifaf.id };
  putQuestion(platform, putPatient(platform, elsewhere), "foreign", elsewhere.clinicId);

  // Both lists are expected to page alike.
  for (const path of ["/api/staff/queries", `/api/staff/patients/${patient}/queries`]) {
    const pages: string[][] = [];
    // An empty cursor asks for the newest page, and null ends the loop.
    let cursor: string | null = "";
    while (cursor !== null) {
      const page: PageOfQueries = (await as("reception")("GET", `${path}?limit=2&before=${cursor}`)).body;
      pages.push(page.items.map(({ body }) => body));
      cursor = page.nextCursor;
    }
    // With a limit of 2, three rows are fetched: 5, 4 and 3. The third only shows that there is
    // more. The page is turned round to 4, 5, and the id of 4 is the next cursor. The last fetch
    // finds only 1, so its cursor is null.
    expect(pages).toEqual([["4", "5"], ["2", "3"], ["1"]]);
  }
  // Exactly five messages fill this page, and no cursor may lead to an empty one after it.
  expect((await as("dentist")("GET", "/api/staff/queries?limit=5")).body.nextCursor).toBeNull();
  // An empty page would look like the end of the list.
  expect((await as("dentist")("GET", "/api/staff/queries?before=unknown")).status).toBe(400);
});

test("the clinic's list has 12 months, open questions and each patient's newest message; a patient's own has all", async () => {
  const { as, platform } = openClinic();
  const [sara, ali] = [putPatient(platform), putPatient(platform)];
  // Closed unless told otherwise, so that an old message needs another reason to be listed.
  const put = (patientId: string, createdAt: string, status = "closed") =>
    putMessage(platform, patientId, { createdAt, status });
  const open = put(sara, "2019-05-01T09:00:00.000Z", "open");
  const early = put(sara, "2020-05-01T09:00:00.000Z");
  const newestOfAli = put(ali, "2021-05-01T09:00:00.000Z");
  const last = put(sara, "2024-02-29T21:00:00.000Z");
  const read = async (path: string) => {
    const { items, nextCursor }: PageOfQueries = (await as("reception")("GET", path)).body;
    return { ids: items.map(({ id }) => id), nextCursor };
  };
  // `early` is missing because it is closed, too old, and followed by a newer message of the same
  // patient. `open` stays for its status, and `newestOfAli` because his conversation would vanish
  // without it.
  expect(await read("/api/staff/queries")).toEqual({ ids: [open, newestOfAli, last], nextCursor: null });
  expect((await read(`/api/staff/patients/${sara}/queries`)).ids).toEqual([open, early, last]);
});

test("only the dentists of its own clinic can close a question", async () => {
  const { as, platform } = openClinic();
  const patient = putPatient(platform);
  const path = `/api/staff/queries/${putQuestion(platform, patient, "When?")}`;
  // For staff of another clinic the question does not exist, hence 404, while reception of its own
  // clinic gets 403.
  expect((await as("secondOwner")("PATCH", path, { status: "closed" })).status).toBe(404);
  expect((await as("secondOwner")("GET", `/api/staff/patients/${patient}/queries`)).status).toBe(404);
  expect((await as("reception")("PATCH", path, { status: "closed" })).status).toBe(403);
  expect((await as("dentist")("PATCH", path, { status: "gone" })).status).toBe(400);
  expect((await as("dentist")("PATCH", path, { status: "closed" })).body.status).toBe("closed");
});
