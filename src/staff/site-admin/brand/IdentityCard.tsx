// The clinic's name and where it can be reached. The name may be missing in one of the two languages.
import { useId } from "react";
import { BRAND_TEXTS } from "../../../data/tables/site-limits.ts";
import { Field } from "../../../kit/fields/Field.tsx";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { BrandCard } from "./BrandCard.tsx";
import { BrandTexts, type CheckedPart } from "./BrandTexts.tsx";
import { CITY, NAME } from "./brand-fields.ts";
import { FieldFault } from "./FieldFault.tsx";

const NO_NAME = {
  en: "Enter the clinic’s name in at least one language.",
  ar: "اكتب اسم العيادة بلغة واحدة على الأقل.",
};

/**
 * `isChecked` is taken out because the check of the name is made here. The rest of the part goes
 * on to both `BrandTexts`.
 */
export function IdentityCard({ isChecked, ...part }: CheckedPart) {
  const { lang } = useStaff();
  const t = useSiteTexts();
  // Ties the message to the name fields. It is handed on only while the message is drawn, so
  // nothing refers to an absent element.
  const faultId = useId();
  const { fields, change, isSaving } = part;
  // Joining before trimming makes one name enough: "" and "  " count as nameless, "" and "Nakhla"
  // don't. Nothing is told before `isChecked`.
  const isNameless = isChecked && (fields.nameEn + fields.nameAr).trim() === "";
  // `name` picks the value, the limit and the key that is changed, so typing a phone number sends
  // `{ phone: text }` and leaves the email alone.
  const shared = (name: "phone" | "email") => ({
    value: fields[name],
    onChange: (text: string) => change({ [name]: text }),
    maxLength: BRAND_TEXTS[name],
    readOnly: isSaving,
    dir: "ltr",
  });
  return (
    <BrandCard title={t.webTabBrand}>
      <div>
        <BrandTexts {...part} rows={[NAME]} faultId={isNameless ? faultId : undefined} />
        {isNameless && <FieldFault id={faultId}>{NO_NAME[lang]}</FieldFault>}
      </div>
      <BrandTexts {...part} rows={[CITY]} />
      <div className={form.langGrid}>
        <Field {...shared("phone")} label={t.wbPhone} inputMode="tel" placeholder={t.wbPhonePh} />
        <Field {...shared("email")} label={t.wbEmail} inputMode="email" placeholder={t.wbEmailPh} />
      </div>
    </BrandCard>
  );
}
