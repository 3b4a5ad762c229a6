/*
 * Takes archives through export and restore by requests like those of staff, and compares the
 * store and the data folder before and after. An archive is restored where it was made, by its
 * job, or is carried to another platform through a stage. Helpers make archives that an ordinary
 * export wouldn't: `forge` runs SQL in another platform's database before it exports, and
 * `replaceRecords` seals chosen records with the archive's own key. A restore of the whole clinic
 * ends staff sessions other than the one that asked for it, so later requests often sign in anew.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { decodeRecoveryKey, recoveryKeyText } from "../../../src/data/tables/recovery-key.ts";
import { allAreas } from "../../all-areas.ts";
import { type Ask, openClinic } from "../../clinic-fixture.ts";
import { clinicToday } from "../../core/clinic-time.ts";
import { digest } from "../../core/files.ts";
import { readOutbox } from "../../core/outbox.ts";
import { findUpload, keepFile } from "../../core/uploads.ts";
import { photoWithPlace, uploadPicture } from "../../pictures-fixture.ts";
import { putBooking, putItem, putPatient, putPhoto, putVisit } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { putPhone, sentPushes } from "../alerts/devices-fixture.ts";
import { pushToPatient } from "../alerts/push-sending.ts";
import { giveInvoiceNo } from "../chart/visits.ts";
import { isSeenByPatient } from "../media/media-records.ts";
import { putPortalPatient, signIn as signInPatient } from "../portal/patient-fixture.ts";
import { setPhoto } from "../staff/own-photo.ts";
import { type ArchivedRecord, seal, sealingKey } from "./archive.ts";
import { type Archive, archiveOf, type Clinic, carry, download, send } from "./archive-fixture.ts";
import { membersOf } from "./members.ts";

const restore = "/api/staff/import/v4";
const stage = "/api/staff/import/v4-stage";
const seatsPath = "/api/staff/seats";
const clinicId = clinics.nakhla.id;

function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-restore-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

async function statusesIn(from: Clinic, archive: Archive): Promise<string[]> {
  // The manifest isn't sealed, so it is read here without the recovery key. The answer has one
  // status for each of its objects, in the manifest's order; the tests below expect `stored` or
  // `lost`.
  const manifest = (await download(from, archive)).get("manifest.json");
  return JSON.parse(String(manifest)).objects.map(({ status }: { status: string }) => status);
}

/**
 * Tables whose rows may differ although a restore did what it should, so `everything` leaves them
 * out. `activity` isn't one of them: it grows with a restore that succeeds, and the tests allow
 * for that where it matters. The search table `patientTexts` stays in the comparison too, without
 * the tables behind it that are named here.
 */
const CHANGING = [
  ...["outbox", "exportJobs", "exportMembers", "importStages", "importMembers"],
  // People sign in, and a restore ends sessions.
  ...["hostedSessions", "hostedRefreshTokens"],
  // In these, SQLite keeps the search table, under numbers that a restore gives anew.
  ...["_data", "_idx", "_content", "_docsize"].map((part) => `patientTexts${part}`),
];

/** Every table with all its rows as they lie in the store, each clinic's in their order. */
function everything({ platform: { store } }: Clinic): Record<string, Record<string, unknown>[]> {
  // Rows that a restore puts back get new places behind those of other clinics. The sort is
  // stable, so it brings each clinic's rows together and leaves their own order as it lies in the
  // store: A1 A2 B1 turned into B1 A1 A2 still compares equal. Rows without a `clinicId` share one
  // key and keep their order.
  const tables = store.all<{ name: string }>("select name from sqlite_schema where type = 'table'");
  const kept = tables.filter(({ name }) => !CHANGING.includes(name) && !name.startsWith("sqlite_"));
  const rowsOf = (name: string) => store.all<Record<string, unknown>>(`select * from "${name}"`);
  const clinicOf = (row: Record<string, unknown>) => String(row.clinicId);
  return Object.fromEntries(
    kept.map(({ name }) => [
      name,
      rowsOf(name).sort((one, other) => clinicOf(one).localeCompare(clinicOf(other))),
    ]),
  );
}

test("a restore puts the whole clinic back as it was, with its files, and touches nothing else", async () => {
  const folder = newFolder();
  const clinic = openClinic({ dataFolder: folder }, allAreas);
  onTestFinished(clinic.close);
  const { platform, as } = clinic;
  const { store, files } = platform;
  const owner = as("owner");
  const stranger = as("secondOwner");
  store.run(
    "update siteBrands set host = 'nakhla.example', korvaleUrl = 'https://korvale.example' where clinicId = ?",
    clinicId,
  );
  const archive = await archiveOf(clinic);
  const before = everything(clinic);
  const uploads = store.all<{ key: string }>("select key from uploads where clinicId = ?", clinicId);
  const contents = uploads.map(({ key }) => files.read(key));

  // Much happens afterwards.
  const patientId = putPatient(platform);
  putPhoto(platform, patientId);
  const { body: mine } = await owner("POST", "/api/staff/patients", {
    ...{ fullName: "Later", sex: "male", mobilePhone: "07709999999", clientRef: "later" },
  });
  store.run("update patients set fullName = 'Wrong' where clinicId = ?", clinicId);
  store.run("delete from mxItems where clinicId = ?", clinicId);
  store.run("update clinics set name = 'Wrong' where id = ?", clinicId);
  // Three files get three fates: one is removed, one keeps its length but is all zeros, and one is
  // left alone. The inode and the time of change of the third show later that a restore doesn't
  // write a sound file again.
  const [lost = "", damaged = "", sound = ""] = uploads.map(({ key }) => key);
  files.remove(lost);
  files.write(damaged, new Uint8Array(files.size(damaged) ?? 0));
  const unwritten = statSync(join(folder, "files", sound));

  const answer = await owner("POST", restore, archive);
  expect([answer.status, answer.body]).toEqual([200, { outcome: "ok" }]);

  const after = everything(clinic);
  const differs = (name: string) => JSON.stringify(before[name]) !== JSON.stringify(after[name]);
  expect(Object.keys(before).filter(differs)).toEqual(["activity"]);
  expect(uploads.map(({ key }) => files.read(key))).toEqual(contents);
  expect(statSync(join(folder, "files", sound))).toMatchObject({
    ino: unwritten.ino,
    mtime: unwritten.mtime,
  });
  // The clinic's files, and the members of the archive.
  const members = store.all("select 1 from exportMembers");
  // The count also covers the photo that was added after the archive: its record is gone, so its
  // file must be gone too.
  expect(readdirSync(join(folder, "files"))).toHaveLength((before.uploads?.length ?? 0) + members.length);

  // The log goes on.
  expect(after.activity).toEqual(expect.arrayContaining(before.activity ?? []));
  const actions = store.all<{ action: string }>("select action from activity order by rowid desc limit 2");
  expect(actions.map(({ action }) => action)).toEqual(["import.restore", "patient.create"]);
  expect((await stranger("GET", "/api/staff/patients")).status).toBe(200);

  // A device that never heard of its patient's arrival sends it again.
  const { body: again } = await owner("POST", "/api/staff/patients", {
    ...{ fullName: "Later", sex: "male", mobilePhone: "07709999999", clientRef: "later" },
  });
  // The remembered answer to `later` went with its patient. Were it still there, the device would
  // be given the id of a patient who no longer exists.
  expect(again.id).not.toBe(mine.id);
});

test("the site keeps colours that the operator gave it after the backup, and gets back older ones that were lost", async () => {
  const clinic = openClinic();
  const { store } = clinic.platform;
  const recolour = (seed: string) =>
    clinic.as("operator")("POST", "/api/staff/superadmin/theme", {
      clinicId,
      palette: "plum",
      grade: { seed },
    });
  const restored = async () => {
    expect((await clinic.as("owner")("POST", restore, archive)).body).toEqual({ outcome: "ok" });
    return store.get("select palette, brandGrade from siteBrands where clinicId = ?", clinicId);
  };
  await recolour("#aa0000");
  // The clock moves on so that the archive is younger than the first colours. Those return from it
  // when the site's row is lost, while the colours given after the archive was made outlast it.
  clinic.platform.clock.advance(1000);
  const archive = await archiveOf(clinic);
  store.run("delete from siteBrands where clinicId = ?", clinicId);
  expect(await restored()).toEqual({ palette: "plum", brandGrade: { seed: "#aa0000" } });
  await recolour("#00aa00");
  expect(await restored()).toEqual({ palette: "plum", brandGrade: { seed: "#00aa00" } });
});

