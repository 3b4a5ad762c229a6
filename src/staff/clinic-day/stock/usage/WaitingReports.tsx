/*
 * Lists the reported uses that still wait for a decision, in a card above the stock. Whoever can
 * manage gets buttons that pass the report to `decide`; the others read that the reception has yet
 * to answer. Each report finds its material by id among the stock items and falls back on its own
 * texts when there is none. The card is absent while there is nothing to tell. When it comes after
 * the first render, a layout effect sees to it that the stock below stays in place for whoever is
 * busy there.
 */
import { useLayoutEffect, useRef } from "react";
import { isPendingId } from "../../../../data/offline/read-policy.ts";
import type { InventoryItem, InventoryUsageEvent } from "../../../../data/records/stock.ts";
import { isDevice } from "../../../../data/tables/stock-kinds.ts";
import { ShowMore } from "../../../../kit/capped-list/ShowMore.tsx";
import { useCappedList } from "../../../../kit/capped-list/use-capped-list.ts";
import { keepPlace } from "../../../../kit/keep-place.ts";
import { scrollerOf } from "../../../../kit/keyboard/use-reveal-focused.ts";
import { rest } from "../../../../kit/moved-rows.ts";
import { useLostFocus } from "../../../../kit/use-lost-focus.ts";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import requestList from "../../../staff-kit/sections/requests.module.css";
import { ListReadState } from "../../../workspace/reads/ListReadState.tsx";
import { ReadFailure } from "../../../workspace/reads/ReadFailure.tsx";
import { verdictOf } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { NOT_READ, nameOf } from "../stock-texts.ts";
import type { WaitingReports as Reports } from "./use-waiting-reports.ts";
import styles from "./WaitingReports.module.css";

const COPY = {
  en: {
    title: "Deductions awaiting confirmation",
    device: "Device — no deduction",
    confirm: "Confirm",
    dismiss: "Dismiss",
    awaiting: "Awaiting reception",
    unsent: "Not sent yet",
    unnamed: "Material",
  },
  ar: {
    title: "طلبات خصم بانتظار التأكيد",
    device: "جهاز — بلا خصم",
    confirm: "تأكيد الخصم",
    dismiss: "تجاهل",
    awaiting: "بانتظار الاستقبال",
    unsent: "لم يُرسَل بعد",
    unnamed: "مادة",
  },
};

/** On a phone the stock below must stay near. */
const FIRST = 3;

/**
 * The stock is there before. Somebody may be about to press what stood here, or have begun to type or read further down:
 * that stays where it is.
 */
function comeLate(card: HTMLElement, stock: Element): void {
  rest(card);
  // At the top of the page with the focus elsewhere, the card may simply push the stock down. It
  // must not once somebody has scrolled, or has the focus within the stock. Where no scroller is
  // found, it counts as not scrolled.
  if (!scrollerOf(card)?.scrollTop && !stock.contains(document.activeElement)) return;
  // From top to top, so the gap between the two cards is counted and not just the height of this
  // one. With the card at 100 and the stock at 340, the stock was moved by 240.
  keepPlace(card, stock.getBoundingClientRect().top - card.getBoundingClientRect().top);
}

type WaitingReportsProps = { waiting: Reports; items: InventoryItem[]; canManage: boolean };

