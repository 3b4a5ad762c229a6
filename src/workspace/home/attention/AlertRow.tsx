// An urgent alert, with those that say the same. Each of them leads to its own place; they are cleared together.
import type { Notification } from "../../../data/records/alerts.ts";
import { notifWhen } from "../../../data/tables/notif-when.ts";
import { clearNotificationOptimistic } from "../../notifications/clear-notification.ts";
import { useStaff } from "../../staff-context.tsx";
import { AttentionRow, OpenButton, type RowState } from "./AttentionRow.tsx";
import type { HomeAlertTarget } from "./alert-target.ts";
import styles from "./attention.module.css";

type Leading = {
  alertTarget: (alert: Notification) => HomeAlertTarget | null;
  onOpenTarget: (target: HomeAlertTarget) => void;
};

/**
 * `members` has to contain `alert` itself, because clearing goes through `members` alone.
 */
type AlertRowProps = RowState & Leading & { alert: Notification; members: Notification[] };

/**
 * From two members on, the row shows a count and a list with one source for each: three alike give
 * "×3" and three entries. A single alert gets its one source directly, without a time.
 */
export function AlertRow({ alert, members, alertTarget, onOpenTarget, ...row }: AlertRowProps) {
  const { t } = useStaff();
  const isRepeated = members.length > 1;
  const leading = { alertTarget, onOpenTarget };
  return (
    <AttentionRow
      {...row}
      kind="alert"
      color="var(--danger)"
      text={alert.body}
      chips={
        isRepeated && (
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
        )
      }
      dismiss={<ClearAlerts alert={alert} members={members} />}
      data-attn-count={members.length}
    >
      {isRepeated ? (
        <ul className={styles.members} data-attn-members="">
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
 * Keys into the texts by kind of target. `as const` keeps them literal, so the compiler can check
 * that `t` has each one, and a new kind needs an entry here.
 */
const LABELS = { chat: "homeOpenChat", booking: "homeOpenBooking", profile: "openProfile" } as const;

/**
 * The way to what one alert is about. When `alertTarget` finds nothing, a line says so in place of
 * the button, and the alert stays in the row and can still be cleared.
 */
function Source({
  alert,
  isMember,
  alertTarget,
  onOpenTarget,
}: Leading & { alert: Notification; isMember?: boolean }) {
  const { t } = useStaff();
  const target = alertTarget(alert);
  // React leaves out an attribute that is undefined, so only entries of a repeated alert carry
  // their id.
  const marks = { "data-attn-member": isMember ? alert.id : undefined };
  // Repeated alerts say the same, and the time is what tells them apart.
  const when = isMember && <When iso={alert.createdAt} />;
  if (!target) {
    return (
      <p className={styles.noSource} data-attn-no-source="" {...marks}>
        {t.homeNoSource}
        {when && <> · {when}</>}
      </p>
    );
  }
  return (
    <OpenButton
      label={t[LABELS[target.kind]]}
      onClick={() => onOpenTarget(target)}
      data-attn-open-source=""
      data-attn-target={target.kind}
      {...marks}
    >
      {when}
    </OpenButton>
  );
}

/**
 * Day and time each stand in their own left-to-right `bdi`, so an Arabic line around them can't
 * reorder their digits and marks.
 */
function When({ iso }: { iso: string }) {
  const { lang } = useStaff();
  const { day, time } = notifWhen(lang, iso);
  return (
    <time className={styles.when} dateTime={iso}>
      <bdi dir="ltr">{day}</bdi> · <bdi dir="ltr">{time}</bdi>
    </time>
  );
}

/**
 * One button for the whole row. Its word and marks are taken from `alert`, but pressing it clears
 * every member.
 */
function ClearAlerts({ alert, members }: { alert: Notification; members: Notification[] }) {
  const { db, session, isAr, t, removeNotifications, restoreNotifications, showToast } = useStaff();
  const isAddressee = alert.toStaffId === session.clinician.id;
  const isArrival = alert.type === "arrived";
  // The addressee confirms an arrival or closes another alert; anybody else archives it. With
  // three members the count follows the word, as in "word (3)".
  const word = isAddressee ? (isArrival ? t.arrivedGotIt : t.alertClose) : t.alertArchive;
  const label = members.length > 1 ? `${word} (${members.length})` : word;
  const onError = () => showToast(isAr ? "تعذّر تنفيذ العملية" : "Could not complete this action");
  const clear = () => {
    // Each member is cleared by a call of its own, with what is needed to take it off the list and
    // to put it back.
    for (const n of members) {
      clearNotificationOptimistic({ db, n, removeNotifications, restoreNotifications, onError });
    }
  };
  return (
    <button
      type="button"
      className={styles.dismiss}
      aria-label={label}
      title={label}
      onClick={clear}
      data-week-band-dismiss=""
      data-home-alert-dismiss=""
      data-home-arrival-ack={isArrival ? "" : undefined}
      data-notif-owner={isAddressee ? "1" : "0"}
    >
      ×
    </button>
  );
}
