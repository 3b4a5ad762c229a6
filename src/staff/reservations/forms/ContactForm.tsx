// Name and phone of a booking, as whoever booked has typed them.
import type { Reservation } from "../../../data/records/bookings.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { formatPhoneDisplay } from "../../../data/tables/phones.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./ChangeForm.module.css";
import { ChangeForm, type ChangeFormProps } from "./ChangeForm.tsx";

export type NewContact = { name: string; phone: string };

export const contactOf = ({ name, nameAr, mobilePhone }: Reservation, isAr: boolean): NewContact => ({
  name: inLanguage(name, nameAr, isAr),
  phone: formatPhoneDisplay(mobilePhone),
});

type ContactFormProps = ChangeFormProps<NewContact> & { onSubmit: (contact: NewContact) => void };

export function ContactForm({ value, onChange, onSubmit, ...form }: ContactFormProps) {
  const { t } = useStaff();
  const mark = (field: string) => ({ [`data-${form.scope}-contact-${field}`]: "" });
  return (
    <ChangeForm {...form} change="contact" isReady onSubmit={() => onSubmit(value)}>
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
