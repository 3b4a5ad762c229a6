// A link of the public site. `https://` may be left out. What still isn't a link is told at the field when somebody leaves
// it, and when they want to save.
import { useId, useState } from "react";
import { asSiteLink, isSiteLink } from "../../../data/tables/site-link.ts";
import { Field } from "../../../kit/fields/Field.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { FieldFault } from "./FieldFault.tsx";

const COPY = {
  en: {
    noLink: "This isn’t a link. Open the page and copy its address here.",
    phoneNumber: "A number alone isn’t a link. Copy your chat link from the settings of WhatsApp.",
  },
  ar: {
    noLink: "هذا ليس رابطاً. افتح الصفحة وانسخ رابطها والصقه هنا.",
    phoneNumber: "الرقم وحده ليس رابطاً. انسخ رابط محادثتك من إعدادات واتساب.",
  },
};
const isPhoneNumber = (text: string) => /^[\p{N}\s()+-]+$/u.test(text);

type LinkFieldProps = {
  label: string;
  value: string;
  onChange: (link: string) => void;
  maxLength: number;
  placeholder?: string;
  readOnly: boolean;
  /** Somebody wanted to save. */
  isChecked: boolean;
};

export function LinkField({ value, onChange, isChecked, ...field }: LinkFieldProps) {
  const { lang } = useStaff();
  const id = useId();
  const [wasLeft, setLeft] = useState(false);
  const isWrong = (wasLeft || isChecked) && !isSiteLink(asSiteLink(value));
  return (
    <div>
      <Field
        {...field}
        value={value}
        onChange={onChange}
        onBlur={() => {
          setLeft(true);
          const link = asSiteLink(value);
          if (link !== value && !field.readOnly) onChange(link);
        }}
        dir="ltr"
        inputMode="url"
        aria-invalid={isWrong}
        aria-describedby={isWrong ? id : undefined}
      />
      {isWrong && (
        <FieldFault id={id}>{isPhoneNumber(value) ? COPY[lang].phoneNumber : COPY[lang].noLink}</FieldFault>
      )}
    </div>
  );
}
