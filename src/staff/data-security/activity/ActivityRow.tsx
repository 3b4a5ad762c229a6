// One entry of the activity log: what was done and when, whether it can be undone, and what exactly was recorded.

import { type ReactNode, useId } from "react";
import type { ActivityEntry } from "../../../data/records/administration.ts";
import { whyNotUndoable } from "../../../data/tables/undo-reasons.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { joinParts } from "../../../kit/join-parts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import styles from "./ActivityRow.module.css";
import { ACTIVITY_TEXTS } from "./activity-texts.ts";
import { type ChangedField, describeActivity, type StaffNames } from "./describe-activity.ts";
import { entryTime } from "./entry-time.ts";
import { isolated, withIsolated } from "./isolated-text.tsx";

/** Most entries are of these kinds. Only their technical detail says that there is no undo. */
const NEVER_UNDOABLE = ["money_never_undoable", "not_undoable_entity"];

type ActivityRowProps = {
  entry: ActivityEntry;
  names: StaffNames;
  /**
   * Only asks for the undo. Nothing is sent until the dialog has been confirmed.
   */
  onRequestUndo: (entry: ActivityEntry) => void;
};

/**
 * One call to describeActivity gives both the sentence in view and the fields in the folded
 * detail, so the two rest on the same entry, language and names.
 */
export function ActivityRow({ entry, names, onRequestUndo }: ActivityRowProps) {
  const { lang } = useStaff();
  const texts = ACTIVITY_TEXTS[lang];
  const zone = useClinicZone();
  // Ties the undo button to this row's sentence. Each such button has the same label, and the
  // sentence tells people with screen readers which change it belongs to.
  const sentenceId = useId();
  const { sentence, fields } = describeActivity(entry, lang, names);
  const { at, undone, undoable, impersonatedByEmail: support } = entry;
  // An entry that can be undone, or already is, needs no reason. For the others whyNotUndoable is
  // asked first, and if it finds nothing, a later change is given as the cause, as with a renamed
  // clinic that can no longer be undone.
  const reason = undoable || undone ? null : (whyNotUndoable(entry) ?? "value_changed_since");
  const whyNot = reason && (
    <span className={styles.soft} data-activity-undo-reason="">
      {texts.undoReasons[reason]}
    </span>
  );
  // Picks one of two places for the same element, so the reason never appears twice: a payment has
  // it in the folded detail, a renamed clinic beside the row. Without a reason both places stay
  // empty.
  const isInDetail = reason && NEVER_UNDOABLE.includes(reason);
  return (
    <li className={styles.row} data-activity-row="" data-activity-row-id={entry.id}>
      <p className={styles.sentence} id={sentenceId} data-activity-sentence="">
        {withIsolated(sentence)}
      </p>
      <p className={styles.soft}>
        <time dir="ltr" dateTime={at} data-activity-time="">
          {joinParts(entryTime(at, lang, zone))}
        </time>
      </p>
      {support && (
        <p className={styles.support} data-activity-impersonation="">
          <Icon name="warning" />
          <span>
            {withIsolated(
              texts.impersonationLine(isolated(support), isolated(entry.actorName ?? texts.systemActor)),
            )}
          </span>
        </p>
      )}
      <div className={styles.undo}>
        {undone && (
          <span className={styles.tag} data-activity-undone-tag="">
            {texts.alreadyUndoneTag}
          </span>
        )}
        {undoable && (
          <button
            type="button"
            data-btn="back"
            aria-describedby={sentenceId}
            onClick={() => onRequestUndo(entry)}
            data-activity-undo=""
          >
            {texts.undo}
          </button>
        )}
        {!isInDetail && whyNot}
      </div>
      <Detail entry={entry} fields={fields}>
        {isInDetail && whyNot}
      </Detail>
    </li>
  );
}

/**
 * The children are the reason why there is no undo, if its place is here, or else nothing.
 */
type DetailProps = { entry: ActivityEntry; fields: ChangedField[]; children: ReactNode };

function Detail({ entry, fields, children }: DetailProps) {
  const texts = ACTIVITY_TEXTS[useStaff().lang];
  // The codes are shown as recorded, without translation. Those that are null are skipped along
  // with their labels, so an entry without a reference has no line for one.
  const raw = [
    [texts.rawAction, entry.action],
    [texts.rawRef, entry.ref],
    [texts.rawEntityType, entry.entityType],
    [texts.rawEntityId, entry.entityId],
    [texts.rawUndoOf, entry.undoOf],
  ];
  // The labels serve as keys, so the fields of one entry need labels that differ. Each value has
  // its own bdi, which keeps an Arabic name and an English one from reordering each other around
  // the arrow.
  return (
    <details className={styles.detail} data-activity-detail="">
      <summary>
        {texts.technicalDetail} <Icon name="fold" />
      </summary>
      {fields.map(({ label, before, after }) => (
        <p key={label} data-activity-detail-field="">
          <strong>{label}:</strong> <bdi>{before}</bdi> <Icon name="go" /> <bdi>{after}</bdi>
        </p>
      ))}
      {children}
      <p className={styles.raw} data-activity-detail-raw="">
        {raw.map(
          ([label, code]) =>
            code && (
              <span key={label} dir="ltr">
                {label}: <bdi>{code}</bdi>
              </span>
            ),
        )}
      </p>
    </details>
  );
}
