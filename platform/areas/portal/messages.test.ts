/*
 * Sends questions and reads alerts as two signed-in patients, with staff phones registered to
 * catch the pushes. The tests share no data, because `openPortal` opens a new clinic for each run.
 * Having two patients shows that references, limits, answers and read marks are kept apart. The
 * limit test turns rate limits on and moves the clinic's clock instead of waiting.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { clinics } from "../../seed/people.ts";
import { putPhone, sentPushes } from "../alerts/devices-fixture.ts";
import { tellPatient } from "../alerts/patient-alerts.ts";
import { putPortalPatient, signIn } from "./patient-fixture.ts";

/** Two patients who have signed in. */
async function openPortal(settings = {}) {
  const clinic = openClinic(settings);
  const ids = {
    sara: putPortalPatient(clinic.platform),
    noor: putPortalPatient(clinic.platform, { username: "noor1" }),
  };
  return { ...clinic, ids, sara: await signIn(clinic), noor: await signIn(clinic, "noor1") };
}

test("a patient's question reaches the dentists, and the answer reaches only that patient", async () => {
  const { platform, ids, sara, noor, as } = await openPortal();
  const path = "/api/portal/queries";
  // Four people have a phone, and the push list further down names three: the reception is not
  // told about questions.
  for (const person of ["owner", "dentist", "secure", "reception"] as const) {
    await putPhone(as(person), "staff", person);
  }
  const asked = await sara("POST", path, { body: "متى أجي؟", clientRef: "q1" });
  expect(asked.body).toMatchObject({
    patientId: ids.sara,
    authorRole: "patient",
    body: "متى أجي؟",
    status: "open",
    replyTo: null,
  });
  // The same reference again answers the first question, not a second one. The list of pushes
  // below would also be longer if the repetition had told the dentists once more.
  expect((await sara("POST", path, { body: "متى أجي؟", clientRef: "q1" })).body).toEqual(asked.body);
  expect((await sara("POST", path, { body: " " })).status).toBe(400);
  // The refused blank message has left no push either.
  expect(sentPushes(platform)).toMatchObject(
    ["owner", "dentist", "secure"].map((token) => ({ token, data: { kind: "patient_message" } })),
  );

  const answer = { body: "Tomorrow", replyTo: asked.body.id };
  await as("dentist")("POST", `/api/staff/patients/${ids.sara}/queries/answer`, answer);
  // The question comes before its answer, and its status has changed from "open" to "answered". A
  // limit of 500 is accepted, and a null cursor means that there are no further pages.
  expect((await sara("GET", `${path}?limit=500`)).body).toMatchObject({
    items: [
      { id: asked.body.id, status: "answered" },
      { ...answer, authorRole: "clinician" },
    ],
    nextCursor: null,
  });
  expect((await noor("GET", path)).body).toEqual({ items: [], nextCursor: null });
  // The same reference from another patient is no repetition.
  const hers = await noor("POST", path, { body: "?", clientRef: "q1" });
  expect(hers.body).toMatchObject({ patientId: ids.noor, body: "?" });
});

// The limit counts letters as a reader sees them: a letter with two marks is one, and so is an
// emoji with a skin tone. In the third case 1 + 1999 × 4 = 7997 UTF-16 units still pass. The last
// case is a single letter to the eye, so it needs a second limit, on the raw length.
test.each([
  ["letters", "ب", 2000],
  ["letters with their marks", "بَّ", 2000],
  ["emojis of several characters", "👍🏽", 2000],
  ["marks on one letter", "\u064e", 9999],
])("a message may have so many %s and no more", async (_, letter, most) => {
  const { sara } = await openPortal();
  // One plain letter and `count - 1` repetitions make `count` in total. With 2000 the message
  // passes, with 2002 it is refused.
  const send = async (count: number) =>
    (await sara("POST", "/api/portal/queries", { body: `ب${letter.repeat(count - 1)}` })).status;
  expect([await send(most), await send(most + 2)]).toEqual([200, 400]);
});

test("after twenty messages a patient has to wait ten minutes, and a repeated one is still answered", async () => {
  const { platform, sara, noor } = await openPortal({ rateLimits: true });
  const send = (ask: typeof sara, count: number) =>
    ask("POST", "/api/portal/queries", { body: "?", clientRef: `q${count}` });
  // Each message has a reference of its own, so all twenty count.
  for (let count = 1; count <= 20; count++) expect((await send(sara, count)).status).toBe(200);
  const { status, headers } = await send(sara, 21);
  expect([status, headers.get("retry-after")]).toEqual([429, "600"]);
  // The limit is still reached here. A repetition is answered nevertheless, so a device that lost
  // the answer can ask again.
  expect((await send(sara, 20)).status).toBe(200);
  // The count is kept for each patient, so Sara's twenty don't hold Noor up.
  expect((await send(noor, 30)).status).toBe(200);
  // This is exactly the 600 seconds of the refusal. The refused message can then be sent under its
  // old reference.
  platform.clock.advance(10 * 60_000);
  expect((await send(sara, 21)).status).toBe(200);
});

test("alerts come newest first, and each patient marks only their own as read", async () => {
  const { platform, ids, sara, noor } = await openPortal();
  const tell = (patientId: string, body: string) =>
    tellPatient(platform, clinics.nakhla.id, patientId, { kind: "note", subject: null, body, bodyAr: "" });
  tell(ids.sara, "first");
  tell(ids.sara, "second");
  tell(ids.noor, "hers");
  const read = async (ask: typeof sara) => (await ask("GET", "/api/portal/notifications")).body;
  const [second, first] = await read(sara);
  const unread = {
    id: expect.any(String),
    kind: "note",
    subject: null,
    bodyAr: "",
    createdAt: expect.any(String),
  };
  expect([second, first]).toEqual([
    { ...unread, body: "second", readAt: null },
    { ...unread, body: "first", readAt: null },
  ]);

  const [hers] = await read(noor);
  const mark = async (ids: unknown[]) => await sara("PATCH", "/api/portal/notifications/read", { ids });
  // Of the three ids one is Sara's. Noor's and the unknown one are passed over without an error,
  // so the count is 1.
  expect((await mark([first.id, hers.id, "x"])).body).toEqual({ marked: 1 });
  expect((await read(sara)).map(({ readAt }: { readAt: string | null }) => Boolean(readAt))).toEqual([
    false,
    true,
  ]);
  expect((await read(noor))[0].readAt).toBeNull();
  // An id that isn't text refuses the whole request, unlike an unknown one.
  expect((await mark([1])).status).toBe(400);
});