test("whoever works here when the clinic is restored goes on, and nobody else comes back", async () => {
  const clinic = openClinic();
  const { platform, as, signIn } = clinic;
  const { store } = platform;
  const owner = as("owner");
  const ownersPhone = as("owner");
  const dentist = as("dentist");
  const giveNewPhoto = (seatId: string) => {
    const photo = { clinicId, purpose: "own photo", contentType: "image/png" };
    const key = keepFile(platform, photo, Uint8Array.of(1));
    setPhoto(platform, seatId, key);
    return key;
  };
  giveNewPhoto(seats.owner.id);
  giveNewPhoto(seats.dentist.id);
  const archive = await archiveOf(clinic);

  const noor = { email: "noor@clinic.example", password: "Garden 13", role: "clinician", fullName: "Noor" };
  const hire = { ...noor, clientRef: "hire" };
  const { body: hired } = await owner("POST", seatsPath, hire);
  const photos = [giveNewPhoto(hired.id), giveNewPhoto(seats.owner.id)];
  await dentist("DELETE", "/api/staff/avatar");
  await owner("PATCH", `${seatsPath}/${seats.reception.id}`, { action: "revoke" });
  await owner("PATCH", `${seatsPath}/${seats.secure.id}`, { action: "reassign", role: "receptionist" });
  await dentist("POST", "/api/staff/password-requests", { newPassword: "Another 1" });
  await dentist("PATCH", `/api/staff/staff/${seats.dentist.id}`, {
    fullName: "Rand Hasan",
    avatar: "#123456",
  });
  const signIns = () =>
    ["hostedAccounts", "hostedFactors", "seats", "passwordRequests", "alerts", "staffPhotos"].map((table) =>
      store.all(`select * from ${table} order by 1`),
    );
  // Taken after the changes and not before the archive: seats, accounts, alerts and staff photos
  // must be as they are now, not as they were. Each query sorts by its first column, because rows
  // that are stored anew may lie in another order.
  const before = signIns();

  expect((await owner("POST", restore, archive)).body).toEqual({ outcome: "ok" });
  expect(signIns()).toEqual(before);
  expect(photos.map((key) => platform.files.size(key))).toEqual([1, 1]);
  expect((await owner("GET", "/api/staff/session")).status).toBe(200);
  expect((await ownersPhone("GET", "/api/staff/session")).status).toBe(401);
  expect((await dentist("GET", "/api/staff/session")).status).toBe(401);
  // The dentist's wish for another password still waits for an answer, so the old one opens the
  // account. Reception was revoked after the archive was made, and stays out although the archive
  // has that seat as it was before.
  expect((await signIn(seats.dentist.email)).status).toBe(200);
  expect((await signIn(noor.email, noor.password)).status).toBe(200);
  expect((await signIn(seats.reception.email)).status).not.toBe(200);
  // The owner's device never heard that somebody was hired.
  expect((await owner("POST", seatsPath, hire)).body).toMatchObject({ id: hired.id });
});

test("a clinic comes back on a new platform, and everybody goes on with their own records", async () => {
  const lost = openClinic({ dataFolder: newFolder() });
  const noor = { email: "noor@clinic.example", password: "Garden 13", role: "clinician", fullName: "Noor" };
  const { id: seatId } = (await lost.as("owner")("POST", seatsPath, noor)).body;
  const renamed = { fullName: "Rand Hasan", fullNameAr: "رند حسن" };
  await lost.as("dentist")("PATCH", `/api/staff/staff/${seats.dentist.id}`, renamed);
  const patientId = putPatient(lost.platform);
  const visitId = putVisit(lost.platform, patientId, { clinicianId: seatId, invoiceNo: 41 });
  putItem(lost.platform, visitId);
  putPhoto(lost.platform, patientId);
  const { key = "" } = lost.platform.store.get<{ key: string }>("select key from uploads") ?? {};
  const photo = lost.platform.files.read(key);
  // The file goes and its record stays, so the archive counts one lost file. `key` was read before
  // this second photo was added, while the first photo's was the one upload.
  lost.platform.files.remove(addLostPhoto(lost, patientId));
  const date = clinicToday(lost.platform, clinicId);
  const archive = await archiveOf(lost);
  const members = await download(lost, archive);
  lost.close();

  const clinic = openClinic({ dataFolder: newFolder() });
  onTestFinished(clinic.close);
  const { platform, ask, signIn } = clinic;
  platform.clock.advance(60_000);
  const signedIn = async (email: string, password?: string): Promise<Ask> => {
    const { access_token } = (await signIn(email, password)).body;
    const authorization = `Bearer ${access_token}`;
    return (method, path, body, headers) => ask(method, path, body, { authorization, ...headers });
  };
  const owner = await signedIn(seats.owner.email);
  const specialty = { specialty: "Implants" };
  // Set on the new platform before the restore. The dentist must end up with this and with the
  // names from the archive, so the seat may neither be left as it is nor be replaced as a whole.
  await owner("PATCH", `/api/staff/staff/${seats.dentist.id}`, specialty);
  const order = { stageId: await send(members, owner), recoveryKey: archive.recoveryKey, clientRef: "one" };
  // The second time, because the answer got lost.
  for (const _ of [1, 2]) {
    const { body } = await owner("POST", restore, order);
    expect(body).toEqual({ outcome: "ok", lostFiles: 1, lost: [{ patientId, date }] });
  }
  expect(platform.files.read(key)).toEqual(photo);

  const { roster } = (await owner("GET", seatsPath)).body;
  const linked = roster.map((seat: { id: string; linked: boolean }) => [seat.id, seat.linked]);
  const known = [seats.owner, seats.dentist, seats.secure, seats.reception].map(({ id }) => [id, true]);
  // The four seeded people have accounts on the new platform as well. The hired colleague's seat
  // comes back unlinked, because `userId` isn't exported, and it stays so until the invitation
  // below is taken up.
  expect(linked).toEqual([...known, [seatId, false]]);
  const dentist = await signedIn(seats.dentist.email);
  expect((await dentist("GET", "/api/staff/session")).body.clinician).toMatchObject({
    ...renamed,
    ...specialty,
  });
  expect((await dentist("GET", `/api/staff/patients/${patientId}/invoices`)).body).toMatchObject({
    invoices: [{ invoiceNo: 41, visitId }],
  });

  await owner("POST", `${seatsPath}/${seatId}/invite`, { email: noor.email });
  // The link is taken from the end of the text of the first message in the outbox: the last run of
  // characters without spaces, from `http` on.
  const [link = ""] = /http\S+$/.exec(Object(readOutbox(platform)[0]?.content).text) ?? [];
  const body = new URLSearchParams({ password: "Lantern 56", again: "Lantern 56" });
  await clinic.fetch(new Request(link, { method: "POST", body }));
  const returned = await signedIn(noor.email, "Lantern 56");
  // The old visit names the seat, and the seat kept its id. So the colleague's records are theirs
  // again, under a new account and a new password.
  const { clinician } = (await returned("GET", "/api/staff/session")).body;
  expect((await returned("GET", `/api/staff/patients/${patientId}/visits`)).body).toMatchObject([
    { id: visitId, clinicianId: clinician.id },
  ]);
});

