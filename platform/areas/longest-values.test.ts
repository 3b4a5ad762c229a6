// Nobody's request may store so much in one place that others have to wait for it.
import { expect, test } from "vitest";
import { openClinic } from "../clinic-fixture.ts";
import { putColleague, putPatient, putVisit } from "../records-fixture.ts";
import { clinics } from "../seed/people.ts";
import { archiveOf } from "./exports/archive-fixture.ts";

/**
 * The limits in characters: LINE for names and titles, PASSAGE for notes and other long texts.
 */
const LINE = 1000;
const PASSAGE = 100_000;

/** Names, and what people write in several lines or may paste into one. */
test.each<[limit: number, field: string, address: string, others?: object]>([
  [LINE, "name", "POST visits/:visit/mx", { kind: "procedure", cost: 1 }],
  [LINE, "name", "POST inventory", { quantity: 1 }],
  [LINE, "nameAr", "POST inventory", { name: "Gloves", quantity: 1 }],
  [PASSAGE, "notes", "POST inventory", { name: "Gloves", quantity: 1 }],
  [LINE, "itemName", "POST inventory/usage", { units: 1 }],
  [PASSAGE, "note", "POST inventory/usage", { itemName: "Gloves", units: 1 }],
  [LINE, "name", "POST clinic-rooms"],
  [LINE, "subject", "POST schedule-entries", { kind: "assistant", startsAt: "2025-03-09T10:00:00.000Z" }],
  [
    PASSAGE,
    "note",
    "POST schedule-entries",
    { kind: "assistant", subject: "Noor", startsAt: "2025-03-09T10:00:00.000Z" },
  ],
  [LINE, "title", "POST patients/:patient/plan-steps", { stage: "current" }],
  [PASSAGE, "notes", "POST patients/:patient/plan-steps", { stage: "current" }],
  [LINE, "titleAr", "POST advice", { kind: "routine", body: "Rest" }],
  [PASSAGE, "body", "POST advice", { kind: "routine" }],
  [LINE, "drugName", "POST regimens"],
  [PASSAGE, "body", "POST patients/:patient/annotations"],
  [LINE, "dentalConditionCategory", "PATCH patients/:patient"],
  [PASSAGE, "management", "PATCH patients/:patient/baseline"],
])("%i characters at most are taken as the %s of %s", async (limit, field, address, others) => {
  const { as, platform } = openClinic();
  const patientId = putPatient(platform);
  // "POST visits/:visit/mx" becomes the method "POST" and the path "visits/", the visit's id and
  // "/mx". An address without a placeholder stays as it is, though a visit is stored for it too.
  const [method = "", path = ""] = address
    .replace(":patient", patientId)
    .replace(":visit", putVisit(platform, patientId))
    .split(" ");
  // The tested field comes last, so that nothing in the other values can replace it.
  const send = (length: number) =>
    as("owner")(method, `/api/staff/${path}`, { patientId, ...others, [field]: "x".repeat(length) });
  // One character too many is refused, and the message must name the limit as plain digits between
  // spaces: 100000 without a separator. Exactly the limit is then taken, so the border itself is
  // tested from both sides.
  const refused = await send(limit + 1);
  expect([refused.status, refused.body.messageEn]).toEqual([400, expect.stringContaining(` ${limit} `)]);
  expect((await send(limit)).status).toBe(200);
});

test("a longer name from before stays when its record is changed, and when an archive comes back", async () => {
  const clinic = openClinic();
  const { as, platform } = clinic;
  // 7 characters 300 times make 2,100, more than the 1,000 that a request may send. The row
  // therefore goes straight into the store, past the checks of a request.
  const name = "Gloves ".repeat(300);
  const row = { id: "gloves", clinicId: clinics.nakhla.id, createdAt: platform.clock.iso() };
  platform.store.insert("inventoryItems", { ...row, name, quantity: 1 });
  // Only the quantity is sent. The long name must neither cause a refusal nor come back shortened.
  const changed = await as("reception")("PATCH", "/api/staff/inventory/gloves", { quantity: 2 });
  expect(changed).toMatchObject({ status: 200, body: { name, quantity: 2 } });
  const archive = await archiveOf(clinic);
  // With the rows gone, the name in the last answer can only come from the archive.
  platform.store.run("delete from inventoryItems");
  expect((await as("owner")("POST", "/api/staff/import/v4", archive)).body).toEqual({ outcome: "ok" });
  expect((await as("reception")("GET", "/api/staff/inventory")).body.items).toMatchObject([{ name }]);
});

/** JSON that only the client knows. */
test.each<[what: string, method: string, path: string, body: (more: object, teamId: string) => object]>([
  ["a note's visit", "POST", "patients/:patient/annotations", (visitTo) => ({ body: "Recall", visitTo })],
  ["the clinic's hours", "POST", "booking-availability", (more) => ({ bookingHours: { days: {}, ...more } })],
  [
    "a doctor's hours",
    "POST",
    "booking-availability",
    (more, teamId) => ({ team: [{ teamId, availability: { days: {}, ...more } }] }),
  ],
  ["the site's draft", "PUT", "site-content/brand-draft", (draft) => ({ draft })],
])("%s may have 100,000 characters at most", async (_what, method, path, body) => {
  const { as, platform } = openClinic();
  // Only the doctor's hours need a colleague, but each case gets one, so that all bodies can be
  // built the same way.
  const teamId = putColleague(platform);
  const address = `/api/staff/${path.replace(":patient", putPatient(platform))}`;
  // Puts the filler under a name that the platform doesn't know, inside the JSON that the case
  // builds.
  const send = async (name: string, length: number) =>
    (await as("owner")(method, address, body({ [name]: "x".repeat(length) }, teamId))).status;
  // The JSON around the filler counts too: 99,000 characters leave room for its braces and names,
  // while 100,000 with them are over the limit.
  expect([await send("more", 99_000), await send("more", 100_000)]).toEqual([200, 400]);
});

test("booking hours don't grow with every save", async () => {
  const { as } = openClinic();
  // Each save brings 60,000 characters under the given name. Saving "one" twice is fine, because
  // the second replaces the first. "other" would be kept beside it, and 120,000 together are too
  // many, although that request alone is no larger than the others.
  const save = async (name: string) => {
    const bookingHours = { days: {}, [name]: "x".repeat(60_000) };
    return (await as("owner")("POST", "/api/staff/booking-availability", { bookingHours })).status;
  };
  expect([await save("one"), await save("one"), await save("other")]).toEqual([200, 200, 400]);
});
