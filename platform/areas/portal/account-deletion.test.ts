/*
 * Sends deletion requests as a signed-in patient, then reads the notifications of several members
 * of staff to see who was told what. openPortal gives each test a clinic of its own, with a
 * patient, that patient's signed-in client and a reader for notifications. What a repeated request
 * does depends on the state of the earlier notification, so the order of the calls in the second
 * test matters.
 */
import { expect, test } from "vitest";
import type { Notification } from "../../../src/data/records/alerts.ts";
import { openClinic, type Person } from "../../clinic-fixture.ts";
import { putPhone, sentPushes } from "../alerts/devices-fixture.ts";
import { putPortalPatient, signIn } from "./patient-fixture.ts";

const path = "/api/portal/account/delete";
/**
 * The patient's name and the sentence, both in Arabic and English. A reason follows after one more
 * " · ".
 */
const wish =
  "سارة علي · Sara Ali · طلب حذف حساب المريض — يرجى إيقاف دخوله إلى التطبيق · asks to delete their account — please suspend their app access";

async function openPortal() {
  const clinic = openClinic();
  const patientId = putPortalPatient(clinic.platform, { fullNameAr: "سارة علي" });
  const read = async (person: Person): Promise<Notification[]> =>
    (await clinic.as(person)("GET", "/api/staff/notifications")).body;
  return { ...clinic, patientId, read, patient: await signIn(clinic) };
}

test("owner and desk read that a patient wants their account deleted, and the patient stays signed in", async () => {
  const { platform, as, patientId, read, patient } = await openPortal();
  await putPhone(as("reception"), "staff", "desk");
  // The spaces around the reason must be gone in the notification, or the separator would stand
  // beside doubled blanks.
  const answer = await patient("POST", path, { confirm: true, reason: " انتقلت لمدينة ثانية " });
  expect([answer.status, answer.body]).toEqual([200, { ok: true }]);
  const alert = {
    type: "change",
    body: `${wish} · انتقلت لمدينة ثانية`,
    ref: patientId,
    refKind: "patient",
    urgent: true,
  };
  for (const person of ["owner", "reception"] as const) expect(await read(person)).toMatchObject([alert]);
  expect(await read("dentist")).toEqual([]);
  expect(sentPushes(platform)).toMatchObject([{ data: { url: `/app/profiles/${patientId}` } }]);
  // Asking suspends nothing by itself: the same session still works and the account is active.
  expect((await patient("GET", "/api/portal/me")).body).toMatchObject({ patientId, status: "active" });
});

test("asking again changes the text for everybody, until somebody has dealt with it", async () => {
  const { as, read, patient } = await openPortal();
  const askFor = (reason?: string) => patient("POST", path, { confirm: true, reason });
  await askFor();
  const [first] = await read("owner");
  // Without a body this marks the notification as read. The same request again leaves that mark;
  // one with a new reason keeps the id but sets readAt back to null.
  await as("owner")("PATCH", `/api/staff/notifications/${first?.id}`);
  await askFor();
  expect((await read("owner"))[0]?.readAt).toBeTruthy();
  await askFor("Now, please");
  expect(await read("owner")).toMatchObject([{ id: first?.id, body: `${wish} · Now, please`, readAt: null }]);

  // Once it is done, it is no longer reused: the next request adds a second one beside it.
  await as("reception")("PATCH", `/api/staff/notifications/${first?.id}`, { done: true });
  await askFor();
  expect(await read("owner")).toHaveLength(2);
  // The receptionist has cleared this one, and would never see a new text in it.
  const [second] = await read("reception");
  await as("reception")("POST", `/api/staff/notifications/${second?.id}/clear`);
  await askFor("Still here");
  expect((await read("reception"))[0]?.body).toBe(`${wish} · Still here`);
});

test.each([{}, { confirm: false }, { confirm: true, reason: "x".repeat(501) }])(
  "%j is refused",
  async (body) => {
    const { read, patient } = await openPortal();
    expect((await patient("POST", path, body)).status).toBe(400);
    // A refused body must leave no notification behind, so the checks have to come before the
    // alert.
    expect(await read("owner")).toEqual([]);
  },
);
