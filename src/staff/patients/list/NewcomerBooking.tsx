// Somebody who has only been booked has no file, and a search for patients doesn't find them. So that nobody tells them on the
// phone that they have no appointment, their booking shows in place of the patient.
import { fmtClock } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { reservationsWindow } from "../../../data/tables/reservations-window.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { dayKeyOf, dayLabel, linkToBooking } from "../../staff-kit/board/days.ts";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useToday } from "../../workspace/use-chosen-day.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { findNewcomer } from "../newcomers.ts";
import styles from "./NewcomerBooking.module.css";

const COPY = {
  en: { booked: "Booked, no file yet", requested: "Booking request, no file yet" },
  ar: { booked: "حجز بلا ملف حتى الآن", requested: "طلب حجز بلا ملف حتى الآن" },
};

export function NewcomerBooking({ search }: { search: string }) {
  const { lang, isAr } = useStaff();
  const router = useShellRouter();
  const today = useToday();
  const zone = useClinicZone();
  // The device has these weeks already, for the appointment book.
  const { value = [] } = useClinicRead("listReservations", reservationsWindow(0, zone));
  const booking = findNewcomer(value, search, today, zone);
  if (!booking) return null;
  const { name, nameAr, status, slotStart } = booking;
  return (
    <button
      type="button"
      className={styles.booking}
      data-btn="card"
      data-profiles-newcomer=""
      onClick={() => router.push(linkToBooking(booking, zone))}
    >
      <strong {...AUTO_DIR}>{inLanguage(name, nameAr, isAr)}</strong>
      <span>{joinParts([dayLabel(dayKeyOf(booking, zone), isAr), fmtClock(lang, slotStart, zone)])}</span>
      <small>{COPY[lang][status === "requested" ? "requested" : "booked"]}</small>
    </button>
  );
}
