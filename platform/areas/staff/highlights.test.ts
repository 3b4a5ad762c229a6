/*
 * Checks who may see, share and dismiss a highlight card, and what a refusal gives away. Each test
 * puts cards straight into the store, sends requests in several people's names, and repeats one
 * round of requests after a change to see which statuses move. A 404 keeps the card's existence
 * hidden, while a 403 goes to someone who can see the card but may not touch it.
 */
import { expect, test } from "vitest";
import type { ActivityEntry } from "../../../src/data/records/administration.ts";
import { openClinic } from "../../clinic-fixture.ts";
import type { Platform } from "../../core/platform.ts";
import { putPatient } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";

const path = "/api/staff/highlights";

const putCard = (platform: Platform, id: string, visibility: string, patientId: string | null = null) =>
  platform.store.insert("highlights", {
    ...{ id, visibility, patientId, clinicId: clinics.nakhla.id, clinicianId: seats.dentist.id },
    ...{ title: "Crown back from the lab", titleAr: "التاج رجع من المختبر", body: "", whenBucket: "next" },
    scheduledFor: "2025-03-10T08:00:00.000Z",
  });

test("only the clinician a card belongs to can share it and dismiss it, and only they know of a private one", async () => {
  const { as, platform } = openClinic();
  putCard(platform, "h1", "private", putPatient(platform, { fullName: "Sara Ali" }));
  const [dentist, owner, elsewhere] = [as("dentist"), as("owner"), as("secondOwner")];
  // The statuses come in the order of the requests: the owner's two, then the two from the other
  // clinic. Sharing h1 turns only the owner's from 404 to 403.
  const refusals = async () => {
    const asked = [owner, elsewhere].flatMap((person) => [
      person("PATCH", `${path}/h1`, { visibility: "pinned" }),
      person("POST", `${path}/h1/dismiss`),
    ]);
    return (await Promise.all(asked)).map(({ status }) => status);
  };
  expect((await owner("GET", path)).body).toEqual([]);
  expect(await refusals()).toEqual([404, 404, 404, 404]);

  expect((await dentist("PATCH", `${path}/h1`, { visibility: "shared" })).body.visibility).toBe("shared");
  expect((await owner("GET", path)).body).toMatchObject([{ id: "h1", title: "Crown back from the lab" }]);
  expect((await elsewhere("GET", path)).body).toEqual([]);
  expect(await refusals()).toEqual([403, 403, 404, 404]);

  expect((await dentist("POST", `${path}/h1/dismiss`)).body.id).toBe("h1");
  expect((await dentist("GET", path)).body).toEqual([]);
  expect((await dentist("POST", `${path}/h1/dismiss`)).status).toBe(404);

  // Newest first. The log is silent about a private card, so sharing it is told as note_create,
  // not as an edit.
  const log: ActivityEntry[] = (await owner("GET", "/api/staff/activity")).body.rows;
  const told = log.map(({ action, patient }) => [action, patient?.fullName]);
  expect(told).toEqual([
    ["patient.note_delete", "Sara Ali"],
    ["patient.note_create", "Sara Ali"],
  ]);
});

test("the owner dismisses what a colleague who has left had shared, and never learns of their private cards", async () => {
  const { as, platform } = openClinic();
  for (const visibility of ["pinned", "private"]) putCard(platform, visibility, visibility);
  const [owner, reception] = [as("owner"), as("reception")];
  // Reception's two come first, and for each person the private card comes before the pinned one.
  // Only the last status, the owner's for the pinned card, may change once the dentist's seat is
  // revoked.
  const dismissals = async () => {
    const asked = [reception, owner].flatMap((person) =>
      ["private", "pinned"].map((id) => person("POST", `${path}/${id}/dismiss`)),
    );
    return (await Promise.all(asked)).map(({ status }) => status);
  };
  expect(await dismissals()).toEqual([404, 403, 404, 403]);
  await owner("PATCH", `/api/staff/seats/${seats.dentist.id}`, { action: "revoke" });
  expect(await dismissals()).toEqual([404, 403, 404, 200]);
  expect((await owner("GET", path)).body).toEqual([]);
});
