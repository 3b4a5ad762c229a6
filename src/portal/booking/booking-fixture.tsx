// For tests of the booking dialogs: a clinic with free times, which keeps what it was asked.
import type { ReactNode } from "react";
import { vi } from "vitest";
import { render } from "vitest-browser-react";
import { createPortalBooking } from "../../data/api/portal/booking.ts";
import { createLivePatientPortalData } from "../../data/api/portal/portal-data.ts";
import { json, type Sent, scriptFetch } from "../../data/requests/fetch-fixture.ts";
import { dayKeyInTz } from "../../data/tables/clinic-days.ts";
import { addDays } from "../../data/tables/day-keys.ts";
import { showLang } from "../../shell/boot/language.ts";
import { texts as ar } from "../dictionary/ar.ts";
import { texts as en } from "../dictionary/en.ts";
import { PortalGround } from "../provider/PortalGround.tsx";
import { PortalBookingDialog } from "./PortalBookingDialog.tsx";
import "../../shell/boot/global.css";

/** It is early on Thursday 1 January 2026 there, while the phone still has Wednesday. */
export const ZONE = "Pacific/Kiritimati";
/**
 * The zone is 14 hours ahead of UTC, so 10:30 on 31 December is 00:30 on 1 January at the clinic.
 * Code that took the date from UTC would be a day behind.
 */
export const NOW = new Date("2025-12-31T10:30:00Z");

const services = [
  { id: "check", nameEn: "Check-up", nameAr: "فحص", mins: 15 },
  { id: "filling", nameEn: "Filling", nameAr: "حشوة", mins: 50 },
  { id: "implant", nameEn: "Implant", nameAr: "زرعة", mins: 500 },
];
/**
 * Three kinds of people: one with a list of services, one without such a list, and one who isn't
 * bookable.
 */
const members = [
  { id: "sara", nameEn: "Dr Sara", nameAr: "د. سارة", bookable: true, serviceIds: ["check"] },
  { id: "omar", nameEn: "Dr Omar", nameAr: "د. عمر", bookable: true },
  { id: "desk", nameEn: "Huda", nameAr: "هدى", bookable: false },
];

/**
 * Undefined means that the clinic's usual answer is used.
 */
type Answer = (sent: Sent) => Response | Promise<Response> | undefined;

/** Free at 10:00 and 10:15, but closed on its first day. `answer` may answer otherwise. */
export function openClinic(answer: Answer = () => undefined) {
  return scriptFetch((sent) => {
    const own = answer(sent);
    if (own) return own;
    // The base is there so that a relative address can be parsed too; only path and query are
    // looked at.
    const { pathname, searchParams } = new URL(sent.url, "https://clinic.test");
    if (pathname.endsWith("/services")) return json(services);
    if (pathname.endsWith("/team")) return json({ members, featured: [] });
    // Whatever is neither services nor team ends here. Without a `dayOffset`, Number(null) is 0
    // and the answer is an empty list, so a test that needs another reply to such a request gives
    // it through `answer`.
    const offset = Number(searchParams.get("dayOffset"));
    // Worked out anew for each request, so it follows a clock that a test has set: at NOW, offset
    // 1 is 2026-01-02.
    const key = addDays(dayKeyInTz(Date.now(), ZONE), offset);
    const quarters = ["10:00", "10:15"].map((t) => ({ t, taken: false }));
    return json(offset === 0 ? [] : [{ key, quarters }]);
  });
}

export const slotRequests = (log: Sent[]) => log.filter(({ url }) => url.includes("/slots"));
/**
 * Requests without a body are skipped, so a position in this list needn't match the one in the
 * log.
 */
export const bodies = (log: Sent[]) =>
  log.flatMap(({ init }) => (init?.body ? [JSON.parse(String(init.body))] : []));

/**
 * The language is set before rendering, and PortalGround gets the same one.
 */
export async function showDialog(isAr: boolean, dialog: ReactNode) {
  showLang(isAr ? "ar" : "en");
  return render(<PortalGround lang={isAr ? "ar" : "en"}>{dialog}</PortalGround>);
}

/**
 * Opens the dialog with the live data functions, so that a test goes through the real requests;
 * only the three callbacks are spies, and they are returned for the test to check. The dentist
 * isn't preset, and the zone is ZONE, which openClinic uses for its dates as well.
 */
export async function openBooking(isAr = false) {
  const calls = { onClose: vi.fn(), onDone: vi.fn(), onMaybeBooked: vi.fn() };
  const db = createLivePatientPortalData();
  await showDialog(
    isAr,
    <PortalBookingDialog
      isAr={isAr}
      t={isAr ? ar : en}
      brandName={isAr ? "عيادة النخلة" : "Nakhla Dental"}
      patientName={isAr ? "أحمد علي" : "Ahmed Ali"}
      timezone={ZONE}
      getServices={db.getServices}
      getSlotsQ={db.getBookingSlotsQ}
      create={createPortalBooking}
      {...calls}
    />,
  );
  return calls;
}
