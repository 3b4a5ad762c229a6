import { formatPhoneDisplay } from "../../../data/tables/phones.ts";
import { joinParts } from "../../../kit/join-parts.tsx";

type PhoneAndMarkProps = {
  phone: string;
  /** Tells the patient from somebody with the same name. */
  mark: string | null;
};

/** The line below a patient's name. */
export function PhoneAndMark({ phone, mark }: PhoneAndMarkProps) {
  const number = phone ? <bdi dir="ltr">{formatPhoneDisplay(phone)}</bdi> : null;
  return (number || mark) && <small>{joinParts([number, mark])}</small>;
}
