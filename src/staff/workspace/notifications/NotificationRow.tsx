// A notification in the drawer, with its buttons. Changes show at once and are taken back if the server refuses them.

import { type MouseEvent, memo } from "react";
import { Link } from "wouter";
import { isWarning, type Notification } from "../../../data/records/alerts.ts";
import { alertLink } from "../../../data/tables/alert-links.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { joinParts } from "../../../kit/join-parts.tsx";
import { closeUppermost } from "../../../kit/layers/close-uppermost.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { shellHref } from "../../../shell/routes/routes.ts";
import { type StaffContext, useStaff } from "../staff-context.tsx";
import { AlertText } from "./AlertText.tsx";
import { OPEN_LABELS, writerOf } from "./alert-sender.ts";
import { ClearButton } from "./ClearButton.tsx";
import { FactChip, NotificationFacts } from "./NotificationFacts.tsx";
import styles from "./NotificationRow.module.css";
import { ReplyBox } from "./ReplyBox.tsx";
import type { Reply } from "./use-reply.ts";

const COPY = {
  en: { unread: "Unread", done: "Could not save that", pin: "Could not save the pin" },
  ar: { unread: "غير مقروء", done: "تعذّر حفظ الحالة", pin: "تعذّر حفظ التثبيت" },
};

type NotificationRowProps = {
  n: Notification;
  /** Null unless the reply box of this row is open. */
  reply: Reply | null;
  toggleReply: (id: string) => void;
  /** Those of the drawer, because a row that is pinned is drawn anew in another section. */
  messages: Pick<StaffContext, "showFailure" | "closeFailure">;
};

/** A memo, because there may be hundreds of rows while somebody types in one of them. */
export const NotificationRow = memo(function NotificationRow({
  n,
  reply,
  toggleReply,
  messages: { showFailure, closeFailure },
}: NotificationRowProps) {
  const { db, lang, session, patchNotifications } = useStaff();
  const me = session.clinician.id;

  function save(patch: Partial<Notification>, saved: Promise<void>, complaint?: string): void {
    patchNotifications([n.id], patch, saved);
    if (!complaint) return;
    closeFailure();
    saved.catch(() => showFailure(complaint));
  }
  function markRead(): void {
    if (!n.readAt) save({ readAt: new Date().toISOString() }, db.markNotificationRead(n.id));
  }
  async function saveDone(done: boolean): Promise<void> {
    await db.markNotificationDone(n.id, done);
    // The server doesn't mark it as read, and the bell would go on counting it.
    if (done && !n.readAt) await db.markNotificationRead(n.id).catch(() => {});
  }
  function markDone(done: boolean): void {
    const now = new Date().toISOString();
    const patch = done
      ? { doneAt: now, doneBy: me, readAt: n.readAt ?? now }
      : { doneAt: null, doneBy: null };
    save(patch, saveDone(done), COPY[lang].done);
  }
  function pin(event: MouseEvent): void {
    if (isSecondPress(event)) return;
    const pinned = !n.pinned;
    save({ pinned }, db.markNotificationPinned(n.id, pinned), COPY[lang].pin);
  }

  return (
    <li
      className={styles.row}
      data-notif-row={n.id}
      data-notif-pinned={n.pinned ? "1" : undefined}
      data-new={!n.readAt && !n.doneAt ? "" : undefined}
      data-done={n.doneAt ? "" : undefined}
    >
      <button type="button" className={styles.text} onClick={markRead}>
        <NotificationFacts n={n}>
          <Marks n={n} />
        </NotificationFacts>
        <AlertText n={n} className={styles.body} />
      </button>
      <Actions
        n={n}
        isReplyOpen={reply !== null}
        markDone={markDone}
        pin={pin}
        toggleReply={() => toggleReply(n.id)}
      />
      {reply && <ReplyBox n={n} reply={reply} />}
    </li>
  );
});

/** Whether a colleague called it urgent, who has written it, whom it is addressed to, and whether it is done or unread. */
function Marks({ n }: { n: Notification }) {
  const { lang, isAr, t } = useStaff();
  const writer = writerOf(n, isAr);
  const audience = {
    direct: null,
    some: joinParts([t.chatSharedChip, n.recipients.length]),
    everyone: t.chatAllStaff,
    all_doctors: t.chatEveryone,
  }[n.audience];
  return (
    <>
      {isWarning(n) && <b className={styles.urgent}>{t.commsUrgentLabel}</b>}
      {writer && <bdi>{writer}</bdi>}
      {audience && <FactChip>{audience}</FactChip>}
      {n.doneAt && <FactChip>{t.notifDone}</FactChip>}
      {!n.readAt && !n.doneAt && <i className={styles.dot} role="img" aria-label={COPY[lang].unread} />}
    </>
  );
}

type ActionsProps = {
  n: Notification;
  isReplyOpen: boolean;
  markDone: (done: boolean) => void;
  pin: (event: MouseEvent) => void;
  toggleReply: () => void;
};

function Actions({ n, isReplyOpen, markDone, pin, toggleReply }: ActionsProps) {
  const { t, session } = useStaff();
  const isOwn = n.toStaffId === session.clinician.id;
  const link = alertLink(n);
  return (
    <div className={styles.actions}>
      <label className={styles.done}>
        <input
          type="checkbox"
          checked={Boolean(n.doneAt)}
          onChange={(event) => markDone(event.target.checked)}
          data-notif-done=""
        />
        {n.doneAt ? t.notifDone : t.notifMarkDone}
      </label>
      <button
        type="button"
        className={styles.pin}
        aria-label={n.pinned ? t.notifUnpin : t.notifPin}
        title={n.pinned ? t.notifUnpin : t.notifPin}
        aria-pressed={n.pinned}
        onClick={pin}
        data-notif-pin=""
        data-pinned={n.pinned ? "1" : "0"}
      >
        <Icon name="pin" />
      </button>
      {/* Receptionists have no home screen, which leads everybody else there. */}
      {link && (
        <Link
          href={shellHref(link.path)}
          className={styles.open}
          // That page may be the one below the drawer.
          onClick={closeUppermost}
          data-notif-open={link.kind}
        >
          {t[OPEN_LABELS[link.kind]]}
        </Link>
      )}
      {/* The list also contains the person's own messages. */}
      {n.type === "chat" && !isOwn && (
        <button
          type="button"
          className={styles.reply}
          aria-expanded={isReplyOpen}
          onClick={toggleReply}
          data-notif-reply-btn=""
        >
          {t.notifReply}
        </button>
      )}
      <ClearButton n={n} className={styles.clear} data-notif-clear="" />
    </div>
  );
}
