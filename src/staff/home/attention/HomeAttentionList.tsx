// The rows of what needs attention. One row of a list is open at a time.
import { useState } from "react";
import type { Notification } from "../../../data/records/alerts.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Note } from "../../../data/records/chart.ts";
import { fmtClock } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { emptyLine, exceptionRowEdge, rowBase, stateChip } from "../../staff-kit/board/board-styles.ts";
import { exceptionLabel } from "../../staff-kit/board/booking-state.ts";
import { OtherFile } from "../../staff-kit/board/OtherFile.tsx";
import { OlderTag } from "../../staff-kit/notes/NoteMarks.tsx";
import { noteColor } from "../../staff-kit/notes/note-color.ts";
import { useClinicNotes } from "../../staff-kit/notes/use-clinic-notes.ts";
import { useNotePatients } from "../../staff-kit/notes/use-note-patients.ts";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { useNotifications, useStaff } from "../../workspace/staff-context.tsx";
import card from "../home-card.module.css";
import type { OpenProfile } from "../open-profile.ts";
import { AlertRow } from "./AlertRow.tsx";
import { AttentionRow, OpenButton, type RowState } from "./AttentionRow.tsx";
import type { HomeAlertTarget } from "./alert-target.ts";
import styles from "./attention.module.css";
import { alertKey, type HomeAttentionGroup } from "./attention-items.ts";
import { CloseNote } from "./CloseNote.tsx";

/**
 * Kept here because exceptionLabel is asked only for missed bookings in this list.
 */
const OVERDUE = { en: "Overdue", ar: "تأخّر" };

/**
 * The same list serves wherever these rows are shown, and it keeps its own open row in each place.
 */
export type HomeAttentionListProps = {
  /**
   * Already in order and with repeated alerts folded. The list draws them as they come and doesn't
   * sort.
   */
  groups: HomeAttentionGroup[];
  /** Bookings, notes or alerts couldn't be read. */
  isUnread: boolean;
  onRetry: () => void;
  /**
   * Null means that the alert has no screen to open, or that its note or booking isn't loaded.
   */
  alertTarget: (alert: Notification) => HomeAlertTarget | null;
  onOpenProfile: OpenProfile;
  /** The clinic's time zone. */
  tz: string;
  /** Called after a row has opened another screen. */
  onNavigate?: () => void;
};

/**
 * The two props left in leading are alertTarget and onOpenProfile. The rows get openProfile and
 * openTarget instead of the bare callbacks, so that onNavigate is called after either.
 */
export function HomeAttentionList({
  groups,
  isUnread,
  onRetry,
  tz,
  onNavigate,
  ...leading
}: HomeAttentionListProps) {
  const { t, isAr } = useStaff();
  const isOnline = useIsOnline();
  const { state } = useClinicNotes();
  const { isKnown } = useNotifications();
  const router = useShellRouter();
  // Null when no row is open. One key for the whole list is what closes a row when another is
  // opened.
  const [openKey, setOpenKey] = useState<string | null>(null);
  // True as soon as one row is a note, since the other kinds of row take no patient from here.
  const patientOf = useNotePatients(groups.some(({ item }) => item.kind === "note"));

  // The profile is opened before onNavigate is called, so a window around the list can close once
  // the new screen has been asked for.
  const openProfile: OpenProfile = (patientId, section) => {
    leading.onOpenProfile(patientId, section);
    onNavigate?.();
  };
  const openTarget = ({ path }: HomeAlertTarget) => {
    router.push(path);
    onNavigate?.();
  };

  // For example, a row opened as "n-a" gets the key "n-b" when alert "b" joins at the front.
  // openKey is still "n-a", which is found among the members.
  const rowOf = ({ key, item, members }: HomeAttentionGroup) => {
    // a repeated alert changes the key of its row, which stays open all the same
    const isOpen = openKey !== null && [key, ...members.map(alertKey)].includes(openKey);
    // An open row sets null, whichever member's key was remembered. A closed one stores its
    // present key and so replaces that of another row.
    const row: RowState = { isOpen, onToggle: () => setOpenKey(isOpen ? null : key) };
    // The default takes the late and missed bookings. Their item already has the kind and the
    // booking that BookingRow needs, and such a row doesn't unfold.
    switch (item.kind) {
      case "note":
        return (
          <NoteRow
            key={key}
            {...row}
            note={item.note}
            patient={patientOf(item.note)}
            onOpenProfile={openProfile}
          />
        );
      case "alert":
        return (
          <AlertRow
            key={key}
            {...row}
            alert={item.alert}
            members={members}
            alertTarget={leading.alertTarget}
            onOpenTarget={openTarget}
          />
        );
      default:
        return <BookingRow key={key} {...item} tz={tz} onOpenProfile={openProfile} />;
    }
  };

  // An empty list alone doesn't prove that all is clear: the alerts must be known and the notes
  // loaded. Until then nothing is drawn. A failed read skips this branch and shows the error
  // below.
  if (groups.length === 0 && !isUnread) {
    return isKnown && state === "loaded" && <p style={emptyLine}>{t.homeAllClear}</p>;
  }
  // What could be read stays on show under the error, so one failed source doesn't hide the rows
  // of the others.
  return (
    <>
      {isUnread && (
        <ListReadState
          compact
          scope="home-attention"
          verdict={{ kind: isOnline ? "error" : "offline", cached: false }}
          isAr={isAr}
          onRetry={onRetry}
        />
      )}
      {groups.length > 0 && <ul className={card.list}>{groups.map(rowOf)}</ul>}
    </>
  );
}

