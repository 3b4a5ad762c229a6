// The name and the price of one line, with ✓ and ✕. Enter saves and Escape cancels. The price is typed in thousands, so
// the whole sum stands large beside it.

import type { MxItem } from "../../../data/records/billing.ts";
import { fmtIqd, inDinars } from "../../../data/tables/money.ts";
import { readPrice } from "../../../data/tables/typed-number.ts";
import { openedIntoView } from "../../../kit/into-view.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { PenicillinWarning } from "../PenicillinWarning.tsx";
import { onEnterOrEscape, SaveCancel, useLeaving } from "../sections/InlineEdit.tsx";
import { DiscountWarning } from "./DiscountWarning.tsx";
import styles from "./LineEditor.module.css";
import { PricedNameField } from "./PricedNameField.tsx";
import { PriceQuestion } from "./PriceQuestion.tsx";
import type { MxEditor, TypedLine } from "./use-mx-editor.ts";

const COPY = { en: { cost: "Price", unit: "K IQD" }, ar: { cost: "السعر", unit: "ألف د.ع" } };

type LineEditorProps = {
  /**
   * Holds the draft and does the saving. This component keeps no state of its own, so what is
   * typed survives when it is taken off the screen only as far as the editor keeps it.
   */
  ed: MxEditor;
  line: TypedLine;
  /**
   * A drug gets a name field that offers prices, and a penicillin warning. Any other kind gets a
   * plain input.
   */
  kind: MxItem["kind"];
  /**
   * Also the field's label for screen readers, without its “…”.
   */
  placeholder: string;
  /** What the other lines of the bill come to. */
  othersIqd: number;
};

export function LineEditor({ ed, line, kind, placeholder, othersIqd }: LineEditorProps) {
  const { lang, isAr } = useStaff();
  const copy = COPY[lang];
  const { name, cost } = line.fields;
  // The whole sum, the discount warning and the question about the price all use this number and
  // not the typed text. Zero and null both leave the sum empty, and null also keeps the question
  // away.
  const price = readPrice(cost);
  const onKeyDown = onEnterOrEscape(ed.saveMx, ed.cancelMx);
  // Shared by both kinds of name field, so that focus, label and keys are the same whichever is
  // shown.
  const nameField = {
    className: styles.name,
    dir: "auto",
    "data-field": "",
    autoFocus: true,
    "aria-label": placeholder.replace("…", ""),
    placeholder,
    value: name,
    onKeyDown,
  };
  // Spread over the outermost element, so the name, the price and the buttons count as one place.
  // The name holds what the line was started as, not what is typed, so it doesn't change with each
  // letter.
  const leaving = useLeaving({ name: `ledger ${line.startedAs}`, onLeave: ed.leaveMx });
  return (
    <div ref={openedIntoView} className={styles.editor} {...leaving}>
      {kind === "drug" ? (
        <PricedNameField
          {...nameField}
          prices={ed.prices}
          onChange={ed.setDraftName}
          onPick={({ name, priceIqd }) => {
            ed.setDraftName(name);
            // Stored prices are in dinars and the field is in thousands: 25,000 becomes “25”. A
            // drug without a price empties the field, so that the price of an earlier pick doesn't
            // stay under the new name.
            ed.setDraftCost(priceIqd === null ? "" : String(priceIqd / 1000));
          }}
        />
      ) : (
        <input {...nameField} onChange={(event) => ed.setDraftName(event.target.value)} />
      )}
      <label className={styles.cost}>
        <input
          dir="ltr"
          data-field=""
          inputMode="decimal"
          placeholder="0"
          aria-label={copy.cost}
          value={cost}
          onChange={(event) => ed.setDraftCost(event.target.value)}
          onKeyDown={onKeyDown}
        />
        {copy.unit}
      </label>
      <span className={styles.whole} data-mx-whole-price="">
        {price ? fmtIqd(inDinars(price), isAr) : ""}
      </span>
      <span className={styles.buttons}>
        <SaveCancel busy={ed.isSaving} onSave={ed.saveMx} onCancel={ed.cancelMx} />
      </span>
      {kind === "drug" && <PenicillinWarning history={ed.history} medicine={name} isTyped warnsOfUnknown />}
      <DiscountWarning price={price} othersIqd={othersIqd} />
      {ed.priceQuestion && price !== null && (
        <PriceQuestion
          price={price}
          takesFocus={!ed.priceQuestion.isLeft}
          onAnswer={(price) => ed.answerPrice(String(price))}
        />
      )}
    </div>
  );
}
