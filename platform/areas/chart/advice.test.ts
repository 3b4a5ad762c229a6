/*
 * Sends requests to the advice routes of a clinic opened afresh for each test, as its receptionist
 * or dentist or as another clinic's owner. The tests share one valid card and override single
 * fields of it, so each request differs from a good one just where the test needs it. They follow
 * a card's place within its kind, the refusal of empty text, who may change the sharing flag, and
 * the border between clinics.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";

/**
 * The text is in Arabic alone, so emptying bodyAr leaves the card with no text at all. The space
 * at its end must come back as sent, since bodies are not trimmed.
 */
const card = {
  kind: "routine",
  title: "",
  titleAr: "بعد القلع",
  body: "",
  bodyAr: "لا تمضمض اليوم ",
  shareToPatient: true,
};

function openAdvice() {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  const add = async (changes: object) =>
    (await as("reception")("POST", "/api/staff/advice", { patientId, ...card, ...changes })).body;
  return { as, patientId, add, list: `/api/staff/advice?patientId=${patientId}` };
}

test("a card is added at the end of its kind, also when it moves to another kind", async () => {
  const { as, patientId, add, list } = openAdvice();
  const first = await add({ clientRef: "once" });
  expect(first).toEqual({ ...card, id: first.id, patientId, sortOrder: 1, archivedAt: null });
  // The same clientRef answers the first card and adds none, which is why the next card gets place
  // 2 and not 3.
  expect(await add({ clientRef: "once" })).toEqual(first);
  const second = await add({});
  const warning = await add({ kind: "warning" });
  expect([second.sortOrder, warning.sortOrder]).toEqual([2, 1]);

  const path = `/api/staff/advice/${first.id}`;
  const moved = (await as("reception")("PATCH", path, { ...card, kind: "warning" })).body;
  // The other warning already holds place 1, so the moved card goes to 2.
  expect(moved).toEqual({ ...first, kind: "warning", sortOrder: 2 });

  const archivedAt = "2025-03-09T08:30:00.000Z";
  const archived = (await as("reception")("PATCH", path, { archivedAt })).body;
  // Neither the move nor the archiving changes the order of the list, which goes by creation. The
  // archived card stays in it.
  expect((await as("dentist")("GET", list)).body).toEqual([{ ...moved, archivedAt }, second, warning]);
  expect(archived.archivedAt).toBe(archivedAt);
  expect((await as("reception")("PATCH", path, { title: "Late" })).status).toBe(404);
});

test("a card without text is refused with a message for people", async () => {
  const { as, patientId, add } = openAdvice();
  const dentist = as("dentist");
  const { id } = await add({});
  // The change sends bodyAr alone. It is refused because the stored body, which fills in for the
  // missing one, is empty too.
  for (const answer of [
    await dentist("POST", "/api/staff/advice", { ...card, patientId, bodyAr: " " }),
    await dentist("PATCH", `/api/staff/advice/${id}`, { bodyAr: "" }),
  ]) {
    expect(answer.status).toBe(400);
    expect(answer.body).toMatchObject({ messageAr: "اكتب نص الإرشاد", messageEn: "Enter advice text" });
  }
});

test("only dentists can show a stored card to the patient or hide it", async () => {
  const { as, add } = openAdvice();
  const path = `/api/staff/advice/${(await add({})).id}`;
  const refused = await as("reception")("PATCH", path, { shareToPatient: false });
  expect(refused.status).toBe(403);
  expect(refused.body).toEqual({
    error: "forbidden",
    messageAr: expect.stringMatching(/الطبيب/),
    messageEn: expect.stringMatching(/dentist/),
  });
  // The editor sends the flag with every change of the text.
  expect((await as("reception")("PATCH", path, { ...card, title: "New" })).body.title).toBe("New");
  expect((await as("dentist")("PATCH", path, { shareToPatient: false })).body.shareToPatient).toBe(false);
});

test("another clinic can neither read the patient's cards nor add one", async () => {
  const { as, patientId, add, list } = openAdvice();
  const stranger = as("secondOwner");
  const { id } = await add({});
  expect((await stranger("GET", list)).status).toBe(404);
  expect((await stranger("POST", "/api/staff/advice", { ...card, patientId })).status).toBe(404);
  expect((await stranger("PATCH", `/api/staff/advice/${id}`, { title: "" })).status).toBe(404);
});
