// An item of the price list. Its form, or the question whether to archive it, opens in its place.
import type { BillableItem } from "../../../data/records/billing.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { MoveButtons } from "../../staff-kit/order/MoveButtons.tsx";
import { DeleteQuestion } from "../../staff-kit/sections/DeleteQuestion.tsx";
import { FormCloser } from "../../staff-kit/sections/FormCloser.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { BillableItemForm } from "./BillableItemForm.tsx";
import styles from "./BillableItemRow.module.css";
import { ItemPrice } from "./ItemPrice.tsx";
import { KIND_LABELS } from "./price-draft.ts";
import type { PriceForm } from "./use-price-form.ts";
import type { PriceList } from "./use-price-list.ts";

/**
 * The row keeps no state of its own. The open form and the pending question both live in the card,
 * so there is one of each for the whole list.
 */
type BillableItemRowProps = {
  item: BillableItem;
  /** The items that are shown, in their order. */
  shown: BillableItem[];
  list: PriceList;
  form: PriceForm;
  /** Whether to archive it is being asked. */
  isAsked: boolean;
  /**
   * True asks about this item, and false takes the question back.
   */
  onAsk: (isAsked: boolean) => void;
};

/**
 * The form comes first, when the edited id is this item's. Otherwise isAsked decides between the
 * archive question and the buttons for moving, editing and archiving.
 */
export function BillableItemRow({ item, shown, list, form, isAsked, onAsk }: BillableItemRowProps) {
  const { isAr } = useStaff();
  const t = useSettingsTexts();
  // While a new item is being added editedId is undefined, so no row turns into a form.
  const isEdited = form.editedId === item.id;
  // Both hooks have to run before the early return below, since React needs the same hooks in the
  // same order on each render. While the form or the question is open the buttons that carry these
  // refs are not rendered; once it closes they are there again to take the focus.
  const editButton = useFocusBack(isEdited);
  const archiveButton = useFocusBack(isAsked);
  // The dash stands in when inLanguage gives an empty text, so that the row, its title and the
  // closer of the form still have something to show.
  const name = inLanguage(item.name, item.nameAr, isAr) || "—";

  if (isEdited) {
    // The list item keeps its role and id while its form is open, so it can be found by them in
    // either state.
    return (
      <li data-role="bill-catalog-row" data-item-id={item.id}>
        <BillableItemForm
          form={form}
          list={list}
          save={t.billCatalogSave}
          saveMarks={{ "data-role": "bill-catalog-save" }}
        >
          <FormCloser
            name={name}
            onClose={form.close}
            disabled={list.isSaving}
            data-role="bill-catalog-edit-close"
          />
        </BillableItemForm>
      </li>
    );
  }
  // The question is given busy, which includes a move under way. The move and edit buttons go by
  // isSaving, which doesn't, so an item can be moved again before its last move is stored.
  return (
    <li className={styles.row} data-role="bill-catalog-row" data-item-id={item.id}>
      <span className={styles.kind}>{t[KIND_LABELS[item.kind]]}</span>
      <div className={styles.what}>
        <strong title={name} {...AUTO_DIR}>
          {name}
        </strong>
        {item.unit && <span {...AUTO_DIR}>{item.unit}</span>}
      </div>
      <ItemPrice dinars={item.unitPriceIqd} />
      {isAsked ? (
        <div className={styles.question}>
          <DeleteQuestion
            question={t.billCatalogArchiveConfirm}
            yes={t.billCatalogArchiveYes}
            busy={list.busy}
            onYes={() => void list.archive(item)}
            onNo={() => onAsk(false)}
            yesMarks={{ "data-role": "bill-catalog-archive-confirm" }}
          />
        </div>
      ) : (
        <div className={styles.actions}>
          <MoveButtons
            item={item}
            among={shown}
            isResting={list.isSaving}
            onMove={(by, neighbour) => list.move(item, neighbour, by)}
            look="plain"
            upMarks={{ "data-role": "bill-catalog-move-up" }}
            downMarks={{ "data-role": "bill-catalog-move-down" }}
          />
          <button
            ref={editButton}
            type="button"
            className={styles.edit}
            disabled={list.isSaving}
            onClick={() => form.open(item)}
            data-role="bill-catalog-edit"
          >
            {t.billCatalogEdit}
          </button>
          <button
            ref={archiveButton}
            type="button"
            data-btn="danger"
            onClick={() => onAsk(true)}
            data-role="bill-catalog-archive-open"
          >
            {t.billCatalogArchive}
          </button>
        </div>
      )}
    </li>
  );
}