export function WaitingReports({ waiting, items, canManage }: WaitingReportsProps) {
  const { lang, isAr } = useStaff();
  const copy = COPY[lang];
  const { read, reports, decide } = waiting;
  // The heading counts `reports` and not `rows`: of five reports it says 5, although the list
  // begins shorter.
  const { rows, hidden, expand } = useCappedList(reports, FIRST);
  const verdict = verdictOf(read, reports.length);
  const card = useRef<HTMLElement>(null);
  // Can take the focus by script through its tabIndex of -1 without becoming a stop for the Tab
  // key. The button that was pressed may vanish with its row; the heading remains as long as the
  // card does.
  const heading = useRef<HTMLHeadingElement>(null);
  const lostFocus = useLostFocus(heading);
  // Those who decide must know that there may be something to decide.
  const isUnknown = canManage && (verdict.kind === "offline" || verdict.kind === "error");
  // If the read fails and there are no reports, the card appears only for those who can manage.
  const isShown = reports.length > 0 || isUnknown;
  // False until the first effect has run. A card that is there from the beginning has displaced
  // nothing. It is set even when no card was drawn, so that the first one to appear later counts
  // as late.
  const wasHere = useRef(false);
  // A layout effect runs before the browser paints, so nobody sees the stock jump and come back.
  // It depends on `isShown` alone: further reports in a card that already stands don't start it.
  useLayoutEffect(() => {
    const stock = card.current?.nextElementSibling;
    if (wasHere.current && isShown && card.current && stock) comeLate(card.current, stock);
    wasHere.current = true;
  }, [isShown]);
  // After the effect, which must also run while nothing is shown, to notice later that the card
  // has come.
  if (!isShown) return null;
  return (
    <section ref={card} className={styles.card} data-inv-pending="" {...lostFocus}>
      <h2 ref={heading} tabIndex={-1}>
        {copy.title}
        {!isUnknown && ` (${reports.length})`}
      </h2>
      {canManage && !isUnknown && (
        <ReadFailure reads={[read]} mark="data-inv-pending">
          {NOT_READ[lang]}
        </ReadFailure>
      )}
      {isUnknown ? (
        <ListReadState verdict={verdict} scope="inventory-usage" isAr={isAr} onRetry={read.retry} compact />
      ) : (
        <ul className={requestList.list}>
          {rows.map((report) => (
            <Report
              key={report.id}
              report={report}
              item={items.find(({ id }) => id === report.itemId)}
              onDecide={canManage ? decide : undefined}
            />
          ))}
        </ul>
      )}
      <ShowMore hidden={hidden} onClick={expand} isAr={isAr} />
    </section>
  );
}

type ReportProps = {
  report: InventoryUsageEvent;
  item: InventoryItem | undefined;
  /**
   * Missing for those who may not decide; the row then has a tag in place of the buttons.
   */
  onDecide?: Reports["decide"];
};

function Report({ report, item, onDecide }: ReportProps) {
  const { lang, isAr } = useStaff();
  const copy = COPY[lang];
  // A material that isn't among the items counts as no device. Two units read "× 2" for a device
  // and "− 2" for anything else.
  const isOfDevice = item !== undefined && isDevice(item);
  // Goes before the right to decide: a report with a pending id shows that it isn't sent yet and
  // has no buttons, even for those who can manage.
  const isUnsent = isPendingId(report.id);
  return (
    <li className={requestList.row} data-inv-pending-row={report.id}>
      <div className={styles.what}>
        <p className={styles.name}>
          <strong {...AUTO_DIR}>{(item && nameOf(item, isAr)) || report.itemName || copy.unnamed}</strong>
          <span className={styles.units} dir="ltr">
            {isOfDevice ? "×" : "−"} {report.units}
          </span>
          {isOfDevice && (
            <span className={styles.tag} data-inv-pending-device="">
              {copy.device}
            </span>
          )}
        </p>
        {report.note && (
          <p className={styles.note}>
            <bdi>{report.note}</bdi>
          </p>
        )}
      </div>
      {isUnsent || !onDecide ? (
        <span className={styles.tag}>{isUnsent ? copy.unsent : copy.awaiting}</span>
      ) : (
        <div className={styles.buttons}>
          <button
            type="button"
            data-btn="solid"
            data-inv-pending-confirm=""
            onClick={() => void onDecide(report, "confirm")}
          >
            {copy.confirm}
          </button>
          <button
            type="button"
            data-btn="back"
            data-inv-pending-dismiss=""
            onClick={() => void onDecide(report, "dismiss")}
          >
            {copy.dismiss}
          </button>
        </div>
      )}
    </li>
  );
}
