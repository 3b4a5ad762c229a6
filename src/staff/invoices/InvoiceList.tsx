// The card with the invoices, or with what stands in their place: they are being read, can't be, or there are none.
import { memo, useRef } from "react";
import { INVOICE_PAGE_MAX } from "../../data/tables/invoice-limits.ts";
import { SkeletonBlock } from "../../kit/skeletons/Skeletons.tsx";
import { useLostFocus } from "../../kit/use-lost-focus.ts";
import { useMinWidth } from "../../kit/use-min-width.ts";
import { ListReadState } from "../workspace/reads/ListReadState.tsx";
import { type Read, verdictOf } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { useLeftRow } from "../workspace/use-as-left.ts";
import { InvoiceCards } from "./InvoiceCards.tsx";
import styles from "./InvoiceList.module.css";
import { InvoiceTable } from "./InvoiceTable.tsx";
import type { InvoicePage, InvoiceRow } from "./invoice-rows.ts";
import { useInvoiceTexts } from "./use-invoice-texts.ts";

type InvoiceListProps = {
  read: Read<InvoicePage>;
  /** What is shown; undefined until it is read. */
  page: InvoicePage | undefined;
  /**
   * Chosen by the caller, since an empty page alone doesn't tell whether a search, a period or a
   * filter left it empty.
   */
  emptyKind: EmptyKind;
  onShowAll: () => void;
  onOpen: (row: InvoiceRow) => void;
};

export function InvoiceList({ read, page, emptyKind, onShowAll, onOpen }: InvoiceListProps) {
  const { isAr } = useStaff();
  const t = useInvoiceTexts();
  // The card can take focus by script but is no stop for the Tab key, because of its tabIndex of
  // -1. That gives the focus a place to go when the focused row or button disappears.
  const place = useRef<HTMLDivElement>(null);
  // A paid invoice leaves the list of those that need attention, and a pressed button makes place for rows.
  const lostFocus = useLostFocus(place);
  const verdict = verdictOf(read);
  // Undefined while there is no page, which is different from an empty array: only the latter
  // brings up the message that there are no invoices.
  const rows = page?.invoices;
  // Used in one of two places: in compact form above the card when the rows shown are old, or
  // inside it when the verdict is offline. In the offline case the wrapper also drops its card
  // styling.
  const unread = (
    <ListReadState
      {...{ verdict, isAr }}
      scope="invoices-list"
      onRetry={read.retry}
      compact={verdict.isOld}
    />
  );
  return (
    <>
      {verdict.isOld && unread}
      <div
        ref={place}
        className={`${styles.place} ${verdict.kind === "offline" ? "" : styles.card}`}
        tabIndex={-1}
        {...lostFocus}
      >
        {rows && rows.length > 0 && <InvoiceRows rows={rows} onOpen={onOpen} />}
        {rows?.length === 0 && <InvoiceListEmpty kind={emptyKind} onShowAll={onShowAll} />}
        {verdict.kind === "loading" && <InvoiceListSkeleton />}
        {verdict.kind === "error" && <InvoiceListError onRetry={read.retry} />}
        {verdict.kind === "offline" && unread}
      </div>
      {page?.isPartial && <p className={styles.partial}>{t.invRestHidden(INVOICE_PAGE_MAX)}</p>}
    </>
  );
}

/** In pixels: below it, the window is too narrow for the table. */
const TABLE_FROM = 760;

/** Typing in the search field doesn't render them again. */
const InvoiceRows = memo(function InvoiceRows(props: {
  /**
   * The memo holds only while rows and onOpen are the same references, so a caller that makes a
   * new onOpen at each render would undo it.
   */
  rows: InvoiceRow[];
  onOpen: (row: InvoiceRow) => void;
}) {
  // Called here, above the choice of layout, so table and cards share it. It looks the row up by
  // visit id, and findIndex gives -1 if that invoice is no longer in the list.
  useLeftRow((left) => props.rows.findIndex(({ visitId }) => visitId === left), "data-inv-row");
  // The width is read at each render and the same props go to either layout, so both must accept
  // rows and onOpen alike.
  return useMinWidth(TABLE_FROM) ? <InvoiceTable {...props} /> : <InvoiceCards {...props} />;
});

/**
 * Five placeholder rows that fade downwards. The opacities are also the keys, so they must differ
 * from one another.
 */
function InvoiceListSkeleton() {
  const { t } = useStaff();
  return (
    <div className={styles.loading} role="status" aria-busy="true" data-inv-loading="">
      <span className={styles.heard}>{t.skLoading}</span>
      {[1, 0.86, 0.72, 0.58, 0.44].map((opacity) => (
        <div key={opacity} style={{ opacity }}>
          <SkeletonBlock w="42%" h={13} />
          <SkeletonBlock w="24%" h={11} />
          <SkeletonBlock w="14%" h={13} />
        </div>
      ))}
    </div>
  );
}

function InvoiceListError({ onRetry }: { onRetry: () => void }) {
  const t = useInvoiceTexts();
  return (
    <div className={styles.message} role="alert" data-inv-error="">
      <p>{t.invError}</p>
      <button type="button" data-btn="solid" onClick={onRetry} data-inv-retry="">
        {t.invRetry}
      </button>
    </div>
  );
}

type EmptyKind = "period" | "all" | "search" | "attention";

/**
 * The button that shows all invoices appears only after a search or in the attention list; for a
 * period or for all of them the text stands alone.
 */
function InvoiceListEmpty({ kind, onShowAll }: { kind: EmptyKind; onShowAll: () => void }) {
  const t = useInvoiceTexts();
  // The attention entry has a title only, so its hint is undefined and the second paragraph is
  // left out.
  const [title, hint] = {
    period: [t.invEmpty, t.invEmptyHint],
    all: [t.invEmpty, t.invEmptyAllHint],
    search: [t.invEmptySearch, t.invEmptySearchHint],
    attention: [t.invEmptyAttention],
  }[kind];
  return (
    <div className={styles.message} data-inv-empty={kind}>
      <p>{title}</p>
      {hint && <p className={styles.hint}>{hint}</p>}
      {(kind === "search" || kind === "attention") && (
        <button type="button" data-btn="solid" onClick={onShowAll} data-inv-empty-clear="">
          {t.invShowAll}
        </button>
      )}
    </div>
  );
}
