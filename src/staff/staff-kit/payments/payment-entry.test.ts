/*
 * Runs typed entries through readPayment and compares what comes out: a body to send, or the key
 * of a text that names the fault. Each case starts from a valid entry made by newPayment and
 * changes a few fields. The clinic's zone and the sum paid so far are handed in, so no page or
 * server is needed.
 */
import { expect, test } from "vitest";
import { newPayment, readPayment, type TypedPayment } from "./payment-entry.ts";

/**
 * Three hours ahead of UTC, so 23:30 here is sent as 20:30Z.
 */
const zone = "Asia/Baghdad";
/**
 * The base is valid by itself, so a fault can come only from the changed fields.
 */
const typed = (fields: Partial<TypedPayment>) => ({
  ...newPayment({ kind: "payment", amountIqd: 100_000, clinicSide: "Reem" }),
  ...fields,
});

test.each<[string, Partial<TypedPayment>, object | string]>([
  ["Arabic digits and their separator", { amount: "١٥٠٬٠٠٠" }, { amountIqd: 150_000 }],
  ["Persian digits", { amount: "۱۵۰۰۰۰" }, { amountIqd: 150_000 }],
  ["the largest amount", { amount: "1,000,000,000" }, { amountIqd: 1_000_000_000 }],
  ["one dinar more", { amount: "1000000001" }, "tooLarge"],
  ["nothing", { amount: "" }, "fillAmount"],
  ["zero", { amount: "0" }, "fillAmount"],
  ["less than nothing", { amount: "-5" }, "fillAmount"],
  ["a part of a dinar", { amount: "12.5" }, "fillAmount"],
  ["all that was paid, given back", { kind: "refund", amount: "40000" }, { amountIqd: 40_000 }],
  ["more than was paid, given back", { kind: "refund", amount: "40001" }, "refundTooLarge"],
  ["a mixed payment", { method: "mixed", note: " half by card " }, { methodNote: "half by card" }],
  ["a mixed payment that isn't explained", { method: "mixed", note: "  " }, "needMixed"],
  ["a time on the clinic's clocks", { when: "2025-03-09T23:30" }, { paidAtISO: "2025-03-09T20:30:00.000Z" }],
  [
    "a time ahead of this desk's clock, which may be slow",
    { when: "2999-01-01T10:00" },
    { paidAtISO: "2999-01-01T07:00:00.000Z" },
  ],
  ["a time that is none", { when: "yesterday" }, "badTime"],
])("%s", (_what, fields, read) => {
  // With 40,000 paid, a refund of 40,000 is the last that passes. Payments aren't held to this
  // sum.
  const entry = readPayment(typed(fields), { paidIqd: 40_000, zone });
  if (typeof read === "string") expect(entry).toBe(read);
  else expect(entry).toMatchObject(read);
});

// toEqual would fail on an empty methodNote, so this also proves that a blank note is left out.
test("money goes from the payer to the recipient, also when it is given back", () => {
  const sides = { patientSide: " Huda ", clinicSide: "Reem" };
  expect(readPayment(typed(sides), { paidIqd: 0, zone })).toEqual({
    ...{ kind: "payment", amountIqd: 100_000, method: "cash", payer: "Huda", recipient: "Reem" },
  });
  expect(readPayment(typed({ ...sides, kind: "refund" }), { paidIqd: 100_000, zone })).toMatchObject({
    ...{ payer: "Reem", recipient: "Huda" },
  });
});
