// Name and phone of a booking, as whoever booked has typed them.
import { useState } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Id } from "../../../data/records/session.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { nameOfOtherFile, withNewName } from "../../../data/tables/name-on-file.ts";
import { formatPhoneDisplay, parsePhone } from "../../../data/tables/phones.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./ChangeForm.module.css";
import { ChangeForm, type ChangeFormProps } from "./ChangeForm.tsx";
import { SamePatientQuestion } from "./SamePatientQuestion.tsx";

export type NewContact = { name: string; phone: string };

export const contactOf = ({ name, nameAr, mobilePhone }: Reservation, isAr: boolean): NewContact => ({
  name: inLanguage(name, nameAr, isAr),
  phone: formatPhoneDisplay(mobilePhone),
});

type ContactFormProps = ChangeFormProps<NewContact> & {
  booking: Reservation;
  /** Says whether it is still the same patient, where nobody can know that from the new name. */
  onSubmit: (isSamePatient?: boolean) => void;
};

export function ContactForm({ booking, value, onChange, onSubmit, ...form }: ContactFormProps) {
  const { isAr, t } = useStaff();
  const mark = (field: string) => ({ [`data-${form.scope}-contact-${field}`]: "" });
  const present = contactOf(booking, isAr);
  const name = value.name.trim();
  const otherFile =
    name !== present.name && nameOfOtherFile({ ...booking, ...withNewName(booking, name) }, isAr);
  // What can't be saved is refused first.
  const isComplete = name !== "" && (value.phone === present.phone || parsePhone(value.phone).ok);
  const needsAnswer = otherFile && isComplete;
  /** The file about which people are asked. A colleague may give the booking another one meanwhile. */
  const [asked, ask] = useState<Id | null>(null);
  const submit = (isSamePatient?: boolean) => {
    ask(null);
    onSubmit(isSamePatient);
  };
  return (
    <ChangeForm
      {...form}
      change="contact"
      isReady
      onSubmit={() => (needsAnswer ? ask(booking.patientId) : submit())}
    >
      {needsAnswer && asked === booking.patientId && (
        <SamePatientQuestion fileName={otherFile} newName={name} onAnswer={submit} onBack={() => ask(null)} />
      )}
      <label className={styles.field}>
        {t.fullName}
        <input
          data-field=""
          dir="auto"
          autoComplete="off"
          value={value.name}
          onChange={({ target }) => onChange({ ...value, name: target.value })}
          {...mark("name")}
        />
      </label>
      <label className={styles.field}>
        {t.mobile}
        <input
          data-field=""
          type="tel"
          dir="ltr"
          autoComplete="off"
          value={value.phone}
          onChange={({ target }) => onChange({ ...value, phone: target.value })}
          {...mark("phone")}
        />
      </label>
    </ChangeForm>
  );
}
