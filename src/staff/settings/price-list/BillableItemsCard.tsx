// The clinic's price list of drugs and materials. Only the owner sees it.
import { useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import { ShowMore } from "../../../kit/capped-list/ShowMore.tsx";
import { useCappedList } from "../../../kit/capped-list/use-capped-list.ts";
import { Spinner } from "../../../kit/Spinner.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { NotLoaded } from "../parts/NotLoaded.tsx";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { ArchivedItems } from "./ArchivedItems.tsx";
import { BillableItemForm } from "./BillableItemForm.tsx";
import { BillableItemRow } from "./BillableItemRow.tsx";
import styles from "./BillableItemsCard.module.css";
import { usePriceForm } from "./use-price-form.ts";
import { usePriceList } from "./use-price-list.ts";

/** How many rows a phone shows before somebody asks for the rest. */
const ROWS_ON_PHONE = 5;

/**
 * The check stands in a component of its own, so that PriceListCard and its hooks, the reading of
 * the list among them, don't run for anybody else. Inside one component the hooks would have to
 * run before the check.
 */
export const BillableItemsCard = () => (useStaff().isOwnerView ? <PriceListCard /> : null);

function PriceListCard() {
  const { isAr } = useStaff();
  const t = useSettingsTexts();
  const list = usePriceList();
  const { read, active, archived } = list;
  // Only active items are capped. With seven of them on a phone, rows holds five and hidden is 2.
  // Each row gets this shortened list as the one to move in, so the fifth item can't be moved down
  // past one that nobody sees.
  const { rows, hidden, expand } = useCappedList(active, ROWS_ON_PHONE);
  // The form calls expand once a new item is saved. That item goes to the end, so behind five
  // others a phone would otherwise not show it.
  const form = usePriceForm(list, expand);
  /** The item that somebody is asked about before it is archived. */
  const [askedId, ask] = useState<Id | null>(null);
  // The focus comes to this button in two ways: when the form for a new item closes, and when the
  // focused element vanishes, as a row does once its item is archived.
  const addButton = useFocusBack(form.isAdding);
  const focus = useLostFocus(addButton);
  // Without a value nothing was read yet, and after a failure the value may be outdated, so
  // neither may pass for an empty list. Archived items don't count: a list that has only those is
  // empty too.
  const isEmpty = read.value !== undefined && read.failure === undefined && active.length === 0;
  return (
    <SettingsBlock
      isCard
      title={t.billCatalogTitle}
      tag={
        !form.isAdding && (
          <button
            ref={addButton}
            type="button"
            data-btn="solid"
            disabled={list.isSaving}
            onClick={() => form.open(null)}
            data-role="bill-catalog-add-open"
          >
            {t.billCatalogAdd}
          </button>
        )
      }
      hint={t.billCatalogHint}
      data-role="billable-items-card"
    >
      <div className={styles.list} {...focus}>
        {read.failure !== undefined && <NotLoaded text={t.billCatalogLoadFailed} onRetry={read.retry} />}
        {read.isLoading && <Spinner isAr={isAr} />}
        {form.isAdding && (
          <BillableItemForm
            form={form}
            list={list}
            save={t.billCatalogCreate}
            saveMarks={{ "data-role": "bill-catalog-create" }}
            data-role="bill-catalog-add-form"
          />
        )}
        {isEmpty && !form.isAdding && <p className={styles.empty}>{t.billCatalogEmpty}</p>}
        {rows.length > 0 && (
          <ul>
            {rows.map((item) => (
              <BillableItemRow
                key={item.id}
                item={item}
                shown={rows}
                list={list}
                form={form}
                isAsked={item.id === askedId}
                onAsk={(isAsked) => ask(isAsked ? item.id : null)}
              />
            ))}
          </ul>
        )}
        <ShowMore hidden={hidden} onClick={expand} isAr={isAr} />
        {archived.length > 0 && <ArchivedItems items={archived} />}
      </div>
    </SettingsBlock>
  );
}
