// Books the visit that somebody is adding.
import { useState } from "react";
import type { Patient } from "../../../../data/records/patients.ts";
import { newClientRef } from "../../../../data/requests/client-ref.ts";
import { useIsHere } from "../../../../kit/use-is-here.ts";
import {
  bookSlot,
  type SlotBooking,
  SlotTakenError,
  sendBooking,
  slotFields,
} from "../../../staff-kit/slot-grid/book-slot.ts";
import { sendAttempt } from "../../../staff-kit/slot-grid/send-attempt.ts";
import type { SlotOffer } from "../../../staff-kit/slot-grid/use-slot-offer.ts";
import { useTellBooked } from "../../../staff-kit/slot-grid/use-tell-booked.ts";
import { whyNotSaved } from "../../../workspace/form-reference.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import type { NewVisit, NewVisitDraft } from "./use-new-visit.ts";

/**
 * Kept in the draft as `sent`. It holds the complete booking with its `clientRef`, so a repeated
 * press sends the same booking and doesn't build a second one.
 */
export type FollowUpAttempt = { booking: SlotBooking };

export function useFollowUp(draft: NewVisitDraft, newVisit: NewVisit, offer: SlotOffer) {
  const { db, lang, isAr, t, showFailure, refreshNotifications } = useStaff();
  const { patientId, records } = useChart();
  const tellBooked = useTellBooked();
  const isHere = useIsHere();
  const { bookingWrite, saved } = newVisit;
  const { busy, run } = bookingWrite;
  // Names what is being asked for: time, clinician and length. A refusal keeps the value it was
  // given for and shows only while the two are equal, so going from 30 to 45 minutes hides it, and
  // going back to 30 shows it again.
  const wish = `${offer.start} ${offer.clinicianId} ${draft.slot.minutes}`;
  const [refusal, setRefusal] = useState<{ text: string; of: string } | null>(null);

  // Each call makes a new `clientRef`, so this is for a first attempt only.
  function attemptFor(patient: Patient): FollowUpAttempt {
    const { start, clinicianId } = offer;
    const { minutes, isShared } = draft.slot;
    const booking = {
      patientId,
      name: patient.fullName,
      nameAr: patient.fullNameAr,
      mobilePhone: patient.mobilePhone,
      sex: patient.sex,
      chiefComplaint: draft.texts.chiefComplaint.trim(),
      ...slotFields({ start, minutes, clinicianId, isShared }, isAr),
      visitIntent: "follow_up" as const,
      clientRef: newClientRef(),
    };
    return { booking };
  }

  async function send(): Promise<void> {
    const patient = records.patient.last;
    // A booking without an answer comes before whatever the form says now. A new one needs the
    // patient's record and a chosen time; if either is absent, nothing is sent.
    const attempt = draft.sent ?? (patient && offer.start ? attemptFor(patient) : null);
    if (!attempt) return;
    // What was sent before may be in the book, and must not be taken for somebody else's.
    const sendOrAsk = (next: FollowUpAttempt) =>
      next === draft.sent ? sendBooking(db, next.booking) : bookSlot(db, next.booking);
    // The callback stores the attempt in the draft. `sendOrAsk` compares by reference, so only the
    // very object from the draft goes to `sendBooking`, and a new one goes to `bookSlot`.
    const booked = await sendAttempt(attempt, sendOrAsk, (sent) => newVisit.change({ sent }));
    // Taking out the same id first keeps the booking from being listed twice if the reservations
    // have been read again meanwhile.
    records.reservations.change((all) => [...all.filter(({ id }) => id !== booked.id), booked]);
    void refreshNotifications();
    saved(draft);
    tellBooked(t.vdBooked, booked);
  }

  async function book(): Promise<void> {
    setRefusal(null);
    try {
      await send();
    } catch (error) {
      const isTaken = error instanceof SlotTakenError;
      const text = isTaken ? t.vdSlotTaken : whyNotSaved(error, lang, t.vdBookFailed);
      // Once the form is gone, a refusal in its state would be seen by nobody, so the text goes to
      // `showFailure`.
      if (!isHere.current) return showFailure(text);
      setRefusal({ text, of: wish });
      // Only a taken slot proves that the schedule on the screen is out of date. After other
      // failures it stays, and so does the choice.
      if (!isTaken) return;
      // The form may have proposed the time. It must not propose another one under the finger that presses again.
      newVisit.changeSlot(offer.pick(offer.time));
      offer.schedule.readAgain();
    }
  }

  return {
    busy,
    book: () => void run(book),
    /** Until something else is chosen. */
    refusal: refusal?.of === wish ? refusal.text : null,
  };
}