test("on a new platform, the days since the whole clinic's archive bring back what was written in old patients' histories", async () => {
  const lost = openClinic();
  const patientId = putPatient(lost.platform, { createdAt: "2024-01-01T00:00:00.000Z" });
  const baseline = `/api/staff/patients/${patientId}/baseline`;
  const keep = async (choice?: object) => {
    const archive = await archiveOf(lost, choice);
    return { members: await download(lost, archive), recoveryKey: archive.recoveryKey };
  };
  // One day later the history is changed and that day alone is exported. The patient was created
  // long before, so they are in the range because of the change to their history, and their
  // history goes with them.
  const nextDay = async (drugAllergy: string) => {
    lost.platform.clock.advance(24 * 60 * 60_000);
    await lost.as("dentist")("PATCH", baseline, { drugAllergy, pastMedicalSurgical: "Asthma" });
    const today = clinicToday(lost.platform, clinicId);
    return keep({ scope: "range", from: today, to: today });
  };
  const [whole, tuesdays, wednesdays] = [await keep(), await nextDay("Penicillin"), await nextDay("Latex")];
  const clinic = openClinic();
  // Nobody keeps to the order. Wednesday's archive knows that Tuesday's allergy was a mistake.
  for (const { members, recoveryKey } of [whole, wednesdays, tuesdays, wednesdays]) {
    const order = { stageId: await send(members, clinic.as("owner")), recoveryKey };
    expect((await clinic.as("owner")("POST", restore, order)).body).toMatchObject({ outcome: "ok" });
  }
  expect((await clinic.as("dentist")("GET", baseline)).body).toMatchObject({
    drugAllergy: "Latex",
    pastMedicalSurgical: "Asthma",
  });
});

const content = "/api/staff/site-content";
const smiles = [1, 2, 3, 4].map((number) =>
  readFileSync(new URL(`../../seed/files/smile-${number}.jpg`, import.meta.url)),
);

/** What an editor of the public site does. */
function siteOf({ as, ask }: Clinic) {
  // A restore ends the sessions before it.
  const edit = async (method: string, path: string, body?: object) =>
    (await as("owner")(method, content + path, body)).body;
  const upload = (picture = smiles[0]) => uploadPicture({ as, ask }, picture);
  // Asks without signing in, as a visitor of the site does, so a picture that only staff can open
  // counts as not public.
  const isPublic = async (mediaId: string) => (await ask("GET", `/api/site/media/${mediaId}`)).status === 200;
  return { edit, upload, isPublic };
}

test("the public site comes back on a new platform, also a portrait that only an older version names", async () => {
  const lost = openClinic();
  const { edit, upload } = siteOf(lost);
  const [hero = "", image = "", portrait = "", newPortrait = ""] = await Promise.all(
    smiles.map((smile) => upload(smile)),
  );
  await edit("PATCH", "/brand", { heroMediaId: hero });
  const service = await edit("POST", "/services", { nameEn: "Whitening" });
  await edit("POST", `/services/${service.id}/images`, { mediaId: image, captionEn: "", captionAr: "" });
  const { id } = await edit("POST", "/team", { nameEn: "Dr. Noor" });
  await edit("PATCH", `/team/${id}`, { published: true, photoMediaId: portrait });
  // From here on the first portrait is named by a revision and by nothing else. The export has to
  // take it along all the same, or the revert at the end would bring back a person without a
  // picture.
  await edit("PATCH", `/team/${id}`, { photoMediaId: newPortrait });
  const archive = await archiveOf(lost);

  const clinic = openClinic();
  const site = siteOf(clinic);
  const stageId = await carry(lost, archive, clinic);
  const order = { stageId, recoveryKey: archive.recoveryKey };
  expect((await clinic.as("owner")("POST", restore, order)).body).toEqual({ outcome: "ok" });
  const shown = () => Promise.all([hero, image, portrait, newPortrait].map(site.isPublic));
  expect(await shown()).toEqual([true, true, false, true]);
  const { revisions } = await site.edit("GET", "/revisions?entity=team");
  expect(revisions).toHaveLength(3);
  // The three edits of the team left three revisions, and the middle one has the first portrait,
  // from whichever end they are listed. Going back to it makes that portrait public and the newer
  // one not.
  await site.edit("POST", "/revisions/revert", { revisionId: revisions[1].id });
  expect(await shown()).toEqual([true, true, true, false]);
});

test("a restore publishes no photos of patients that aren't public today", async () => {
  const clinic = openClinic();
  const { edit, upload, isPublic } = siteOf(clinic);
  const agreed = { consentConfirmed: true, published: true };
  const cases: { id: string; photo: string }[] = [];
  for (const titleEn of ["Still public", "Taken back", "Taken back, then of somebody else"]) {
    const { id } = await edit("POST", "/results", { titleEn });
    const photo = await upload();
    await edit("PATCH", `/results/${id}`, { beforeMediaId: photo });
    await edit("PATCH", `/results/${id}`, agreed);
    cases.push({ id, photo });
  }
  const arePublic = () => Promise.all(cases.map(({ photo }) => isPublic(photo)));
  expect(await arePublic()).toEqual([true, true, true]);
  const archive = await archiveOf(clinic);
  // The second and third cases lose their consent after the archive was made. The third is then
  // used again, with another photo and a new consent.
  for (const { id } of cases.slice(1)) {
    await edit("PATCH", `/results/${id}`, { consentConfirmed: false, published: false });
  }
  const reused = `/results/${cases[2]?.id}`;
  await edit("PATCH", reused, { beforeMediaId: await upload() });
  await edit("PATCH", reused, agreed);

  expect((await clinic.as("owner")("POST", restore, archive)).body).toEqual({ outcome: "ok" });
  // Of the archived photos the first alone is public. The new consent of the third case was for
  // another photo, so it doesn't cover the one from the archive: the case comes back with neither
  // consent nor publication.
  expect(await arePublic()).toEqual([true, false, false]);
  const none = { consentConfirmed: false, published: false };
  expect(await edit("GET", "/results")).toMatchObject([agreed, none, none]);
});

/** Answers the key of another photo's file. */
function addLostPhoto({ platform }: Clinic, patientId: string): string {
  putPhoto(platform, patientId);
  // The newest row is the one just added, whatever uploads there were before. The file itself is
  // still whole; the tests that use this decide what becomes of it.
  return platform.store.get<{ key: string }>("select key from uploads order by rowid desc")?.key ?? "";
}

test("no invoice number is given twice, whatever comes back", async () => {
  const clinic = openClinic();
  const { platform } = clinic;
  const owner = clinic.as("owner");
  const patientId = putPatient(platform);
  const nextNo = (on = platform) => giveInvoiceNo(on, putVisit(on, patientId));
  expect([nextNo(), nextNo()]).toEqual([1, 2]);
  const full = await archiveOf(clinic);
  const ofPatient = await archiveOf(clinic, { scope: "patient", patientId: putPatient(platform) });
  expect(nextNo()).toBe(3);
  // The invoices with the highest numbers are gone each time.
  for (const next of [4, 5]) {
    // The archive holds invoices 1 and 2. After the first restore 3 is gone from the records, yet
    // 4 comes next, and after the second, with 4 gone, 5 does. So the last number given is kept
    // apart from the visits and isn't set back.
    expect((await owner("POST", restore, full)).body).toEqual({ outcome: "ok" });
    expect(nextNo()).toBe(next);
  }

  // That patient has no invoice, but their archive knows of others.
  const other = openClinic();
  // The label carries the clinic's last number, which was 2 when this archive was made, so the
  // other platform goes on with 3 and not with 1. The patient put in below is there just for the
  // new visit to hang on.
  const stageId = await carry(clinic, ofPatient, other);
  const order = { stageId, recoveryKey: ofPatient.recoveryKey };
  expect((await other.as("owner")("POST", restore, order)).body).toEqual({
    outcome: "ok",
    merged: "patient",
  });
  putPatient(other.platform, { id: patientId });
  expect(nextNo(other.platform)).toBe(3);
});

/**
 * An id in the form that `read-archive.ts` looks for, held by a patient of the other clinic in the
 * tests below. Two places rely on its first character: `replaceRecords` writes it as the escape of
 * 0, and another test puts an f in its place.
 */
const strangersId = "0b5f1f0e-0000-4000-8000-000000000001";

/** Another platform with the same clinics. Its owner can write into the database what they like. */
async function forge(
  to: Clinic,
  sql: string,
  choice?: object,
): Promise<{ stageId: string; recoveryKey: string }> {
  const forger = openClinic();
  const patientId = putPatient(forger.platform, { id: "0b5f1f0e-0000-4000-8000-000000000002" });
  putItem(forger.platform, putVisit(forger.platform, patientId));
  putPhoto(forger.platform, patientId);
  // Foreign keys are switched off so that the SQL may leave records that point at nothing, or at
  // ids that exist only on the platform `to`. The archive is then made and sealed in the ordinary
  // way, so key, label and digests are right, and just the contents of the records can give it
  // away.
  forger.platform.store.exec(`PRAGMA foreign_keys = OFF; ${sql}`);
  const archive = await archiveOf(forger, choice);
  return { stageId: await carry(forger, archive, to), recoveryKey: archive.recoveryKey };
}