type NoteRowProps = RowState & { note: Note; patient: string; onOpenProfile: OpenProfile };

/**
 * The text and the patient's name are typed by people in either language, so each gets its own
 * direction. The rest of the props, isOpen and onToggle, go on to AttentionRow unchanged.
 */
function NoteRow({ note, patient, onOpenProfile, ...row }: NoteRowProps) {
  const { t } = useStaff();
  return (
    <AttentionRow
      {...row}
      kind="note"
      color={noteColor(note)}
      text={
        <span className={styles.typed} {...AUTO_DIR}>
          {note.body}
        </span>
      }
      chips={
        <span className={styles.about}>
          <span className={styles.patient} {...AUTO_DIR}>
            {patient}
          </span>
          <OlderTag note={note} />
        </span>
      }
      dismiss={<CloseNote note={note} />}
      data-note-id={note.id}
    >
      <OpenButton
        label={t.openProfile}
        onClick={() => onOpenProfile(note.patientId, "notes")}
        data-attn-open-source=""
      />
    </AttentionRow>
  );
}

type BookingRowProps = {
  kind: "overdue" | "no_show";
  booking: Reservation;
  tz: string;
  onOpenProfile: OpenProfile;
};

/**
 * The whole row is the button and leads to the patient's visits, unlike the rows of notes and
 * alerts, which unfold first.
 */
function BookingRow({ kind, booking, tz, onOpenProfile }: BookingRowProps) {
  const { lang, isAr } = useStaff();
  const { patientId, name, nameAr, slotStart } = booking;
  const label = kind === "no_show" ? exceptionLabel(kind, isAr) : OVERDUE[lang];
  // Shared by the button and the plain row, so both look the same and are found by the same
  // attributes.
  const row = {
    className: styles.booking,
    style: { ...rowBase, ...exceptionRowEdge },
    "data-role": "home-attn-row",
    "data-attn-kind": kind,
    "data-exception": kind,
  };
  // The name and the time are isolated with bdi, so that an Arabic name beside a Latin one or a
  // clock doesn't reorder the line.
  const content = (
    <>
      <span style={stateChip("var(--danger)")} data-role="home-exception-tag" data-exception={kind}>
        {label}
      </span>
      <span className={styles.name}>
        <bdi>{inLanguage(name, nameAr, isAr)}</bdi>
        <OtherFile booking={booking} />
      </span>
      <bdi className={styles.when}>{fmtClock(lang, slotStart, tz)}</bdi>
    </>
  );
  // A booking without a patientId has no profile to open, so its row must not offer a press.
  return (
    <li>
      {patientId ? (
        <button type="button" {...row} onClick={() => onOpenProfile(patientId, "visits")}>
          {content}
        </button>
      ) : (
        <div {...row}>{content}</div>
      )}
    </li>
  );
}
