import { expect, test } from "vitest";
import { openClinic } from "../../test-clinic.ts";

const path = "/api/staff/billing-settings";

test("a clinic has the usual discount cap until its owner sets one, which is that clinic's own", async () => {
  const { as } = openClinic();
  const owner = as("owner");
  expect((await owner("GET", path)).body).toEqual({ discountCapPct: 10, isDefault: true });
  for (const discountCapPct of [12.5, 100, 0, 10]) {
    const saved = { discountCapPct, isDefault: false };
    expect(await owner("PUT", path, { discountCapPct })).toMatchObject({ status: 200, body: saved });
    expect((await owner("GET", path)).body).toEqual(saved);
  }
  expect((await as("secondOwner")("GET", path)).body.isDefault).toBe(true);
});

test("what is no percentage is refused and changes nothing", async () => {
  const { as } = openClinic();
  const owner = as("owner");
  for (const discountCapPct of [-1, 100.01, "15", null, undefined]) {
    expect((await owner("PUT", path, { discountCapPct })).status).toBe(400);
  }
  expect((await owner("GET", path)).body.isDefault).toBe(true);
});

test("only the owner reads and sets it", async () => {
  const { as } = openClinic();
  for (const person of ["dentist", "reception"] as const) {
    expect((await as(person)("GET", path)).status).toBe(403);
    expect((await as(person)("PUT", path, { discountCapPct: 50 })).status).toBe(403);
  }
});