/**
 * One day as a choice for `archiveOf`, the day on which the fixture's clock stands. Such an
 * archive is merged into what is here; it doesn't replace the clinic.
 */
const days = { scope: "range", from: "2025-03-09", to: "2025-03-09" };

/** Here already, with another file than in the archive. */
const photoHere = "0b5f1f0e-0000-4000-8000-000000000003";

// Each case is SQL for the forger's database. The patient moved to another clinic needs a range:
// an export of the whole clinic takes in patients by their `clinicId` alone and would leave this
// one out, while in a range the visit that names the patient brings them along, whichever clinic
// they are of.
test.each<[what: string, sql: string, choice?: object]>([
  ["takes over another clinic's patient", `update patients set id = '${strangersId}'`],
  ["hangs a visit on another clinic's patient", `update visits set patientId = '${strangersId}'`],
  ["is another clinic's", `update patients set clinicId = '${clinics.dhifaf.id}'`, days],
  ["puts the clinic into an unknown time zone", "update clinics set timezone = 'Asia/Bagdad'"],
  ["leads out of the files' folder", "update uploads set key = '../tavrin.sqlite'"],
  [
    "leads there as a photo's file, with a room of that name",
    `insert into clinicRooms (id, clinicId, name, createdAt)
       values ('../tavrin.sqlite', '${clinicId}', 'Room', '2025-03-09T09:00:00.000Z');
     update media set id = '${photoHere}', uploadKey = '../tavrin.sqlite'`,
    days,
  ],
  ["is a page that runs scripts", "update uploads set contentType = 'text/html'"],
  ["belongs to nothing", "update media set patientId = 'none'"],
])("an archive is refused, and changes nothing, when a record %s", async (_what, sql, choice) => {
  const folder = newFolder();
  const clinic = openClinic({ dataFolder: folder });
  onTestFinished(clinic.close);
  putPatient(clinic.platform, { id: strangersId, clinicId: clinics.dhifaf.id });
  const kept = putPatient(clinic.platform);
  putPhoto(clinic.platform, kept, { id: photoHere });
  const forged = await forge(clinic, sql, choice);
  const owner = clinic.as("owner");
  // The rows, and the names in the whole data folder, so a file that was put beside the database
  // or into a new folder would show as well.
  const present = () => [everything(clinic), readdirSync(folder, { recursive: true })];
  const before = present();
  const answer = await owner("POST", restore, forged);
  expect([answer.status, answer.body]).toEqual([422, { error: "not_restored", outcome: "corrupt-archive" }]);
  await expect.poll(present).toEqual(before);
  expect((await owner("GET", "/api/staff/patients")).body).toMatchObject([{ id: kept }]);
});

const ofOtherClinic = (clinic: Clinic) =>
  Object.entries(everything(clinic)).map(([table, rows]) => [
    table,
    rows.filter((row) => row.clinicId === clinics.dhifaf.id),
  ]);

/**
 * Searches the rows as JSON, so the id is found as a value, as a key and inside a longer text, in
 * whatever clinic's row it stands.
 */
const thatName = (clinic: Clinic, id: string) =>
  Object.values(everything(clinic))
    .flat()
    .filter((row) => JSON.stringify(row).includes(id));

// Nobody has to make such an archive up: a stranger may write that id into a booking.
test.each<[where: string, sql: string]>([
  [
    "as the record of a repeated request",
    `insert into clientRefs values ('${clinicId}', 'patient', 'x', '${strangersId}')`,
  ],
  ["as its logo", `insert into clinicValues values ('${clinicId}', 'logo', '"${strangersId}"')`],
  [
    "as its icon",
    `insert into clinicValues values ('${clinicId}', 'appIcons', '{"":{"i192":"${strangersId}"}}')`,
  ],
])("an archive that names another clinic's record %s comes back without that id", async (_where, sql) => {
  const clinic = openClinic();
  putPatient(clinic.platform, { id: strangersId, clinicId: clinics.dhifaf.id });
  const forged = await forge(clinic, sql);
  const present = () => [ofOtherClinic(clinic), thatName(clinic, strangersId)];
  // Nothing may change for the other clinic, and the id may not turn up in any further row. The
  // forged record isn't refused like those above: it comes back with another id in that place. The
  // second round meets a store that already has that replacement.
  const before = present();
  for (const _time of [1, 2]) {
    expect((await clinic.as("owner")("POST", restore, forged)).body).toEqual({ outcome: "ok" });
    expect(present()).toEqual(before);
  }
});

test("no stranger who knows how ids are replaced keeps an archive from coming back", async () => {
  const clinic = openClinic();
  const { store } = clinic.platform;
  // Needed together with the name below. JSON writes the form feed as a backslash and an f, and
  // with `b5f1f0e-` and the rest after it, that f would complete the id `theirs`. Replacing from
  // the f on would leave a lone backslash before the new id. `ESCAPE_OR_ID` takes the escape as a
  // match of its own first, and the seven hex digits that then remain before the hyphen are too
  // few for an id.
  const theirs = `f${strangersId.slice(1)}`;
  putPatient(clinic.platform, { id: theirs, clinicId: clinics.dhifaf.id });
  // In JSON, this begins with \f.
  const name = `\f${strangersId.slice(1)}`;
  const recordId = putBooking(clinic.platform, { name });
  // The second time, the id that has taken the place of the first is in the archive too.
  for (const _time of [1, 2]) {
    // The id stands here in full, so `withIds` does have one to replace: it belongs to the other
    // clinic's patient. The restored row has the replacement in its place, which lets the next
    // round insert the same reference again.
    store.insert("clientRefs", { clinicId, kind: "online booking", clientRef: theirs, recordId });
    const archive = await archiveOf(clinic);
    expect((await clinic.as("owner")("POST", restore, archive)).body).toEqual({ outcome: "ok" });
  }
  expect(store.all("select name from reservations")).toEqual([{ name }]);
});

test("records and files whose ids are another clinic's here come back under ids of their own, however often", async () => {
  const lost = openClinic();
  const patientId = putPatient(lost.platform);
  putVisit(lost.platform, patientId);
  const photoKey = addLostPhoto(lost, patientId);
  const archives = [await archiveOf(lost, days), await archiveOf(lost)];

  /** Answers the patient's new id, where the other clinic also has a patient with the id `taken`. */
  const comeBack = async (taken: string): Promise<string> => {
    const clinic = openClinic();
    const { store, files } = clinic.platform;
    putPatient(clinic.platform, { id: taken, clinicId: clinics.dhifaf.id });
    // The other clinic gets rows with the very ids that the archives hold, patients before the
    // rows that name them, and then a file of its own under the photo's key.
    for (const table of ["patients", "visits", "uploads", "media"]) {
      const rows = lost.platform.store.all<Record<string, string>>(`select * from ${table}`);
      for (const row of rows) store.insert(table, { ...row, clinicId: clinics.dhifaf.id });
    }
    files.write(photoKey, Buffer.from("theirs"));
    const before = ofOtherClinic(clinic);
    const found = new Set<string>();
    for (const archive of [...archives, ...archives]) {
      const order = { stageId: await carry(lost, archive, clinic), recoveryKey: archive.recoveryKey };
      expect((await clinic.as("owner")("POST", restore, order)).body).toMatchObject({ outcome: "ok" });
      const read = async (path: string) => (await clinic.as("owner")("GET", `/api/staff/${path}`)).body;
      const [patient, ...others] = await read("patients");
      const [photo] = await read(`patients/${patient.id}/media`);
      expect(others).toEqual([]);
      expect(await read(`patients/${patient.id}/visits`)).toHaveLength(1);
      expect(await read(`media/${photo.id}/file`)).toBe("picture");
      found.add(patient.id);
    }
    expect(ofOtherClinic(clinic)).toEqual(before);
    expect(String(Buffer.from(files.read(photoKey)))).toBe("theirs");
    // Four restores, one id: the same replacement is found each time, or later archives would
    // bring the same patient as another.
    expect(found.size).toBe(1);
    return [...found].join();
  };

  const newId = await comeBack("another");
  // The second call gives the other clinic a patient under the very id that was the replacement
  // the first time. The new answer must then be a third id, neither the patient's own nor the one
  // now taken.
  expect([patientId, newId]).not.toContain(await comeBack(newId));
});

