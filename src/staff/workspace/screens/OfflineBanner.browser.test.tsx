/*
 * Renders the banner in a browser and holds its sentences against `WRITE_POLICY`, so that what
 * staff are told and what the app can keep for later stay equal. `NAMED` ties the words of both
 * languages to the key of a write, and a key counts as waiting when the policy has it. The second
 * test changes the state of the device's store, which lives outside the components and so outlasts
 * a test.
 */
import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { setStoreBlocked } from "../../../data/offline/sync-status.ts";
import type { LaneWrite } from "../../../data/offline/writes/replay-lanes.ts";
import { WRITE_POLICY } from "../../../data/offline/writes/write-policy.ts";
import { renderStaff } from "../staff-fixture.tsx";
import { OfflineBanner } from "./OfflineBanner.tsx";

/** What staff write, in both languages, and the write that it is. */
const NAMED: [en: string, ar: string, write: LaneWrite | keyof ClinicData][] = [
  ["new patients", "المرضى الجدد", "patients:addPatient"],
  ["arrivals", "تسجيل الوصول", "arrival:markArrived"],
  ["payments", "الدفعات", "invoice:createPayment"],
  ["procedures", "الإجراءات", "addMxItem"],
  ["messages to colleagues", "الرسائل إلى الزملاء", "chat:addComms"],
  ["bookings", "الحجوزات", "addReservation"],
  ["new invoices", "الفواتير الجديدة", "addVisit"],
  ["new medicines", "الأدوية الجديدة", "addRegimen"],
  ["allergies", "الحساسية", "updateBaseline"],
  ["visit notes", "ملاحظات الزيارات", "updateVisit"],
  ["messages to patients", "الرسائل إلى المرضى", "answerQuery"],
];

// With a store still blocked from an earlier test, the banner would show its first sentence only.
afterEach(() => setStoreBlocked(null));

test.each(["en", "ar"] as const)(
  "in %s staff read what waits without a network, and what needs one",
  async (lang) => {
    await renderStaff(<OfflineBanner isAr={lang === "ar"} back={false} onReload={() => {}} />, { lang });
    // The first paragraph only says that there is no network. The order is that of `[t.offline,
    // t.waits, t.needs]`.
    const [, waits, needs] = page.getByRole("paragraph").elements();
    // Takes what follows the first ": ", so the comma in "sent later, while the app is open"
    // doesn't count, and splits it at Latin or Arabic commas: "new patients, arrivals." gives "new
    // patients" and "arrivals".
    const words = (line?: Element) => line?.textContent?.split(": ")[1]?.replace(".", "").split(/[,،] /);
    const named = (canWait: boolean) =>
      NAMED.filter(([, , write]) => write in WRITE_POLICY === canWait).map(([en, ar]) =>
        lang === "ar" ? ar : en,
      );
    // `in` binds tighter than `===`, so `named` asks whether having a policy equals `canWait`.
    // Order counts too: within each group, `NAMED` has to follow the sentence.
    expect([words(waits), words(needs)]).toEqual([named(true), named(false)]);
  },
);

test("a device that can't store anything doesn't promise to send something later", async () => {
  await renderStaff(<OfflineBanner isAr={false} back={false} onReload={() => {}} />);
  const promise = page.getByText("sent later");
  // Seen first, so that its absence below comes from the blocked store.
  await expect.element(promise).toBeVisible();
  setStoreBlocked("refused");
  await expect.element(promise).not.toBeInTheDocument();
});
