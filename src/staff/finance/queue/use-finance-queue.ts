// Reads whom the billing desk lists. Bookings and patients decide that, so the list can be used before any invoice is
// read.
import { useMemo } from "react";
import { listReadVerdict } from "../../../data/offline/reads/list-read.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { searchFor } from "../../../data/tables/search-text.ts";
import { useClinicRead, useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useSame } from "../../workspace/reads/use-same.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useToday } from "../../workspace/use-chosen-day.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useReadAhead } from "../patient/use-read-ahead.ts";
import { arrivalsOf, patientsAsBooked, queueDays, queueRows } from "./queue-rows.ts";

const NOBODY: Patient[] = [];
const NONE: Reservation[] = [];

const span = (from: number, to: number) => ({
  from: new Date(from).toISOString(),
  to: new Date(to).toISOString(),
});

export function useFinanceQueue(search: string) {
  const { isAr } = useStaff();
  const isSearch = search.trim() !== "";
  const { recentFrom, today, tomorrow } = queueDays(useToday(), useClinicZone());
  const everybody = useClinicRead("listPatients");
  const found = useClinicReadWhen(isSearch, "listPatients", search);
  const ofToday = useClinicRead("listReservations", span(today, tomorrow));
  const isDayEmpty =
    ofToday.value !== undefined &&
    !ofToday.signals.missing &&
    arrivalsOf(ofToday.value, today, tomorrow).length === 0;
  const needsEarlier = isSearch || isDayEmpty;
  const earlier = useClinicReadWhen(needsEarlier, "listReservations", span(recentFrom, today));

  // While the clinic searches, those found before stay as far as they match the new text too.
  const matching = useMemo(
    () => found.value ?? (found.failure ? NOBODY : (found.last ?? NOBODY).filter(searchFor(search))),
    [found.value, found.failure, found.last, search],
  );
  const bookingsToday = useSame(ofToday.value ?? NONE);
  useReadAhead(bookingsToday);
  const bookingsBefore = earlier.value ?? NONE;
  const listed = useMemo(() => {
    const bookings = [...bookingsBefore, ...bookingsToday];
    // The file of a newcomer may be made while the desk is open, and their booking is read again sooner than all patients.
    const known = [...patientsAsBooked(bookings), ...(everybody.value ?? NOBODY)];
    const patients = isSearch ? matching : [...new Map(known.map((each) => [each.id, each])).values()];
    return queueRows({ patients, bookings, isSearch, isAr }, { recentFrom, today, tomorrow });
  }, [matching, everybody.value, bookingsBefore, bookingsToday, isSearch, isAr, recentFrom, today, tomorrow]);

  const bookings = needsEarlier ? [ofToday, earlier] : [ofToday];
  // Without the bookings nobody knows the order, and rows that move under the finger open the wrong patient.
  const rows = bookings.some(({ value }) => value === undefined) ? [] : listed;
  // Who has come is known from the bookings alone.
  const needed = !isSearch && rows.length > 0 ? bookings : [isSearch ? found : everybody, ...bookings];
  const missing = needed.filter(({ value }) => value === undefined);
  const failure = missing.find((read) => read.failure)?.failure;
  const isLoading = missing.length > 0 && !failure;
  const signals = {
    transportFailed: needed.some((read) => read.signals.transportFailed),
    servedFromCache: needed.some((read) => read.signals.servedFromCache),
    // Whom a search finds needs no bookings.
    missing: isSearch ? undefined : bookings.find((read) => read.signals.missing)?.signals.missing,
  };
  return {
    rows,
    isLoading,
    /** The clinic has some, listed or not. */
    hasPatients: Boolean(everybody.value?.length),
    /** Nobody has arrived today, so these are the most recent visits. */
    isRecent: !isSearch && isDayEmpty && rows.length > 0,
    /** The hits are a copy from this device. */
    isCopy: found.signals.servedFromCache,
    verdict: {
      ...listReadVerdict({
        ...{ failure, signals },
        loaded: rows.length > 0 || !isLoading,
        count: rows.length,
      }),
      isOld: needed.some((read) => read.value !== undefined && read.failure !== undefined),
    },
    retry() {
      for (const read of needed) read.retry();
    },
  };
}
