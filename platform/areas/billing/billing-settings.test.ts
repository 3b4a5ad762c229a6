/*
 * Sends requests as different members of staff and checks who may read or set the discount cap,
 * which values it takes, and when it stops a change to a bill. The first three tests are about the
 * setting alone. The last one takes a single bill through a chain of changes, where each expected
 * answer depends on the sums that the steps before it left, so its steps can't be reordered.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putItem, putPatient, putVisit } from "../../records-fixture.ts";

const path = "/api/staff/billing-settings";

test("a clinic has the usual discount cap until its owner sets one, which is that clinic's own", async () => {
  const { as } = openClinic();
  const owner = as("owner");
  expect((await owner("GET", path)).body).toEqual({ discountCapPct: 10, isDefault: true });
  // 0 has to count as a cap and not as a missing one, and 10 is the clinic's own once it is set,
  // although it equals the default.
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

test("only the owner can bring a bill's discounts above the cap, and all other changes are taken", async () => {
  const clinic = openClinic();
  const { platform } = clinic;
  const [owner, reception, dentist] = [clinic.as("owner"), clinic.as("reception"), clinic.as("dentist")];
  const visitId = putVisit(platform, putPatient(platform));
  // Costs are in thousands of dinars, so this is 100,000 IQD and the cap of 10% is 10,000.
  const crown = putItem(platform, visitId, { name: "Crown", cost: 100 });
  const discount = { kind: "procedure", name: "Discount" };
  const give = (cost: number, clientRef?: string) =>
    reception("POST", `/api/staff/visits/${visitId}/mx`, { ...discount, cost, clientRef });
  const stored = () =>
    platform.store.all<{ cost: number }>("select cost from mxItems order by rowid").map(({ cost }) => cost);

  // 10,001 IQD, a single dinar above the cap.
  expect(await give(-10.001)).toMatchObject({
    status: 409,
    body: {
      error: "over_discount_cap",
      messageAr: expect.stringContaining("١٠٪ من الفاتورة، أي ١٠٬٠٠٠ د.ع"),
      messageEn: expect.stringContaining("10% of the bill, which is 10,000 IQD"),
    },
  });
  // The refused discount must not stay behind in the bill.
  expect(stored()).toEqual([100]);
  const first = (await give(-6, "once")).body;
  // Alone it would fit, but with the 6 already given it makes 12 of at most 10. The 4 below reach
  // the cap exactly, which is allowed.
  expect((await give(-6)).status).toBe(409);
  await give(-4);

  const change = (ask: typeof owner, id: string, changes: object) =>
    ask("PATCH", `/api/staff/mx/${id}`, changes).then(({ status }) => status);
  // 7 and the other 4 make 11.
  expect(await change(dentist, first.id, { cost: -7 })).toBe(409);
  expect(await change(owner, first.id, { cost: -50 })).toBe(200);
  // The discounts are above the cap now. They may shrink and be renamed, and the treatments may become cheaper.
  expect(await change(dentist, first.id, { name: "Friend", cost: -40 })).toBe(200);
  // This lowers the cap to 6 while 44 are given. It is taken all the same, because it raises no
  // discount.
  expect(await change(reception, crown, { cost: 60 })).toBe(200);
  // The same `clientRef` gets the line that it made before, with its present cost, and no second
  // one.
  expect(await give(-6, "once")).toMatchObject({ status: 200, body: { id: first.id, cost: -40 } });
  // A cost below 0 turns the treatment into a discount, so the cap applies to this change too.
  expect(await change(reception, crown, { cost: -1 })).toBe(409);
  expect(stored()).toEqual([60, -40, -4]);
});
