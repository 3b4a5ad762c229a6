// The foot of the sheet: what is about to be booked, who already has that time, and the button.
import { useAskingButton } from "../../../kit/use-asking-button.ts";
import { ClosedWeekday, PassedTime } from "../../staff-kit/slot-grid/SlotNotes.tsx";
import { StartsAt } from "../../staff-kit/slot-grid/StartsAt.tsx";
import { UNCLEAR_BOOKING } from "../../staff-kit/slot-grid/send-attempt.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { OverlapWarning } from "../OverlapWarning.tsx";
import footStyles from "../sheet-foot.module.css";
import styles from "./QuickAddSheet.module.css";
import type { QuickAdd } from "./use-quick-add.ts";

const COPY = {
  en: {
    again: "Press Book again to book anyway.",
    // For a button with another label than the usual one, so that the sentence names the words
    // people see on it.
    confirmAgain: (confirm: string) => `Press “${confirm}” again to book anyway.`,
  },
  ar: {
    again: "اضغط «حجز» مرة أخرى للحجز رغم التعارض.",
    confirmAgain: (confirm: string) => `اضغط «${confirm}» مرة أخرى للحجز رغم التعارض.`,
  },
};

export function BookBar({ quickAdd, label }: { quickAdd: QuickAdd; label: string }) {
  const { lang, t } = useStaff();
  const copy = COPY[lang];
  const { form, offer, start, zone, busy, warning, isUnclear, isOnline } = quickAdd;
  // A fault with words of its own comes first. An attempt with an unclear outcome is told only
  // while online; offline this is falsy, and the offline hint takes the place below.
  const fault = quickAdd.fault?.text ?? (isOnline && isUnclear && UNCLEAR_BOOKING[lang]);
  const others = warning?.others ?? [];
  // Armed as long as somebody else has the time. The same value drives the asking button and the
  // mark on it, and the warning above is given the same `others`.
  const isArmed = others.length > 0;
  const book = useAskingButton(isArmed, quickAdd.bookQuickAdd);
  // While busy the button has `aria-disabled` and not `disabled`, so it can keep the focus. The
  // note on a closed weekday needs a manual offer with a dentist chosen, and the two notes on the
  // time need a `start`.
  return (
    <div className={footStyles.foot}>
      <OverlapWarning
        others={others}
        zone={zone}
        again={label === t.book ? copy.again : copy.confirmAgain(label)}
        data-role="quick-overbook-warning"
      />
      {fault ? (
        <p role="alert" className={footStyles.fault} data-role="quick-fault">
          {fault}
        </p>
      ) : (
        !isOnline && (
          <p role="status" className={styles.hint}>
            {quickAdd.offline}
          </p>
        )
      )}
      {offer.isManual && offer.clinicianId !== null && (
        <ClosedWeekday day={form.day} clinicianId={offer.clinicianId} className={styles.hint} />
      )}
      {start && <PassedTime start={start} className={styles.hint} />}
      {start && <StartsAt start={start} data-role="quick-start" />}
      <button
        {...book}
        type="button"
        data-btn="solid"
        data-role="quick-book"
        data-overbook-armed={isArmed ? "1" : undefined}
        aria-busy={busy}
        aria-disabled={busy}
      >
        {label}
      </button>
    </div>
  );
}
