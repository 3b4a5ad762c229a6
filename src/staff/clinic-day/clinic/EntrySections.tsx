// The entries of a day, by kind, each with a way to remove it.

import { useState } from "react";
import { SCHEDULE_KINDS, type ScheduleEntry } from "../../../data/records/rooms.ts";
import type { Id } from "../../../data/records/session.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { DayRow } from "../DayRow.tsx";
import type { ClinicNames } from "../use-clinic-names.ts";
import styles from "./EntrySections.module.css";

/**
 * The section titles are keyed by entry kind, so a kind from SCHEDULE_KINDS finds its title
 * directly. A new kind needs a title in both languages. The words for delete and cancel come from
 * the shared texts instead.
 */
const COPY = {
  en: {
    sections: { room: "Rooms", assistant: "Assistants", equipment: "Devices & materials" },
    confirm: "Confirm",
  },
  ar: {
    sections: { room: "الغرف", assistant: "المساعدون", equipment: "الأجهزة والمواد" },
    confirm: "تأكيد",
  },
};

type EntrySectionsProps = {
  entries: ScheduleEntry[];
  names: ClinicNames;
  patientName: (id: Id | null) => string;
  onRemove: (entry: ScheduleEntry) => void;
};

/**
 * Splits the entries into one section per kind, in the order of SCHEDULE_KINDS. The question about
 * removal is held here as a single entry id rather than in the rows, so at most one row asks at a
 * time: asking on a second row takes the question away from the first.
 */
export function EntrySections({ entries, names, patientName, onRemove }: EntrySectionsProps) {
  const copy = COPY[useStaff().lang];
  /** The entry that asks whether it is to be removed. */
  const [asking, setAsking] = useState<Id | null>(null);
  return (
    <div className={styles.sections}>
      {SCHEDULE_KINDS.map((kind) => {
        // Filtering keeps the order of the entries as they came in, so sorting is up to the
        // caller.
        const ofKind = entries.filter((entry) => entry.kind === kind);
        // A kind without entries gets no heading at all. With no entries whatsoever only the empty
        // wrapper is left.
        if (!ofKind.length) return null;
        return (
          <section key={kind} className={styles.section} data-ops-section={kind}>
            <h2>{copy.sections[kind]}</h2>
            <ul>
              {ofKind.map((entry) => (
                <DayRow
                  key={entry.id}
                  id={entry.id}
                  mark="data-ops-row"
                  start={entry.startsAt}
                  end={entry.endsAt}
                  title={titleOf(entry, names)}
                  chips={[names.nameOf(kind === "room" ? entry.staffId : entry.roomId)]}
                  units={entry.units}
                  patientId={entry.patientId}
                  patientName={patientName(entry.patientId)}
                  note={entry.note}
                >
                  <Removal
                    isAsking={asking === entry.id}
                    onAsk={(isAsked) => setAsking(isAsked ? entry.id : null)}
                    onYes={() => {
                      // The question is withdrawn before the removal starts, so a row that is
                      // still listed afterwards shows its cross again instead of an open question.
                      setAsking(null);
                      onRemove(entry);
                    }}
                  />
                </DayRow>
              ))}
            </ul>
          </section>
        );
      })}
    </div>
  );
}

/**
 * The title is the name of whatever the entry is about. Equipment that was typed by hand has no
 * itemId, so when no name is found for it the typed subject is the title, and an empty text is the
 * last resort.
 */
function titleOf({ kind, roomId, staffId, itemId, subject }: ScheduleEntry, names: ClinicNames): string {
  const id = { room: roomId, assistant: staffId, equipment: itemId }[kind];
  return names.nameOf(id) || subject || "";
}

type RemovalProps = { isAsking: boolean; onAsk: (isAsked: boolean) => void; onYes: () => void };

/**
 * Holds no state of its own: the parent says through isAsking which of the two forms is shown, and
 * both answers go back to it.
 */
function Removal({ isAsking, onAsk, onYes }: RemovalProps) {
  const { lang, t } = useStaff();
  // The ref sits on the cross only, which is absent while the question is shown and mounted anew
  // after a cancel.
  const button = useFocusBack(isAsking);
  if (!isAsking) {
    return (
      <button
        ref={button}
        type="button"
        className={styles.remove}
        aria-label={t.delete}
        title={t.delete}
        onClick={() => onAsk(true)}
        data-ops-row-delete=""
      >
        <Icon name="cross" />
      </button>
    );
  }
  return (
    <span className={styles.question}>
      <button
        type="button"
        className={styles.yes}
        data-btn="solid"
        // The second click of a double click is no answer to the question.
        onClick={(event) => isSecondPress(event) || onYes()}
        data-ops-row-delete-confirm=""
      >
        {COPY[lang].confirm}
      </button>
      <button
        type="button"
        data-btn="back"
        // biome-ignore lint/a11y/noAutofocus: the button that was pressed is gone
        autoFocus
        onClick={() => onAsk(false)}
        data-ops-row-delete-cancel=""
      >
        {t.cancel}
      </button>
    </span>
  );
}
