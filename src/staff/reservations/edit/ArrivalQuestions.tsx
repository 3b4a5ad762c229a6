// Asks before an arrival is taken back, and before one is recorded for a booking of another day, which a slip of the finger
// does easily.
import type { ReactNode } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Iso } from "../../../data/records/session.ts";
import { todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { dayKeyOf, dayLabel } from "../../staff-kit/board/days.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { useBookingWrites } from "../use-booking-writes.ts";
import styles from "./ArrivalQuestions.module.css";

/**
 * Both questions are drawn by the same frame, `Question`, which takes the buttons as data and puts
 * the text under an id built from `scope`. They differ in when they close. Taking an arrival back
 * stays open and busy until the write is through, while recording one for another day closes at
 * once and lets the write run on without it. The caller owns whether a dialog is there at all and
 * must take it away in `onClose`.
 */
const COPY = {
  en: {
    title: "Not today’s booking",
    body: (day: string) => `This booking is for ${day}. Has the patient really arrived today?`,
    yes: "Yes, arrived",
    thatDay: "They came that day",
  },
  ar: {
    title: "الحجز ليس لهذا اليوم",
    body: (day: string) => `موعد هذا الحجز ${day}. هل وصل المريض اليوم فعلاً؟`,
    yes: "نعم، وصل",
    thatDay: "حضر في موعده",
  },
};

type QuestionProps = { booking: Reservation; onClose: () => void };

export function RevertArrivalDialog({ booking, onClose }: QuestionProps) {
  const { t } = useStaff();
  const { revertArrival } = useBookingWrites();
  const { busy, run } = useOneWrite();
  // `onClose` stands after the awaited write, so a write that throws never reaches it and the
  // question stays on the screen. `busy` comes from the same `useOneWrite` and is passed to the
  // frame.
  const revert = () =>
    run(async () => {
      await revertArrival(booking.id);
      onClose();
    });
  return (
    <Question
      {...{ booking, onClose, busy }}
      scope="res-unarrive"
      title={t.resUnarriveTitle}
      yes={{ label: t.resUnarriveYes, look: "danger", onPress: revert }}
    >
      <p>{t.resUnarriveBody}</p>
      <p>{t.resUnarriveNote}</p>
    </Question>
  );
}

export function OtherDayArrivalDialog({ booking, onClose }: QuestionProps) {
  const { lang, isAr } = useStaff();
  const { zone } = useBoard();
  const { recordArrival } = useBookingWrites();
  const copy = COPY[lang];
  // Reckoned in the board's zone, as is today's key with which it is compared below. With two
  // different zones a booking close to midnight could count as past on one side only.
  const day = dayKeyOf(booking, zone);
  // Nobody waits for this write, which is why no `busy` is passed to the frame. Without `cameAt`
  // the writer gets undefined for the time; only the button for a past day supplies one.
  const record = (cameAt?: Iso) => {
    onClose();
    void recordArrival(booking.id, { booking, cameAt });
  };
  // Records the booked time as the time of arrival: for a slot on Monday at 10:00, pressed on
  // Wednesday, `cameAt` is Monday 10:00. It is handed to the frame only if the booking's day is
  // before today, since nobody can have come on a day that is still ahead.
  const thatDay = { label: copy.thatDay, onPress: () => record(booking.slotStart) };
  return (
    <Question
      {...{ booking, onClose }}
      scope="res-arrive-other-day"
      title={copy.title}
      yes={{ label: copy.yes, look: "solid", onPress: () => record() }}
      // Reception also tidies up the bookings of last week.
      thatDay={day < todayKeyInTz(zone) ? thatDay : undefined}
    >
      <p>{copy.body(dayLabel(day, isAr))}</p>
    </Question>
  );
}

type FrameProps = QuestionProps & {
  /** Begins the names by which the parts are found. */
  scope: "res-unarrive" | "res-arrive-other-day";
  title: string;
  yes: { label: string; look: "danger" | "solid"; onPress: () => void };
  /**
   * Left undefined, it takes the middle button away.
   */
  thatDay?: { label: string; onPress: () => void } | undefined;
  busy?: boolean;
  children: ReactNode;
};

function Question(props: FrameProps) {
  const { booking, onClose, scope, title, yes, thatDay, busy = false, children } = props;
  const { isAr, t } = useStaff();
  // The attribute names are computed, which JSX allows only through a spread: `res-unarrive` gives
  // `data-res-unarrive-no` and `data-res-unarrive-yes`. While busy, the way back is truly
  // disabled, but the yes button has only `aria-disabled`. It keeps the focus and still passes
  // clicks on, so `onPress` has to bear a second press.
  const foot = (
    <>
      <button
        type="button"
        data-btn="back"
        disabled={busy}
        onClick={onClose}
        {...{ [`data-${scope}-no`]: "" }}
      >
        {t.resUnarriveNo}
      </button>
      {thatDay && (
        <button type="button" data-btn="back" onClick={thatDay.onPress} {...{ [`data-${scope}-then`]: "" }}>
          {thatDay.label}
        </button>
      )}
      <button
        type="button"
        data-btn={yes.look}
        aria-disabled={busy}
        onClick={yes.onPress}
        {...{ [`data-${scope}-yes`]: "" }}
      >
        {yes.label}
      </button>
    </>
  );
  return (
    <Layer
      kind="dialog"
      onClose={onClose}
      busy={busy}
      aria-labelledby={`${scope}-title`}
      aria-describedby={`${scope}-text`}
      data-role={`${scope}-confirm`}
    >
      <LayerFrame
        title={title}
        lede={<bdi>{inLanguage(booking.name, booking.nameAr, isAr)}</bdi>}
        close={{ "aria-label": t.cancel, "data-first-focus": "" }}
        foot={foot}
        data-kept-clear=""
      >
        <div id={`${scope}-text`} className={styles.text}>
          {children}
        </div>
      </LayerFrame>
    </Layer>
  );
}