/** Owners have the key of their archive, so they can seal one with whatever records they like. */
function replaceRecords({ platform }: Clinic, archive: Archive, records: Omit<ArchivedRecord, "sha256">[]) {
  const { jobId } = archive;
  // What `openArchive` and `recordsIn` check is made anew: the records are sealed under the name
  // `data.ndjson 1`, the manifest gets their length and the digest of the sealed bytes, and the
  // label their number. What remains to be refused is in the records. The label has no
  // `lastInvoiceNo`, which `readLabel` takes as 0.
  const key = sealingKey(decodeRecoveryKey(archive.recoveryKey), jobId);
  const members = membersOf(platform, jobId);
  const fileOf = (name: string) => members.get(name) ?? "";
  const manifest = JSON.parse(Buffer.from(platform.files.read(fileOf("manifest.json"))).toString());
  // In JSON, an id can be written in many ways.
  const lines = records
    .map((record) => JSON.stringify(record))
    .join("\n")
    .replaceAll(strangersId, `\\u0030${strangersId.slice(1)}`);
  const data = seal(Buffer.from(lines), key, jobId, "data.ndjson 1");
  manifest.data.parts = [{ partNo: 1, bytes: data.length, sha256: digest(data) }];
  const label = JSON.stringify({ clinicId, scope: "range", rows: records.length });
  manifest.recovery.label = seal(Buffer.from(label), key, jobId, "label").toString("base64");
  platform.files.write(fileOf("data.ndjson"), data);
  platform.files.write(fileOf("manifest.json"), Buffer.from(JSON.stringify(manifest)));
}

const item = { id: "a", clinicId, kind: "", name: "", nameAr: "", unit: "", sortOrder: 1, createdAt: "" };
const file = { key: strangersId, clinicId, purpose: "photo", contentType: "image/jpeg", expiresAt: "" };
const nested = JSON.parse("[".repeat(1500) + "]".repeat(1500));
const entry = { id: "a", clinicId, at: "", action: "", changes: nested };

// Key, label and digests fit in these cases, and the columns or values are wrong. A negative
// `bytes` would lower the sum of what the files take up. The number 2 ** 60 lies far above 2 ** 53
// - 1, up to which a JavaScript number holds every integer exactly; it is tried as a price and
// where any value may stand.
test.each<[what: string, table: string, row: object]>([
  ["doesn't say whose setting it is", "clinicValues", { name: "logo", value: "mine" }],
  ["doesn't say whose request it was", "clientRefs", { kind: "patient", clientRef: "x", recordId: "" }],
  ["has no key at all", "clinics", { name: "Mine" }],
  ["has a number for a name", "clinicRooms", { id: "a", clinicId, name: 5, createdAt: "" }],
  ["makes room for more files", "uploads", { ...file, bytes: -1e12, arrivedAt: "" }],
  ["has a number that is too large to be read again", "billableItems", { ...item, unitPriceIqd: 2 ** 60 }],
  ["has such a number where any value may stand", "activity", { ...entry, changes: 2 ** 60 }],
  ["is nested too deeply to be read again", "activity", entry],
])("an archive sealed by hand is refused when a record %s", async (_what, table, row) => {
  const clinic = openClinic();
  const { store } = clinic.platform;
  // The other clinic has a logo and a request under the same names as the cases without a
  // `clinicId`. A row that was matched by its name alone would overwrite them, which the
  // comparison of the tables would show.
  store.run("insert into clinicValues values (?, 'logo', '\"theirs\"')", clinics.dhifaf.id);
  store.run("insert into clientRefs values (?, 'patient', 'x', 'theirs')", clinics.dhifaf.id);
  putPatient(clinic.platform);
  const archive = await archiveOf(clinic, days);
  replaceRecords(clinic, archive, [{ table, row: { ...row } }]);
  const owner = clinic.as("owner");
  const before = everything(clinic);
  expect((await owner("POST", restore, archive)).body.outcome).toBe("corrupt-archive");
  expect(everything(clinic)).toEqual(before);
});

test("an id is found in an archive however it is written, and wherever it stands", async () => {
  const clinic = openClinic();
  putPatient(clinic.platform, { id: strangersId, clinicId: clinics.dhifaf.id });
  putPatient(clinic.platform);
  const archive = await archiveOf(clinic, days);
  // The id stands as a key and in the middle of a path, and `replaceRecords` writes its first
  // character as an escape, so a search of the raw line would miss both. `withIds` looks in the
  // record after it was parsed and written again.
  const value = { [strangersId]: `clinic/${strangersId}.jpg` };
  replaceRecords(clinic, archive, [{ table: "clinicValues", row: { clinicId, name: "appIcons", value } }]);
  const before = thatName(clinic, strangersId);
  expect((await clinic.as("owner")("POST", restore, archive)).body.outcome).toBe("ok");
  // The row itself has come back, so the equal lists below mean that the id was replaced, not that
  // the record was dropped.
  expect(clinic.platform.store.all("select 1 from clinicValues where name = 'appIcons'")).toHaveLength(1);
  expect(thatName(clinic, strangersId)).toEqual(before);
});

test("lost files are in their places before the records are stored, and gone again if that fails", async () => {
  const folder = newFolder();
  const clinic = openClinic({ dataFolder: folder });
  onTestFinished(clinic.close);
  const { store, files } = clinic.platform;
  putPhoto(clinic.platform, putPatient(clinic.platform));
  const archive = await archiveOf(clinic);
  const { key = "" } = store.get<{ key: string }>("select key from uploads") ?? {};
  store.exec("delete from media; delete from uploads");
  files.remove(key);
  const before = readdirSync(join(folder, "files"));

  let size: number | null = null;
  // Runs at the moment the log entry is inserted. It notes how large the file is by then and fails
  // the insertion. Should it never run, `size` stays null and the check for more than 0 fails.
  store.addFunction("fail", () => {
    size = files.size(key);
    throw new Error("The disk is full");
  });
  store.exec("create temp trigger full before insert on activity begin select fail(new.id); end");
  vi.spyOn(console, "error").mockReturnValue();
  expect((await clinic.as("owner")("POST", restore, archive)).status).toBe(500);
  expect(size).toBeGreaterThan(0);
  await expect.poll(() => readdirSync(join(folder, "files"))).toEqual(before);
});

test("whatever staff can send comes back: what no archive could hold is refused when it is sent", async () => {
  const clinic = openClinic();
  const path = `/api/staff/patients/${putPatient(clinic.platform)}/annotations`;
  const send = async (levels: number) => {
    const visitFrom = JSON.parse("[".repeat(levels) + "]".repeat(levels));
    return (await clinic.as("dentist")("POST", path, { body: "Recall", visitFrom })).status;
  };
  // 50 levels are accepted and 1500 refused. The limit for requests may not be looser than the one
  // for archives: a note that was stored but couldn't be restored would make the clinic's whole
  // archive unusable.
  expect([await send(50), await send(1500)]).toEqual([200, 400]);
  const archive = await archiveOf(clinic);
  expect((await clinic.as("owner")("POST", restore, archive)).body).toEqual({ outcome: "ok" });
});

