// A booking that the web site has confirmed at once: note that somebody has looked at it, change it, or decline it. Once its
// time has come, the patient may be here before anybody has looked at it.

import { memo } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { isMovedByPatient } from "../book-lists.ts";
import { BookingForms } from "../forms/BookingForms.tsx";
import { BACK } from "../forms/ChangeForm.tsx";
import { FormButton } from "../forms/FormButton.tsx";
import { useBookingForm } from "../forms/use-booking-form.ts";
import { ArrivedButton } from "./ArrivedButton.tsx";
import styles from "./BookingCard.module.css";
import { BookingCard, type BookingCardProps } from "./BookingCard.tsx";
import { useReviews } from "./use-reviews.ts";

/** Somebody may think that the patient then keeps the time that they had before. */
const COPY = {
  en: "This cancels the whole visit, also its earlier time.",
  ar: "سيُلغى الموعد كله، ولن يعود إلى وقته السابق.",
};

/** How the buttons of these forms are found. */
const OPENER = { contact: "edit-contact", reschedule: "reschedule", reassign: "reassign" };

/**
 * Puts the actions of one unreviewed booking around the single form that useBookingForm keeps. One
 * form is open at a time, so showing another replaces it. Unlike useDecision on a request,
 * useReviews isn't bound to a booking: each call has to be given the booking, and it is the one
 * that this render shows, so a review counts for the time that people have seen.
 */
export const ReviewCard = memo(function ReviewCard(card: BookingCardProps) {
  const { lang, t } = useStaff();
  const { isPhone } = usePhoneTier();
  const { booking, isPastDue } = card;
  const { markReviewed, decline } = useReviews();
  const bookingForm = useBookingForm(booking);
  const { form, show, toggle } = bookingForm;
  // Undefined while no form is open, otherwise "menu", "decline" or a key of OPENER.
  const open = form?.what;
  // Decline isn't rendered while its form is open. The hook gives it the focus when it comes back.
  const declineButton = useFocusBack(open === "decline");
  // Serves both layouts: a row of FormButtons on a wide screen, the entries of the menu on a
  // phone. The order here is the order on the page. Each key also picks the data attribute through
  // OPENER, so "contact" becomes data-res-edit-contact-open in both places.
  const edits: [keyof typeof OPENER, string][] = [
    ["contact", t.resEditContact],
    ["reschedule", t.resReschedule],
    ["reassign", t.resReassign],
  ];
  // The menu counts as editing too. On a phone the one Edit button therefore shows as open for the
  // menu and for each form behind it, and a press on it closes whichever is there. With "decline"
  // left out, a press on Edit while somebody declines opens the menu instead.
  const isEditing = open !== undefined && open !== "decline";
  // Changes only words: the button says that it cancels the booking, and COPY stands above the
  // decline form. The call behind it is the same decline.
  const isMoved = isMovedByPatient(booking);
  return (
    <BookingCard {...card} data-role="res-pending-item">
      <div className={styles.actions} data-role="res-pending-actions">
        {isPastDue && <ArrivedButton {...card} />}
        <button
          type="button"
          data-btn={isPastDue ? "back" : "solid"}
          data-res-accept=""
          onClick={() => {
            // Has to come before the review: a reason that was typed would otherwise still count
            // as unsaved input when the card goes. Forms for editing are left open.
            if (open === "decline") show(null);
            void markReviewed(booking);
          }}
        >
          <Icon name="tick" /> {t.resReviewed}
        </button>
        {isPhone ? (
          <FormButton
            data-btn="back"
            data-res-edit-open=""
            isOpen={isEditing}
            onClick={() => show(isEditing ? null : "menu")}
          >
            <Icon name="pencil" /> {t.resEdit}
          </FormButton>
        ) : (
          edits.map(([what, label]) => (
            <FormButton
              key={what}
              data-btn="back"
              {...{ [`data-res-${OPENER[what]}-open`]: "" }}
              isOpen={open === what}
              onClick={() => toggle(what)}
            >
              {what === "contact" && <Icon name="pencil" />} {label}
            </FormButton>
          ))
        )}
        {open !== "decline" && (
          <button
            ref={declineButton}
            type="button"
            data-btn="danger"
            data-res-decline=""
            onClick={() => show("decline")}
          >
            <Icon name="cross" /> {isMoved ? t.resCancelBooking : t.resDecline}
          </button>
        )}
      </div>
      {open === "menu" && (
        <div className={styles.menu} data-role="res-edit-menu">
          {edits.map(([what, label]) => (
            <button
              key={what}
              type="button"
              data-btn="back"
              {...{ [`data-res-${OPENER[what]}-open`]: "" }}
              onClick={() => show(what)}
            >
              {label}
            </button>
          ))}
          <button type="button" data-btn="back" data-res-edit-menu-close="" onClick={() => show(null)}>
            {BACK[lang]}
          </button>
        </div>
      )}
      {isMoved && open === "decline" && <p>{COPY[lang]}</p>}
      <BookingForms
        booking={booking}
        form={bookingForm}
        onDecline={(reason) => decline(booking, reason)}
        onBack={() => show(isPhone ? "menu" : null)}
      />
    </BookingCard>
  );
});
