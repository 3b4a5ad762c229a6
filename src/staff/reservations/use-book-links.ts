// Links that lead into the appointment book: to a day, to a booking, or to a new booking, for somebody who missed a visit or
// for a patient who is here today without one.
//
//   /app/reservations?date=2026-03-09&res=<id>           (with &edit=1 its dialog opens too)
//   /app/reservations?rebook=<id>
//   /app/reservations?patient=<id>
import { useLayoutEffect } from "react";
import { useLocation, useSearch } from "wouter";
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import { takeRebookHandoff } from "../../data/rebook-handoff.ts";
import type { Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { withinTime } from "../../data/requests/within-time.ts";
import { todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { isDayKey } from "../../data/tables/day-keys.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { dayKeyOf } from "../staff-kit/board/days.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import type { Board } from "./board.ts";
import type { QuickAddPrefill } from "./booking-sheet/prefill.ts";
import type { useBook } from "./use-book.ts";

const COPY = {
  en: {
    notFound: "That booking could not be found",
    unread: "The booking could not be read — open it again when the connection is back",
    partly: "Part of the missed booking couldn’t be read — check the sex, the duration and the dentist",
  },
  ar: {
    notFound: "تعذّر العثور على الحجز",
    unread: "تعذّرت قراءة الحجز — افتحه مرة أخرى بعد عودة الاتصال",
    partly: "تعذّرت قراءة جزء من الحجز الفائت — تحقّق من الجنس والمدة والطبيب",
  },
};

/** How long the booking sheet waits for what it can do without. */
const PATIENCE_MS = 5_000;

type Book = Pick<ReturnType<typeof useBook>, "rows" | "read" | "zone" | "reveal" | "showDay" | "isKnown">;

/** Follows a link once and takes it out of the address, also when it comes while the book is open. */
export function useBookLinks(
  { rows, read, zone, reveal, showDay, isKnown }: Book,
  open: Board["open"],
): void {
  const { db, lang, showFailure } = useStaff();
  const [path] = useLocation();
  const search = useSearch();
  const router = useShellRouter();
  const isComing = read.isLoading || read.signals.servedFromCache;

  // An effect that runs later could take somebody back who has just left.
  useLayoutEffect(() => {
    const asked = new URLSearchParams(search);
    const [date, id, missedId, patientId] = ["date", "res", "rebook", "patient"].map((name) =>
      asked.get(name),
    );
    if (missedId) {
      router.replace(path);
      void prefillFor(db, missedId, () => showFailure(COPY[lang].partly)).then(
        (prefill) => (prefill ? open({ what: "sheet", prefill }) : showFailure(COPY[lang].notFound)),
        () => showFailure(COPY[lang].unread),
      );
      return;
    }
    if (patientId) {
      router.replace(path);
      showDay(todayKeyInTz(zone));
      void db.getPatient(patientId).then(
        (patient) => open({ what: "sheet", prefill: ofPatient(patient) }),
        () => open({ what: "sheet" }),
      );
      return;
    }
    if (!date && !id) return;
    const isToEdit = asked.has("edit");
    const booking = rows.find((row) => row.id === id);
    const day = date && isDayKey(date) ? date : booking && dayKeyOf(booking, zone);
    if (isToEdit && day && !booking && !isKnown(day)) return showDay(day);
    // The booking may be in rows that are still on their way.
    if ((!day || isToEdit) && id && !booking && (rows.length === 0 || isComing)) return;
    router.replace(path);
    if (day && id) reveal(id, day);
    else if (day) showDay(day);
    else if (id) showFailure(COPY[lang].notFound);
    if (booking && isToEdit) open({ what: "edit", id: booking.id, isToMove: true });
  }, [search, path, router, rows, isComing, zone, reveal, showDay, isKnown, open, db, lang, showFailure]);
}

const ofPatient = ({ id, fullName, fullNameAr, mobilePhone, sex }: Patient): QuickAddPrefill => ({
  ...{ patientId: id, name: fullName || fullNameAr, nameAr: fullNameAr, mobilePhone, sex },
});

/**
 * From the missed booking. What the screen with the link has left in this tab lacks sex, length and shared pool, and stands
 * in where the clinic doesn't answer. Null if there is neither.
 */
async function prefillFor(
  db: ClinicData,
  missedId: Id,
  tellPartly: () => void,
): Promise<QuickAddPrefill | null> {
  const left = takeRebookHandoff(missedId);
  const read = prefillFromBook(db, missedId);
  const missed = await (left ? withinTime(read, PATIENCE_MS).catch(() => null) : read);
  if (left && !missed) tellPartly();
  const prefill: QuickAddPrefill | null = left || missed ? { ...left, ...missed } : null;
  const { patientId, name, mobilePhone } = prefill ?? {};
  if (!prefill || !patientId || (name?.trim() && mobilePhone?.trim())) return prefill;
  const patient = await db.getPatient(patientId).catch(() => null);
  if (!patient) return prefill;
  return {
    ...prefill,
    name: patient.fullName || prefill.name,
    nameAr: patient.fullNameAr || prefill.nameAr,
    mobilePhone: patient.mobilePhone || prefill.mobilePhone,
    sex: patient.sex ?? prefill.sex,
  };
}

async function prefillFromBook(db: ClinicData, missedId: Id): Promise<QuickAddPrefill | null> {
  const missed = await db.getReservation(missedId);
  if (!missed) return null;
  const { patientId, name, nameAr, fileName, fileNameAr, mobilePhone, sex, chiefComplaint } = missed;
  const { assignedClinicianId, slotMinutes, shared, note, perhapsOf } = missed;
  return {
    ...{ patientId, name, nameAr, fileName, fileNameAr, mobilePhone, sex, chiefComplaint },
    ...{ assignedClinicianId, slotMinutes, shared, note, perhapsOf },
    ...{ rebookedFromId: missed.id, rebookedFromSlot: missed.slotStart },
  };
}
