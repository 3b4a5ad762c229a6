/*
 * Draws the inputs of a service's form, for a new service and for an existing one alike. Whatever
 * is typed goes through `change` into a draft that the list holds, and comes back as the value of
 * the field; nothing is kept or saved here. When a save has raised a question about the price, it
 * shows below the fields.
 */
import { SERVICE_TEXTS } from "../../../data/tables/site-limits.ts";
import { typedDigits } from "../../../data/tables/typed-number.ts";
import { Field } from "../../../kit/fields/Field.tsx";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { PriceQuestion } from "../../staff-kit/ledger/PriceQuestion.tsx";
import { TextPair } from "../parts/TextPair.tsx";
import type { OpenForm } from "../parts/use-content-list.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import type { ServiceDraft } from "./service-kind.ts";
import type { ServiceList } from "./use-service-list.ts";

type ServiceFieldsProps = OpenForm<ServiceDraft> & Pick<ServiceList, "question"> & { mode: "add" | "edit" };

export function ServiceFields({ mode, question, ...open }: ServiceFieldsProps) {
  const { draft, change, isSaving } = open;
  const t = useSiteTexts();
  // The mode is part of the mark, such as `edit-mins` or `add-mins`, so the same field can be told
  // apart in the two forms.
  const marksOf = (field: string) => ({ "data-ws-field": `${mode}-${field}` });
  const pair = { draft, change, isSaving, limits: SERVICE_TEXTS, marksOf };
  // Minutes and price stay text while they are typed, so an empty price remains different from 0.
  // `typedDigits` gets the new text along with the old one and decides what enters the draft:
  // typing 25a0b00 ends as 25000.
  const number = (name: "mins" | "priceIqd", label: string, unit: string, placeholder?: string) => (
    <Field
      label={`${label} (${unit})`}
      value={draft[name]}
      onChange={(text) => change({ [name]: typedDigits(text, draft[name]) })}
      inputMode="numeric"
      dir="ltr"
      placeholder={placeholder}
      readOnly={isSaving}
      {...marksOf(name)}
    />
  );
  return (
    <>
      <div className={form.langGrid}>
        <TextPair {...pair} label={t.wsName} name="name" placeholder={t.wsNamePh} />
      </div>
      <div className={form.langGrid}>
        <TextPair {...pair} label={t.wsDesc} name="desc" placeholder={t.wsDescPh} rows={2} />
      </div>
      <div className={form.langGrid}>
        {number("mins", t.wsMins, t.wsMinsUnit)}
        {number("priceIqd", t.wsPrice, t.wsPriceUnit, t.wsPriceUnset)}
      </div>
      {question && <PriceQuestion {...question} />}
    </>
  );
}
