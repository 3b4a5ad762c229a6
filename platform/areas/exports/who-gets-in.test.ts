/*
 * Checks who can still sign in once an archive of one clinic is restored into another that lags
 * behind it. `openBoth` gives each test two separately opened clinics with the same four portal
 * patients; the test changes them differently, then `bring` carries an archive from `last` to
 * `copy`. Access is judged by fresh sign-ins, by sessions opened before the restore and by what
 * staff see at `copy`. Changes at `last` must therefore come before `archiveOf`, and sessions at
 * `copy` before `bring`.
 */
import { expect, test } from "vitest";
import { openClinic, PASSWORD, type Person } from "../../clinic-fixture.ts";
import { seats } from "../../seed/people.ts";
import { putPhone, sentPushes } from "../alerts/devices-fixture.ts";
import { pushToPatient } from "../alerts/push-sending.ts";
import { putPortalPatient, signIn as signInPatient } from "../portal/patient-fixture.ts";
import { type Archive, archiveOf, type Clinic, download, send } from "./archive-fixture.ts";

const seatsPath = "/api/staff/seats";
/** Sara and her sister Noor share a phone. */
const patients = {
  sara1: "0b5f1f0e-0000-4000-8000-000000000001",
  noor1: "0b5f1f0e-0000-4000-8000-000000000002",
  hadi1: "0b5f1f0e-0000-4000-8000-000000000003",
  omar1: "0b5f1f0e-0000-4000-8000-000000000004",
};

/** The clinic as it was last, and an older copy of its data folder, which somebody has put back. */
function openBoth() {
  const [last, copy] = [openClinic(), openClinic()];
  for (const { platform } of [last, copy]) {
    for (const [username, id] of Object.entries(patients)) putPortalPatient(platform, { id, username });
  }
  copy.platform.clock.advance(60_000);
  // Exporter and restorer are given apart, since the owner may already have left at `last`.
  // Checking the outcome here stops a test whose restore failed, which would otherwise look like
  // access that didn't change.
  const bring = async (archive: Archive, from: Person = "owner", to: Person = "owner") => {
    const members = await download(last, archive, from);
    const owner = copy.as(to);
    const order = { stageId: await send(members, owner), recoveryKey: archive.recoveryKey };
    expect((await owner("POST", "/api/staff/import/v4", order)).body.outcome).toBe("ok");
  };
  return { last, copy, bring };
}

const dismiss = ({ as }: Clinic, { id }: { id: string }) =>
  as("owner")("PATCH", `${seatsPath}/${id}`, { action: "revoke" });

/**
 * `former` names the seat the person had. The answer bears that same id, as the first test checks,
 * so hiring again revives the seat.
 */
const hireAgain = ({ as }: Clinic, { id, email, fullName, role }: (typeof seats)["dentist" | "reception"]) =>
  as("owner")("POST", seatsPath, { email, fullName, role, password: PASSWORD, former: id });

/**
 * Signs in afresh, so the answer doesn't depend on a session that was opened earlier.
 */
const worksHere = async ({ signIn }: Clinic, { email }: { email: string }) =>
  (await signIn(email)).status === 200;

test("on an older copy of the clinic's data, its last archive shuts out whoever was dismissed since", async () => {
  const { last, copy, bring } = openBoth();
  for (const seat of [seats.dentist, seats.reception]) await dismiss(last, seat);
  await hireAgain(last, seats.reception);
  await dismiss(copy, seats.secure);
  const dentist = copy.as("dentist");
  // Made before the archive of days, whose log thus already has the entry of this export. If
  // restoring that one brought the entry along, this archive would count as known here and dismiss
  // nobody.
  const archive = await archiveOf(last);
  const ofDays = await archiveOf(last, { scope: "range", from: "2025-03-09", to: "" });

  // It knows of all that, and of the other archive, but lets nobody in or out.
  await bring(ofDays);
  expect((await dentist("GET", "/api/staff/session")).status).toBe(200);
  await bring(archive);
  // The dismissal ends the session that was already open, not just later sign-ins.
  expect((await dentist("GET", "/api/staff/session")).status).toBe(401);
  const present = () =>
    Promise.all([seats.dentist, seats.reception, seats.secure].map((seat) => worksHere(copy, seat)));
  // The dentist was dismissed when the archive was made; the reception was hired again before it,
  // so that seat isn't archived there; the third was dismissed at the copy, and the archive
  // doesn't undo that.
  expect(await present()).toEqual([false, true, false]);

  // From now on the archive is the older one.
  expect((await hireAgain(copy, seats.dentist)).body).toMatchObject({ id: seats.dentist.id });
  // The first restore left an entry with this archive's job id in the log, so the dentist, hired
  // again since, isn't dismissed a second time.
  await bring(archive);
  expect(await present()).toEqual([true, true, false]);
});

