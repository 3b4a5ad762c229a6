// What staff do with bookings that the web site has confirmed at once.
import type { Reservation } from "../../../data/records/bookings.ts";
import { changedMeanwhile } from "../../../data/seen.ts";
import { fmtClock } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { dayKeyOf, dayLabel } from "../../staff-kit/board/days.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { WHY_REFUSED } from "../../workspace/why-refused.ts";
import { useBoard } from "../board.ts";
import { isMovedByPatient, reviewedNow } from "../book-lists.ts";
import { CANCELED, cleanReason } from "../use-booking-writes.ts";

const COPY = {
  en: {
    family: "Family booking accepted",
    // With three members of whom two were accepted, this reads "Accepted 2 of 3 — the rest
    // reverted".
    partly: (done: number, all: number) => `Accepted ${done} of ${all} — the rest reverted`,
    moved: (name: string, when: string) =>
      `${name} has been moved to ${when} in the meantime — please check the new time`,
  },
  ar: {
    family: "تم قبول الحجز العائلي",
    partly: (done: number, all: number) => `تم قبول ${done} من ${all} — أُعيد الباقي`,
    moved: (name: string, when: string) =>
      `تغيّر موعد «${name}» في هذه الأثناء إلى ${when} — راجع الموعد الجديد`,
  },
};

/**
 * The ways of answering go through `write` from the board, which gets the change and the request
 * for it. `review` tells of a moved booking itself, so its callers must not report that outcome
 * again.
 */
export function useReviews() {
  const { db, lang, isAr, t, showToast, showFailure } = useStaff();
  const { zone, write } = useBoard();
  const copy = COPY[lang];

  /** Confirms only the time that was seen. Another one, which the booking has by now, is shown and told. */
  async function review({ id, slotStart }: Reservation): Promise<"done" | "moved" | "failed"> {
    // Filled by `send` while `write` runs, and read only after `write` has ended.
    const found: { moved?: Reservation | null } = {};
    // A refusal that carries the changed booking is turned into an ordinary answer, so `write`
    // receives the booking as the clinic now has it. Other errors are thrown again and remain
    // failures.
    const send = () =>
      db.reviewBooking(id, { slotStart }).catch((error) => {
        found.moved = changedMeanwhile<Reservation>(error);
        if (found.moved) return found.moved;
        throw error;
      });
    const isSaved = await write(id, reviewedNow(), send);
    const { moved } = found;
    // This comes before `isSaved` counts: the refusal was turned into an answer, so a successful
    // write doesn't prove that the time was confirmed.
    if (!moved) return isSaved ? "done" : "failed";
    const when = `${dayLabel(dayKeyOf(moved, zone), isAr)} · ${fmtClock(lang, moved.slotStart, zone)}`;
    showFailure(copy.moved(inLanguage(moved.name, moved.nameAr, isAr), when));
    return "moved";
  }

  // Only "done" gets a message here. For "moved", `review` has already shown the new time.
  async function markReviewed(booking: Reservation): Promise<void> {
    if ((await review(booking)) === "done") showToast(t.resPendingReviewed);
  }

  /** Each member is a change of its own: those that fail come back. */
  async function reviewFamily(members: Reservation[]): Promise<void> {
    // The requests start together, and none waits for the one before it.
    const outcomes = await Promise.all(members.map(review));
    const done = outcomes.filter((outcome) => outcome === "done").length;
    // Of three members, two done and one failed gives the message with 2 of 3. If one was moved,
    // the count is left out, because `review` has already shown a message that names that booking.
    if (done === members.length) showToast(copy.family);
    else if (done > 0 && !outcomes.includes("moved")) showFailure(copy.partly(done, members.length));
  }

  /** The reason goes along, because the patient is told at once. If the clinic didn't take it then, it is added. */
  async function decline(booking: Reservation, typedReason: string): Promise<boolean> {
    const { id } = booking;
    const canceledReason = cleanReason(typedReason);
    // Declining also marks the booking as reviewed.
    const declined = { ...reviewedNow(), status: "canceled" } as const;
    // Keeps the clinic's booking for the checks after `write`, whose result is used only as
    // success or failure.
    let answer: Reservation | undefined;
    const send = async () => {
      answer = await db.declineBooking(id, canceledReason ? { reason: canceledReason } : undefined);
      return answer;
    };
    if (!(await write(id, declined, send))) return false;
    // The patient had canceled already. The booking is settled, so the caller gets true, but the
    // reason isn't added.
    if (answer?.canceledByPatient) {
      showToast(WHY_REFUSED[lang].takenBack);
      return true;
    }
    // Without a typed reason nothing is missing. With one, the second request is made only if the
    // answer holds a different reason or none.
    const isMissing = canceledReason && answer?.canceledReason !== canceledReason;
    const explain = () => write(id, { canceledReason }, () => db.updateReservation(id, { canceledReason }));
    // The booking is declined by now, so losing the reason changes the message but not the result.
    if (isMissing && !(await explain())) showFailure(t.resDeclineReasonLost);
    else showToast(isMovedByPatient(booking) ? CANCELED[lang] : t.resDeclined);
    return true;
  }

  return { markReviewed, reviewFamily, decline };
}
