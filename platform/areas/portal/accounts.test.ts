/*
 * Covers a patient's account from both sides: staff issue, suspend and renew it over the routes,
 * and patients lose or keep their sessions when their file changes. The first test starts from
 * openAccess, where the patient has no account yet and sessions are plain rows to be counted. The
 * test of changed files signs in for real, since it asks whether a device still gets answers and
 * pushes. The last ones call drawUsername directly, without a clinic.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";
import { putPhone, sentPushes } from "../alerts/devices-fixture.ts";
import { putPortalPatient, signIn } from "./patient-fixture.ts";
import { drawUsername } from "./usernames.ts";

function openAccess() {
  const { platform, as } = openClinic();
  const path = `/api/staff/patients/${putPatient(platform)}/portal`;
  /** Signs the patient in on one device. */
  const signIn = (portalUserId: string) =>
    platform.store.insert("portalSessions", {
      tokenHash: crypto.randomUUID(),
      portalUserId,
      startedAt: "2025-03-09",
      expiresAt: "2025-04-09",
    });
  // Counts the sessions of the whole store, which is enough while a test has one account.
  const sessions = () => platform.store.all("select * from portalSessions").length;
  return { as, reception: as("reception"), path, signIn, sessions };
}

test("a patient gets one account, which can be renewed and suspended", async () => {
  const { as, reception, path, signIn, sessions } = openAccess();
  // Reading, renewing and suspending need an account, and none of them may create one on the way.
  for (const [method, end] of [
    ["GET", ""],
    ["POST", "/reset"],
    ["PATCH", ""],
  ] as const) {
    expect((await reception(method, path + end)).status).toBe(404);
  }
  const issued = (await reception("POST", path)).body;
  const { user } = issued;
  // The path splits into "", "api", "staff", "patients" and the id, so index 4 is the patient.
  expect(issued).toEqual({
    user: { id: user.id, patientId: path.split("/")[4], username: user.username, status: "active" },
  });
  expect(user.username).toMatch(/^sara\d{6}$/);
  // Issuing twice answers with the same account and username.
  expect((await reception("POST", path)).body).toEqual(issued);
  expect((await as("dentist")("GET", path)).body).toEqual(user);

  signIn(user.id);
  const suspended = { ...user, status: "suspended" };
  expect((await reception("PATCH", path, { status: "suspended" })).body).toEqual(suspended);
  expect(sessions()).toBe(0);
  expect((await reception("PATCH", path, { status: "closed" })).status).toBe(400);

  signIn(user.id);
  // The account is suspended at this point, so an answer equal to the first shows that a reset
  // makes it active again under the old username.
  expect((await reception("POST", `${path}/reset`)).body).toEqual(issued);
  expect(sessions()).toBe(0);
  expect((await as("secondOwner")("POST", path)).status).toBe(404);
});

test.each([
  ["another number", "has to sign in again", { mobilePhone: "0780 765 4321" }],
  ["no number", "has to sign in again", { mobilePhone: "" }],
  ["the same number in other digits", "stays signed in", { mobilePhone: "+964 ٧٧٠ ١٢٣ ٤٥٦٧" }],
  ["another name", "stays signed in", { fullName: "Sara Hasan" }],
])("a patient whose file gets %s %s, on all devices", async (_, outcome, change) => {
  const isSignedIn = outcome === "stays signed in";
  const clinic = openClinic();
  const { platform, as } = clinic;
  const patientId = putPortalPatient(platform);
  // A second patient of the same clinic, who must stay signed in whatever happens to the first
  // one's file.
  putPortalPatient(platform, { username: "noor1" });
  const [sara, noor] = [await signIn(clinic), await signIn(clinic, "noor1")];
  await putPhone(sara, "portal", "phone");
  expect((await as("reception")("PATCH", `/api/staff/patients/${patientId}`, change)).status).toBe(200);
  expect((await sara("GET", "/api/portal/me")).status).toBe(isSignedIn ? 200 : 401);
  // The answer would reach the phone as a push. After a new number none may arrive there, as the
  // device may no longer be the patient's.
  await as("dentist")("POST", `/api/staff/patients/${patientId}/queries/answer`, { body: "Tomorrow" });
  expect(sentPushes(platform)).toHaveLength(isSignedIn ? 1 : 0);
  expect((await noor("GET", "/api/portal/me")).status).toBe(200);
});

// The first word of the name counts, but "عبد" is taken together with the next one. A hyphen
// doesn't end a word, accents and vowel marks fall away, and "p" stands in where no letter is
// left.
test.each([
  ["Sara Ali", "sara"],
  ["  زينب كريم", "zinb"],
  ["ياسر", "yasr"],
  ["وليد", "wlid"],
  ["فاطِمة", "fatma"],
  ["عبد الرحمن علي", "abdalrhmn"],
  ["Zoë-Ann", "zoeann"],
  ["李", "p"],
  ["", "p"],
])("%j signs in as %s and digits", (fullName, name) => {
  expect(drawUsername(fullName, () => false)).toMatch(new RegExp(`^${name}\\d{6}$`));
});

// Six digits allow a million names for "ali". If 10,000 are drawn evenly, about 50 clashes are to
// be expected, so the check for taken names is really put to use. A repeat would leave the set
// smaller.
test("a username is never given twice", () => {
  const taken = new Set<string>();
  for (let i = 0; i < 10_000; i++) taken.add(drawUsername("Ali", (username) => taken.has(username)));
  expect(taken.size).toBe(10_000);
});
