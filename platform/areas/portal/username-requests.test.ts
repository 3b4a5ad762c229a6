/*
 * Follows requests from patients who forgot their username, from the public form to the desk that
 * resolves them. The form writes a request and gives the same answer for known and unknown
 * numbers; alerts for the desk are made later, when the tests call `doWhatIsDue`. An alert stays
 * as long as a request behind it is open, unless somebody ticks it off. Tests that expect an alert
 * therefore have to ask first and then run the due work.
 */
import { expect, test } from "vitest";
import type { UsernameRestoreRequest } from "../../../src/data/records/administration.ts";
import type { Notification } from "../../../src/data/records/alerts.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { putPortalPatient, signIn } from "./patient-fixture.ts";

const path = "/api/staff/username-requests";

function openWithRequest() {
  const clinic = openClinic();
  const { platform } = clinic;
  const request = {
    id: crypto.randomUUID(),
    status: "open",
    phone: "0770 123 4567",
    patientId: putPatient(platform),
    createdAt: platform.clock.iso(),
  };
  // The clinic is added just for the store: `request` is compared whole with the answers, and
  // those don't include it.
  platform.store.insert("usernameRequests", { ...request, clinicId: clinics.nakhla.id });
  return { ...clinic, request };
}

test("the desk reads the requests and resolves them; what a colleague has resolved stays theirs", async () => {
  const { as, platform, request } = openWithRequest();
  const resolved = { ...request, status: "resolved" };
  expect((await as("reception")("GET", path)).body).toEqual([request]);
  // The owner resolves it second and gets the same 200, but `resolvedBy` has to go on naming
  // reception.
  for (const person of ["reception", "owner"] as const) {
    const answer = await as(person)("POST", `${path}/${request.id}/resolve`);
    expect(answer).toMatchObject({ status: 200, body: resolved });
  }
  expect((await as("owner")("GET", path)).body).toEqual([resolved]);
  const by = platform.store.all("select resolvedBy from usernameRequests");
  expect(by).toEqual([{ resolvedBy: seats.reception.id }]);
});

test("dentists and other clinics neither read nor resolve them", async () => {
  const { as, request } = openWithRequest();
  expect((await as("dentist")("GET", path)).status).toBe(403);
  expect((await as("dentist")("POST", `${path}/${request.id}/resolve`)).status).toBe(403);
  expect((await as("secondOwner")("GET", path)).body).toEqual([]);
  // To another clinic the request doesn't exist, hence 404, whereas the dentist of this clinic
  // gets 403.
  expect((await as("secondOwner")("POST", `${path}/${request.id}/resolve`)).status).toBe(404);
});

const forgot = "/api/portal/forgot-username";

test("patients who forgot their username get the same answer whatever their number, and one open request", async () => {
  const { platform, ask, as } = openClinic();
  const patientId = putPatient(platform);
  // Two files share each of these numbers, so a number alone can't say which patient is asking.
  for (const phone of ["07709999901", "07709999902"]) {
    for (const _ of ["mother", "child"])
      putPatient(platform, { mobilePhone: phone, phoneKey: phoneKey(phone) });
  }
  // The first two are one number in two spellings, so four submissions leave three requests.
  const numbers = [" +964 ٧٧٠ ١٢٣ ٤٥٦٧", "07701234567", "07709999901", "07801111111"];
  for (const phone of numbers) {
    const { status, body } = await ask("POST", forgot, { phone });
    expect([phone, status, body]).toEqual([phone, 200, { ok: true }]);
  }
  const desk = as("reception");
  const open = (await desk("GET", path)).body;
  // The phone is kept as typed, apart from the blank in front. A patient is named where exactly
  // one file has the number, not for the shared or the unknown one.
  expect(open).toMatchObject([
    { phone: "+964 ٧٧٠ ١٢٣ ٤٥٦٧", status: "open", patientId },
    { phone: "07709999901", patientId: null },
    { phone: "07801111111", patientId: null },
  ]);
  expect((await as("secondOwner")("GET", path)).body).toEqual([]);

  await desk("POST", `${path}/${open[0].id}/resolve`);
  await ask("POST", forgot, { phone: "07701234567" });
  // Once resolved, a request no longer stands for its number: asking again adds a row to the
  // three.
  expect((await desk("GET", path)).body).toHaveLength(4);
  expect((await ask("POST", forgot, { phone: "0770" })).status).toBe(400);
});

