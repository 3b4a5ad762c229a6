// An urgent alert and the others that say the same. Each has a link of its own; one press clears them all.
import type { Notification } from "../../../data/records/alerts.ts";
import { AlertText } from "../../workspace/notifications/AlertText.tsx";
import { OPEN_LABELS, writerOf } from "../../workspace/notifications/alert-sender.ts";
import { ClearButton } from "../../workspace/notifications/ClearButton.tsx";
import { NotificationTime } from "../../workspace/notifications/NotificationTime.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import card from "../home-card.module.css";
import { AttentionRow, OpenButton, type RowState } from "./AttentionRow.tsx";
import type { HomeAlertTarget } from "./alert-target.ts";
import styles from "./attention.module.css";

/**
 * What a link needs to lead somewhere. The row itself doesn't use it, but hands it on to each
 * Source.
 */
type Leading = {
  /**
   * Null means that the alert has nothing to open; a line of text then stands in place of the
   * button.
   */
  alertTarget: (alert: Notification) => HomeAlertTarget | null;
  onOpenTarget: (target: HomeAlertTarget) => void;
};

/**
 * `members` has to include `alert` itself: its length is the number shown, and in a repeated row
 * only the members get links.
 */
type AlertRowProps = RowState & Leading & { alert: Notification; members: Notification[] };

/**
 * `alertTarget` and `onOpenTarget` are taken out by name because AttentionRow spreads props it
 * doesn't know onto its `<li>`. What remains in `row` is the open state and its toggle.
 */
export function AlertRow({ alert, members, alertTarget, onOpenTarget, ...row }: AlertRowProps) {
  const { t, isAr } = useStaff();
  const writer = writerOf(alert, isAr);
  // With three members the row shows ×3 and, once open, three links, each with its own time. With
  // one member there is no mark, and the single link goes without a time, which the row already
  // shows.
  const isRepeated = members.length > 1;
  const leading = { alertTarget, onOpenTarget };
  return (
    <AttentionRow
      {...row}
      kind="alert"
      color="var(--danger)"
      text={
        <>
          {writer && <b>{writer}</b>}
          <AlertText n={alert} className={styles.text} />
        </>
      }
      chips={
        <>
          {/* It stays until somebody clears it, and "she comes half an hour late" is about the day on which it was written. */}
          <span className={styles.when}>
            <NotificationTime iso={alert.createdAt} />
          </span>
          {isRepeated && (
            <span
              className={styles.chip}
              role="img"
              aria-label={t.homeAlertRepeat(members.length)}
              title={t.homeAlertRepeat(members.length)}
              dir="ltr"
              data-attn-repeat=""
            >
              ×{members.length}
            </span>
          )}
        </>
      }
      dismiss={
        <ClearButton
          n={alert}
          all={members}
          className={styles.dismiss}
          data-home-alert-dismiss=""
          data-home-arrival-ack={alert.type === "arrived" ? "" : undefined}
        />
      }
      data-attn-count={members.length}
    >
      {isRepeated ? (
        <ul className={card.list} data-attn-members="">
          {members.map((member) => (
            <li key={member.id}>
              <Source {...leading} alert={member} isMember />
            </li>
          ))}
        </ul>
      ) : (
        <Source {...leading} alert={alert} />
      )}
    </AttentionRow>
  );
}

/**
 * One alert's way to its source. The target is asked for per alert, so members of the same row may
 * lead to different places, or one of them nowhere.
 */
function Source({
  alert,
  isMember,
  alertTarget,
  onOpenTarget,
}: Leading & { alert: Notification; isMember?: boolean }) {
  const { t } = useStaff();
  const target = alertTarget(alert);
  // Undefined for a single alert, so the attribute marks only the links of a repeated row.
  const marks = { "data-attn-member": isMember ? alert.id : undefined };
  // False or undefined outside a repeated row, which React renders as nothing.
  const when = isMember && <NotificationTime iso={alert.createdAt} />;
  if (!target) {
    return (
      <p className={styles.noSource} data-attn-no-source="" {...marks}>
        {t.homeNoSource}
        {when && <> · {when}</>}
      </p>
    );
  }
  // The target's kind picks the label's key, and the key picks the wording in `t`, so a new kind
  // needs an entry in `OPEN_LABELS`.
  return (
    <OpenButton
      label={t[OPEN_LABELS[target.kind]]}
      onClick={() => onOpenTarget(target)}
      data-attn-open-source=""
      data-attn-target={target.kind}
      {...marks}
    >
      {when}
    </OpenButton>
  );
}
