// What staff do with bookings that the web site has confirmed at once.
import type { Reservation } from "../../data/records/bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { reviewedNow } from "../book-lists.ts";
import { cleanReason } from "../use-booking-writes.ts";

const COPY = {
  en: {
    family: "Family booking accepted",
    partly: (done: number, all: number) => `Accepted ${done} of ${all} — the rest reverted`,
  },
  ar: {
    family: "تمت مراجعة الحجز العائلي",
    partly: (done: number, all: number) => `تمت مراجعة ${done} من ${all} — وبقي الباقي للمراجعة`,
  },
};

export function useReviews() {
  const { db, lang, t, showToast, showFailure } = useStaff();
  const { write } = useBoard();
  const copy = COPY[lang];

  const review = ({ id }: Reservation) => write(id, reviewedNow(), () => db.reviewBooking(id));

  async function markReviewed(booking: Reservation): Promise<void> {
    if (await review(booking)) showToast(t.resPendingReviewed);
  }

  /** Each member is a change of its own: those that fail come back. */
  async function reviewFamily(members: Reservation[]): Promise<void> {
    const saved = await Promise.all(members.map(review));
    const done = saved.filter(Boolean).length;
    if (done === members.length) showToast(copy.family);
    else if (done > 0) showFailure(copy.partly(done, members.length));
  }

  /** The clinic takes the reason in a second request. */
  async function decline({ id }: Reservation, typedReason: string): Promise<boolean> {
    const canceledReason = cleanReason(typedReason);
    const declined = { ...reviewedNow(), status: "canceled" } as const;
    if (!(await write(id, declined, () => db.declineBooking(id)))) return false;
    const explain = () => write(id, { canceledReason }, () => db.updateReservation(id, { canceledReason }));
    if (!canceledReason || (await explain())) showToast(t.resDeclined);
    else showFailure(t.resDeclineReasonLost);
    return true;
  }

  return { markReviewed, reviewFamily, decline };
}
