// How long a booking is, and with which dentist.
import { durationOptions } from "../../../data/tables/booking-slots.ts";
import { staffLabel } from "../../../data/tables/staff-label.ts";
import type { Marks } from "../../../kit/marks.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ChoiceField, optionsOf } from "./ChoiceField.tsx";
import { DentistsUnread } from "./SlotNotes.tsx";
import type { SlotChoice } from "./slot-offer.ts";
import type { SlotOffer } from "./use-slot-offer.ts";

/**
 * Shows two lists whose values come from the parent: the length from `slot`, the dentist from
 * `offer`. Each list reports just the field that it changes, and the parent merges it. The
 * dentist's id has three cases: null while it is undecided, an empty string for the shared pool,
 * or somebody's id.
 */
const COPY = { en: { choose: "Choose a dentist" }, ar: { choose: "اختر طبيباً" } };

/** The list's value until it is known with whom the booking is. */
const NOBODY_YET = "?";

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
  const { lang, isAr, t, session } = useStaff();
  // An id that isn't among the choices gets an option "…" of its own below. Without it the list
  // would have no option for its value and could show another dentist than the one in `offer`.
  // Null and the empty string don't count as missing.
  const isMissing = Boolean(offer.clinicianId) && !clinicians.some(({ id }) => id === offer.clinicianId);
  // Tells a choice that is still to be made from one that may yet be filled in: with a null id the
  // first option reads "…" while the team loads, and asks for a dentist after that.
  const isOpen = offer.clinicianId === null && !offer.known.team.isLoading;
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
        value={offer.clinicianId ?? NOBODY_YET}
        onChange={(clinicianId) => onChange({ clinicianId })}
        below={<DentistsUnread {...offer.known} />}
        {...mark("clinician")}
      >
        {!offer.known.clinicians && !isMissing && (
          <option value={NOBODY_YET} disabled>
            {isOpen ? COPY[lang].choose : "…"}
          </option>
        )}
        {clinicians.map((clinician) => (
          <option key={clinician.id} value={clinician.id}>
            {clinician.id === session.clinician.id && `${t.fuOnMe} — `}
            {staffLabel(clinician, isAr)}
          </option>
        ))}
        {isMissing && <option value={offer.clinicianId ?? ""}>…</option>}
        <option value="">{t.sharedPool}</option>
      </ChoiceField>
    </>
  );
}
