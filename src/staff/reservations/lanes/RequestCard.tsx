// A request from the web site: accept it, correct its name and phone, or decline it with a reason. On its day the patient may be
// here before anybody has answered it.

import { memo } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { WHY_REFUSED } from "../../workspace/why-refused.ts";
import { BookingForms } from "../forms/BookingForms.tsx";
import { FormButton } from "../forms/FormButton.tsx";
import { useBookingForm } from "../forms/use-booking-form.ts";
import { ArrivedButton } from "./ArrivedButton.tsx";
import styles from "./BookingCard.module.css";
import { BookingCard, type BookingCardProps } from "./BookingCard.tsx";
import { isObstacle, useDecision } from "./use-decision.ts";

type RequestCardProps = BookingCardProps & {
  /** Then the patient may be here. */
  isToday: boolean;
  /** Its decision waits on this device. */
  isWaiting: boolean;
  /** And the patient isn't expected. */
  isDeclined: boolean;
};

/**
 * Takes its own three flags out of the props, so that BookingCard and ArrivedButton get only what
 * belongs to BookingCardProps. memo skips a render only while each prop is the same object or
 * value as before, so whoever renders this card has to keep the booking and the callbacks stable.
 */
export const RequestCard = memo(function RequestCard(props: RequestCardProps) {
  const { isToday, isWaiting, isDeclined, ...card } = props;
  const { lang, t } = useStaff();
  const { booking, isPastDue } = card;
  const { busy, refusal, approve, decline } = useDecision(booking.id);
  const bookingForm = useBookingForm(booking);
  const { form, show, toggle } = bookingForm;
  // Answered here, whether the answer is still on its way (busy) or queued on the device
  // (isWaiting). Both lock Accept and Decline, and BookingForms gets the same flag for the decline
  // form. ArrivedButton looks only at isDeclined and busy: a patient may still be marked as
  // arrived while an approval waits.
  const isDecided = isWaiting || busy !== null;
  const isDeclining = form?.what === "decline";
  // The Decline button leaves the page while its form is open, so it can't keep the focus itself.
  // The hook follows isDeclining and puts the focus on the button once it is back.
  const declineButton = useFocusBack(isDeclining);
  const accept = () => {
    // An accepted request needs no reason for declining it, so that form goes first. An open
    // contact form stays, because a correction is still of use after the approval.
    if (isDeclining) show(null);
    void approve();
  };
  const chip = isWaiting ? (
    <span className={styles.chip} data-role="res-request-queued">
      {t.resWaitingSync}
    </span>
  ) : (
    <span className={styles.chip} data-role="res-request-chip">
      {t.resRequestedChip}
    </span>
  );
  // Either false or the refusal itself, which names both the text and the data-role: "taken" gives
  // res-slot-taken. While it is set, Decline stands in the alert and not among the actions, so
  // there is one such button at a time. Other refusals leave the card as it was.
  const obstacle = !isPastDue && !isWaiting && isObstacle(refusal) && refusal;
  // A past request that nobody has answered shows no chip, but one whose answer is queued still
  // says so.
  return (
    <BookingCard {...card} data-role="res-request-item" chip={isPastDue && !isWaiting ? null : chip}>
      {obstacle && (
        <div className={styles.obstacle} role="alert" data-role={`res-slot-${obstacle}`}>
          <p>{WHY_REFUSED[lang][obstacle]}</p>
          {!isDeclining && (
            <button
              type="button"
              data-btn="danger"
              data-res-decline=""
              {...{ [obstacle === "past" ? "data-res-past-decline" : "data-res-propose"]: "" }}
              onClick={() => show("decline")}
            >
              <Icon name="cross" /> {t.resDecline}
            </button>
          )}
        </div>
      )}
      <div className={styles.actions} data-role="res-pending-actions">
        {!isPastDue && (
          <button
            type="button"
            data-btn="solid"
            data-res-approve=""
            disabled={isDecided}
            // The second click of a double click doesn't answer what the first one has brought.
            onClick={(event) => isSecondPress(event) || accept()}
          >
            <Icon name="tick" /> {t.resAccept}
            {busy === "approve" && " …"}
          </button>
        )}
        {isToday && <ArrivedButton {...card} disabled={isDeclined || busy !== null} />}
        <FormButton
          data-btn="back"
          data-res-edit-contact-open=""
          isOpen={form?.what === "contact"}
          onClick={() => toggle("contact")}
        >
          <Icon name="pencil" /> {t.resEditContact}
        </FormButton>
        {!isDeclining && !obstacle && (
          <button
            ref={declineButton}
            type="button"
            data-btn="danger"
            data-res-decline=""
            disabled={isDecided}
            onClick={() => show("decline")}
          >
            <Icon name="cross" /> {t.resDecline}
          </button>
        )}
      </div>
      <BookingForms
        booking={booking}
        form={bookingForm}
        onDecline={decline}
        isDeclining={isDecided}
        onBack={() => show(null)}
      />
    </BookingCard>
  );
});
