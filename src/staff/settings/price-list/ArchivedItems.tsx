// What the clinic sells no longer. Earlier charges still name it.

import { useState } from "react";
import type { BillableItem } from "../../../data/records/billing.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./ArchivedItems.module.css";
import { ItemPrice } from "./ItemPrice.tsx";

/** Said of one item. In Arabic the heading of them all is another word. */
const ARCHIVED = { en: "Archived", ar: "مؤرشف" };

/**
 * Lists the archived items under a button that folds them out, in the order in which they are
 * passed in. The count in brackets is the length of `items`; an empty list still gets the button,
 * with (0). An item for which `inLanguage` finds no name shows a dash, so its row is never left
 * without a label.
 */
export function ArchivedItems({ items }: { items: BillableItem[] }) {
  // `isAr` chooses between the two names of an item, while `lang` picks the word on its tag.
  const { lang, isAr } = useStaff();
  const t = useSettingsTexts();
  // Folded at first. The rows are not in the document until somebody opens the list, so code that
  // looks for them has to press the button before.
  const [isOpen, setOpen] = useState(false);
  return (
    <div>
      <button
        type="button"
        data-btn="disclosure"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        data-role="bill-catalog-archived-toggle"
      >
        {t.billCatalogArchivedTag} ({items.length})
        <Icon name="fold" />
      </button>
      {isOpen && (
        <div className={styles.archived} data-role="bill-catalog-archived-list">
          <p>{t.billCatalogArchivedNote}</p>
          <ul>
            {items.map(({ id, name, nameAr, unitPriceIqd }) => (
              <li key={id} data-role="bill-catalog-archived-row" data-item-id={id}>
                <span className={styles.tag}>{ARCHIVED[lang]}</span>
                <span className={styles.name} {...AUTO_DIR}>
                  {inLanguage(name, nameAr, isAr) || "—"}
                </span>
                <ItemPrice dinars={unitPriceIqd} />
              </li>
            ))}
          </ul>
        </div>
      )}
    </div>
  );
}
