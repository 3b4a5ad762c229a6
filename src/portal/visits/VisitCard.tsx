// One visit. A confirmed one can be moved and canceled until it begins, and a request only taken back. If the clinic refused it,
// or let its time pass, there is a new visit to book.
import { Icon } from "../../kit/Icon.tsx";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppBtnDanger, ppBtnGhost, ppBtnPrimary, ppChip, ppInset, ppType } from "../look/style-tokens.ts";
import styles from "./VisitCard.module.css";
import type { ManageTarget, VisitRow } from "./visit-rows.ts";
import { notConfirmed, type VisitState } from "./visit-state.ts";
import { WhoseVisit } from "./WhoseVisit.tsx";

/**
 * Draws one visit from a finished row and offers the buttons that its state allows. The state
 * picks the border, the chip's text and colour, and the buttons; the card keeps nothing itself and
 * hands presses to its parent through `onBook` and `onManage`. The type of this table demands a
 * colour for each state, so a new state can't be forgotten here.
 */
const COLORS: Record<VisitState, string> = {
  booked: "var(--ok)",
  requested: "var(--warn)",
  unanswered: "var(--danger)",
  declined: "var(--danger)",
};

type VisitCardProps = {
  isAr: boolean;
  t: PortalTexts;
  /**
   * Its `state` is as of the clinic's last answer, while `hasBegun` follows the running clock, so
   * the two can disagree for a while.
   */
  visit: VisitRow;
  /** Stands in place of "Confirmed" while the clinic may have moved the visit. */
  unsure?: string;
  /**
   * Declared without a parameter: the booking that it opens isn't told which visit it replaces.
   */
  onBook: () => void;
  onManage: (target: ManageTarget) => void;
};

export function VisitCard({ isAr, t, visit, unsure, onBook, onManage }: VisitCardProps) {
  const { id, title, slotMinutes, dateKey, time, state, hasBegun, declineReason, whose, note } = visit;
  // Null only for a booked visit. Any other state has its own words for the chip, and these win
  // over `unsure`.
  const open = notConfirmed(visit, isAr, t);
  // Only a booked visit fades to the soft ink. With `unsure` "Updating…", a booked visit is soft
  // and a requested one keeps its warning colour. The border takes its colour from the table
  // directly and never fades.
  const color = !open && unsure ? "var(--site-ink-soft)" : COLORS[state];
  // Hands on just the fields that `ManageTarget` names, so whoever handles the press gets neither
  // the state nor `hasBegun`.
  const manage = (mode: ManageTarget["mode"]) =>
    onManage({ mode, item: { id, title, slotMinutes, dateKey, time, whose, note } });
  // A booked visit has both buttons until it begins, then none. A request can be taken back
  // whatever `hasBegun` says, because only its state counts. Declined and unanswered visits offer
  // a new booking alone. An empty `unsure` must fall through to the tick and "Confirmed", hence
  // `||` there, whereas `??` before it tests for null.
  return (
    <li
      className={styles.visit}
      style={ppInset(state === "booked" ? {} : { borderInlineStart: `4px solid ${COLORS[state]}` })}
      data-portal-visit=""
      data-portal-visit-id={id}
      data-portal-visit-state={state}
    >
      <div className={styles.head}>
        <p className={styles.date} aria-hidden="true">
          <b>{visit.day}</b>
          <span data-spaced={!isAr || undefined}>{visit.month}</span>
        </p>
        <div>
          <h3 style={{ ...ppType.body, fontWeight: 700 }}>
            <bdi>{title}</bdi>
          </h3>
          <p className={styles.soft} style={ppType.small}>
            {visit.meta}
          </p>
          <WhoseVisit isAr={isAr} visit={visit} />
        </div>
        <span
          className={styles.chip}
          style={ppChip({ color, background: "var(--site-surface)", whiteSpace: "normal" })}
          data-portal-chip={state === "booked" ? undefined : state}
        >
          {open ??
            (unsure || (
              <>
                <Icon name="tick" /> {t.chipConfirmed}
              </>
            ))}
        </span>
      </div>
      {state === "declined" && declineReason && (
        <p role="status" style={ppType.small} data-portal-decline-reason="">
          <b>{t.w3DeclinedReason}</b> <bdi>{declineReason}</bdi>
        </p>
      )}
      {state === "requested" && (
        <p className={styles.soft} style={ppType.small} data-request-cancel-only="">
          {t.w3ReqCancelOnly}
        </p>
      )}
      <div className={styles.actions}>
        {(state === "declined" || state === "unanswered") && (
          <button
            type="button"
            data-btn="solid"
            data-portal-rebook=""
            style={ppBtnPrimary({ minHeight: 44, fontSize: "var(--site-small)" })}
            onClick={onBook}
          >
            {t.w3Rebook}
          </button>
        )}
        {state === "booked" && !hasBegun && (
          <button type="button" data-btn="ghost" style={ppBtnGhost()} onClick={() => manage("reschedule")}>
            {t.manageReschedule}
          </button>
        )}
        {(state === "requested" || (state === "booked" && !hasBegun)) && (
          <button type="button" data-btn="danger" style={ppBtnDanger()} onClick={() => manage("cancel")}>
            {state === "booked" ? t.manageCancel : t.w3CancelRequest}
          </button>
        )}
      </div>
    </li>
  );
}