test("a disk that fills up refuses the whole restore, with the reason, and nothing is left behind", async () => {
  const folder = newFolder();
  const clinic = openClinic({ dataFolder: folder });
  onTestFinished(clinic.close);
  const { store, files } = clinic.platform;
  const patientId = putPatient(clinic.platform);
  putPhoto(clinic.platform, patientId);
  const archive = await archiveOf(clinic, {}, "owner");
  // Half a million characters, which go into the second archive only. The first is made before and
  // stays small enough to fit at the end.
  putVisit(clinic.platform, patientId, { notes: "long ".repeat(100_000) });
  const larger = await archiveOf(clinic);
  const { key = "" } = store.get<{ key: string }>("select key from uploads") ?? {};
  // `vacuum` gives the freed pages back, or the large visit could fill them again without the
  // database growing.
  store.exec("delete from visits; delete from media; delete from uploads; vacuum");
  files.remove(key);
  const owner = clinic.as("owner");
  const present = () => [
    everything(clinic),
    ...["files", "unfinished"].map((name) => readdirSync(join(folder, name))),
  ];
  const before = present();

  const { pages } = store.get<{ pages: number }>("select page_count as pages from pragma_page_count") ?? {};
  // 50 pages more than now. With SQLite's usual pages of 4096 bytes these are 204,800 bytes, less
  // than the 500,000 that the notes need, so the restore runs out of room.
  store.exec(`pragma max_page_count = ${Number(pages) + 50}`);
  vi.spyOn(console, "error").mockReturnValue();
  const answer = await owner("POST", restore, larger);
  expect([answer.status, answer.body]).toEqual([507, { error: "disk_full" }]);
  await expect.poll(present).toEqual(before);
  expect((await owner("POST", restore, archive)).body).toEqual({ outcome: "ok" });
});

test("an archive gives nobody rights that the clinic can't give, nor the site an address or a credit link", async () => {
  const clinic = openClinic();
  const forged = await forge(
    clinic,
    `delete from seats where id = '${seats.operator.id}';
     update seats set isOwner = true, isStudioContentAdmin = true, isContentAdmin = true, role = 'clinician'
       where id = '${seats.reception.id}';
     insert into seats (id, clinicId, userId, role, isOwner, isStudioContentAdmin, fullName, seatOrder)
       values ('new', '${clinicId}', '${seats.operator.userId}', 'clinician', true, true, 'Unknown here', 9);
     insert into siteBrands (clinicId, host, korvaleUrl)
       values ('${clinicId}', 'dhifaf.example', 'https://dhifaf.example')`,
  );
  const { store } = clinic.platform;
  // The archive has this flag set. It is switched off here, and the comparison of the whole row
  // shows that the seat keeps what it has here.
  store.update("seats", seats.reception.id, { isContentAdmin: false });
  const reception = () => store.get("select * from seats where id = ?", seats.reception.id);
  const before = reception();
  expect((await clinic.as("owner")("POST", restore, forged)).body).toEqual({ outcome: "ok" });
  expect(reception()).toEqual(before);
  // A seat that isn't here yet does come back, but with no account, as `userId` isn't exported,
  // and with neither of the two rights that the forged row claims.
  expect(store.get("select userId, isOwner, isStudioContentAdmin from seats where id = 'new'")).toEqual({
    userId: null,
    isOwner: false,
    isStudioContentAdmin: false,
  });
  expect(store.all("select host, korvaleUrl from siteBrands")).toEqual([{ host: null, korvaleUrl: null }]);
});

test("an archive of an older version comes back, and its columns that are gone are left out", async () => {
  const clinic = openClinic();
  // The forger's table lacks one column of today's and has one that today's doesn't know. The
  // first is simply not in the row, and the second must not stop the insertion.
  const older = "alter table patients drop column scamRisk; alter table patients add column nickname text";
  expect((await clinic.as("owner")("POST", restore, await forge(clinic, older))).body).toEqual({
    outcome: "ok",
  });
  expect((await clinic.as("owner")("GET", "/api/staff/patients")).body).toMatchObject([
    { fullNameAr: "سارة علي" },
  ]);
});

test("a patient's archive is merged in by the columns that are here, whatever its texts are called", async () => {
  const clinic = openClinic();
  const patientId = "0b5f1f0e-0000-4000-8000-000000000002";
  putPatient(clinic.platform, { id: patientId });
  clinic.platform.store.insert("baselines", { patientId, familyHistory: "Diabetes" });
  // The added column's name would end the column list of a statement and go on with a query of its
  // own if it were put into SQL as it stands. It gets into the archive because the export quotes
  // names. The merge goes by the columns of the table that is here, so the name isn't used.
  const forged = await forge(
    clinic,
    `insert into baselines (patientId, familyHistory) values ('${patientId}', 'Asthma');
     alter table baselines add column "x) select name from clinics --" text default 'Anything'`,
    { scope: "patient", patientId },
  );
  expect((await clinic.as("owner")("POST", restore, forged)).body).toEqual({
    outcome: "ok",
    merged: "patient",
  });
  expect(clinic.platform.store.all("select patientId, familyHistory from baselines")).toEqual([
    { patientId, familyHistory: "Asthma" },
  ]);
});

test("an archive whose label doesn't know the clinic's invoices comes back too", async () => {
  const clinic = openClinic();
  putPatient(clinic.platform);
  const archive = await archiveOf(clinic, days);
  const room = { id: "a", clinicId, name: "Room", createdAt: "" };
  replaceRecords(clinic, archive, [{ table: "clinicRooms", row: room }]);
  expect((await clinic.as("owner")("POST", restore, archive)).body).toEqual({
    outcome: "ok",
    merged: "range",
  });
  expect(clinic.platform.store.all("select id from clinicRooms")).toEqual([{ id: "a" }]);
});

/** As an earlier version stored the files. */
const FORGET_DIGESTS = "update uploads set sha256 = null, fileSha256 = null";

test("a file that was cut short when an earlier version made the archive takes no whole one's place", async () => {
  const clinic = openClinic();
  const { store, files } = clinic.platform;
  putPhoto(clinic.platform, putPatient(clinic.platform));
  const { key = "" } = store.get<{ key: string }>("select key from uploads") ?? {};
  // The photo's content is `picture`, so `part` is `pictu`. With the digests forgotten, the store
  // has none that shows the five bytes aren't the whole file, and the archive takes them as they
  // are.
  const [whole, part] = [files.read(key), files.read(key, 0, 5)];
  store.exec(FORGET_DIGESTS);
  files.write(key, part);
  const archive = await archiveOf(clinic);
  const owner = clinic.as("owner");
  files.write(key, whole);
  expect((await owner("POST", restore, archive)).body).toEqual({ outcome: "ok" });
  expect(files.read(key)).toEqual(whole);
  // A part is better than nothing.
  files.remove(key);
  expect((await owner("POST", restore, archive)).body).toEqual({ outcome: "ok" });
  expect(files.read(key)).toEqual(part);
});

const zeros = (bytes: Uint8Array) => new Uint8Array(bytes.length);
/**
 * Keeps the first half and sets the rest to 0, with the length unchanged. Of seven bytes the first
 * four stay, because their places 0 to 3 lie below 3.5.
 */
const halfGone = (bytes: Uint8Array) => bytes.map((byte, at) => (at < bytes.length / 2 ? byte : 0));

test("a damaged X-ray is missing in a new archive, and the one that was put back outlives its restore", async () => {
  const clinic = openClinic();
  const { platform, as } = clinic;
  const { files } = platform;
  const key = addLostPhoto(clinic, putPatient(platform));
  const good = files.read(key);
  const sound = await archiveOf(clinic);
  files.write(key, halfGone(good));
  const archive = await archiveOf(clinic);
  expect(await statusesIn(clinic, archive)).toEqual(["lost"]);

  expect((await as("owner")("POST", restore, sound)).body).toEqual({ outcome: "ok" });
  expect(files.read(key)).toEqual(good);
  // The archive lacks it, but it isn't lost.
  expect((await as("owner")("POST", restore, archive)).body).toEqual({ outcome: "ok" });
  expect(files.read(key)).toEqual(good);
  // It is still known how it was stored.
  files.write(key, halfGone(good));
  expect(await statusesIn(clinic, await archiveOf(clinic))).toEqual(["lost"]);
});

