// What staff can do with a booking: move it, refer it, correct it, cancel it, and open the patient's papers. What was typed
// is there again when the dialog is opened again for the same booking.
import { useLayoutEffect } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import { fmtTime } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { isArrivedStatus } from "../../../data/tables/reservation-status.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { OtherFile } from "../../staff-kit/board/OtherFile.tsx";
import { PatientWords } from "../../staff-kit/board/PatientWords.tsx";
import { StatusChip } from "../../staff-kit/board/StatusChip.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { BookingFormKeeper } from "../forms/BookingFormKeeper.tsx";
import { BookingForms } from "../forms/BookingForms.tsx";
import { FormButton } from "../forms/FormButton.tsx";
import { useBookingForm } from "../forms/use-booking-form.ts";
import { useBookingWrites } from "../use-booking-writes.ts";
import { type BookingStep, stepsFor } from "./booking-steps.ts";
import { PatientPapers } from "./PatientPapers.tsx";
import styles from "./ReservationEditDialog.module.css";

/**
 * Shows who the booking is for and, below that, a list of steps, each with its own button.
 * `stepsFor` decides which steps the booking allows, and `STEPS` says whether one unfolds a form
 * in place or acts at once. The state of the forms comes from `useBookingForm`, called in `Steps`,
 * which is rendered inside the `BookingFormKeeper` for this booking's id. Marking a no-show and
 * cancelling close the dialog first and write afterwards.
 */
type ReservationEditDialogProps = {
  booking: Reservation;
  /** Somebody wants to give it another time. */
  isToMove?: boolean;
  onClose: () => void;
};

export function ReservationEditDialog({ booking, isToMove, onClose }: ReservationEditDialogProps) {
  const { lang, isAr, t } = useStaff();
  const { zone } = useBoard();
  const { id, name, nameAr, slotStart, status } = booking;
  const lede = (
    <span className={styles.who}>
      <span>
        <bdi>{inLanguage(name, nameAr, isAr)}</bdi> · {fmtTime(lang, slotStart, zone)}
      </span>
      <StatusChip status={status} />
      <OtherFile booking={booking} />
    </span>
  );
  // The papers appear only once the status counts as arrived. The words and the steps are there
  // for every status.
  return (
    <Layer kind="dialog" onClose={onClose} data-role="res-edit-dialog" data-res-id={id}>
      <LayerFrame
        title={t.resEditTitle}
        lede={lede}
        className={styles.body}
        close={{ "aria-label": t.cancel, "data-first-focus": "" }}
      >
        <PatientWords booking={booking} />
        {isArrivedStatus(status) && <PatientPapers booking={booking} onClose={onClose} />}
        <BookingFormKeeper id={id}>
          <Steps booking={booking} isToMove={isToMove} onClose={onClose} />
        </BookingFormKeeper>
      </LayerFrame>
    </Layer>
  );
}

/** `form` opens below the button. A step without one is taken at once. */
const STEPS = {
  reschedule: { form: "reschedule", mark: "data-res-edit-reschedule-open", text: "resReschedule" },
  reassign: { form: "reassign", mark: "data-res-edit-reassign-open", text: "resRefer" },
  contact: { form: "contact", mark: "data-res-edit-contact-open", text: "resEditContact" },
  file: { form: null, mark: "data-res-edit-file", text: "resFileChange" },
  noShow: { form: null, mark: "data-res-edit-noshow", text: "resNoShowAction" },
  cancel: { form: "decline", mark: "data-res-edit-cancel", text: "resCancelBooking" },
} as const satisfies Record<BookingStep, object>;

/**
 * At most one form is open at a time, as `opened` holds a single form and no two entries of
 * `STEPS` name the same one.
 */
function Steps({ booking, isToMove, onClose }: ReservationEditDialogProps) {
  const { t } = useStaff();
  const { open } = useBoard();
  const { markNoShow, cancelBooking } = useBookingWrites();
  const bookingForm = useBookingForm(booking);
  const { form: opened, isChanged, show, toggle, closeUntouched } = bookingForm;

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a form with something typed in it opens with the dialog
  useLayoutEffect(() => {
    // Runs once, when the dialog opens. If something typed is waiting, its form stays as it is and
    // even `isToMove` gives way: a half-written contact form is not replaced by the one for
    // rescheduling. Otherwise the dialog starts with the reschedule form or with none.
    if (!isChanged) show(isToMove ? "reschedule" : null);
    // Runs when the dialog goes away, so that a form nobody typed in is not found open the next
    // time. As the effect has no dependencies, this is the function from the first render.
    return closeUntouched;
  }, []);

  /** The dialog makes room for the day's list, which shows the change at once. */
  const leave = (write: () => Promise<boolean>) => {
    // Closing has to come before the write, or the dialog would cover the list while the change
    // shows there. The promise goes back to the caller: the decline form receives it, `take` drops
    // it.
    onClose();
    return write();
  };

  const { id, patientId } = booking;
  // Sorts the steps into three kinds: those with a form toggle it, `file` goes to the board, and
  // the last branch marks a no-show without asking which step it was. That holds as long as `file`
  // and `noShow` are the only ones whose form is null; a further step of that kind would need its
  // own branch before it.
  const take = (step: BookingStep) => {
    const { form } = STEPS[step];
    if (form) toggle(form);
    else if (step === "file") open({ what: "file", id, patientId });
    else void leave(() => markNoShow(id));
  };

  return (
    <ul className={styles.steps}>
      {stepsFor(booking, Date.now()).map((step) => {
        const { form, mark, text } = STEPS[step];
        // Compares the names of forms, not of steps, because they can differ: for `cancel` the
        // open form is `decline`.
        const isOpen = form !== null && opened?.what === form;
        // A step without a form gets no `aria-expanded` at all, since false would announce
        // something that can be unfolded.
        return (
          <li key={step} data-step={step}>
            <FormButton
              data-btn="disclosure"
              isOpen={isOpen}
              aria-expanded={form ? isOpen : undefined}
              {...{ [mark]: "" }}
              onClick={() => take(step)}
            >
              {step === "file" && !patientId ? t.resNoChartCta : t[text]}
            </FormButton>
            {isOpen && (
              <BookingForms
                scope="res-edit"
                booking={booking}
                form={bookingForm}
                onDecline={(reason) => leave(() => cancelBooking(booking, reason))}
                onBack={() => show(null)}
              />
            )}
          </li>
        );
      })}
    </ul>
  );
}
