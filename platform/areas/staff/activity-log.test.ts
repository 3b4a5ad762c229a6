/*
 * Drives the activity log through the staff routes of a freshly opened clinic, and checks what the
 * owner can read and undo. Entries come about in three ways: raw rows with a chosen time, calls of
 * journal, and real requests that journal their own changes. The log answers newest first, so the
 * tests pick entries by position, and those positions hold only because each test opens its own
 * clinic and knows all that was written there.
 */
import { expect, test } from "vitest";
import type { ActivityEntry } from "../../../src/data/records/administration.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { putBooking, putItem, putPatient, putService, putVisit } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { type Activity, journal } from "./activity.ts";
import { patientsOf } from "./patients-of-entries.ts";

const path = "/api/staff/activity";

/**
 * Gives each test its own clinic with shortcuts for the log, so entries of one test can't shift
 * the positions in another.
 */
function openLog() {
  const clinic = openClinic();
  const { platform, as } = clinic;
  const owner = as("owner");
  const read = async (query = ""): Promise<ActivityEntry[]> =>
    (await owner("GET", `${path}${query}`)).body.rows;
  // Writes the row directly, since journal would stamp it with the clock's time and the test needs
  // exact moments. Only the id of the actor is set, so actorName stays null even for a person.
  // Without a person the entry belongs to the nakhla clinic.
  const log = (at: string, action: string, person: keyof typeof seats | null) => {
    const { id: actorId, clinicId } = person ? seats[person] : { id: null, clinicId: clinics.nakhla.id };
    platform.store.insert("activity", { id: crypto.randomUUID(), clinicId, at, action, actorId });
  };
  // Folds the answer into a pair: [200, true] when the undo went through, or the status with the
  // reason, like [409, "already_undone"].
  const undo = async (id?: string) => {
    const { status, body } = await owner("POST", `${path}/${id}/undo`);
    return [status, body.reason ?? body.ok];
  };
  return { ...clinic, owner, read, log, undo };
}

test("the owner reads the newest entries first, filtered and page by page", async () => {
  const { as, read, log } = openLog();
  // Midnight in Baghdad is at 21:00 UTC.
  log("2025-03-07T20:59:59.999Z", "patient.create", "reception");
  // The first moment of 8 March in the clinic. The entry above is a millisecond older and so still
  // belongs to 7 March.
  log("2025-03-07T21:00:00.000Z", "booking.request", null);
  log("2025-03-08T20:59:59.999Z", "reservation.confirm", "dentist");
  // This entry and the next share their time to the millisecond, so only the order of insertion
  // decides between them: the undo was inserted later and is listed first.
  log("2025-03-08T21:00:00.000Z", "staff.edit", "dentist");
  log("2025-03-08T21:00:00.000Z", "undo.staff.edit", "owner");
  // This seat belongs to another clinic, so the entry must be missing from every list below,
  // although its action and time match.
  log("2025-03-08T21:00:00.000Z", "staff.edit", "secondOwner");
  const all = ["undo.staff.edit", "staff.edit", "reservation.confirm", "booking.request", "patient.create"];

  // Each query is paired with the slice of the full list that it should find. For 8 March that is
  // 21:00 UTC on the 7th up to, but not including, 21:00 on the 8th, hence positions 2 and 3. A
  // section also finds the undos of its actions, while an action is matched exactly and leaves
  // them out.
  for (const [query, found] of [
    ["", all],
    ["?from=&to=&actor=&section=&action=", all],
    ["?from=2025-03-08&to=2025-03-08", all.slice(2, 4)],
    ["?from=2025-03-09", all.slice(0, 2)],
    [`?actor=${seats.dentist.id}`, all.slice(1, 3)],
    ["?section=team", all.slice(0, 2)],
    ["?section=schedule", all.slice(2, 4)],
    ["?section=billing", []],
    ["?action=staff.edit", all.slice(1, 2)],
    [`?section=team&actor=${seats.owner.id}&to=2025-03-09`, all.slice(0, 1)],
    ["?limit=2&offset=1", all.slice(1, 3)],
  ] as const) {
    const actions = (await read(query)).map(({ action }) => action);
    // The query is part of both sides so that a failure shows which one it was.
    expect([query, actions]).toEqual([query, found]);
  }
  expect((await read("?action=booking.request"))[0]).toEqual({
    ...{ id: expect.any(String), at: "2025-03-07T21:00:00.000Z", action: "booking.request" },
    ...{ actorName: null, entityType: null, entityId: null, ref: null, changes: null },
    ...{ undoable: false, undone: false, undoOf: null, impersonatedByEmail: null },
  });

  for (const person of ["dentist", "reception"] as const) {
    expect((await as(person)("GET", path)).status).toBe(403);
  }
  // A section that isn't in the list, a day that can't be read and a limit below 1 are refused,
  // not ignored.
  for (const query of ["?section=all", "?from=yesterday", "?limit=0"]) {
    expect((await as("owner")("GET", path + query)).status).toBe(400);
  }
});

