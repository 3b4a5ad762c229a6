// Says that a visit stays with its dentist when its booking has got another one, and hands it over too. Colleagues often bill
// before reception changes the dentist, and the clinic's figures go by the visit.
import type { Reservation } from "../../data/records/bookings.ts";
import { noteWork } from "../../data/requests/api-fetch.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { isArrivedStatus } from "../../data/tables/reservation-status.ts";
import { whyNotSaved } from "../workspace/form-reference.ts";
import { reloadScreen } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";

const COPY = {
  en: {
    stays: "Referred. What is written and billed in this visit stays with the first dentist.",
    handOver: "Hand it over too",
    handedOver: (name: string) => `${name}: the visit was handed over too`,
    changed: (name: string) =>
      `${name}: the visit was not handed over — the booking has changed in the meantime`,
  },
  ar: {
    stays: "تم تغيير الطبيب. يبقى ما كُتب في هذه الزيارة وفاتورتها باسم الطبيب الأول.",
    handOver: "نقلها أيضاً",
    handedOver: (name: string) => `${name}: نُقلت الزيارة أيضاً`,
    changed: (name: string) => `${name}: لم تُنقل الزيارة — تغيّر الحجز في هذه الأثناء`,
  },
};

/** For the booking as it is now. The message stays until somebody closes it, or `closeToastAbout` does. */
export function useTellVisitStays(): (booking: Reservation) => void {
  const { db, lang, isAr, t, showToast, showFailure } = useStaff();
  const copy = COPY[lang];

  function tellVisitStays(booking: Reservation): void {
    const run = () => void noteWork(handOver(booking));
    // It may come back when reception has gone on to other patients.
    const text = `${inLanguage(booking.name, booking.nameAr, isAr)}: ${copy.stays}`;
    showToast(text, { label: copy.handOver, run, waits: true, about: booking.id });
  }

  async function handOver(booking: Reservation): Promise<void> {
    const { id, assignedClinicianId, shared } = booking;
    const name = inLanguage(booking.name, booking.nameAr, isAr);
    try {
      if (!isAsTold(booking, await db.getReservation(id))) {
        showFailure(copy.changed(name));
        reloadScreen();
        return;
      }
      await db.updateReservation(id, { assignedClinicianId, shared, withVisit: true });
      showToast(copy.handedOver(name));
      reloadScreen();
    } catch (error) {
      // It comes back after the failure.
      tellVisitStays(booking);
      showFailure(`${name}: ${whyNotSaved(error, lang, t.staffSaveFailed)}`);
    }
  }

  return tellVisitStays;
}

/** The message may wait for hours. Meanwhile colleagues refer the patient on, or find out that somebody else has come. */
const isAsTold = (told: Reservation, now: Reservation | null): boolean =>
  now !== null &&
  isArrivedStatus(now.status) &&
  now.patientId === told.patientId &&
  now.assignedClinicianId === told.assignedClinicianId &&
  now.shared === told.shared;
