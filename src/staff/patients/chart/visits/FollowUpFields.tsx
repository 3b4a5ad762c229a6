// When and with whom a follow-up is booked.
import { SlotChoices } from "../../../staff-kit/slot-grid/SlotChoices.tsx";
import { SlotTime, type SlotTimePart } from "../../../staff-kit/slot-grid/SlotTime.tsx";
import type { SlotOffer } from "../../../staff-kit/slot-grid/use-slot-offer.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./FollowUpFields.module.css";
import type { NewVisit, NewVisitDraft } from "./use-new-visit.ts";

/**
 * Ends of the data-visit-* attributes, by part of the time picker: "time" becomes
 * data-visit-schedule-time. With satisfies, a part that is added to SlotTimePart and has no entry
 * here fails the type check, so the lookup below can't give undefined.
 */
const MARKS = {
  time: "schedule-time",
  grid: "slot-grid",
  closed: "schedule-closed",
  default: "slot-source-default",
  legend: "requested-legend",
  manual: "manual",
  hour: "hour",
  "manual-toggle": "manual-toggle",
} satisfies Record<SlotTimePart, string>;

type FollowUpFieldsProps = { draft: NewVisitDraft; newVisit: NewVisit; offer: SlotOffer };

/**
 * Holds no state: the slot comes from the draft, and each change goes back through
 * newVisit.changeSlot. The part that isn't the clinician carries the chosen minutes as its
 * attribute value.
 */
export function FollowUpChoices({ draft: { slot }, newVisit, offer }: FollowUpFieldsProps) {
  return (
    <SlotChoices
      {...{ slot, offer }}
      onChange={newVisit.changeSlot}
      mark={(part) =>
        part === "clinician"
          ? { "data-visit-clinician": "" }
          : { "data-visit-slot-minutes": `${slot.minutes}` }
      }
    />
  );
}

export function FollowUpTime({ draft: { slot }, newVisit, offer }: FollowUpFieldsProps) {
  const { t } = useStaff();
  // Without a dentist it is for all of them anyway.
  const canBeShared = Boolean(offer.clinicianId);
  // Without a clinician, beside is false and React draws nothing there. The checkbox sends
  // isShared alone to changeSlot, the same handler that SlotTime uses for its own changes.
  return (
    <SlotTime
      {...{ slot, offer }}
      onChange={newVisit.changeSlot}
      mark={(part) => ({ [`data-visit-${MARKS[part]}`]: "" })}
      quarterMark="data-visit-quarter"
      minuteMark="data-visit-minute"
      beside={
        canBeShared && (
          <label className={styles.shared} title={t.fuSharedHint}>
            <input
              type="checkbox"
              checked={slot.isShared}
              data-visit-shared=""
              onChange={(event) => newVisit.changeSlot({ isShared: event.target.checked })}
            />
            {t.fuSharedVisit}
          </label>
        )
      }
    />
  );
}
