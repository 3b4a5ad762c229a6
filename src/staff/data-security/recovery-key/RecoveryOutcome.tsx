// Tells how a restore ended.
import type { RecoveryOutcomeCode } from "../../../data/tables/recovery-key.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./RecoveryOutcome.module.css";

const OUTCOMES = {
  ok: { tone: "ok", text: "dsRkOutOk" },
  "bad-recovery-key-format": { tone: "bad", text: "dsRkOutBadFormat" },
  "wrong-recovery-key": { tone: "bad", text: "dsRkOutWrongKey" },
  "corrupt-archive": { tone: "bad", text: "dsRkOutCorrupt" },
  "empty-archive": { tone: "warn", text: "dsRkOutEmpty" },
  "legacy-kek-archive": { tone: "warn", text: "dsRkOutLegacy" },
  "manifest-invalid": { tone: "bad", text: "dsRkOutManifestInvalid" },
  "no-room": { tone: "bad", text: "dsRkOutNoRoom" },
  "ended-by-other": { tone: "bad", text: "dsRkEndedByOther" },
  undetermined: { tone: "bad", text: "dsRkOutUndetermined" },
} as const satisfies Record<RestoreOutcome | "undetermined", { tone: string; text: string }>;

/**
 * How the platform says that it ended, or why it never began: its disk or the clinic's storage is full, or another import has
 * taken the place of this one.
 */
export type RestoreOutcome = RecoveryOutcomeCode | "no-room" | "ended-by-other";

type RecoveryOutcomeProps = {
  /** Null when the answer had none, or never came. */
  outcome: RestoreOutcome | null;
  /** What the archive was of, if not of the whole clinic. */
  merged?: "patient" | "range";
};

export function RecoveryOutcome({ outcome, merged }: RecoveryOutcomeProps) {
  const texts = useDataSecurityTexts();
  const { tone, text } = OUTCOMES[outcome ?? "undetermined"];
  // The owner has read the same before they began.
  const whatItDid = `${texts.dsRkMerges} ${merged === "patient" ? texts.dsRkChartTexts : ""}`;
  return (
    <p role="status" className={styles.outcome} data-tone={tone}>
      {merged ? `${texts.dsRkMerged} ${whatItDid}` : texts[text]}
    </p>
  );
}
