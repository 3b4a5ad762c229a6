// The notifications that were closed or dismissed. They can only be read here.
import { useState } from "react";
import { ALL_NOTIF_TYPES, type Notification } from "../../../data/records/alerts.ts";
import { staffLabel } from "../../../data/tables/staff-label.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../staff-context.tsx";
import { AlertText } from "./AlertText.tsx";
import { senderOf } from "./alert-sender.ts";
import styles from "./NotificationArchive.module.css";
import { FactChip, NotificationFacts } from "./NotificationFacts.tsx";
import { notifTypeMeta } from "./notif-types.ts";
import { useArchive } from "./use-archive.ts";

type NotificationArchiveProps = { open: boolean; onClose: () => void };

/**
 * Stays mounted while closed; `open` tells `useArchive` when to read. The filters work on the
 * pages loaded so far and ask the server for nothing, so a filtered list can be empty while older
 * pages still hold a match. That is why the button for older ones depends on `nextCursor` alone
 * and shows below the empty message too.
 */
export function NotificationArchive({ open, onClose }: NotificationArchiveProps) {
  const { db, isAr, lang, t } = useStaff();
  const { state, items, nextCursor, isLoadingOlder, staff, reload, loadOlder } = useArchive(db, open);
  // An empty string stands for all, here and for the sender, as in the first option of `Filter`.
  const [type, setType] = useState("");
  const [chosenSender, setSender] = useState("");
  // Has to come after the hooks, which React needs in the same order at each render. The chosen
  // filters therefore survive the closing.
  if (!open) return null;

  // An id that isn't in `staff` gives `staffLabel` nothing to name, and the label is then a dash.
  const labelOf = (id: string) =>
    staffLabel(
      staff.find((member) => member.id === id),
      isAr,
    );
  // Offers only senders of loaded notifications, each once, in the order of the page's language.
  // Two messages from Rana, one from an unknown id and an arrival without a sender give two
  // options: "—" and "Rana Aziz". The list can grow with each older page.
  const senders = [...new Set(items.map(senderOf).filter((id) => id !== null))]
    .map((id) => ({ value: id, label: labelOf(id) }))
    .sort((a, b) => a.label.localeCompare(b.label, lang));
  // The choice outlasts the closing of the archive, and the sender may not be in the new list.
  const sender = senders.some(({ value }) => value === chosenSender) ? chosenSender : "";
  // Both conditions must hold, and an empty choice lets everything through. With "note" and Rana
  // chosen, a chat from Rana fails the first and a note from somebody else the second.
  const shown = items.filter((n) => (!type || n.type === type) && (!sender || senderOf(n) === sender));

  return (
    <Layer kind="dialog" className={styles.panel} onClose={onClose} data-notif-archive="">
      <LayerFrame
        title={t.notifArchiveTitle}
        lede={t.notifArchiveLede}
        close={{ "aria-label": t.alertClose, "data-notif-archive-close": "" }}
      >
        <div className={styles.filters}>
          <Filter
            label={t.notifArchiveFilterType}
            all={t.notifArchiveAllTypes}
            options={ALL_NOTIF_TYPES.map((value) => ({
              value,
              label: notifTypeMeta(value, lang, t).label,
            }))}
            value={type}
            onChange={setType}
            data-notif-archive-filter-type=""
          />
          <Filter
            label={t.notifArchiveFilterSender}
            all={t.notifArchiveAllSenders}
            options={senders}
            value={sender}
            onChange={setSender}
            data-notif-archive-filter-sender=""
          />
        </div>
        {state === "loading" ? (
          <p role="status" className={styles.message} data-notif-archive-loading="">
            {t.notifArchiveLoading}
          </p>
        ) : state === "failed" ? (
          <div role="alert" className={styles.message} data-notif-archive-error="">
            <p>{t.notifArchiveLoadError}</p>
            <button type="button" data-btn="solid" onClick={reload} data-notif-archive-retry="">
              {t.notifArchiveRetry}
            </button>
          </div>
        ) : (
          <>
            {shown.length === 0 ? (
              <p className={styles.message} data-notif-archive-empty="">
                {t.notifArchiveEmpty}
              </p>
            ) : (
              <ul className={styles.rows}>
                {shown.map((n) => (
                  <ArchiveRow key={n.id} n={n} labelOf={labelOf} />
                ))}
              </ul>
            )}
            {nextCursor && (
              <button
                type="button"
                className={styles.older}
                data-btn="back"
                // `disabled` would take the focus away.
                aria-disabled={isLoadingOlder}
                onClick={loadOlder}
                data-notif-archive-load-more=""
              >
                {isLoadingOlder ? t.notifArchiveLoading : t.notifArchiveLoadMore}
              </button>
            )}
          </>
        )}
      </LayerFrame>
    </Layer>
  );
}

type FilterProps = {
  label: string;
  /** The name of the option that shows everything. */
  all: string;
  /**
   * Without the option for everything, which `Filter` puts first itself. When empty, the select is
   * disabled, as there is nothing to choose.
   */
  options: { value: string; label: string }[];
  /**
   * Must be empty or the value of one of the options. Otherwise the select would show its first
   * option while the list is filtered by something else.
   */
  value: string;
  onChange: (value: string) => void;
  /**
   * Ends up on the select itself, not on the label around it.
   */
  [mark: `data-${string}`]: string;
};

/**
 * Keeps no state: the choice lives in the archive, which passes it back as `value` after each
 * `onChange`.
 */
function Filter({ label, all, options, value, onChange, ...mark }: FilterProps) {
  return (
    <label className={styles.filter}>
      <span>{label}</span>
      <select
        data-field=""
        value={value}
        disabled={options.length === 0}
        onChange={(event) => onChange(event.target.value)}
        {...mark}
      >
        <option value="">{all}</option>
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </select>
    </label>
  );
}

/**
 * `labelOf` comes from the archive, which holds the staff list, so a row names its sender just as
 * the filter does. A notification without a sender shows no name. Any reason other than
 * "dismissed", a missing one included, reads as closed, while the row's data attribute keeps the
 * exact reason or stays empty.
 */
function ArchiveRow({ n, labelOf }: { n: Notification; labelOf: (staffId: string) => string }) {
  const { t } = useStaff();
  const sender = senderOf(n);
  return (
    <li data-notif-archive-row="" data-notif-archive-reason={n.archiveReason ?? ""}>
      <NotificationFacts n={n}>
        <FactChip>
          {n.archiveReason === "dismissed" ? t.notifArchiveReasonDismissed : t.notifArchiveReasonClosed}
        </FactChip>
        {sender && <span {...AUTO_DIR}>{labelOf(sender)}</span>}
      </NotificationFacts>
      <p>
        <AlertText n={n} className={styles.said} />
      </p>
    </li>
  );
}
