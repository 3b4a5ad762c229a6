// Another dentist for a booking, or whoever is free.
import type { ReactNode } from "react";
import { isSame } from "../../../data/is-same.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { StaffMember } from "../../../data/records/session.ts";
import { staffLabel } from "../../../data/tables/staff-label.ts";
import { ChoiceField } from "../../staff-kit/slot-grid/ChoiceField.tsx";
import { DentistsUnread } from "../../staff-kit/slot-grid/SlotNotes.tsx";
import { useClinicians } from "../../staff-kit/slot-grid/use-clinicians.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ChangeForm, type ChangeFormProps } from "./ChangeForm.tsx";

const COPY = { en: { choose: "Choose a clinician" }, ar: { choose: "اختر طبيباً" } };

export type NewClinician = Pick<Reservation, "assignedClinicianId" | "shared">;

const shareWith = (id: string | null): NewClinician => ({ assignedClinicianId: id || null, shared: !id });

export const clinicianOf = ({ assignedClinicianId, shared }: Reservation): NewClinician =>
  shareWith(shared ? null : assignedClinicianId);

export type ReferFormProps = ChangeFormProps<NewClinician> & {
  booking: Reservation;
  /** Nobody when the appointment book couldn't read them. Then the form does. */
  clinicians: StaffMember[];
  /** `known`: other patients of that dentist, of whom people have been warned. */
  onSubmit: (to: NewClinician, known?: Reservation[]) => void;
  /** What there is to say about the chosen dentist. */
  children?: ReactNode;
};

export function ReferForm(props: ReferFormProps) {
  const { booking, value, onChange, onSubmit, clinicians: listed, children, ...form } = props;
  const { lang, isAr, t } = useStaff();
  const late = useClinicians(listed.length === 0);
  const clinicians = late.clinicians ?? listed;
  const chosen = value.assignedClinicianId ?? "";
  /** The booking's dentist may have left the clinic. */
  const isHere = !chosen || clinicians.some(({ id }) => id === chosen);
  return (
    <ChangeForm
      {...form}
      change="reassign"
      isReady={isHere && !isSame(value, clinicianOf(booking))}
      onSubmit={() => onSubmit(value)}
    >
      <ChoiceField
        label={t.assignTo}
        value={chosen}
        onChange={(id) => onChange(shareWith(id))}
        below={<DentistsUnread {...late} />}
        {...{ [`data-${form.scope}-reassign-to`]: "" }}
      >
        {!isHere && (
          <option value={chosen} disabled>
            {COPY[lang].choose}
          </option>
        )}
        {clinicians.map((clinician) => (
          <option key={clinician.id} value={clinician.id}>
            {staffLabel(clinician, isAr)}
          </option>
        ))}
        <option value="">{t.sharedPool}</option>
      </ChoiceField>
      {children}
    </ChangeForm>
  );
}