test("an entry names its patient as they are called now, also an old one and one of somebody who is archived", async () => {
  const { platform, as, read } = openLog();
  const dentist = as("dentist");
  const patient = putPatient(platform, { fullName: "Sara Aly" });
  const visit = putVisit(platform, patient);
  const line = putItem(platform, visit);
  const owner = { seatId: seats.owner.id, operatorEmail: null };
  // The entries lead to a patient by different ways: directly, through a charge, or through a
  // booking that carries its own name. The last one names a visit that doesn't exist, so it gets
  // no patient.
  const old = [
    ["patient.create", "patient", patient],
    ["charge.edit", "patient_charge_item", line],
    ["booking.request", "reservation", putBooking(platform, { name: "Ali Hasan", nameAr: "علي حسن" })],
    ["visit.archive", "visit", "of another platform"],
  ] as const;
  for (const [action, entityType, entityId] of old) {
    journal(platform, clinics.nakhla.id, owner, { action, entityType, entityId });
  }
  await dentist("PUT", `/api/staff/patients/${patient}/teeth/11`, { status: "problem" });
  // The new name comes after the entries above were written, so they can show it only if the name
  // is looked up on reading.
  await dentist("PATCH", `/api/staff/patients/${patient}`, { fullName: "Sara Ali" });
  platform.store.update("patients", patient, { archivedAt: platform.clock.iso() });

  const sara = { fullName: "Sara Ali", fullNameAr: "سارة علي" };
  // Reversed, the list is in the order of writing: the four old entries, then the two requests.
  expect((await read()).reverse().map(({ action, patient }) => [action, patient])).toEqual([
    ["patient.create", sara],
    ["charge.edit", sara],
    ["booking.request", { fullName: "Ali Hasan", fullNameAr: "علي حسن" }],
    ["visit.archive", undefined],
    ["patient.teeth_change", sara],
    ["patient.edit", sara],
  ]);
});

test("the log can be read whatever its entries are about", async () => {
  const { platform, read } = openLog();
  // Every kind that has a lookup is tried, then one that has none. Plain objects inherit
  // "constructor", so an unguarded lookup by that word would find a function instead of nothing.
  const types = [...Object.keys(patientsOf), "something new", "constructor"];
  for (const entityType of types) {
    journal(platform, clinics.nakhla.id, null, { action: "patient.create", entityType, entityId: "gone" });
  }
  // The default page holds 25 entries, so this count works only while there are no more types than
  // that.
  expect(await read()).toHaveLength(types.length);
});

test("an undo puts every changed field back, once, and is an entry itself", async () => {
  const { as, read, owner, undo } = openLog();
  const profile = `/api/staff/staff/${seats.dentist.id}`;
  const { specialty, specialtyAr } = seats.dentist;
  // One request changes two fields and makes a single entry, so the undo has to restore both
  // together.
  await as("dentist")("PATCH", profile, { specialty: "Endodontics", specialtyAr: "علاج الجذور" });
  const [entry] = await read();
  expect(entry).toMatchObject({ undoable: true, undone: false });

  expect((await as("dentist")("POST", `${path}/${entry?.id}/undo`)).body.reason).toBe("denied");
  expect(await undo(entry?.id)).toEqual([200, true]);
  const people = (await owner("GET", "/api/staff/staff")).body;
  expect(people).toContainEqual(expect.objectContaining({ id: seats.dentist.id, specialty, specialtyAr }));
  const [reversal, undone, ...more] = await read();
  expect(more).toEqual([]);
  expect(undone).toEqual({ ...entry, undoable: false, undone: true });
  // The reversal copies the entry's subject but swaps before and after for each field, names the
  // owner as its actor and points to the entry through undoOf.
  expect(reversal).toEqual({
    ...entry,
    id: expect.any(String),
    at: expect.any(String),
    action: "undo.staff.specialty_change",
    actorName: seats.owner.fullName,
    changes: {
      specialty: { before: "Endodontics", after: specialty },
      specialty_ar: { before: "علاج الجذور", after: specialtyAr },
    },
    undoable: false,
    undoOf: entry?.id,
  });

  // The answer was lost, and the owner presses again.
  expect(await undo(entry?.id)).toEqual([200, true]);
  // The repeated request found the old values still in place, so it was answered with success and
  // wrote no third entry.
  expect(await read()).toHaveLength(2);
  // With the specialty changed again, the old values no longer stand, so a further undo can't pass
  // for a repeated request.
  await owner("PATCH", profile, { specialty: "Endodontics" });
  expect(await undo(entry?.id)).toEqual([409, "already_undone"]);
});

