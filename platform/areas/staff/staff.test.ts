/*
 * Sends requests as named people of a clinic held in memory, and checks the staff routes by their
 * status and by what can be read afterwards. Each test opens a clinic of its own, so no change
 * reaches the next test. Where the API doesn't show enough, the test reads or writes the store
 * directly, as for the activity log and for seats that are left.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { seats } from "../../seed/people.ts";

const path = `/api/staff/staff/${seats.dentist.id}`;

test("people can change their own profile, the owner everybody's, and the owner can see what changed", async () => {
  const { as, platform } = openClinic();
  const dentist = as("dentist");
  const before = (await dentist("GET", "/api/staff/session")).body.clinician;

  const form = {
    fullName: " Dr. Rand Salman ",
    specialty: before.specialty,
    avatar: "linear-gradient(140deg,#316cc6 0%,#2f5fa8)",
  };
  const changed = (await dentist("PATCH", path, form)).body;
  expect(changed).toEqual({ ...before, ...form, fullName: "Dr. Rand Salman" });
  expect((await dentist("GET", "/api/staff/session")).body.clinician).toEqual(changed);
  // The same form once more changes no value, so it must add no entry: the log below has one for
  // the dentist, not two. The new avatar is missing there too, because journaledProfile doesn't
  // list it.
  await dentist("PATCH", path, form);

  await as("owner")("PATCH", path, { specialty: "Endodontics", specialtyAr: "علاج الجذور" });
  const columns = "action, actorId, entityType, entityId, changes";
  const common = { entityType: "staff_profile", entityId: seats.dentist.id };
  expect(platform.store.all(`select ${columns} from activity order by rowid`)).toEqual([
    {
      ...common,
      action: "staff.edit",
      actorId: seats.dentist.id,
      changes: { full_name: { before: seats.dentist.fullName, after: "Dr. Rand Salman" } },
    },
    {
      ...common,
      action: "staff.specialty_change",
      actorId: seats.owner.id,
      changes: {
        specialty: { before: "Orthodontics", after: "Endodontics" },
        specialty_ar: { before: "تقويم الأسنان", after: "علاج الجذور" },
      },
    },
  ]);
});

// The 403 comes from changeProfile, which found the seat but neither its holder nor an owner
// asking. An owner would pass that check, so the 404 must come from the lookup before it. The 400s
// are a name of spaces only, a slash in the avatar, and a field that isn't part of the profile.
test.each([
  ["reception", { specialty: "Surgery" }, 403],
  ["secondOwner", { specialty: "Surgery" }, 404],
  ["dentist", { fullName: "  " }, 400],
  ["dentist", { avatar: "url(//elsewhere.example/seen)" }, 400],
  ["dentist", { role: "receptionist" }, 400],
] as const)("%s cannot set %j of a dentist", async (person, changes, status) => {
  const { as } = openClinic();
  const people = async () => (await as("owner")("GET", "/api/staff/staff")).body;
  const before = await people();
  expect((await as(person)("PATCH", path, changes)).status).toBe(status);
  // A status alone wouldn't show a change that was written before the refusal.
  expect(await people()).toEqual(before);
});

test("old records can name colleagues who have left, whom no list to choose from has", async () => {
  const { as, platform } = openClinic();
  const idsIn = async (query = "") =>
    (await as("reception")("GET", `/api/staff/staff${query}`)).body.map(({ id }: { id: string }) => id);
  const { owner, dentist, secure, reception } = seats;
  platform.store.update("seats", dentist.id, { archivedAt: platform.clock.iso() });
  // An owner's seat waits for a successor.
  platform.store.update("seats", owner.id, { userId: null });
  expect(await idsIn()).toEqual([secure.id, reception.id]);
  // Those who left come behind those at work, because the route appends a second list.
  expect(await idsIn("?includeArchived=1")).toEqual([secure.id, reception.id, owner.id, dentist.id]);
});
