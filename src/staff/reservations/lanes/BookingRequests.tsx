// Requests from the web site that wait for the clinic's approval. They hold no time until then.
import { useMemo } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import { dayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { dayKeyOf } from "../../staff-kit/board/days.ts";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { useWaitingBookings } from "../../workspace/reads/use-waiting-bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { isRequest } from "../book-lists.ts";
import { BookingFormKeeper } from "../forms/BookingFormKeeper.tsx";
import { Lane, type LaneProps } from "./Lane.tsx";
import { RequestCard } from "./RequestCard.tsx";

/**
 * Picks the requests out of all bookings that were read and hands them to the shared lane, with
 * one card for each. The lane decides order, families and folding, while this code adds the words,
 * the form kept for each request and whether an answer to it is still waiting. Everything sits
 * inside a draft keeper, because the lane and the forms keep their state as drafts.
 */
const COPY = {
  en: {
    mayBeHere: "If the patient is here, press “Arrived”: that accepts the request too.",
    daysOver:
      "These times have already passed, so they can no longer be approved. Decline them, and the lane clears.",
  },
  ar: {
    mayBeHere: "إذا كان المريض في العيادة فاضغط «وصل»، فيُقبل الطلب أيضاً.",
    daysOver: "مضى وقت هذه الطلبات ولا يمكن قبولها. ارفضها فتُخلى القائمة.",
  },
};

export function BookingRequests({ rows, onRevealed, ...lane }: LaneProps) {
  const { t, lang } = useStaff();
  const copy = COPY[lang];
  // `Lane` sorts and groups again whenever it gets another array, and a bare `filter` would make
  // one at every render.
  const requests = useMemo(() => rows.filter(isRequest), [rows]);
  const { relist, zone } = useBoard();
  const approved = useWaitingBookings("approval", relist);
  const declined = useWaitingBookings("decline", relist);
  // The same moment by which the lane parts what is ahead from what is past, so the hint and the
  // division agree.
  const { now } = lane;
  const isToday = (booking: Reservation) => dayKeyOf(booking, zone) === dayKeyInTz(now, zone);
  // At 10:00 a request for 09:30 today counts; one for 10:00 sharp doesn't yet, and one from
  // yesterday never does. Only then is the hint about “Arrived” added to the past-due text.
  const mayBeHere = requests.some((booking) => isToday(booking) && Date.parse(booking.slotStart) < now);
  return (
    <DraftKeeper name="booking-requests" placeOf={() => scrollY}>
      <Lane
        {...lane}
        bookings={requests}
        role="res-requests"
        entryRole="res-request"
        isAwaited
        title={t.resRequests}
        lede={t.resRequestsLede}
        pastDueLede={[t.resPastDueLede, mayBeHere && copy.mayBeHere].filter(Boolean).join(" ")}
        daysOverLede={copy.daysOver}
        card={(booking, place) => (
          <BookingFormKeeper key={booking.id} id={booking.id}>
            <RequestCard
              {...place}
              booking={booking}
              isToday={isToday(booking)}
              isWaiting={approved.has(booking.id) || declined.has(booking.id)}
              isDeclined={declined.has(booking.id)}
              onRevealed={onRevealed}
            />
          </BookingFormKeeper>
        )}
      />
    </DraftKeeper>
  );
}
