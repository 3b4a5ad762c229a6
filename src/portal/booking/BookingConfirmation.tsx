// The clinic has the request: its reference, and for when it is.
import type { PortalBooking } from "../../data/records/portal.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppBtnPrimary, ppInset, ppType } from "../look/style-tokens.ts";
import { formatDayLong } from "../portal-dates.ts";
import styles from "./BookingConfirmation.module.css";
import { Notice } from "./Notice.tsx";

const COPY = {
  en: {
    done: "Done",
    earlier:
      "Your first request had already reached the clinic, so its time counts, not the one you chose later. To change it, cancel it under your visits and book again.",
  },
  ar: {
    done: "تم",
    earlier:
      "كان طلبك الأول قد وصل إلى العيادة، لذلك يُعتمد موعده لا الموعد الذي اخترته بعده. لتغييره، ألغِه من زياراتك ثم احجز من جديد.",
  },
};

type BookingConfirmationProps = {
  isAr: boolean;
  t: PortalTexts;
  brandName: string;
  /** `isEarlier`: made by an earlier try whose answer was lost, for another time than the one chosen now. */
  booking: PortalBooking & { isEarlier: boolean };
};

export function BookingConfirmation({ isAr, t, brandName, booking }: BookingConfirmationProps) {
  return (
    <>
      <p id="portal-book-sent" style={ppType.lead}>
        {brandName} {t.requestSub}
      </p>
      {booking.isEarlier && <Notice data-portal-book-earlier="" text={COPY[isAr ? "ar" : "en"].earlier} />}
      <dl className={styles.rows} style={ppInset(ppType.body)}>
        <dt>{t.bookingRef}</dt>
        <dd>
          <bdi dir="ltr">{booking.ref}</bdi>
        </dd>
        <dt>{t.rowWhen}</dt>
        <dd>
          {formatDayLong(booking.dateKey, isAr)} · {booking.time}
        </dd>
      </dl>
    </>
  );
}

export const DoneButton = ({ isAr, onPress }: { isAr: boolean; onPress: () => void }) => (
  <button
    type="button"
    data-btn="solid"
    aria-describedby="portal-book-sent"
    // biome-ignore lint/a11y/noAutofocus: the button that had the focus is gone, and a screen reader reads the news
    autoFocus
    style={ppBtnPrimary()}
    onClick={onPress}
  >
    {COPY[isAr ? "ar" : "en"].done}
  </button>
);
