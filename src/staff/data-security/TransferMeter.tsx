// How far a transfer is: a bar, what has been moved and checked, and why it stopped.
import { fmtBytes } from "../../data/tables/sizes.ts";
import { joinParts } from "../../kit/join-parts.tsx";
import type { Marks } from "../../kit/marks.ts";
import type { Missing, TransferProgress } from "./archive/transfer-parts.ts";
import styles from "./TransferMeter.module.css";
import { useDataSecurityTexts } from "./use-data-security-texts.ts";

export const WAITS_FOR = {
  connection: "dsArchWaiting",
  server: "dsArchServerDown",
} as const satisfies Record<Missing, string>;

/** What can be done after a failure. */
export const waysOn = ({ isNotCancelled }: TransferProgress) =>
  isNotCancelled ? "dsArchNotCancelled" : "dsArchGoOn";

export const percentOf = ({ bytesDone, bytesTotal }: TransferProgress): number =>
  bytesTotal > 0 ? Math.min(100, Math.round((bytesDone / bytesTotal) * 100)) : 0;

type TransferMeterProps = Marks & {
  /** For screen readers. */
  label: string;
  progress: TransferProgress;
};

/** The marks go to the line with the counts. */
export function TransferMeter({ label, progress, ...marks }: TransferMeterProps) {
  const texts = useDataSecurityTexts();
  const { phase, bytesDone, bytesTotal, membersDone, membersTotal, retries, refusals } = progress;
  const percent = percentOf(progress);
  return (
    <>
      <div
        role="progressbar"
        aria-label={label}
        aria-valuenow={percent}
        aria-valuemin={0}
        aria-valuemax={100}
        className={styles.bar}
        data-phase={phase}
      >
        <span style={{ inlineSize: `${percent}%` }} />
      </div>
      <p className={styles.counts} data-phase={phase} {...marks}>
        {joinParts([
          `${fmtBytes(bytesDone)} / ${fmtBytes(bytesTotal)}`,
          texts.dsArchVerified(membersDone, membersTotal),
          retries > 0 ? texts.dsArchRetries(retries) : null,
          refusals > 0 ? texts.dsArchRefused(refusals) : null,
        ])}
      </p>
    </>
  );
}

type TransferErrorProps = Marks & {
  /** What the owner can do now. The error itself is technical, and always in English. */
  advice: string | null;
  error: string;
};

/** The marks go to the error itself. */
export const TransferError = ({ advice, error, ...marks }: TransferErrorProps) => (
  <div role="alert" className={styles.error}>
    {advice && <p>{advice}</p>}
    <p {...marks}>
      <bdi>{error}</bdi>
    </p>
  </div>
);
