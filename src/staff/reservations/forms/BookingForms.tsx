// The form that is open for a booking, on its card or in the edit dialog, and what becomes of it.
import { changesOf, isSame } from "../../../data/is-same.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { isMovedByPatient } from "../book-lists.ts";
import { useBookingWrites } from "../use-booking-writes.ts";
import { MoveOverOthers, ReferOverOthers } from "./ChangeOverOthers.tsx";
import { ContactForm, contactOf } from "./ContactForm.tsx";
import { DeclineForm } from "./DeclineForm.tsx";
import { MoveForm, timeOf } from "./MoveForm.tsx";
import { clinicianOf, ReferForm } from "./ReferForm.tsx";
import type { BookingForm } from "./use-booking-form.ts";

type BookingFormsProps = {
  /** In the edit dialog staff may also take a time that others have. */
  scope?: "res" | "res-edit";
  booking: Reservation;
  form: BookingForm;
  /** Answers whether the booking was declined. */
  onDecline: (reason: string) => Promise<boolean>;
  isDeclining?: boolean;
  onBack: () => void;
};

export function BookingForms(props: BookingFormsProps) {
  const { scope = "res", booking, onDecline, isDeclining = false, onBack } = props;
  const { isAr } = useStaff();
  const { zone, clinicians } = useBoard();
  const { moveBooking, referBooking, editBookingContact } = useBookingWrites();
  const { form, edit, show, save, isSaving: busy } = props.form;
  const isEdit = scope === "res-edit";
  const [Move, Refer] = isEdit ? [MoveOverOthers, ReferOverOthers] : [MoveForm, ReferForm];
  const common = { scope, busy, onBack };
  const [time, clinician] = [timeOf(booking, zone), clinicianOf(booking)];
  const contact = contactOf(booking, isAr);
  switch (form?.what) {
    case "contact":
      return (
        <ContactForm
          {...common}
          booking={booking}
          value={{ ...contact, ...form.value }}
          onChange={(value) => edit({ what: "contact", value: changesOf(contact, value) })}
          onSubmit={(isSamePatient) => save(() => editBookingContact(booking, form.value, isSamePatient))}
        />
      );
    case "reschedule":
      return (
        <Move
          {...common}
          booking={booking}
          zone={zone}
          value={form.value ?? time}
          onChange={(value) => edit({ what: "reschedule", value: isSame(value, time) ? null : value })}
          onSubmit={(slotStart, known) => save(() => moveBooking(booking, slotStart, known))}
        />
      );
    case "reassign":
      return (
        <Refer
          {...common}
          booking={booking}
          clinicians={clinicians}
          value={form.value ?? clinician}
          onChange={(value) => edit({ what: "reassign", value: isSame(value, clinician) ? null : value })}
          onSubmit={(to, known) => save(() => referBooking(booking, to, known))}
        />
      );
    case "decline":
      return (
        <DeclineForm
          booking={booking}
          isCancel={isEdit || isMovedByPatient(booking)}
          reason={form.value}
          onReason={(value) => edit({ what: "decline", value })}
          busy={busy || isDeclining}
          onConfirm={() => save(() => onDecline(form.value))}
          onKeep={() => show(null)}
        />
      );
    default:
      return null;
  }
}
