// A list in the brand's form, such as the clinic's values: items are added at its end, changed and removed.
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { isSecondPress } from "../../../kit/second-press.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { BrandCard } from "./BrandCard.tsx";
import styles from "./ItemsCard.module.css";

type ItemsCardProps<Item extends object> = {
  title: string;
  add: string;
  items: Item[];
  /** A new item. */
  empty: Item;
  /**
   * With this many items the add button goes away. A stored list that is longer is still drawn in
   * full.
   */
  max: number;
  isSaving: boolean;
  /**
   * Gets the whole new list. `with`, `toSpliced` and the spread all copy, so `items` itself is
   * never changed.
   */
  onChange: (items: Item[]) => void;
  /**
   * Draws the inputs of one item. The item comes laid over `empty`, so a key it lacks has a value,
   * and `change` needs just the fields that differ.
   */
  fields: (item: Item, change: (changes: Partial<Item>) => void) => ReactNode;
};

export function ItemsCard<Item extends object>(props: ItemsCardProps<Item>) {
  const { title, add, items, empty, max, isSaving, onChange, fields } = props;
  const t = useSiteTexts();
  const list = useRef<HTMLDivElement>(null);
  // A ref, as it is set in a click and read after the next render, and must not cause a render
  // itself.
  const isAdding = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when an item was added
  useLayoutEffect(() => {
    // The new item is the last child and is already in the page when a layout effect runs. Without
    // the flag, a removal or a list that arrives longer would pull the focus too.
    if (isAdding.current) list.current?.lastElementChild?.querySelector("input")?.focus();
    isAdding.current = false;
  }, [items.length]);

  // Rows are keyed by their index: when the first of three items is removed, the last fieldset
  // goes and the other two show what moved up. Inputs must therefore take their values from the
  // item and keep none of their own.
  return (
    <BrandCard title={title}>
      {items.length > 0 && (
        <div ref={list} className={styles.items}>
          {items.map((item, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: items have nothing else that tells them apart
            <fieldset key={index} aria-label={`${title} ${index + 1}`} className={styles.item}>
              {fields({ ...empty, ...item }, (changes) =>
                onChange(items.with(index, { ...empty, ...item, ...changes })),
              )}
              <button
                type="button"
                data-btn="danger"
                disabled={isSaving}
                onClick={(event) => isSecondPress(event) || onChange(items.toSpliced(index, 1))}
              >
                {t.wbRemove}
              </button>
            </fieldset>
          ))}
        </div>
      )}
      {items.length < max && (
        <div className={form.buttons}>
          <button
            type="button"
            data-btn="back"
            disabled={isSaving}
            onClick={() => {
              // Set before `onChange`, so that the effect finds it when the longer list is drawn.
              isAdding.current = true;
              onChange([...items, empty]);
            }}
          >
            <span aria-hidden="true">+</span> {add}
          </button>
        </div>
      )}
    </BrandCard>
  );
}
