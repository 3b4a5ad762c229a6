// The days and times that can be booked, or why there are none to choose from.
import { Spinner } from "../../kit/Spinner.tsx";
import type { PortalTexts } from "../dictionary/en.ts";
import { NoticeBox, RetryButton } from "../look/NoticeBox.tsx";
import { NOTICE_COPY } from "../provider/notice-copy.ts";
import { DayStrip } from "./DayStrip.tsx";
import type { Failure } from "./free-times.ts";
import { TimeGrid } from "./TimeGrid.tsx";
import styles from "./TimesChoice.module.css";
import type { FreeTimes } from "./use-free-times.ts";

const COPY = {
  en: {
    busy: {
      title: "Try again in a moment",
      text: "Times could not be loaded right now because of too many requests — it does not mean the clinic is closed.",
    },
    unread: "Times could not be loaded",
    tooLong:
      "This visit is longer than in-app booking accepts — pick a shorter service or contact the clinic.",
  },
  ar: {
    busy: {
      title: "حاول بعد قليل",
      text: "تعذّر تحميل المواعيد الآن بسبب كثرة الطلبات — هذا ليس معناه أن العيادة مغلقة.",
    },
    unread: "تعذّر تحميل المواعيد",
    tooLong: "مدة هذه الزيارة أطول مما يقبله الحجز عبر التطبيق — اختر خدمة أقصر أو تواصل مع العيادة.",
  },
};

type TimesChoiceProps = { isAr: boolean; t: PortalTexts; times: FreeTimes };

export function TimesChoice({ isAr, t, times }: TimesChoiceProps) {
  const { slotDays: days, slotNotice, selectedDay: day, chosenSlot } = times;
  const lang = isAr ? "ar" : "en";
  const copy = COPY[lang];
  // Null also after the patient has changed the service or dentist: useFreeTimes hides days that
  // were found for another wish, so old times are never offered for the new one.
  if (!days)
    return (
      <div className={styles.waiting}>
        <Spinner isAr={isAr} size={26} />
      </div>
    );
  // Neither this notice nor the next has a retry button. Both leave before the last check of
  // slotNotice, which narrows it to the failures that `unread` can explain.
  if (slotNotice === "span") return <NoticeBox data-portal-book-span-refused="" text={copy.tooLong} />;
  if (slotNotice === "full") return <NoticeBox text={t.manageNoSlots} />;
  // Serves two cases that differ in what is read again: all days, or only those that failed.
  const unread = (failure: Failure, readAgain: () => void) => {
    const [text, mark] =
      failure === "rate_limited"
        ? [copy.busy, { "data-portal-book-rate-limited": "" }]
        : [{ title: copy.unread, text: NOTICE_COPY[lang].troubleBody }, { "data-portal-book-unread": "" }];
    return (
      <NoticeBox {...text} {...mark}>
        <RetryButton data-portal-book-slots-retry="" isAr={isAr} onPress={readAgain} />
      </NoticeBox>
    );
  };
  // Here it is "rate_limited" or "unread". `retry` drops what was found, so the spinner above
  // comes back until the new answer.
  if (slotNotice) return unread(slotNotice, times.retry);
  // The strip stays whatever becomes of the selected day. A failed day shows its notice, and once
  // it is being read again TimeGrid shows the spinner in its place. `day` can be undefined: if one
  // day is full and the rest are unread, whyNoDays gives null but no day has a free time, so the
  // strip stands alone until somebody chooses.
  return (
    <>
      <DayStrip {...{ isAr, t, days }} chosen={day} onChoose={times.chooseDay} onReadAgain={times.readRest} />
      {day?.failure && !day.isReading
        ? unread(day.failure, times.readRest)
        : day && <TimeGrid {...{ isAr, t, day }} chosen={chosenSlot} onChoose={times.chooseSlot} />}
    </>
  );
}
