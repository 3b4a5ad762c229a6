// The drawer with the notifications. It stays mounted while it is closed, and so keeps open groups and unsent replies.
import { useEffect, useMemo, useState } from "react";
import type { Notification } from "../../../data/records/alerts.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { ReadFailure } from "../reads/ReadFailure.tsx";
import { useNotifications, useStaff } from "../staff-context.tsx";
import { ClearAll } from "./ClearAll.tsx";
import { DrawerSection } from "./DrawerSection.tsx";
import { groupDrawerNotifications, isGroup, type NotificationGroup } from "./drawer-groups.ts";
import { NotificationArchive } from "./NotificationArchive.tsx";
import { NotificationRow } from "./NotificationRow.tsx";
import styles from "./NotificationsDrawer.module.css";
import { notifTypeMeta } from "./notif-types.ts";
import { PasswordApprovals } from "./PasswordApprovals.tsx";
import { useFocusPlace } from "./use-focus-place.ts";
import { usePasswordRequests } from "./use-password-requests.ts";
import { useReply } from "./use-reply.ts";

/**
 * `unread` is about lists that couldn't be read, not about notifications that a person hasn't read
 * yet.
 */
const COPY = {
  en: {
    none: "No notifications",
    unread: "Not everything could be loaded. There may be something new.",
    olderFailed: "Could not load older notifications",
  },
  ar: {
    none: "لا توجد إشعارات",
    unread: "تعذّر تحميل كل الإشعارات، وقد يكون هناك جديد.",
    olderFailed: "تعذّر تحميل الإشعارات الأقدم",
  },
};

type NotificationsDrawerProps = { open: boolean; onClose: () => void };

/**
 * The hooks all stand before the `open` check, since React needs them in the same order at every
 * render. `clearing` and `loadingOlder` live here and not in their buttons, because those
 * disappear when the drawer closes, and the state of a running write would go with them.
 */
export function NotificationsDrawer({ open, onClose }: NotificationsDrawerProps) {
  const staff = useStaff();
  const { lang, t, refreshNotifications } = staff;
  const { notifications, hasOlderNotifications, isKnown, hasFailed } = useNotifications();
  const { pinned, rest } = useMemo(() => groupDrawerNotifications(notifications), [notifications]);
  const requests = usePasswordRequests(open);
  const reply = useReply();
  const clearing = useOneWrite();
  const loadingOlder = useOneWrite();
  const [unfolded, setUnfolded] = useState<string[]>([]);
  const focusPlace = useFocusPlace();

  // Read again at each opening, so that the drawer doesn't rely on what was loaded before.
  useEffect(() => {
    if (open) void refreshNotifications();
  }, [open, refreshNotifications]);

  // New notifications may put the row in which somebody is writing into a folded group. Then the group is unfolded.
  const answered = rest.filter(isGroup).find(({ items }) => items.some(({ id }) => id === reply.openId))?.key;
  // Set during rendering, so React renders again before anything is shown folded. Comparing with
  // the value before stops this from looping, and it acts on a change only: a person can still
  // fold the group by hand while the reply is open.
  const [answeredBefore, setAnsweredBefore] = useState(answered);
  if (answered !== answeredBefore) {
    setAnsweredBefore(answered);
    if (answered) setUnfolded((keys) => [...keys.filter((key) => key !== answered), answered]);
  }
  // Only the output goes. The state above stays for the next opening.
  if (!open) return null;
  // The loaded list can be empty while older notifications are still to be fetched. That isn't
  // “none”, so the text for an empty drawer is held back.
  const isEmpty = notifications.length === 0 && !hasOlderNotifications;
  // Brought into the shape that `ReadFailure` also gets from `requests`, so that one message and
  // one retry can stand for both reads.
  const news = { failure: hasFailed || undefined, retry: () => void refreshNotifications() };

  // Only the row being answered gets the reply, the others get null. So there is at most one reply
  // box, and its text stays outside the row.
  const row = (n: Notification) => (
    <NotificationRow
      key={n.id}
      n={n}
      reply={reply.openId === n.id ? reply : null}
      toggleReply={reply.toggle}
      messages={staff}
    />
  );
  // The items of a folded group aren't rendered at all, and a reply box among them would vanish.
  // That is why the group being answered is unfolded above.
  const group = (entry: NotificationGroup) => {
    const isOpen = unfolded.includes(entry.key);
    const toggle = () =>
      setUnfolded((keys) => (isOpen ? keys.filter((key) => key !== entry.key) : [...keys, entry.key]));
    return (
      <li key={entry.key} className={styles.group} data-notif-group="" data-notif-group-type={entry.type}>
        <GroupToggle group={entry} isOpen={isOpen} toggle={toggle} />
        {isOpen && <ul>{entry.items.map(row)}</ul>}
      </li>
    );
  };
  // `ClearAll` gets the pinned notifications first and then the others in their loaded order. It
  // takes them from the list and not from the groups, so those in folded groups are cleared too.
  return (
    <Layer kind="drawer" className={styles.panel} onClose={onClose}>
      <LayerFrame
        title={t.notifications}
        close={{ "aria-label": t.alertClose }}
        className={styles.body}
        data-role="notif-drawer"
        {...focusPlace}
      >
        <div className={styles.tools}>
          <ArchiveButton />
          {notifications.length > 0 && (
            <ClearAll
              notifications={[...pinned, ...notifications.filter((n) => !n.pinned)]}
              clearing={clearing}
            />
          )}
        </div>
        <ReadFailure reads={[news, requests]} mark="data-notif-read">
          {COPY[lang].unread}
        </ReadFailure>
        <PasswordApprovals requests={requests} />
        {!isEmpty && (
          <DrawerSection title={t.notifPinnedSection} testId="notif-pinned" emptyText={t.notifPinnedNone}>
            {pinned.map(row)}
          </DrawerSection>
        )}
        <DrawerSection
          title={t.notifOtherSection}
          testId="notif-rest"
          // Not read yet, or not again: there may be some.
          emptyText={isEmpty ? (isKnown && !hasFailed ? COPY[lang].none : "—") : undefined}
        >
          {rest.map((entry) => (isGroup(entry) ? group(entry) : row(entry)))}
        </DrawerSection>
        <OlderButton loading={loadingOlder} />
      </LayerFrame>
    </Layer>
  );
}

