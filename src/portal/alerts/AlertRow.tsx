// One alert of the clinic. An unread one has the colours of its kind.
import type { CSSProperties } from "react";
import type { PatientAlert } from "../../data/records/portal.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppBtnPrimary, ppCard, ppType } from "../look/style-tokens.ts";
import { WrittenText } from "../messages/WrittenText.tsx";
import { formatSentAt } from "../portal-dates.ts";
import styles from "./AlertRow.module.css";

/**
 * `label` is a key of the dictionary and not the text itself, so that one table serves both
 * languages.
 */
type Kind = {
  label: "alertKindUrgent" | "alertKindNote" | "alertKindSystem" | "alertKindUpdate";
  /** The colour of its name. */
  ink: string;
  /** The colour behind an unread one. */
  tint: string;
  /**
   * The colour of the border around an unread one; it is also handed to the stylesheet as
   * `--kind-line`.
   */
  line: string;
};

/**
 * The type demands an entry for each known kind, so a new kind won't compile until it has its
 * colours here.
 */
const KINDS: Record<PatientAlert["kind"], Kind> = {
  urgent: {
    label: "alertKindUrgent",
    ink: "var(--danger)",
    tint: "var(--danger-soft)",
    line: "var(--danger)",
  },
  note: {
    label: "alertKindNote",
    ink: "var(--accent-deep)",
    tint: "var(--accent-soft)",
    line: "var(--accent-deep)",
  },
  update: {
    label: "alertKindUpdate",
    ink: "var(--accent-deep)",
    tint: "var(--surface)",
    line: "var(--card-line)",
  },
  system: { label: "alertKindSystem", ink: "var(--cta)", tint: "var(--icon-bg)", line: "var(--card-line)" },
};

type AlertRowProps = {
  isAr: boolean;
  t: PortalTexts;
  alert: PatientAlert;
  /**
   * The clinic's zone, not the device's: 21:30 UTC on 9 March is written as 00:30 on 10 March for
   * Baghdad.
   */
  timezone: string;
  onRebook: () => void;
};

/**
 * Draws the alert from its kind and from whether it has been read. The button for a new visit
 * depends on the subject instead, so a declined booking offers it whatever the kind, and after
 * reading too.
 */
export function AlertRow({ isAr, t, alert, timezone, onRebook }: AlertRowProps) {
  const { kind, subject, body, bodyAr, createdAt, readAt } = alert;
  // The clinic may send a kind that the type doesn't know; it then looks like an ordinary update,
  // and taking the fields apart doesn't throw.
  const { label, ink, tint, line } = KINDS[kind] ?? KINDS.update;
  const isUnread = !readAt;
  const sentAt = formatSentAt(createdAt, isAr, timezone);
  // The cast is needed because React's style type has no custom properties. A gradient from a tint
  // to the same tint is an even layer, which lets the tint lie above the opaque surface within one
  // background.
  const look = {
    "--kind-ink": ink,
    "--kind-line": line,
    // Some tints are transparent, and the card's shadow would show through.
    ...ppCard(
      isUnread ? { background: `linear-gradient(${tint}, ${tint}), var(--surface)`, borderColor: line } : {},
    ),
  } as CSSProperties;
  // Undefined removes `data-unread` for a read alert, where false would be written out as text. On
  // the kind's name it takes away the inline colour of the eyebrow style, which would otherwise
  // win over the stylesheet.
  return (
    <article className={styles.alert} style={look} data-unread={isUnread || undefined}>
      <header className={styles.head}>
        <span className={styles.dot} />
        <b className={styles.kind} style={{ ...ppType.eyebrow(isAr), color: undefined }}>
          {t[label]}
        </b>
        {isUnread && <span className={styles.new}>{t.alertsNew}</span>}
        {sentAt && (
          <time dateTime={createdAt} dir="auto" style={ppType.micro}>
            {sentAt}
          </time>
        )}
      </header>
      <div style={ppType.body}>
        <WrittenText isAr={isAr} text={inLanguage(body, bodyAr, isAr)} />
      </div>
      {subject === "booking_declined" && (
        <button
          type="button"
          data-btn="solid"
          style={ppBtnPrimary()}
          onClick={onRebook}
          data-portal-alert-rebook=""
        >
          {t.w3Rebook}
        </button>
      )}
    </article>
  );
}
