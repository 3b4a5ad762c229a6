/*
 * Switches the right to edit the public site for single seats and checks it by asking for the
 * posts, as the person concerned, before and after. Nobody signs in again in between, which shows
 * that the right is read at each request. The second test sends switches that must be refused and
 * checks that they leave no trace in the activity log.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";

const path = "/api/staff/content-admins";
const content = "/api/staff/site-content/posts";

test("the owner decides who edits the public site, from the person's next request on", async () => {
  const { as, platform } = openClinic();
  const [owner, dentist, reception] = [as("owner"), as("dentist"), as("reception")];
  const mayEdit = async () => [
    (await dentist("GET", content)).status,
    (await reception("GET", content)).status,
  ];
  expect(await mayEdit()).toEqual([403, 200]);

  await owner("POST", path, { staffId: seats.dentist.id, on: true });
  // The second request finds the right already off. It is answered without a change, so the log
  // below has one row for reception, not two.
  for (const _twice of [1, 2]) await owner("POST", path, { staffId: seats.reception.id, on: false });
  expect(await mayEdit()).toEqual([200, 403]);
  expect((await reception("GET", "/api/staff/session")).body.isContentAdmin).toBe(false);
  // They may be in the middle of a text, so they read why it isn't saved.
  const { body: refusal } = await reception("POST", content, { kind: "post", titleEn: "Half a text" });
  expect(refusal).toMatchObject({ error: "forbidden", messageEn: expect.stringMatching(/owner decides/) });

  // The owner's own flag is off, yet they may edit: `isContentAdmin` is true for an owner whatever
  // `flagOn` says.
  const { staff } = (await owner("GET", path)).body;
  expect(
    staff.map((person: Record<string, unknown>) => [person.id, person.flagOn, person.isContentAdmin]),
  ).toEqual([
    [seats.owner.id, false, true],
    [seats.dentist.id, true, true],
    [seats.secure.id, false, false],
    [seats.reception.id, false, false],
  ]);
  expect(platform.store.all("select action, entityId from activity order by rowid")).toEqual([
    { action: "staff.content_admin_set", entityId: seats.dentist.id },
    { action: "staff.content_admin_unset", entityId: seats.reception.id },
  ]);
});

// Staff are looked up within the asking owner's clinic and among those at work, so a seat
// elsewhere and one that was left both answer 404.
test.each([
  ["somebody who may edit the site", "reception", seats.dentist.id, 403],
  ["the owner, about themselves", "owner", seats.owner.id, 409],
  ["the owner of another clinic", "secondOwner", seats.dentist.id, 404],
  ["the owner, about somebody who has left", "owner", "left", 404],
] as const)("refuses %s", async (_, person, staffId, status) => {
  const { as, platform } = openClinic();
  const left = { id: "left", fullName: "Noor", role: "clinician", seatOrder: 9, archivedAt: "long ago" };
  platform.store.insert("seats", { ...left, clinicId: clinics.nakhla.id });
  expect((await as(person)("POST", path, { staffId, on: true })).status).toBe(status);
  expect(platform.store.all("select 1 from activity")).toEqual([]);
});
