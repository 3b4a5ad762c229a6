// Requests from the web site that wait for the clinic's approval. They hold no time until then.
import { useMemo } from "react";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { isRequest } from "../book-lists.ts";
import { Lane, type LaneProps } from "./Lane.tsx";
import { RequestCard } from "./RequestCard.tsx";
import { useWaitingDecisions } from "./use-waiting-decisions.ts";

export function BookingRequests({ rows, onRevealed, ...lane }: LaneProps) {
  const { t } = useStaff();
  const requests = useMemo(() => rows.filter(isRequest), [rows]);
  const waiting = useWaitingDecisions();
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
