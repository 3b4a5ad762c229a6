import { expect, test } from "vitest";
import { page } from "vitest/browser";
import type { Patient } from "../../../data/records/patients.ts";
import type { Lang } from "../../../data/tables/in-language.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { PaymentDialog } from "./PaymentDialog.tsx";

const HUDA = { id: "p1", fullName: "Huda Salim", fullNameAr: "هدى سالم" } as Patient;

test.each([
  ["en", "payment", 7, "Huda Salim", "Invoice #000007"],
  ["ar", "payment", 7, "هدى سالم", "فاتورة #000007"],
  ["en", "refund", null, "Huda Salim", "Visit of 10/03/2026"],
  ["ar", "refund", null, "هدى سالم", "زيارة 10/03/2026"],
] as [Lang, "payment" | "refund", number | null, string, string][])(
  "in %s, a %s on invoice %s names the patient and what is paid",
  async (lang, mode, invoiceNo, name, what) => {
    // At the clinic it is already the 10th.
    const invoice = { visitId: "v1", invoiceNo, dateISO: "2026-03-09T21:30:00Z" };
    const sums = { remainingIqd: 100_000, paidIqd: 5000, creditIqd: 0, owedElsewhereIqd: 0 };
    const close = () => {};
    await renderStaff(
      <PaymentDialog patientId="p1" {...{ invoice, mode, ...sums }} onClose={close} onRecorded={close} />,
      { lang, db: { getPatient: async () => HUDA } },
    );
    const head = page.getByRole("dialog").getByRole("banner");
    await expect.element(head.getByText(name)).toBeVisible();
    await expect.element(head.getByText(what)).toBeVisible();
  },
);
