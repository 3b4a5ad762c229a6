// The form that is open for a booking, on its card or in the edit dialog, and what becomes of it.
import { changesOf } from "../../data/is-same.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import { useBoard } from "../board.ts";
import { useBookingWrites } from "../use-booking-writes.ts";
import { ContactForm, contactOf } from "./ContactForm.tsx";
import { DeclineForm } from "./DeclineForm.tsx";
import { MoveForm } from "./MoveForm.tsx";
import { MoveOverOthers } from "./MoveOverOthers.tsx";
import { ReferForm } from "./ReferForm.tsx";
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
  const { zone, clinicians } = useBoard();
  const { moveBooking, referBooking, editBookingContact } = useBookingWrites();
  const { form, edit, show, save, isSaving: busy } = props.form;
  const isEdit = scope === "res-edit";
  const Move = isEdit ? MoveOverOthers : MoveForm;
  const common = { scope, busy, onBack };
  switch (form?.what) {
    case "contact":
      return (
        <ContactForm
          {...common}
          value={{ ...contactOf(booking), ...form.value }}
          onChange={(value) => edit({ what: "contact", value: changesOf(contactOf(booking), value) })}
          onSubmit={({ name, phone }) => save(() => editBookingContact(booking, name, phone))}
        />
      );
    case "reschedule":
      return (
        <Move
          {...common}
          booking={booking}
          zone={zone}
          value={form.value}
          onChange={(value) => edit({ what: "reschedule", value })}
          onSubmit={(slotStart) => save(() => moveBooking(booking, slotStart))}
        />
      );
    case "reassign":
      return (
        <ReferForm
          {...common}
          clinicians={clinicians}
          value={form.value}
          onChange={(value) => edit({ what: "reassign", value })}
          onSubmit={(to) => save(() => referBooking(booking, to))}
        />
      );
    case "decline":
      return (
        <DeclineForm
          isCancel={isEdit}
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
