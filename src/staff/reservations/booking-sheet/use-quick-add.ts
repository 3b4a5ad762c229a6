// The booking that somebody fills in, and the press of Book.
import { useRef, useState } from "react";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { DayKey } from "../../../data/records/session.ts";
import { SLOT_HORIZON_DAYS } from "../../../data/tables/booking-slots.ts";
import { todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { addDays } from "../../../data/tables/day-keys.ts";
import { phoneDigits } from "../../../data/tables/phones.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { sendBooking } from "../../staff-kit/slot-grid/book-slot.ts";
import { findConflicts } from "../../staff-kit/slot-grid/find-conflicts.ts";
import { isUnanswered, sendAttempt } from "../../staff-kit/slot-grid/send-attempt.ts";
import type { SlotChoice } from "../../staff-kit/slot-grid/slot-offer.ts";
import { useSlotOffer } from "../../staff-kit/slot-grid/use-slot-offer.ts";
import { useTellBooked } from "../../staff-kit/slot-grid/use-tell-booked.ts";
import { useDraft, useDraftsOf } from "../../workspace/drafts.tsx";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { type Attempt, attemptOf } from "./attempt.ts";
import { formOf, hasTyped, type QuickAddForm, type QuickAddPrefill } from "./prefill.ts";
import { useFoundMessage } from "./use-found-message.ts";

const COPY = {
  en: {
    name: "Name is required",
    phone: "Phone number is required",
    dentist: "Choose a dentist for the booking",
    time: "Pick a time for the booking",
    offline: "Booking needs a connection. What you have typed stays here.",
    onlyHere: "This patient’s file is still on this device only. They can be booked once it has been sent.",
    failed: "Couldn’t book — try again",
    booked: "Reservation booked",
    rebooked: "Re-booked",
  },
  ar: {
    name: "الاسم مطلوب",
    phone: "رقم الهاتف مطلوب",
    dentist: "اختر طبيباً للحجز",
    time: "اختر وقتاً للحجز",
    offline: "الحجز يحتاج اتصالاً بالإنترنت. ما كتبته باقٍ هنا.",
    onlyHere: "ملف هذا المريض محفوظ على هذا الجهاز فقط. يمكن الحجز له بعد إرسال الملف.",
    failed: "تعذّر الحجز — أعد المحاولة",
    booked: "تم الحجز",
    rebooked: "تمت إعادة الحجز",
  },
};

const canBeBooked = (day: DayKey, today: DayKey) => today <= day && day < addDays(today, SLOT_HORIZON_DAYS);

/** The form may be open at midnight, or have been left yesterday. An hour that was picked by hand was meant for that day. */
function asOfToday(form: QuickAddForm, today: DayKey): QuickAddForm {
  if (form.day >= today) return form;
  const byHand = form.slot.byHand && { ...form.slot.byHand, hour: null };
  return { ...form, day: today, slot: { ...form.slot, byHand } };
}

const FEWEST_DIGITS = 7;

export type Fault = { text: string; at?: "quick-name" | "quick-phone" | "quick-time" | "quick-clinician" };

export type QuickAdd = ReturnType<typeof useQuickAdd>;

export function useQuickAdd(
  prefill: QuickAddPrefill | undefined,
  shownDay: DayKey,
  onBooked: (booking: Reservation, isAwaited: boolean) => void,
  onClose: () => void,
) {
  const { db, lang, isAr, t, showFailure, refreshNotifications } = useStaff();
  const copy = COPY[lang];
  const tellBooked = useTellBooked();
  const messageOfFound = useFoundMessage((booking) => onBooked(booking, false));
  const zone = useClinicZone();
  const today = todayKeyInTz(zone);
  const isOnline = useIsOnline();
  const isHere = useIsHere();
  const { busy, run } = useOneWrite();

  const [untouched] = useState(() => formOf(prefill ?? {}, canBeBooked(shownDay, today) ? shownDay : today));
  useDraftsOf(prefill && { fullName: prefill.name ?? "", fullNameAr: prefill.nameAr ?? "" });
  const [kept, setForm] = useDraft<QuickAddForm>("booking", untouched, (form) => hasTyped(form, untouched));
  const form = asOfToday(kept, today);
  const [wasLeft, setLeft] = useState(() => hasTyped(kept, untouched));
  /** The booking that was sent and has no answer yet. Until it has one, nobody can change the form. */
  const [sent, setSent] = useDraft<Attempt | null>("booking: sent", null);
  const isOnlyHere = form.patientId !== null && isPendingId(form.patientId);
  const offer = useSlotOffer(form);
  const start = sent ? sent.booking.slotStart : offer.wanted.start;

  const wish = `${start} ${form.slot.minutes} ${offer.clinicianId}`;
  const [warning, warn] = useState<{ others: Reservation[]; of: string } | null>(null);
  if (warning && !sent && warning.of !== wish) warn(null);
  const [said, say] = useState<Fault | null>(null);
  const isMended = (isOnline && said?.text === copy.offline) || (start && said?.at === "quick-time");
  const noTime: Fault = { text: offer.schedule.isLoading ? t.rbSlotsLoading : copy.time, at: "quick-time" };
  // The schedule may have come since the press, without a free time.
  const unmended = said?.at === noTime.at ? noTime : said;
  const fault = isMended ? null : unmended;
  const frame = useRef<HTMLDivElement>(null);

  function change(changes: Partial<QuickAddForm>): void {
    say(null);
    setForm((now) => ({ ...asOfToday(now, today), ...changes }));
  }

  function changeSlot(changes: Partial<SlotChoice>): void {
    say(null);
    setForm((last) => {
      const now = asOfToday(last, today);
      const slot = { ...now.slot, ...changes };
      return { ...now, slot, ...("minutes" in changes && { minutesAsked: null }) };
    });
  }

  function findFault(): Fault | null {
    if (!sent) {
      if (!form.name.trim()) return { text: copy.name, at: "quick-name" };
      if (isOnlyHere) return { text: copy.onlyHere };
      if (!form.patientId && phoneDigits(form.mobilePhone).length < FEWEST_DIGITS)
        return { text: copy.phone, at: "quick-phone" };
      if (offer.clinicianId === null && !offer.schedule.isLoading)
        return { text: copy.dentist, at: "quick-clinician" };
      if (!start) return noTime;
    }
    return isOnline ? null : { text: copy.offline };
  }

  /** Null when it warns instead. */
  async function book(): Promise<Reservation | null> {
    const attempt = sent ?? attemptOf(form, offer, prefill?.rebookedFromId ?? null, isAr);
    // The form may have proposed the time. From now on it proposes no other one.
    if (!sent && !offer.isManual) changeSlot(offer.pick(offer.wanted.time, form.slot.picked.isOutside));
    // What was sent before may be in the book, and must not be taken for somebody else's. Sent again, it is booked only once,
    // and the answer says who has that time too.
    const others = sent || warning ? [] : await findConflicts(db, attempt.time);
    if (others.length > 0) {
      warn({ others, of: wish });
      return null;
    }
    return sendAttempt(attempt, ({ booking }) => sendBooking(db, booking), setSent);
  }

  const bookQuickAdd = () =>
    run(async () => {
      const missing = findFault();
      say(missing);
      if (missing) {
        if (missing.at) frame.current?.querySelector<HTMLElement>(`[data-role="${missing.at}"]`)?.focus();
        return;
      }
      let booked: Reservation | null;
      try {
        booked = await book();
      } catch (error) {
        const text = whyNotSaved(error, lang, copy.failed);
        if (!isHere.current) showFailure(text);
        if (!isUnanswered(error)) say({ text });
        return;
      }
      if (!booked) return;
      // In a sheet that was closed and opened meanwhile, somebody may have begun another booking.
      setForm((now) => (hasTyped(now, form) ? now : untouched));
      const done = prefill?.rebookedFromId ? copy.rebooked : copy.booked;
      const found = form.patientId ? null : messageOfFound(done, booked);
      tellBooked(found?.text ?? done, booked, warning?.others, found?.action);
      void refreshNotifications();
      onBooked(booked, isHere.current);
      if (isHere.current) onClose();
    });

  return {
    ...{ form, change, changeSlot, offer, zone, today, frame, busy, warning, fault, isOnline, bookQuickAdd },
    start,
    /** The book shows a later day, which somebody may want. */
    isDayTooFar: shownDay > today && !canBeBooked(shownDay, today),
    isUnclear: sent !== null && !busy,
    onlyHere: isOnlyHere && copy.onlyHere,
    offline: copy.offline,
    link: ({ id, fullName, fullNameAr, mobilePhone, sex }: Patient) =>
      change({
        ...{ patientId: id, name: fullName || fullNameAr, nameAr: fullNameAr, mobilePhone, sex },
        visitIntent: "follow_up",
      }),
    /** The sheet shows what was typed before it was closed. */
    wasLeft: wasLeft && hasTyped(form, untouched),
    beginAnew(): void {
      setSent(null);
      setLeft(false);
      warn(null);
      say(null);
      setForm(untouched);
    },
    close(): void {
      // A day that somebody has looked at is not worth coming back to.
      if (!hasTyped(form, untouched)) setForm(untouched);
      onClose();
    },
  };
}
