// The form that is open on a card, and what becomes of it.
import type { Reservation } from "../../data/records/bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { ContactForm } from "../changes/ContactForm.tsx";
import { MoveForm } from "../changes/MoveForm.tsx";
import { ReferForm } from "../changes/ReferForm.tsx";
import { useBookingWrites } from "../use-booking-writes.ts";
import { DeclineForm } from "./DeclineForm.tsx";
import type { CardForm } from "./use-card-form.ts";

const COPY = { en: { back: "Cancel" }, ar: { back: "رجوع" } };

type CardFormsProps = {
  booking: Reservation;
  card: CardForm;
  /** Answers whether the booking was declined. */
  onDecline: (reason: string) => Promise<boolean>;
  isDeclining?: boolean;
  onBack: () => void;
};

export function CardForms({ booking, card, onDecline, isDeclining = false, onBack }: CardFormsProps) {
  const { lang } = useStaff();
  const { zone, clinicians } = useBoard();
  const { moveBooking, referBooking, editBookingContact } = useBookingWrites();
  const { form, edit, end } = card;
  const endIf = async (saving: Promise<boolean>) => {
    if (await saving) end();
  };
  const common = { scope: "res", backLabel: COPY[lang].back, onBack } as const;
  switch (form?.what) {
    case "contact":
      return (
        <ContactForm
          {...common}
          value={form.value}
          onChange={(value) => edit({ what: "contact", value })}
          onSubmit={({ name, phone }) => endIf(editBookingContact(booking, name, phone))}
        />
      );
    case "reschedule":
      return (
        <MoveForm
          {...common}
          zone={zone}
          value={form.value}
          onChange={(value) => edit({ what: "reschedule", value })}
          onSubmit={(slotStart) => endIf(moveBooking(booking, slotStart))}
        />
      );
    case "reassign":
      return (
        <ReferForm
          {...common}
          clinicians={clinicians}
          value={form.value}
          onChange={(value) => edit({ what: "reassign", value })}
          onSubmit={(to) => endIf(referBooking(booking, to))}
        />
      );
    case "decline":
      return (
        <DeclineForm
          reason={form.value}
          onReason={(value) => edit({ what: "decline", value })}
          busy={isDeclining}
          onConfirm={() => endIf(onDecline(form.value))}
          onKeep={() => card.show(null)}
        />
      );
    default:
      return null;
  }
}
