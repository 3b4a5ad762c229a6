/*
 * Sends requests to the registration routes of staff and patients in a fixture clinic, then reads
 * the pushDevices table to see what was kept. The replies say little about the stored row, so most
 * checks go through its prefs, where undefined means that the device is forgotten. Ownership hangs
 * on the token together with the account, and the later tests move the platform's clock to set the
 * order of registrations and the age of sessions.
 */
import { expect, test } from "vitest";
import type { NotifyPrefs } from "../../../src/data/tables/notify-detail.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { seats } from "../../seed/people.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";
import { putPhone } from "./devices-fixture.ts";

const path = "/api/staff/push/register";
const quiet = { popup: true, sound: false, vibrate: false, detail: "private" };
const defaults = { popup: true, sound: true, vibrate: true, detail: "full" };
const subscription = {
  endpoint: "https://push.example/1",
  expirationTime: null,
  keys: { p256dh: "p", auth: "a" },
};

function openDevices() {
  const clinic = openClinic();
  const prefsOf = (token: string) =>
    clinic.platform.store.get<{ prefs: NotifyPrefs }>("select prefs from pushDevices where token = ?", token)
      ?.prefs;
  return { ...clinic, prefsOf };
}

test("a device keeps its preferences as long as the same person sends its token", async () => {
  const { as, prefsOf } = openDevices();
  const web = { token: subscription.endpoint, platform: "web", endpoint: subscription };
  const dentist = as("dentist");
  expect(await dentist("POST", path, web)).toMatchObject({ status: 200, body: { prefsPersisted: true } });
  expect(prefsOf(web.token)).toEqual(defaults);
  // The level of detail stands both in prefs and beside them. register spreads the one beside them
  // last, so it would win if the two differed.
  await dentist("POST", path, { ...web, prefs: quiet, detail: "private" });
  await as("dentist")("POST", path, web);
  expect(prefsOf(web.token)).toEqual(quiet);

  // The token is the table's primary key, so register deletes the dentist's row before it inserts
  // the new one. ownDevice finds nothing for this account, so the defaults apply instead of the
  // dentist's quiet settings.
  await as("reception")("POST", path, web);
  expect(prefsOf(web.token)).toEqual(defaults);
  // The device is no longer the dentist's.
  expect(await dentist("POST", path, { token: web.token, disable: true })).toMatchObject({ status: 200 });
  expect(prefsOf(web.token)).toEqual(defaults);
  expect(await dentist("PATCH", path, { token: web.token, detail: "brief" })).toMatchObject({ status: 404 });
});

test("the level of detail can be changed alone, and a device that is switched off is forgotten", async () => {
  const { as, prefsOf } = openDevices();
  const ask = as("dentist");
  const token = "a phone";
  expect(await ask("PATCH", path, { token, detail: "brief" })).toMatchObject({ status: 404 });
  await ask("POST", path, { token, platform: "android", prefs: quiet, detail: "private" });
  const changed = await ask("PATCH", path, { token, detail: "brief" });
  expect(changed).toMatchObject({ status: 200, body: { detailPersisted: true } });
  expect(prefsOf(token)).toEqual({ ...quiet, detail: "brief" });
  expect(await ask("PATCH", path, { token, detail: "loud" })).toMatchObject({ status: 400 });

  // Switching off is a delete by token and account. Matching no row is no failure, so a token that
  // was never registered gets 200 too.
  for (const known of [token, "never seen"]) {
    expect(await ask("POST", path, { token: known, disable: true })).toMatchObject({ status: 200 });
  }
  expect(prefsOf(token)).toBeUndefined();
});

test("a person keeps only the devices that were registered last", async () => {
  const { as, platform, prefsOf } = openDevices();
  await as("reception")("POST", path, { token: "a colleague's", platform: "android" });
  const dentist = as("dentist");
  for (let count = 1; count <= 25; count++) {
    // The limit keeps the newest by registeredAt. Without a step of the clock the times could be
    // equal, and which phones go would be undefined.
    platform.clock.advance(1000);
    await dentist("POST", path, { token: `phone ${count}`, platform: "android" });
  }
  // Of the dentist's 25 phones, 1 to 5 are dropped and 6 to 25 stay. The colleague's device is
  // older than these but counts towards another account.
  expect(platform.store.all("select token from pushDevices")).toHaveLength(1 + 20);
  expect([prefsOf("phone 5"), prefsOf("phone 6")]).toEqual([undefined, defaults]);
});

test("patients register devices by the same rules, and nobody can without a session", async () => {
  const clinic = openDevices();
  putPortalPatient(clinic.platform);
  const portal = "/api/portal/push/register";
  const phone = { token: "a phone", platform: "android", prefs: quiet, detail: "private" };
  expect((await clinic.ask("POST", portal, phone)).status).toBe(401);
  expect((await clinic.as("dentist")("POST", portal, phone)).status).toBe(401);
  // The dentist holds this phone with quiet settings first, so the defaults further down prove
  // that a patient doesn't inherit them from staff.
  await clinic.as("dentist")("POST", path, phone);

  const patient = await signIn(clinic);
  const { token, platform } = phone;
  expect(await patient("POST", portal, { token, platform })).toMatchObject({
    body: { prefsPersisted: true },
  });
  expect(clinic.prefsOf(token)).toEqual(defaults);
  const changed = await patient("PATCH", portal, { token, detail: "brief" });
  expect(changed.body).toEqual({ detailPersisted: true });
});

test("the devices of deleted staff accounts, suspended patients and patients who stay away for a year are forgotten", async () => {
  const clinic = openDevices();
  const { platform, as } = clinic;
  const suspended = putPortalPatient(platform);
  for (const username of ["noor1", "omar1"]) putPortalPatient(platform, { username });
  for (const username of ["sara1", "noor1"])
    await putPhone(await signIn(clinic, username), "portal", username);
  // Puts two days between the sign-ins of noor1 and omar1, so that one moment can lie beyond a
  // year for the first and within it for the second.
  platform.clock.advance(2 * 24 * 60 * 60_000);
  await putPhone(await signIn(clinic, "omar1"), "portal", "omar1");
  for (const person of ["dentist", "reception"] as const) await putPhone(as(person), "staff", person);
  // Ending a session doesn't touch the devices by itself. They go when the tidying finds their
  // session in neither session table, so it has to run before the tokens are read.
  const left = () => {
    clinic.tidyUp();
    return platform.store
      .all<{ token: string }>("select token from pushDevices order by token")
      .map(({ token }) => token);
  };
  expect(left()).toHaveLength(5);
  await as("owner")("PATCH", `/api/staff/seats/${seats.reception.id}`, { action: "revoke" });
  await as("dentist")("PATCH", `/api/staff/patients/${suspended}/portal`, { status: "suspended" });
  expect(left()).toEqual(["dentist", "noor1", "omar1"]);
  // The session of noor1 is now 366 days old and that of omar1 364, so just one of the two has
  // passed a year.
  platform.clock.advance(364 * 24 * 60 * 60_000);
  expect(left()).toEqual(["dentist", "omar1"]);
});
