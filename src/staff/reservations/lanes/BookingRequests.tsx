// Requests from the web site that wait for the clinic's approval. They hold no time until then.
import { useMemo } from "react";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { useWaitingBookings } from "../../workspace/reads/use-waiting-bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { isRequest } from "../book-lists.ts";
import { Lane, type LaneProps } from "./Lane.tsx";
import { RequestCard } from "./RequestCard.tsx";

export function BookingRequests({ rows, onRevealed, ...lane }: LaneProps) {
  const { t } = useStaff();
  const requests = useMemo(() => rows.filter(isRequest), [rows]);
  const { relist } = useBoard();
  const waiting = useWaitingBookings("decision", relist);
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
        pastDueLede={t.resPastDueLede}
        card={(booking, place) => (
          <RequestCard
            key={booking.id}
            {...place}
            booking={booking}
            isWaiting={waiting.has(booking.id)}
            onRevealed={onRevealed}
          />
        )}
      />
    </DraftKeeper>
  );
}
