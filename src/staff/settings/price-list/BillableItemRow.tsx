// An item of the price list. Its form, or the question whether to archive it, opens in its place.
import type { BillableItem } from "../../../data/records/billing.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useMovedRow } from "../../../kit/use-moved-row.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { DeleteQuestion } from "../../staff-kit/sections/DeleteQuestion.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { BillableItemForm } from "./BillableItemForm.tsx";
import styles from "./BillableItemRow.module.css";
import { ItemPrice } from "./ItemPrice.tsx";
import type { PriceForm } from "./use-price-form.ts";
import type { PriceList } from "./use-price-list.ts";

const CLOSE = { en: "Close", ar: "إغلاق" };

type BillableItemRowProps = {
  item: BillableItem;
  /** The items that are shown, in their order. */
  shown: BillableItem[];
  list: PriceList;
  form: PriceForm;
  /** Whether to archive it is being asked. */
  isAsked: boolean;
  onAsk: (isAsked: boolean) => void;
};

export function BillableItemRow({ item, shown, list, form, isAsked, onAsk }: BillableItemRowProps) {
  const { lang, isAr, t: words } = useStaff();
  const t = useSettingsTexts();
  const isEdited = form.editedId === item.id;
  const editButton = useFocusBack(isEdited);
  const archiveButton = useFocusBack(isAsked);
  const place = shown.indexOf(item);
  const followRow = useMovedRow(place);
  const name = inLanguage(item.name, item.nameAr, isAr) || "—";

  const arrow = (by: 1 | -1, sign: string, label: string, mark: string) => {
    const neighbour = shown[place + by];
    return (
      <button
        type="button"
        className={styles.arrow}
        aria-label={label}
        title={label}
        // A `disabled` button would lose the focus when its item arrives at the end of the list.
        aria-disabled={!neighbour || list.isSaving}
        onClick={({ currentTarget }) => {
          if (!neighbour || list.isSaving) return;
          followRow(currentTarget);
          void list.move(item, neighbour, by);
        }}
        data-role={mark}
      >
        {sign}
      </button>
    );
  };

  if (isEdited) {
    return (
      <li data-role="bill-catalog-row" data-item-id={item.id}>
        <BillableItemForm
          form={form}
          list={list}
          save={t.billCatalogSave}
          saveMarks={{ "data-role": "bill-catalog-save" }}
        >
          <button
            type="button"
            className={styles.close}
            aria-label={`${CLOSE[lang]}: ${name}`}
            disabled={list.isSaving}
            onClick={form.close}
            data-role="bill-catalog-edit-close"
          >
            <span {...AUTO_DIR}>{name}</span>
            <span aria-hidden="true">✕</span>
          </button>
        </BillableItemForm>
      </li>
    );
  }
  return (
    <li className={styles.row} data-role="bill-catalog-row" data-item-id={item.id}>
      <span className={styles.kind}>
        {item.kind === "drug" ? t.billCatalogKindDrugOnly : t.billCatalogKindMaterial}
      </span>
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
          {arrow(-1, "↑", words.moveUp, "bill-catalog-move-up")}
          {arrow(1, "↓", words.moveDown, "bill-catalog-move-down")}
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
