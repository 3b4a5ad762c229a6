// The clinic's materials, what was used of them, and the deductions that the reception confirms.

import { useRef, useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import { INVENTORY_KINDS } from "../../../data/records/stock.ts";
import {
  type InventoryKindFilter,
  kindFilterLabel,
  matchesKindFilter,
} from "../../../data/tables/stock-kinds.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { SkeletonBlock } from "../../../kit/skeletons/Skeletons.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { useDraft, useDrafts } from "../../workspace/drafts.tsx";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { ReadFailure } from "../../workspace/reads/ReadFailure.tsx";
import { verdictOf } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { AddMaterial } from "./AddMaterial.tsx";
import styles from "./StockFacet.module.css";
import { unsavedItems } from "./StockField.tsx";
import { StockRow } from "./StockRow.tsx";
import { StockRowEditor } from "./StockRowEditor.tsx";
import { NOT_READ } from "./stock-texts.ts";
import { UsageForm } from "./usage/UsageForm.tsx";
import { useWaitingReports } from "./usage/use-waiting-reports.ts";
import { WaitingReports } from "./usage/WaitingReports.tsx";
import { type Stock, useStock } from "./use-stock.ts";

const COPY = {
  en: {
    title: "Materials in stock",
    edit: "Edit",
    done: "Done",
    use: "Log usage",
    add: "+ Add material",
    about:
      "Materials with available units (box, pack, …). Reception manages the list; a dentist logs what he used. Disposables are deducted once confirmed; devices are logged without deduction.",
    filters: "Filter by kind",
    empty: "No materials yet — add the first one.",
    addFirst: "+ Add the first material",
    noneOfKind: "No materials of this kind.",
    showAll: "Show all",
  },
  ar: {
    title: "المواد المتوفرة",
    edit: "تعديل",
    done: "تم",
    use: "سجّل استخدامًا",
    add: "+ إضافة مادة",
    about:
      "المواد المتوفرة بوحدات (علبة، عبوة، ...). الاستقبال يدير القائمة، والطبيب يسجّل ما استعمله. المستهلكات تُخصم بعد التأكيد، والأجهزة تُسجَّل بلا خصم.",
    filters: "تصفية حسب النوع",
    empty: "لا توجد مواد بعد — أضف أول مادة.",
    addFirst: "+ إضافة أول مادة",
    noneOfKind: "لا مواد ضمن هذا النوع.",
    showAll: "إظهار الكل",
  },
};

type StockFacetProps = {
  /** May decide on what others report as used. */
  canManage: boolean;
};

/**
 * Holds what its parts share: one stock, one filter, the edit mode and the flags that open the two
 * forms. The parts get these as props and answer through callbacks. A material added in either
 * form goes to the same `stock.show`, and a report from the usage form goes to `waiting.show`.
 */
export function StockFacet({ canManage }: StockFacetProps) {
  const { lang, isAr } = useStaff();
  const copy = COPY[lang];
  const stock = useStock();
  const { read, items } = stock;
  const waiting = useWaitingReports(stock);
  // Plain state and no draft, so the list comes back for reading when the view is opened again.
  // Texts that weren't saved are still seen then, because StockList looks for them in the drafts
  // and not in this flag.
  const [isEdited, setEdited] = useState(false);
  // Drafts, so that whoever comes back finds what they were typing.
  const [isAdding, setAdding] = useDraft("new material is open", false);
  // Independent of `isAdding`: opening one form doesn't close the other, and both may stand open
  // together.
  const [isReporting, setReporting] = useDraft("usage is open", false);
  // Stays as it is when the items change. If the last material of the chosen kind goes while
  // others remain, StockList says that there is none of this kind and offers the way back to
  // "all".
  const [filter, setFilter] = useState<InventoryKindFilter>("all");
  const addButton = useFocusBack(isAdding);
  const useButton = useFocusBack(isReporting);
  // Null while there are no rows, because the button is drawn only with them.
  const editButton = useRef<HTMLButtonElement>(null);
  const focus = useLostFocus(editButton);
  // Judged together with the number of rows. When the verdict is old, ReadFailure stands above the
  // rows and ListReadState below is left out, so that one trouble isn't told twice.
  const verdict = verdictOf(read, items.length);
  // Asks for the rows themselves and not for the verdict, so the list, its filters and the edit
  // button stay while a later read runs or fails. It counts the whole stock: a filter that matches
  // nothing must not take away the filter buttons.
  const hasRows = items.length > 0;

  // The section must directly follow WaitingReports, which takes its next sibling element for the
  // stock and measures against it. An element put between them would be measured instead. Both
  // forms are drawn even when closed and are told so by `isOpen`: mounting UsageForm only while it
  // is open would lose what its hook holds.
  return (
    <div className={styles.facet} data-stock-facet="" {...focus}>
      <WaitingReports waiting={waiting} items={items} canManage={canManage} />
      <section className={styles.card}>
        <header className={styles.head}>
          <h2>{copy.title}</h2>
          {hasRows && (
            <button
              ref={editButton}
              type="button"
              className={styles.edit}
              aria-pressed={isEdited}
              onClick={() => setEdited(!isEdited)}
              data-inv-edit-toggle=""
            >
              <Icon name={isEdited ? "tick" : "pencil"} /> {isEdited ? copy.done : copy.edit}
            </button>
          )}
          <div className={styles.actions}>
            <button
              ref={useButton}
              type="button"
              data-btn="solid"
              aria-expanded={isReporting}
              onClick={() => setReporting(!isReporting)}
              data-inv-use-open=""
            >
              {copy.use}
            </button>
            <button
              ref={addButton}
              type="button"
              className={styles.add}
              aria-expanded={isAdding}
              onClick={() => setAdding(!isAdding)}
              data-inv-add-open=""
            >
              {copy.add}
            </button>
          </div>
        </header>
        <UsageForm
          isOpen={isReporting}
          items={items}
          onAdded={stock.show}
          onReported={waiting.show}
          onClose={() => setReporting(false)}
        />
        <AddMaterial isOpen={isAdding} items={items} onAdded={stock.show} onClose={() => setAdding(false)} />
        {hasRows && <KindFilters items={items} filter={filter} onChange={setFilter} />}
        {verdict.isOld && (
          <ReadFailure reads={[read]} mark="data-inv">
            {NOT_READ[lang]}
          </ReadFailure>
        )}
        {verdict.kind === "loading" && <Loading />}
        {verdict.kind === "empty" && (
          <div className={styles.empty} data-inv-empty="">
            <p>{copy.empty}</p>
            {!isAdding && (
              <button type="button" data-btn="solid" onClick={() => setAdding(true)} data-inv-empty-add="">
                {copy.addFirst}
              </button>
            )}
          </div>
        )}
        {hasRows && (
          <StockList stock={stock} isEdited={isEdited} filter={filter} onShowAll={() => setFilter("all")} />
        )}
        {/* On a slow line this comes and goes whenever the list is read again, so it must push no row away. */}
        {!verdict.isOld && (
          <ListReadState verdict={verdict} scope="inventory-stock" isAr={isAr} onRetry={read.retry} compact />
        )}
        <p className={styles.about}>{copy.about}</p>
      </section>
    </div>
  );
}

/**
 * Has the class of the real list, so that the placeholders are laid out as the rows will be.
 */
const Loading = () => (
  <div className={styles.list} data-inv-loading="">
    {[1, 2, 3, 4].map((row) => (
      <SkeletonBlock key={row} h={52} r={10} />
    ))}
  </div>
);

type KindFiltersProps = {
  /**
   * The whole stock, not what the filter leaves, since the buttons of the other kinds need their
   * counts too.
   */
  items: Stock["items"];
  filter: InventoryKindFilter;
  onChange: (filter: InventoryKindFilter) => void;
};

/**
 * Keeps no choice of its own: the facet holds the filter, because StockList needs it as well.
 * Pressing the chosen kind again changes nothing; the way back is the "all" button.
 */
function KindFilters({ items, filter, onChange }: KindFiltersProps) {
  const { lang, isAr } = useStaff();
  // Uses the same test as `shown` in StockList, so a button promises as many rows as its press
  // brings. If three of five materials match a kind, its button says 3 and three rows are listed.
  const countOf = (kind: InventoryKindFilter) => items.filter((item) => matchesKindFilter(item, kind)).length;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own
    <div className={styles.filters} role="group" aria-label={COPY[lang].filters} data-inv-kind-filters="">
      {(["all", ...INVENTORY_KINDS] as const).map((kind) => (
        <button
          key={kind}
          type="button"
          aria-pressed={kind === filter}
          onClick={() => onChange(kind)}
          data-inv-kind-filter={kind}
        >
          {kindFilterLabel(kind, isAr)} <span>{countOf(kind)}</span>
        </button>
      ))}
    </div>
  );
}

