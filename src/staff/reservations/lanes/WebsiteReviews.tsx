// Bookings that the web site has confirmed at once. They hold their time; somebody at the clinic still has to look at them.

import { useMemo } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { isUnreviewed } from "../book-lists.ts";
import { BookingFormKeeper } from "../forms/BookingFormKeeper.tsx";
import { Lane, type LaneProps } from "./Lane.tsx";
import { ReviewCard } from "./ReviewCard.tsx";
import { useReviews } from "./use-reviews.ts";

/**
 * Words for this lane alone, beside those that come from t.
 */
const COPY = {
  en: {
    reviewAll: "Review all",
    daysOver:
      "These visits’ times have already passed and they were never reviewed. Mark who has arrived, or cancel, and the lane clears.",
  },
  ar: {
    reviewAll: "مراجعة الكل",
    daysOver: "مضى وقت هذه الحجوزات ولم تُراجَع. سجّل وصول من حضر، أو ألغِ الحجز، فتُخلى القائمة.",
  },
};

/**
 * Gets the rows of the whole book and keeps the unreviewed ones. onRevealed is taken out of the
 * props because each card needs it, whereas Lane gets the rest as it is.
 */
export function WebsiteReviews({ rows, onRevealed, ...lane }: LaneProps) {
  const { lang, t } = useStaff();
  const copy = COPY[lang];
  // filter makes a new array each time. Kept by rows, it stays the same one when only the clock or
  // the revealed booking changes.
  const bookings = useMemo(() => rows.filter(isUnreviewed), [rows]);
  const { reviewFamily } = useReviews();
  // Each BookingFormKeeper is keyed by the booking's id, so an open form stays with its booking
  // when others leave the lane or the order changes. placeOf is a function so that the scroll
  // position is read when it is asked for, not at rendering.
  return (
    <DraftKeeper name="website-reviews" placeOf={() => scrollY}>
      <Lane
        {...lane}
        bookings={bookings}
        role="res-pending"
        entryRole="res-pending"
        title={t.resPending}
        lede={t.resPendingLede}
        pastDueLede={t.resPendingPastDueLede}
        daysOverLede={copy.daysOver}
        card={(booking, place) => (
          <BookingFormKeeper key={booking.id} id={booking.id}>
            <ReviewCard {...place} booking={booking} onRevealed={onRevealed} />
          </BookingFormKeeper>
        )}
        forFamily={(members) => (
          <button
            type="button"
            data-btn="solid"
            data-res-group-accept-all=""
            onClick={() => void reviewFamily(members)}
          >
            <Icon name="tick" /> {copy.reviewAll}
          </button>
        )}
      />
    </DraftKeeper>
  );
}
