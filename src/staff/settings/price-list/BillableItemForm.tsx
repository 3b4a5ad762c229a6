// The fields of an item of the price list, with the buttons that save it or not.
import type { ReactNode } from "react";
import { BILLABLE_KINDS } from "../../../data/records/billing.ts";
import { PRICE_LIST_TEXTS } from "../../../data/tables/price-list-limits.ts";
import { typedDigits } from "../../../data/tables/typed-number.ts";
import { ChoiceButtons } from "../../../kit/fields/ChoiceButtons.tsx";
import { Field } from "../../../kit/fields/Field.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { PriceQuestion } from "../../staff-kit/ledger/PriceQuestion.tsx";
import parts from "../../staff-kit/sections/card-parts.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./BillableItemForm.module.css";
import { KIND_LABELS } from "./price-draft.ts";
import type { PriceForm } from "./use-price-form.ts";
import type { PriceList } from "./use-price-list.ts";

type BillableItemFormProps = Marks & {
  /**
   * Holds the draft, the ways to change, save and cancel it, and a question about the price if
   * there is one to ask.
   */
  form: PriceForm;
  /**
   * Tells whether a change to the price list is under way.
   */
  list: PriceList;
  /** The word on the button that saves, and the attributes by which it is found. */
  save: string;
  saveMarks: Marks;
  /** Above the fields. */
  children?: ReactNode;
};

/**
 * Draws the draft that `form` holds and passes each edit back through `change`; nothing typed is
 * kept here. The price goes through `typedDigits` together with its previous value, unlike the
 * other texts, which are taken as typed. When `form` has a question about the price, it appears
 * between the fields and the buttons.
 */
export function BillableItemForm(props: BillableItemFormProps) {
  // The remaining attributes go on the form element, whereas `saveMarks` go on the button that
  // saves.
  const { form, list, save, saveMarks, children, ...marks } = props;
  const { t: words } = useStaff();
  const t = useSettingsTexts();
  const { draft, change, question } = form;
  // `busy` disables both buttons. `isSaving` makes the fields read-only and marks the save button
  // as busy, so the draft can't be edited while it is being saved.
  const { busy, isSaving } = list;
  // Ties value, length limit and change to one name, so that they can't get mixed up:
  // `textOf("nameAr")` shows `draft.nameAr`, takes its limit from the same key and calls `change({
  // nameAr: text })`.
  const textOf = (name: keyof typeof PRICE_LIST_TEXTS) => ({
    value: draft[name],
    maxLength: PRICE_LIST_TEXTS[name],
    readOnly: isSaving,
    onChange: (text: string) => change({ [name]: text }),
  });
  // Also supplies the label of the whole group, which is the labels of all kinds joined by " / ".
  // The choice buttons get no read-only flag, so a press during saving is dropped in `onChoose`
  // instead.
  const kinds = BILLABLE_KINDS.map((id) => ({ id, label: t[KIND_LABELS[id]] }));
  return (
    <form
      className={parts.form}
      noValidate
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a page anew. Pressing
        // Enter in a field comes through here too, except while the submit button is disabled.
        event.preventDefault();
        void form.save();
      }}
      {...marks}
    >
      {children}
      <ChoiceButtons
        label={kinds.map(({ label }) => label).join(" / ")}
        choices={kinds}
        chosen={draft.kind}
        onChoose={(kind) => isSaving || change({ kind })}
        mark="data-bill-catalog-kind"
      />
      <div className={styles.fields}>
        <Field
          {...textOf("name")}
          label={t.billCatalogName}
          placeholder={t.billCatalogNamePh}
          dir="ltr"
          autoFocus
        />
        <Field
          {...textOf("nameAr")}
          label={t.billCatalogNameAr}
          placeholder={t.billCatalogNamePh}
          dir="rtl"
        />
        <Field {...textOf("unit")} label={t.billCatalogUnit} placeholder={t.billCatalogUnitPh} />
        <Field
          label={t.billCatalogPrice}
          placeholder={words.billCatalogPriceUnset}
          value={draft.price}
          readOnly={isSaving}
          onChange={(text) => change({ price: typedDigits(text, draft.price) })}
          inputMode="numeric"
          dir="ltr"
          data-role="price-input"
        />
      </div>
      <p className={styles.hint}>{t.billCatalogPriceHint}</p>
      {question && <PriceQuestion {...question} />}
      <div className={parts.buttons}>
        <button type="submit" data-btn="solid" disabled={busy} aria-busy={isSaving} {...saveMarks}>
          {save}
        </button>
        <button type="button" data-btn="back" disabled={busy} onClick={form.cancel}>
          {words.cancel}
        </button>
      </div>
    </form>
  );
}