test.each([
  ["half of which is gone", halfGone, ""],
  ["half of which is gone, even where nobody knows how the file was stored", halfGone, FORGET_DIGESTS],
  ["of which nothing is left, even where nobody knows how the file was stored", zeros, FORGET_DIGESTS],
])("an earlier version's archive replaces no sound file by one %s", async (_which, damage, forget) => {
  const clinic = openClinic();
  const { store, files } = clinic.platform;
  const key = addLostPhoto(clinic, putPatient(clinic.platform));
  // `before` holds the rows with their digests. It is compared after the archive is made and
  // `fileSha256` is emptied again, to show that nothing else was changed in them on the way.
  const [good, before] = [files.read(key), store.all("select * from uploads")];
  files.write(key, damage(good));
  // Such a version noted what it found.
  store.run("update uploads set fileSha256 = ?", digest(damage(good)));
  const archive = await archiveOf(clinic);
  store.exec("update uploads set fileSha256 = null");
  expect(store.all("select * from uploads")).toEqual(before);
  store.exec(forget);
  files.write(key, good);
  const restored = async () => (await clinic.as("owner")("POST", restore, archive)).body;
  expect(await restored()).toEqual({ outcome: "ok" });
  expect(files.read(key)).toEqual(good);

  // What is left of it is better than nothing, but a file that is known to be damaged stays that.
  files.remove(key);
  expect(await restored()).toEqual({ outcome: "ok" });
  expect(files.read(key)).toEqual(damage(good));
  // Where the digests were kept, a new archive can tell the remains from the whole file and lists
  // them as lost. Where they were forgotten, the test claims nothing about that.
  if (!forget) expect(await statusesIn(clinic, await archiveOf(clinic))).toEqual(["lost"]);
});

test.each([
  ["half of which is gone, also where nobody knows how it was stored", halfGone, FORGET_DIGESTS],
  ["that has something else in its black places", (xray: Uint8Array) => xray.map((byte) => byte || 5), ""],
])("a sound archive replaces a file %s", async (_which, damage, forget) => {
  const clinic = openClinic();
  const { platform, as } = clinic;
  // Zeros lie in the middle of the sound file. `halfGone` makes 7, 0, 0, 0 of it and the second
  // case 7, 5, 5, 9. So the number of zeros doesn't show which of two files is the sound one: one
  // damaged file has more of them, the other fewer.
  const good = Uint8Array.of(7, 0, 0, 9);
  const key = keepFile(platform, { clinicId, purpose: "test", contentType: "application/dicom" }, good);
  platform.store.exec(forget);
  const archive = await archiveOf(clinic);
  platform.files.write(key, damage(good));
  expect((await as("owner")("POST", restore, archive)).body).toEqual({ outcome: "ok" });
  expect(platform.files.read(key)).toEqual(good);
});

test("a file that an old copy of the data folder still awaits has arrived once an archive brings its record", async () => {
  const clinic = openClinic();
  const { store } = clinic.platform;
  putPhoto(clinic.platform, putPatient(clinic.platform));
  const archive = await archiveOf(clinic);
  // The file's record is lost and the file still waits for one. If the flag stayed, `uploads`
  // would leave the file out of later exports.
  store.exec("delete from media; update uploads set awaitsRecord = true");
  expect((await clinic.as("owner")("POST", restore, archive)).body).toEqual({ outcome: "ok" });
  expect(store.all("select awaitsRecord from uploads")).toEqual([{ awaitsRecord: false }]);
});

test("a picture that was cleaned since the archive stays as it is, and counts as sound", async () => {
  const clinic = openClinic();
  const { platform, as } = clinic;
  const mediaId = await uploadPicture(clinic, photoWithPlace);
  platform.store.run("update uploads set awaitsRecord = false");
  const archive = await archiveOf(clinic);
  await as("owner")("PATCH", `${content}/brand`, { heroMediaId: mediaId });
  const clean = platform.files.read(mediaId);
  expect(clean.length).toBeLessThan(photoWithPlace.length);
  expect((await as("owner")("POST", restore, archive)).body).toEqual({ outcome: "ok" });
  expect(platform.files.read(mediaId)).toEqual(clean);
  expect(findUpload(platform, mediaId)?.bytes).toBe(clean.length);
  // The noted length and digest have to be those of the rewritten file. If the restore noted those
  // of the archive's longer content, the file would no longer fit them and would be listed as
  // lost.
  expect(await statusesIn(clinic, await archiveOf(clinic))).toEqual(["stored"]);
});

test("a picture that came back counts as sound, also when the change that first names it is refused", async () => {
  const clinic = openClinic();
  const { platform, as } = clinic;
  const owner = as("owner");
  const mediaId = await uploadPicture(clinic, photoWithPlace);
  platform.store.run("update uploads set awaitsRecord = false");
  const archive = await archiveOf(clinic);
  platform.files.remove(mediaId);
  expect((await owner("POST", restore, archive)).body).toEqual({ outcome: "ok" });
  const { id } = (await owner("POST", `${content}/results`, { titleEn: "Case" })).body;
  const publish = { beforeMediaId: mediaId, published: true };
  expect((await owner("PATCH", `${content}/results/${id}`, publish)).body).toMatchObject({
    error: "no_consent",
  });
  // The refused change was the first to name the picture. Whatever it did to the file on its way,
  // the file and what is noted of it must still fit each other.
  expect(await statusesIn(clinic, await archiveOf(clinic))).toEqual(["stored"]);
});

test("each fault of an archive has its outcome", async () => {
  const clinic = openClinic();
  const { platform } = clinic;
  putPhoto(platform, putPatient(platform));
  const owner = clinic.as("owner");
  const archive = await archiveOf(clinic);
  const before = everything(clinic);
  const outcomeOf = async (body: object) => (await owner("POST", restore, body)).body.outcome;

  expect(await outcomeOf({ ...archive, recoveryKey: "1234" })).toBe("bad-recovery-key-format");
  // A key of the right form that isn't this archive's. It passes the check of the form and fails
  // when the label is opened, which is how `openArchive` tells a wrong key.
  const otherKey = recoveryKeyText(new Uint8Array(32));
  expect(await outcomeOf({ ...archive, recoveryKey: otherKey })).toBe("wrong-recovery-key");
  // An opened stage with no members in it. `undefined` isn't written to JSON, so the request names
  // the stage and no job, and reading fails at the manifest.
  const { stageId } = (await owner("POST", stage, { op: "open" })).body;
  expect(await outcomeOf({ ...archive, jobId: undefined, stageId })).toBe("manifest-invalid");
  const nothing = await archiveOf(clinic, { scope: "range", from: "2001-01-01", to: "2001-01-01" });
  expect(await outcomeOf(nothing)).toBe("empty-archive");
  // An archive of another clinic, with its right key. Brought through a stage it can be opened,
  // and is refused because its `clinicId` isn't this clinic's; asked for by its job it isn't
  // found, which gives 404.
  const strangers = await archiveOf(clinic, {}, "secondOwner");
  expect(
    await outcomeOf({
      ...strangers,
      jobId: undefined,
      stageId: await carry(clinic, strangers, clinic, "secondOwner"),
    }),
  ).toBe("corrupt-archive");
  expect((await owner("POST", restore, strangers)).status).toBe(404);

  const records = membersOf(platform, archive.jobId).get("data.ndjson") ?? "";
  const bytes = platform.files.read(records);
  // One bit of the sealed records is turned over, so the digest in the manifest no longer fits.
  // The bytes are written back afterwards, and the last line shows that the faults before it
  // didn't use the archive up.
  platform.files.writeAt(records, 20, Uint8Array.of((bytes[20] ?? 0) ^ 1));
  expect(await outcomeOf(archive)).toBe("corrupt-archive");
  platform.files.write(records, bytes);
  expect(everything(clinic)).toEqual({ ...before, activity: expect.anything() });
  expect(await outcomeOf(archive)).toBe("ok");
});

test("a patient's archive brings back what is missing, and leaves all else alone", async () => {
  const clinic = openClinic();
  const { platform } = clinic;
  const { store } = platform;
  const patientId = putPatient(platform);
  const otherId = putPatient(platform);
  const visitId = putVisit(platform, patientId, { invoiceNo: 1 });
  putItem(platform, visitId);
  const archive = await archiveOf(clinic, { scope: "patient", patientId });

  store.run("delete from mxItems");
  store.run("delete from visits");
  store.run("update patients set fullName = 'Changed'");
  // A newer visit takes the number 1 while the archived one is away. When that returns, it can't
  // have its number back and gets 2.
  const newer = putVisit(platform, patientId, { invoiceNo: 1 });
  const reception = clinic.as("reception");
  expect((await clinic.as("owner")("POST", restore, archive)).body).toEqual({
    outcome: "ok",
    merged: "patient",
  });

  // Also the name of today, under which the patient's bookings are.
  expect(store.all("select id, fullName from patients order by rowid")).toEqual([
    { id: patientId, fullName: "Changed" },
    { id: otherId, fullName: "Changed" },
  ]);
  // The number is on another invoice by now.
  expect(store.all("select id, invoiceNo from visits order by invoiceNo")).toEqual([
    { id: newer, invoiceNo: 1 },
    { id: visitId, invoiceNo: 2 },
  ]);
  expect(store.all("select visitId from mxItems")).toEqual([{ visitId }]);
  expect((await reception("GET", "/api/staff/patients")).status).toBe(200);
});