test("an undo of a changed service puts back all of it, and only while nobody has changed any of that again", async () => {
  const { platform, as, owner, read, undo } = openLog();
  const service = putService(platform, { nameEn: "Scaling", mins: 30, priceIqd: 25_000 });
  const servicePath = `/api/staff/site-content/services/${service}`;
  const shown = async () => {
    const [{ nameEn, descEn, mins, priceIqd }] = (await owner("GET", "/api/staff/site-content/services"))
      .body;
    return [nameEn, descEn, mins, priceIqd];
  };
  await owner("PATCH", servicePath, { nameEn: "Cleaning", mins: 45, priceIqd: null });
  await as("reception")("PATCH", servicePath, { descEn: "Twice a year" });
  await as("reception")("PATCH", servicePath, { priceIqd: 30_000 });
  // Newest first: the price, the description, then the first change of three fields.
  const [price, , all] = await read();
  // The first change left the price null, but it is 30,000 now, so that entry is blocked as a
  // whole, although its name and duration still match.
  expect([price?.undoable, all?.undoable, all?.lacksNumbers]).toEqual([true, false, undefined]);
  expect(price?.ref).toBe("فحص · Cleaning");
  expect(await undo(all?.id)).toEqual([409, "value_changed_since"]);
  expect(await shown()).toEqual(["Cleaning", "Twice a year", 45, 30_000]);

  expect(await undo(price?.id)).toEqual([200, true]);
  expect(await shown()).toEqual(["Cleaning", "Twice a year", 45, null]);
  // Undoing the price brought back null, which is what this entry left behind, so now it can be
  // undone too. The description stays, since this entry never touched it.
  expect(await undo(all?.id)).toEqual([200, true]);
  expect(await shown()).toEqual(["Scaling", "Twice a year", 30, 25_000]);
  const [reversal] = await read();
  expect(await undo(reversal?.id)).toEqual([409, "is_an_undo"]);

  // As earlier versions wrote it.
  const changes = { name: { before: "Polishing", after: "Scaling" } };
  platform.store.run(
    "update activity set changes = ?, undone = false, isWhole = false",
    JSON.stringify(changes),
  );
  // The last entry is the oldest. Its rewritten change ends in "Scaling", the present name, so it
  // can be undone, but it is marked as lacking the numbers.
  expect((await read()).at(-1)).toMatchObject({ undoable: true, lacksNumbers: true });
});

test("what can't be undone says why", async () => {
  const { platform, read, undo } = openLog();
  const service = putService(platform, { nameEn: "Scaling" });
  const changes = { name: { before: "Cleaning", after: "Scaling" } };
  // By default an entry tells of the service's change from "Cleaning" to "Scaling"; what is passed
  // in more replaces parts of that.
  const add = (action: Activity["action"], entityType: string, more: object = {}) => {
    const who = { seatId: seats.owner.id, operatorEmail: null };
    journal(platform, clinics.nakhla.id, who, { action, entityType, entityId: service, changes, ...more });
  };
  // As a forged archive could bring them back.
  const stranger = { entityId: clinics.dhifaf.id, changes: { clinic_name: { before: "Taken over" } } };
  add("workspace.rename", "clinic_workspace_setup", stranger);
  add("service.content_change", "clinic_service", { changes: { name: { before: null, after: "Scaling" } } });
  const forged = { changes: { price_iqd: { before: "free", after: null } } };
  add("service.content_change", "clinic_service", forged);
  add("payment.delete", "patient_payment");
  add("service.content_change", "clinic_service", { changes: { name: { before: "", after: "Cleaning" } } });
  add("service.content_change", "clinic_service");

  // The entry added last comes first. It alone ends in the service's present name, so it alone can
  // be undone.
  const [undoable, ...others] = await read();
  expect([undoable, ...others].map((entry) => entry?.undoable)).toEqual([true, ...others.map(() => false)]);
  const reasons = [];
  for (const { id } of others) reasons.push(await undo(id));
  // From newest to oldest: a name that isn't the present one, a payment, a price that is text, a
  // name that was null, and a record of another clinic.
  expect(reasons).toEqual([
    [409, "value_changed_since"],
    [409, "money_never_undoable"],
    [409, "value_changed_since"],
    [409, "value_changed_since"],
    [409, "value_changed_since"],
  ]);

  platform.store.run("update activity set clinicId = ?", clinics.dhifaf.id);
  expect(await undo(undoable?.id)).toEqual([404, "not_found"]);
  platform.store.run("update activity set clinicId = ?", clinics.nakhla.id);
  // The older change can be undone once the newer one is.
  expect(await undo(undoable?.id)).toEqual([200, true]);
  // This change ended in "Cleaning", which became the present name again only through the undo
  // before it.
  expect(await undo(others[0]?.id)).toEqual([200, true]);
  expect(platform.store.get("select nameEn from siteServices")).toEqual({ nameEn: "" });
});
