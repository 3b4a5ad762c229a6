import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";

test("only the clinician a card belongs to can share it and dismiss it", async () => {
  const { as, platform } = openClinic();
  const path = "/api/staff/highlights";
  platform.store.insert("highlights", {
    id: "h1",
    clinicId: clinics.nakhla.id,
    clinicianId: seats.dentist.id,
    title: "Crown back from the lab",
    titleAr: "التاج رجع من المختبر",
    body: "",
    whenBucket: "next",
    visibility: "private",
    scheduledFor: "2025-03-10T08:00:00.000Z",
  });
  const [dentist, owner] = [as("dentist"), as("owner")];
  expect((await owner("GET", path)).body).toEqual([]);
  expect((await dentist("PATCH", `${path}/h1`, { visibility: "shared" })).body.visibility).toBe("shared");
  expect((await owner("GET", path)).body).toMatchObject([{ id: "h1", patientId: null }]);
  expect((await owner("POST", `${path}/h1/dismiss`)).status).toBe(403);
  expect((await dentist("POST", `${path}/h1/dismiss`)).body.id).toBe("h1");
  expect((await dentist("GET", path)).body).toEqual([]);
  expect((await dentist("POST", `${path}/h1/dismiss`)).status).toBe(404);
});