test.each([
  ["owner", true],
  ["operator", false],
] as const)(
  "an owner who was succeeded since is let in again only if they restore: %s",
  async (who, isIn) => {
    const { last, copy, bring } = openBoth();
    last.platform.store.update("seats", seats.dentist.id, { isOwner: true });
    const leftAt = last.platform.clock.iso();
    last.platform.store.update("seats", seats.owner.id, { isOwner: false, archivedAt: leftAt });
    copy.operatorAs("owner");
    // The dentist exports, being the owner at `last` by now. A restoring owner is spared from
    // dismissal by their own seat id; an operator acts in the same seat but gets no such
    // exception, so the owner's seat is closed.
    await bring(await archiveOf(last, {}, "dentist"), "dentist", who);
    expect(await worksHere(copy, seats.owner)).toBe(isIn);
    // The operator can invite a successor.
    const { roster } = (await copy.as("operator")("GET", seatsPath)).body;
    // Ownership isn't read from archives, so the seat stays the owner's at the copy in both cases,
    // even when nobody can sign in to it.
    expect(roster[0]).toMatchObject({ id: seats.owner.id, isOwner: true, linked: isIn });
  },
);

test("a patient whose phone number differs gets in with the archive's once staff have renewed the access", async () => {
  const { last, copy, bring } = openBoth();
  const reception = last.as("reception");
  const path = `/api/staff/patients/${patients.sara1}`;
  await reception("PATCH", path, { mobilePhone: "07809999999" });
  await reception("PATCH", `/api/staff/patients/${patients.hadi1}/portal`, { status: "suspended" });
  const sara = await signInPatient(copy);
  await putPhone(sara, "portal", "phone");
  const noor = await signInPatient(copy, "noor1");
  await copy.as("reception")("PATCH", `/api/staff/patients/${patients.omar1}/portal`, {
    status: "suspended",
  });
  await bring(await archiveOf(last));

  expect((await sara("GET", "/api/portal/me")).status).toBe(401);
  // Noor has the same phone number as Sara, but access is closed by patient, so her session goes
  // on.
  expect((await noor("GET", "/api/portal/me")).status).toBe(200);
  pushToPatient(copy.platform, patients.sara1, { kind: "reminder", body: "", url: "/portal", tag: "" });
  expect(sentPushes(copy.platform)).toEqual([]);
  const getsIn = (username: string, phone?: string) =>
    signInPatient(copy, username, phone).then(
      () => true,
      () => false,
    );
  const [old, present] = ["07701234567", "07809999999"];
  // Until staff renew the access neither number works, not even the one from the archive.
  expect([await getsIn("sara1", old), await getsIn("sara1", present)]).toEqual([false, false]);
  // Hadi was suspended in the archive and Omar at the copy: either is enough to stay out.
  expect([await getsIn("hadi1"), await getsIn("omar1")]).toEqual([false, false]);

  const desk = copy.as("reception");
  const readAccess = async (id: string) => (await desk("GET", `/api/staff/patients/${id}/portal`)).body;
  expect(await readAccess(patients.sara1)).toMatchObject({ status: "suspended", isNumberUnsure: true });
  // Hadi's number is the same on both sides, so his suspension is shown without a doubt about the
  // number.
  expect(await readAccess(patients.hadi1)).not.toHaveProperty("isNumberUnsure");
  await desk("POST", `${path}/portal/reset`);
  expect(await readAccess(patients.sara1)).not.toHaveProperty("isNumberUnsure");
  expect([await getsIn("sara1", old), await getsIn("sara1", present)]).toEqual([false, true]);
});

test("a patient's archive opens the portal to no other phone number than its own", async () => {
  const { last, copy, bring } = openBoth();
  // Without accounts at the copy, those found after the restores must come from the archives.
  copy.platform.store.exec("delete from portalUsers");
  const path = `/api/staff/patients/${patients.sara1}`;
  await last.as("reception")("PATCH", path, { mobilePhone: "07809999999" });
  for (const patientId of [patients.sara1, patients.noor1])
    await bring(await archiveOf(last, { scope: "patient", patientId }));
  await signInPatient(copy, "noor1");
  await expect(signInPatient(copy, "sara1")).rejects.toThrow("not signed in");
  expect((await copy.as("reception")("GET", `${path}/portal`)).body).toMatchObject({ isNumberUnsure: true });
});
