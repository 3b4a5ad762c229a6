// The clinic has the request, or the visit is booked already: its reference, and for when it is.
import type { PortalBooking } from "../../data/records/portal.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { NoticeBox } from "../look/NoticeBox.tsx";
import { ppBtnPrimary, ppInset, ppType } from "../look/style-tokens.ts";
import { formatVisitTime } from "../portal-dates.ts";
import styles from "./BookingConfirmation.module.css";
import type { EarlierCounts } from "./counted-request.ts";

/**
 * The keys of `earlier` are looked up by the value of `booking.earlier`, so they have to match it
 * letter by letter. "no" has no text because the notice is then left out.
 */
const COPY = {
  en: {
    done: "Done",
    earlier: {
      yes: "Your first request had already reached the clinic, so that one counts, without what you changed later. To change it, cancel it under your visits and book again.",
      maybe:
        "Your first request may have reached the clinic before you changed it. Tell them what you changed when they get in touch.",
    },
  },
  ar: {
    done: "تم",
    earlier: {
      yes: "وصل طلبك إلى العيادة كما أرسلته أول مرة، دون التغييرات التي أجريتها بعد ذلك. إن أردت تغييره، ألغِه من «زياراتك القادمة» ثم احجز من جديد.",
      maybe: "ربما وصل طلبك إلى العيادة قبل أن تغيّر فيه. عندما تتواصل معك، أخبرها بما غيّرته.",
    },
  },
};

type BookingConfirmationProps = {
  isAr: boolean;
  t: PortalTexts;
  brandName: string;
  /**
   * Added to the clinic's answer by the caller: whether an earlier try counts instead of the last
   * one.
   */
  booking: PortalBooking & { earlier: EarlierCounts };
};

/**
 * The status "booked" means that the visit stands; with another status, or none, the text is that
 * of a request. Day and time come from the answer and not from the form. If a first try for 10:00
 * counted and the patient then sent 10:15, this shows 10:00, and the notice explains why.
 */
export function BookingConfirmation({ isAr, t, brandName, booking }: BookingConfirmationProps) {
  const { earlier } = booking;
  return (
    <>
      <p id="portal-book-sent" style={ppType.lead}>
        {brandName} {booking.status === "booked" ? t.w5BookedSub : t.requestSub}
      </p>
      {earlier !== "no" && (
        <NoticeBox data-portal-book-earlier={earlier} text={COPY[isAr ? "ar" : "en"].earlier[earlier]} />
      )}
      <dl className={styles.rows} style={ppInset(ppType.body)}>
        <dt>{t.bookingRef}</dt>
        <dd>
          <bdi dir="ltr">{booking.ref}</bdi>
        </dd>
        <dt>{t.rowWhen}</dt>
        <dd>{formatVisitTime(booking, isAr)}</dd>
      </dl>
    </>
  );
}

/**
 * Described by the paragraph with the id `portal-book-sent` in `BookingConfirmation`, so the two
 * have to be on the page together. Change the id in both places, or the focused button is read
 * without the news.
 */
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
