// Whether a material is used up or is a device.
import type { InventoryItem } from "../../data/records/stock.ts";
import { INVENTORY_KINDS, type InventoryKind, kindLabel } from "../../data/tables/stock-kinds.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./KindChoice.module.css";
import { KIND } from "./stock-texts.ts";

type KindChoiceProps = {
  /** Older materials may have none. */
  kind: InventoryItem["kind"];
  onChange: (kind: InventoryKind) => void;
  /** The attribute of its buttons. */
  mark: `data-${string}`;
  /** Stands before the kind in that attribute's value. */
  markPrefix?: string;
};

export function KindChoice({ kind, onChange, mark, markPrefix = "" }: KindChoiceProps) {
  const { lang, isAr } = useStaff();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own
    <div className={styles.kinds} role="group" aria-label={KIND[lang]}>
      {INVENTORY_KINDS.map((each) => (
        <button
          key={each}
          type="button"
          aria-pressed={each === kind}
          onClick={() => each !== kind && onChange(each)}
          {...{ [mark]: `${markPrefix}${each}` }}
        >
          {kindLabel(each, isAr)}
        </button>
      ))}
    </div>
  );
}