test("an archive of some days changes no record that is here", async () => {
  const clinic = openClinic();
  const { store } = clinic.platform;
  const patientId = putPatient(clinic.platform, { createdAt: "2024-01-01T00:00:00.000Z" });
  const visitId = putVisit(clinic.platform, patientId);
  putBooking(clinic.platform, { patientId });
  const archive = await archiveOf(clinic, days);
  store.run("update reservations set remindedAt = 'just now'");
  store.run("update patients set mobilePhone = '07800000000'");
  store.run("update visits set notes = 'Changed'");
  expect((await clinic.as("owner")("POST", restore, archive)).body).toEqual({
    outcome: "ok",
    merged: "range",
  });
  expect(store.get("select mobilePhone from patients")).toEqual({ mobilePhone: "07800000000" });
  expect(store.get("select id, notes from visits")).toEqual({ id: visitId, notes: "Changed" });
  // Or the patient would be reminded again.
  expect(store.get("select remindedAt from reservations")).toEqual({ remindedAt: "just now" });
});

test.each(["full", "patient"])(
  "after a restore (%s) patients stay signed in, and whoever has their wrong number of then or was shut out stays out",
  async (scope) => {
    const clinic = openClinic();
    const reception = clinic.as("reception");
    const [sara, noor] = [
      putPortalPatient(clinic.platform),
      putPortalPatient(clinic.platform, { username: "noor1" }),
    ];
    // A full archive has both patients. One of a patient has just that one, so the second case
    // needs two archives, restored one after the other.
    const archives = [await archiveOf(clinic, { scope, patientId: sara })];
    if (scope === "patient") archives.push(await archiveOf(clinic, { scope, patientId: noor }));

    // After the archives were made, the number of `sara` is corrected and the account of `noor`
    // suspended. The archives hold the wrong number and the open account, and neither may return.
    await reception("PATCH", `/api/staff/patients/${sara}`, { mobilePhone: "07809999999" });
    const patient = await signInPatient(clinic, "sara1", "07809999999");
    await reception("PATCH", `/api/staff/patients/${noor}/portal`, { status: "suspended" });
    for (const archive of archives) {
      expect((await clinic.as("owner")("POST", restore, archive)).body).toMatchObject({ outcome: "ok" });
    }
    expect((await patient("GET", "/api/portal/me")).status).toBe(200);
    await signInPatient(clinic, "sara1", "07809999999");
    // `signInPatient` without a number uses the fixture's, which `sara1` had when the archive was
    // made. `noor1` still has that number and is refused for being suspended.
    for (const username of ["sara1", "noor1"]) {
      await expect(signInPatient(clinic, username)).rejects.toThrow("not signed in");
    }
  },
);

test("patients keep the accounts that they got since the archive, and only those without one get theirs back", async () => {
  const clinic = openClinic();
  const { platform, as } = clinic;
  const { store } = platform;
  const [sara, noor, hadi] = [
    putPatient(platform),
    putPortalPatient(platform, { username: "noor1" }),
    putPortalPatient(platform, { username: "hadi1" }),
  ];
  const archive = await archiveOf(clinic);
  // The accounts all go, so the update below, which has no condition, reaches just the new one.
  // `HADI1` differs from the archived `hadi1` in case only and still takes that name: `hadi` gets
  // no account back.
  store.exec("delete from portalUsers");
  await as("reception")("POST", `/api/staff/patients/${sara}/portal`);
  store.run("update portalUsers set username = 'HADI1'");
  const patient = await signInPatient(clinic, "hadi1");
  await putPhone(patient, "portal", "phone");
  // A patient from after the archive, who holds the name `noor1` meanwhile. The full restore
  // removes them, which frees the name for the account in the archive.
  const later = putPortalPatient(platform, {
    username: "noor1",
    mobilePhone: "07801111111",
    phoneKey: "9647801111111",
  });
  await signInPatient(clinic, "noor1", "07801111111");

  for (const _time of [1, 2]) {
    expect((await as("owner")("POST", restore, archive)).body).toEqual({ outcome: "ok" });
    expect(store.all("select patientId, username from portalUsers order by username")).toEqual([
      { patientId: sara, username: "HADI1" },
      { patientId: noor, username: "noor1" },
    ]);
  }
  expect(store.all("select id from patients order by rowid")).toEqual(
    [sara, noor, hadi].map((id) => ({ id })),
  );
  // The session was opened after the archive was made and goes on, with the account it belongs to.
  // The push below shows the same of the phone.
  expect((await patient("GET", "/api/portal/me")).body).toMatchObject({ patientId: sara });
  const news = { kind: "clinic_message", body: "We are open", url: "/portal", tag: "news" } as const;
  for (const id of [sara, later]) pushToPatient(platform, id, news);
  expect(sentPushes(platform).map(({ token }) => token)).toEqual(["phone"]);
});

test("what patients had lost sight of before the platform noted that stays hidden from them", async () => {
  const folder = newFolder();
  const before = openClinic({ dataFolder: folder });
  const { store } = before.platform;
  const patientId = putPatient(before.platform);
  const shared = { sharedToPatient: true };
  // The two photos are hidden in different ways later: one is no longer shared, the other is
  // deleted and also stands in a shared album image.
  const [takenBack, deleted] = [1, 2].map(() => putPhoto(before.platform, patientId, shared));
  const album = { id: "album", clinicId, patientId, title: "", titleAr: "", createdAt: "" };
  store.insert("albums", album);
  const image = { id: "image", albumId: "album", mediaId: deleted, capturedOn: "2025-03-09", sortOrder: 1 };
  store.insert("progressImages", { ...image, clinicId, ...shared });
  const archive = await archiveOf(before);
  const owner = before.as("owner");
  await owner("PATCH", `/api/staff/media/${takenBack}`, { sharedToPatient: false });
  await owner("DELETE", `/api/staff/media/${deleted}`);
  // Leaves the folder as it is where `takenBack` was never kept. What patients had lost sight of
  // can then be told only by the other records, before the restore overwrites them.
  store.exec("drop table takenBack");
  before.close();

  const clinic = openClinic({ dataFolder: folder });
  onTestFinished(clinic.close);
  expect((await clinic.as("owner")("POST", restore, archive)).body).toEqual({ outcome: "ok" });
  const { platform } = clinic;
  expect(platform.store.all("select id from media where archivedAt is null")).toHaveLength(2);
  expect([takenBack, deleted].map((id = "") => isSeenByPatient(platform, id))).toEqual([false, false]);
});

test("a restore that is asked for again happens once", async () => {
  const clinic = openClinic();
  const owner = clinic.as("owner");
  const archive = await archiveOf(clinic);
  const ask = (more: object = {}) => owner("POST", restore, { ...archive, ...more });
  const restores = () =>
    clinic.platform.store.all("select 1 from activity where action = 'import.restore'").length;
  // Both requests are under way at once, without a reference. Each is told `ok`, while the log has
  // a single entry, so the archive was put back once.
  const answers = await Promise.all([ask(), ask()]);
  expect(answers.map(({ body }) => body)).toEqual([{ outcome: "ok" }, { outcome: "ok" }]);
  expect(restores()).toBe(1);

  // With a reference, the answer is also known after the archive has expired.
  await ask({ clientRef: "one" });
  clinic.platform.clock.advance(24 * 60 * 60_000);
  const again = await clinic.as("owner")("POST", restore, { ...archive, clientRef: "one" });
  expect(again.body).toEqual({ outcome: "ok" });
  expect(restores()).toBe(2);
});
