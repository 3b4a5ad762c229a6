import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";

const path = "/api/staff/rx-brand";

test("the head of the papers is blank until an editor writes it, and is one clinic's own", async () => {
  const { as } = openClinic();
  const blank = (await as("reception")("GET", path)).body;
  expect(blank).toMatchObject({ name: "", addressAr: "", rxNextVisitDefault: "", logoMediaId: "" });
  expect(blank.cityAr).toBeTruthy();

  const form = {
    name: " Nakhla ",
    nameAr: "النخلة",
    phone: "0770 123 4567",
    logoMediaId: "forged",
    city: "Nowhere",
  };
  const saved = (await as("owner")("PATCH", path, form)).body;
  expect(saved).toEqual({ ...blank, name: "Nakhla", nameAr: "النخلة", phone: "0770 123 4567" });
  expect((await as("dentist")("GET", path)).body).toEqual(saved);
  expect((await as("secondOwner")("GET", path)).body.name).toBe("");
  expect((await as("dentist")("PATCH", path, { name: "Mine" })).status).toBe(403);
});