test("reception hears of a request from a patient’s number until somebody resolves it, and a stranger waits no longer for it", async () => {
  const clinic = openClinic();
  const { platform, ask, as, doWhatIsDue } = clinic;
  const sara = putPortalPatient(platform);
  const family = { mobilePhone: "07709999901", phoneKey: phoneKey("07709999901") };
  for (const _ of ["mother", "child"]) putPatient(platform, family);
  const heard = async (person: "reception" | "owner" | "dentist") =>
    ((await as(person)("GET", "/api/staff/notifications")).body as Notification[]).map(
      ({ type, body, ref, refKind }) => ({ type, body, ref, refKind }),
    );
  // This puts an unrelated alert on the list, which has to outlast the resolving below.
  await (await signIn(clinic))("POST", "/api/portal/account/delete", { confirm: true });
  const [deletion] = await heard("reception");
  for (const phone of ["07701234567", "٠٧٧٠٩٩٩٩٩٠١", "07801111111"]) {
    // A millisecond between the requests gives them distinct times, and the test relies on their
    // order in `open[0]` and `open[1]`.
    platform.clock.advance(1);
    await ask("POST", forgot, { phone });
  }
  // The answer would otherwise take longer where the clinic knows the number.
  expect(await heard("reception")).toEqual([deletion]);

  for (const _ of ["a minute", "the next one"]) doWhatIsDue();
  const open: UsernameRestoreRequest[] = (await as("reception")("GET", path)).body;
  const words = "طلب اسم المستخدم · forgot their username";
  // One matching file: the alert names the patient and refers to them.
  const ofSara = { type: "username", body: `سارة علي · Sara Ali · ${words}`, ref: sara, refKind: "patient" };
  // With two matching files it shows the number in Latin digits, though it was typed in Arabic
  // ones, and refers to the request. The unknown third number raises no alert at all.
  const ofFamily = { type: "username", body: `07709999901 · ${words}`, ref: open[1]?.id, refKind: null };
  // Sets compare the alerts without regard to their order.
  const byBody = (all: object[]) => new Set(all.map((alert) => JSON.stringify(alert)));
  for (const person of ["reception", "owner"] as const) {
    expect(byBody(await heard(person))).toEqual(byBody([ofFamily, ofSara, deletion as object]));
  }
  expect(await heard("dentist")).toEqual([]);

  await as("owner")("POST", `${path}/${open[0]?.id}/resolve`);
  // The owner resolved it, and the alert is gone for reception too.
  expect(byBody(await heard("reception"))).toEqual(byBody([ofFamily, deletion as object]));
  await as("reception")("POST", `${path}/${open[1]?.id}/resolve`);
  expect(await heard("owner")).toEqual([deletion]);
});

test("a patient who asks with their old and their new number has one alert, until both requests are resolved", async () => {
  const { platform, ask, as, doWhatIsDue } = openClinic();
  const sara = putPatient(platform, { mobilePhone: "07701234567", phoneKey: phoneKey("07701234567") });
  await ask("POST", forgot, { phone: "07701234567" });
  doWhatIsDue();
  // The number in the file changes between the two requests, so both lead to the same patient
  // under different phones.
  platform.store.update("patients", sara, { phoneKey: phoneKey("07801111111") });
  await ask("POST", forgot, { phone: "07801111111" });
  doWhatIsDue();
  const requests: UsernameRestoreRequest[] = (await as("reception")("GET", path)).body;
  expect(requests.map(({ patientId }) => patientId)).toEqual([sara, sara]);
  const alerts = async () => (await as("reception")("GET", "/api/staff/notifications")).body.length;
  expect(await alerts()).toBe(1);
  // The pairs are [0, 1] and [1, 0]: after the first request is resolved one alert is left,
  // because the second is still open; after that, none.
  for (const [at, left] of [1, 0].entries()) {
    await as("reception")("POST", `${path}/${requests[at]?.id}/resolve`);
    expect(await alerts()).toBe(left);
  }
});

test("a patient who asks again is heard again where only the alert was ticked off, and the request is still open", async () => {
  const { platform, ask, as, doWhatIsDue } = openClinic();
  putPatient(platform);
  const waitingOnceAsked = async () => {
    await ask("POST", forgot, { phone: "07701234567" });
    doWhatIsDue();
    const alerts: Notification[] = (await as("reception")("GET", "/api/staff/notifications")).body;
    // Just alerts that nobody has ticked off are returned, by id, so that a kept alert can be told
    // from a new one.
    return alerts.flatMap(({ id, doneAt }) => (doneAt ? [] : [id]));
  };
  const [first] = await waitingOnceAsked();
  // While the alert is waiting, asking again keeps it and adds no second one.
  expect(await waitingOnceAsked()).toEqual([first]);
  await as("reception")("PATCH", `/api/staff/notifications/${first}`, { done: true });
  // After the tick, asking again must bring an alert with another id.
  expect(await waitingOnceAsked()).toEqual([expect.not.stringMatching(`${first}`)]);
  expect((await as("reception")("GET", path)).body).toHaveLength(1);
});

test("five requests an hour are taken from one network", async () => {
  const { platform, ask } = openClinic({ rateLimits: true });
  const send = async (number: number) => {
    const { status, headers } = await ask("POST", forgot, { phone: `0770123456${number}` });
    return [status, headers.get("retry-after")];
  };
  // Each request has a different phone number, so it is the network that reaches the limit.
  for (let count = 1; count <= 5; count++) expect(await send(count)).toEqual([200, null]);
  platform.clock.advance(50 * 60_000);
  // Attempts of another kind are forgotten sooner, and must not take these with them.
  await ask("POST", "/api/portal/login", { username: "x", phone: "07701234567" });
  // 50 of the 60 minutes have passed, which leaves about 600 seconds to wait.
  expect(await send(6)).toEqual([429, expect.stringMatching(/^(600|59\d)$/)]);
  platform.clock.advance(10 * 60_000);
  expect(await send(6)).toEqual([200, null]);
});
