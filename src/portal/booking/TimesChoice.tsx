// The days and times that can be booked, or why there are none to choose from.
import { Spinner } from "../../kit/Spinner.tsx";
import type { PortalTexts } from "../dictionary/en.ts";
import { DayStrip } from "./DayStrip.tsx";
import { Notice, RetryButton } from "./Notice.tsx";
import { TimeGrid } from "./TimeGrid.tsx";
import styles from "./TimesChoice.module.css";
import type { FreeTimes } from "./use-free-times.ts";

const COPY = {
  en: {
    busyTitle: "Try again in a moment",
    busyBody:
      "Times could not be loaded right now because of too many requests — it does not mean the clinic is closed.",
    tooLong:
      "This visit is longer than in-app booking accepts — pick a shorter service or contact the clinic.",
    unreadTitle: "Times could not be loaded",
    unreadBody: "Check your connection and try again.",
    retry: "Retry",
  },
  ar: {
    busyTitle: "حاول بعد قليل",
    busyBody: "تعذّر تحميل المواعيد الآن بسبب كثرة الطلبات — هذا ليس معناه أن العيادة مغلقة.",
    tooLong: "مدة هذه الزيارة أطول مما يقبله الحجز عبر التطبيق — اختر خدمة أقصر أو تواصل مع العيادة.",
    unreadTitle: "تعذّر تحميل المواعيد",
    unreadBody: "تحقّق من اتصالك وحاول مرة أخرى.",
    retry: "إعادة المحاولة",
  },
};

type TimesChoiceProps = { isAr: boolean; t: PortalTexts; times: FreeTimes };

export function TimesChoice({ isAr, t, times }: TimesChoiceProps) {
  const { slotDays: days, slotNotice, selectedDay: day, chosenSlot } = times;
  const copy = COPY[isAr ? "ar" : "en"];
  if (!days)
    return (
      <div className={styles.waiting}>
        <Spinner isAr={isAr} size={26} />
      </div>
    );
  if (slotNotice === "rate_limited")
    return (
      <Notice data-portal-book-rate-limited="" title={copy.busyTitle} text={copy.busyBody}>
        <RetryButton data-portal-book-slots-retry="" label={copy.retry} onPress={times.retry} />
      </Notice>
    );
  if (slotNotice === "span") return <Notice data-portal-book-span-refused="" text={copy.tooLong} />;
  if (slotNotice === "unread")
    return (
      <Notice data-portal-book-unread="" title={copy.unreadTitle} text={copy.unreadBody}>
        <RetryButton data-portal-book-slots-retry="" label={copy.retry} onPress={times.retry} />
      </Notice>
    );
  if (slotNotice === "full") return <Notice text={t.manageNoSlots} />;
  return (
    <>
      <DayStrip {...{ isAr, t, days }} chosen={day} onChoose={times.chooseDay} onReadAgain={times.readRest} />
      {day && <TimeGrid {...{ isAr, t, day }} chosen={chosenSlot} onChoose={times.chooseSlot} />}
    </>
  );
}
