// A material with all its texts as fields. Each is saved when somebody leaves it.

import { memo } from "react";
import type { InventoryItem, InventoryKind } from "../../../data/records/stock.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { DeleteQuestion } from "../../staff-kit/sections/DeleteQuestion.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { KindChoice } from "./KindChoice.tsx";
import { StockField } from "./StockField.tsx";
import styles from "./StockRowEditor.module.css";
import { CHANGED, nameOf } from "./stock-texts.ts";
import type { SaveField, Stock } from "./use-stock.ts";

const COPY = {
  en: {
    name: "Name",
    nameAr: "Name (Arabic)",
    unit: "unit",
    quantity: "Qty",
    notes: "Notes",
    remove: "Delete",
    question: (name: string) => `Remove “${name}” from the list?`,
    confirm: "Confirm",
  },
  ar: {
    name: "الاسم",
    nameAr: "الاسم (عربي)",
    unit: "الوحدة",
    quantity: "الكمية",
    notes: "ملاحظات",
    remove: "حذف",
    question: (name: string) => `حذف «${name}» من القائمة؟`,
    confirm: "تأكيد",
  },
};

type StockRowEditorProps = {
  item: InventoryItem;
  /**
   * Comes from `changing` of the stock. It marks the row as busy and turns the cross into "…", but
   * it locks neither the fields nor the buttons.
   */
  isBusy: boolean;
  onSave: SaveField;
  onArchive: Stock["archive"];
  /** Whether to archive it is being asked. Only one row asks at a time. */
  isAsked: boolean;
  /**
   * Takes the id to ask about, or null to close the question. The list keeps this one id, so
   * asking in one row closes the question in another.
   */
  onAsk: (id: string | null) => void;
};

/**
 * The text fields look after themselves: StockField keeps the draft, saves it and asks when a
 * colleague was quicker. Only the kind and the archiving are handled here.
 */
export const StockRowEditor = memo((props: StockRowEditorProps) => {
  const { item, isBusy, onSave, onArchive, isAsked, onAsk } = props;
  const { lang, isAr, showFailure } = useStaff();
  const copy = COPY[lang];
  const removeButton = useFocusBack(isAsked);
  // Shared by the text fields. Each adds its own `name`, which together with the item's id names
  // its draft, so two fields of a row must not have the same one.
  const field = { item, onSave };
  // A kind is saved as soon as it is chosen, without a draft. The kind that the row shows now goes
  // along as the only value seen, just as StockField sends what its field held when the typing
  // began.
  async function saveKind(kind: InventoryKind): Promise<void> {
    const outcome = await onSave(item.id, "kind", kind, [item.kind]);
    // There is no typed text to keep and to ask about, as a StockField would. KindChoice goes on
    // showing `item.kind`, so this message is what tells that the choice wasn't taken.
    if (outcome === "changed") showFailure(CHANGED[lang](nameOf(item, isAr)));
  }
  return (
    <li className={styles.row} data-inv-row={item.id} aria-busy={isBusy}>
      <StockField
        {...field}
        name="name"
        className={styles.name}
        label={copy.name}
        placeholder={copy.name}
        data-inv-row-name=""
      />
      <StockField
        {...field}
        name="quantity"
        className={styles.quantity}
        label={copy.quantity}
        inputMode="decimal"
        dir="ltr"
        data-inv-row-qty=""
      />
      <StockField
        {...field}
        name="unit"
        className={styles.unit}
        label={copy.unit}
        placeholder={copy.unit}
        data-inv-row-unit=""
      />
      <div className={styles.kind}>
        <KindChoice
          kind={item.kind}
          onChange={(kind) => void saveKind(kind)}
          mark="data-inv-row-kind"
          markPrefix={`${item.id}:`}
        />
      </div>
      <StockField
        {...field}
        name="nameAr"
        className={styles.nameAr}
        label={copy.nameAr}
        placeholder={copy.nameAr}
        data-inv-row-name-ar=""
      />
      <StockField
        {...field}
        name="notes"
        className={styles.notes}
        label={copy.notes}
        placeholder={copy.notes}
        data-inv-row-notes=""
      />
      <button
        ref={removeButton}
        type="button"
        className={styles.remove}
        aria-label={copy.remove}
        title={copy.remove}
        aria-expanded={isAsked}
        onClick={() => onAsk(isAsked ? null : item.id)}
        data-inv-row-archive=""
      >
        {isBusy ? "…" : <Icon name="cross" />}
      </button>
      {isAsked && (
        <div className={styles.question}>
          <DeleteQuestion
            question={copy.question(nameOf(item, isAr))}
            yes={copy.confirm}
            onYes={() => {
              // The question goes first, so that its button can't be pressed a second time while
              // the archiving runs. Nobody waits for the promise here; the row shows the progress
              // through `isBusy`.
              onAsk(null);
              void onArchive(item.id);
            }}
            onNo={() => onAsk(null)}
            yesMarks={{ "data-inv-row-archive-confirm": "" }}
            noMarks={{ "data-inv-row-archive-cancel": "" }}
          />
        </div>
      )}
    </li>
  );
});