type StockListProps = {
  stock: Stock;
  isEdited: boolean;
  filter: InventoryKindFilter;
  onShowAll: () => void;
};

/**
 * Drawn by the facet only when the stock has at least one material. The message for an empty
 * result therefore speaks of the filter, never of an empty stock.
 */
function StockList({ stock, isEdited, filter, onShowAll }: StockListProps) {
  const copy = COPY[useStaff().lang];
  // `save` and `archive` are handed to the rows as they are. Wrapped in a new arrow function here,
  // they would differ at each render and the memo of StockRowEditor would be of no use.
  const { items, changing, save, archive } = stock;
  /** The material that somebody is asked about before it is archived. */
  const [askedId, ask] = useState<Id | null>(null);
  // The filter decides which materials have a row at all. Edit mode and unsaved texts only decide
  // whether such a row is drawn as an editor.
  const shown = items.filter((item) => matchesKindFilter(item, filter));
  // The ids come as one text parted by blanks. A material with two unsaved fields is in it twice,
  // such as "a1 a1", which does no harm to `includes`. Its row stays an editor after "Done" until
  // both texts are saved or given up.
  const unsaved = useDrafts(unsavedItems).split(" ");
  return (
    <ul className={styles.list} data-edited={isEdited || undefined} data-inv-list="">
      {shown.length === 0 && (
        <li className={styles.empty} data-inv-kind-empty="">
          <p>{copy.noneOfKind}</p>
          <button type="button" data-btn="back" onClick={onShowAll} data-inv-kind-clear="">
            {copy.showAll}
          </button>
        </li>
      )}
      {shown.map((item) =>
        isEdited || unsaved.includes(item.id) ? (
          <StockRowEditor
            key={item.id}
            item={item}
            isBusy={changing.has(item.id)}
            onSave={save}
            onArchive={archive}
            isAsked={item.id === askedId}
            onAsk={ask}
          />
        ) : (
          <StockRow key={item.id} item={item} />
        ),
      )}
    </ul>
  );
}
