// The form that is open for a booking, on its card or in the edit dialog, and what becomes of it.
import { changesOf } from "../../data/is-same.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { ContactForm, contactOf } from "../changes/ContactForm.tsx";
import { MoveForm } from "../changes/MoveForm.tsx";
import { MoveOverOthers } from "../changes/MoveOverOthers.tsx";
import { ReferForm } from "../changes/ReferForm.tsx";
import { useBookingWrites } from "../use-booking-writes.ts";
import { DeclineForm } from "./DeclineForm.tsx";
import type { CardForm } from "./use-card-form.ts";

export const BACK = { en: "Back", ar: "رجوع" };

type CardFormsProps = {
  /** In the edit dialog staff may also take a time that others have. */
  scope?: "res" | "res-edit";
  booking: Reservation;
  card: CardForm;
  /** Answers whether the booking was declined. */
  onDecline: (reason: string) => Promise<boolean>;
  isDeclining?: boolean;
  onBack: () => void;
};

export function CardForms(props: CardFormsProps) {
  const { scope = "res", booking, card, onDecline, isDeclining = false, onBack } = props;
  const { lang } = useStaff();
  const { zone, clinicians } = useBoard();
  const { moveBooking, referBooking, editBookingContact } = useBookingWrites();
  const { form, edit, save, isSaving: busy } = card;
  const isEdit = scope === "res-edit";
  const Move = isEdit ? MoveOverOthers : MoveForm;
  const common = { scope, busy, backLabel: BACK[lang], onBack };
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
          onKeep={() => card.show(null)}
        />
      );
    default:
      return null;
  }
}
