// How long a booking is, and with which dentist.
import { durationOptions } from "../../../data/tables/booking-slots.ts";
import { staffLabel } from "../../../data/tables/staff-label.ts";
import type { Marks } from "../../../kit/marks.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ChoiceField, optionsOf } from "./ChoiceField.tsx";
import type { SlotChoice } from "./slot-offer.ts";
import type { SlotOffer } from "./use-slot-offer.ts";

type SlotChoicesProps = {
  slot: SlotChoice;
  onChange: (changes: Partial<SlotChoice>) => void;
  offer: SlotOffer;
  /** Those that can be chosen, when not all can. */
  clinicians?: SlotOffer["clinicians"];
  mark: (part: "duration" | "clinician") => Marks;
};

export function SlotChoices({
  slot,
  onChange,
  offer,
  clinicians = offer.clinicians,
  mark,
}: SlotChoicesProps) {
  const { isAr, t, session } = useStaff();
  return (
    <>
      <ChoiceField
        label={t.slot}
        value={slot.minutes}
        onChange={(minutes) => onChange({ minutes: Number(minutes) })}
        {...mark("duration")}
      >
        {optionsOf(durationOptions(isAr))}
      </ChoiceField>
      <ChoiceField
        label={t.fuPickDoctor}
        value={offer.clinicianId}
        onChange={(clinicianId) => onChange({ clinicianId })}
        {...mark("clinician")}
      >
        {clinicians.map((clinician) => (
          <option key={clinician.id} value={clinician.id}>
            {clinician.id === session.clinician.id && `${t.fuOnMe} — `}
            {staffLabel(clinician, isAr)}
          </option>
        ))}
        {offer.clinicianId && !clinicians.some(({ id }) => id === offer.clinicianId) && (
          <option value={offer.clinicianId}>…</option>
        )}
        <option value="">{t.sharedPool}</option>
      </ChoiceField>
    </>
  );
}