/**
 * Whether the archive is open is kept here, and this button goes when the drawer closes. So the
 * archive is closed again at the next opening.
 */
function ArchiveButton() {
  const { t } = useStaff();
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button type="button" data-btn="back" onClick={() => setOpen(true)} data-notif-archive-open="">
        {t.notifArchiveTitle}
      </button>
      <NotificationArchive open={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}

type GroupToggleProps = { group: NotificationGroup; isOpen: boolean; toggle: () => void };

/**
 * The spaces between the parts keep the words apart in the button's accessible name, as in “Team
 * chat 3 Collapse”.
 */
function GroupToggle({ group: { type, items }, isOpen, toggle }: GroupToggleProps) {
  const { lang, t } = useStaff();
  const { label, color } = notifTypeMeta(type, lang, t);
  return (
    <button
      type="button"
      data-btn="disclosure"
      aria-expanded={isOpen}
      onClick={toggle}
      data-notif-group-toggle=""
    >
      <b style={{ color }}>{label}</b>{" "}
      <span className={styles.count} data-notif-group-count="">
        {items.length}
      </span>{" "}
      <span className={styles.fold}>{isOpen ? t.notifGroupCollapse : t.notifGroupExpand}</span>
    </button>
  );
}

/**
 * The busy state comes from the drawer: closed and opened again during a load, the button still
 * says that it is loading.
 */
function OlderButton({ loading: { busy, run } }: { loading: ReturnType<typeof useOneWrite> }) {
  const { lang, t, loadOlderNotifications, showFailure, closeFailure } = useStaff();
  const { hasOlderNotifications } = useNotifications();
  if (!hasOlderNotifications) return null;
  // The old message goes first, so that it doesn't stand beside a new attempt. A failure becomes a
  // message here, and the button stays for another try.
  const load = () => {
    closeFailure();
    return loadOlderNotifications().catch(() => showFailure(COPY[lang].olderFailed));
  };
  // `aria-disabled` only announces the state. Clicks still reach `run` while it is busy.
  return (
    <button
      type="button"
      className={styles.older}
      data-btn="back"
      // `disabled` would take the focus away.
      aria-disabled={busy}
      onClick={() => run(load)}
      data-notif-load-older=""
    >
      {busy ? t.notifArchiveLoading : t.notifArchiveLoadMore}
    </button>
  );
}
