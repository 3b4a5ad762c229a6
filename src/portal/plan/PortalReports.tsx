// The reports and diagnostic files that the clinic has shared. A PDF opens in the browser, any other file is saved.

import { use, useCallback, useEffect, useId, useState } from "react";
import { portalRequest } from "../../data/api/portal/requests.ts";
import type { SharedReport } from "../../data/records/portal.ts";
import type { Id } from "../../data/records/session.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { Icon } from "../../kit/Icon.tsx";
import { joinParts } from "../../kit/join-parts.tsx";
import { onReturn } from "../../kit/on-return.ts";
import { Spinner } from "../../kit/Spinner.tsx";
import { asWritten } from "../../kit/text-language.ts";
import { useFocusBack } from "../../kit/use-focus-back.ts";
import { openReport, ReportOpenError } from "../../shell/files/open-report.ts";
import { useAnotherTry } from "../../shell/images/use-another-try.ts";
import { AsOfLine } from "../as-of/AsOfLine.tsx";
import type { Known } from "../as-of/as-of.ts";
import { NoticeBox, RetryButton } from "../look/NoticeBox.tsx";
import { ppBtnGhost, ppEmpty, ppInset, ppType } from "../look/style-tokens.ts";
import { PortalContext } from "../portal-context.ts";
import { clinicZone } from "../portal-dates.ts";
import styles from "./PortalReports.module.css";
import { reportRow } from "./report-rows.ts";

/**
 * Both languages need the same keys, as the code picks one half and reads from it blindly. The
 * texts "empty" and "unread" are kept apart on purpose of meaning: the first is an answer of the
 * clinic, the second the lack of one.
 */
const COPY = {
  en: {
    title: "Reports",
    empty: "No reports have been shared with you yet.",
    unread: "Your reports could not be loaded.",
    open: "Open",
    opening: "Opening…",
    failed: "Could not open the report — try again.",
    gone: "This report is no longer available.",
    chooser: "Save report",
  },
  ar: {
    title: "التقارير",
    empty: "لم تتم مشاركة أي تقرير معك بعد.",
    unread: "تعذّر تحميل تقاريرك.",
    open: "فتح",
    opening: "جارٍ الفتح…",
    failed: "تعذّر فتح التقرير — حاول مجدداً.",
    gone: "لم يعد هذا التقرير متاحاً.",
    chooser: "حفظ التقرير",
  },
};

type PortalReportsProps = {
  isAr: boolean;
  /** Another number reads the list again. */
  reloadKey?: number;
};

/**
 * Joins two independent states: the list with its freshness, from useSharedReports, and the press
 * that is under way, kept here. They meet in one place only, as a failed opening also reads the
 * list again.
 */
export function PortalReports({ isAr, reloadKey = 0 }: PortalReportsProps) {
  const copy = isAr ? COPY.ar : COPY.en;
  const titleId = useId();
  const { reports, readAt, hasFailed, isReading, readAgain } = useSharedReports(reloadKey);
  const timezone = clinicZone(use(PortalContext)?.brand);
  // Holds one id, that of the latest press. If a second report is pressed while the first is still
  // opening, the mark moves to the second.
  const [openingId, setOpeningId] = useState<Id | null>(null);
  // One message for the whole section. An empty text means none, and a new press clears the old
  // one.
  const [error, setError] = useState("");

  // Failures end here as a message and aren't thrown on, which is why the caller can drop the
  // promise.
  async function open({ id, url, contentType }: SharedReport, fileName: string): Promise<void> {
    setOpeningId(id);
    setError("");
    try {
      // A content type that is null or empty becomes undefined, so openReport is given none.
      await openReport(url, fileName, copy.chooser, contentType || undefined);
    } catch (error) {
      // Only a 404 says that the report is gone; a lost connection or another status invites the
      // patient to try again. Inside this block, error is the caught one and hides the state of
      // the same name.
      const isGone = error instanceof ReportOpenError && error.status === 404;
      setError(isGone ? copy.gone : copy.failed);
      // The list may be out of date, most clearly after a 404. Reading it again takes a withdrawn
      // report off the page.
      readAgain();
    }
    // Another report may have been pressed meanwhile.
    setOpeningId((current) => (current === id ? null : current));
  }

  // What is drawn follows from reports, isReading and hasFailed. Without a list there is a spinner
  // during a read and the notice with a retry button after it. Once there is a list it stays
  // through later reads, and a failure only adds the line on its age. An empty array is a true
  // answer and gets its own text.
  return (
    <section className={styles.reports} aria-labelledby={titleId} data-role="patient-reports">
      <h2 id={titleId} style={ppType.h2}>
        {copy.title}
      </h2>
      {error && (
        <p role="alert" className={styles.error} style={ppType.small}>
          {error}
        </p>
      )}
      {!reports && isReading && <Spinner isAr={isAr} size={26} />}
      {!reports && !isReading && (
        <NoticeBox text={copy.unread}>
          <RetryButton isAr={isAr} onPress={readAgain} />
        </NoticeBox>
      )}
      {reports && hasFailed && (
        <AsOfLine {...{ isAr, readAt, timezone, isReading }} onReadAgain={readAgain} />
      )}
      {reports?.length === 0 && <p style={{ ...ppEmpty(), ...ppType.body }}>{copy.empty}</p>}
      {reports && reports.length > 0 && (
        <ul className={styles.list}>
          {reports.map((report) => (
            <ReportItem
              key={report.id}
              report={report}
              isAr={isAr}
              isOpening={report.id === openingId}
              onOpen={(fileName) => void open(report, fileName)}
            />
          ))}
        </ul>
      )}
    </section>
  );
}

type ReportItemProps = {
  report: SharedReport;
  isAr: boolean;
  isOpening: boolean;
  /**
   * The row works out the file name with its other texts and hands it up, so that the parent
   * needn't do so again.
   */
  onOpen: (fileName: string) => void;
};

/**
 * Draws one report. It knows nothing of openings beyond its own flag, so other rows stay usable
 * while this one waits.
 */
function ReportItem({ report, isAr, isOpening, onOpen }: ReportItemProps) {
  const copy = isAr ? COPY.ar : COPY.en;
  const zone = clinicZone(use(PortalContext)?.brand);
  const { name, details, fileName } = reportRow(report, isAr, zone);
  // The buttons all read the same, so each is described by the name of its report for those who
  // hear the page.
  const nameId = useId();
  // The button is disabled while the report opens, and a disabled button can lose the keyboard
  // focus. The hook is told of that state and gets hold of the button through the ref.
  const button = useFocusBack(isOpening);
  return (
    <li className={styles.row} style={ppInset()} data-report-item={report.id}>
      <Icon name="paper" size={24} />
      <div className={styles.what}>
        <p id={nameId} className={styles.name} style={{ ...ppType.body, fontWeight: 700 }}>
          <bdi {...asWritten(name)}>{name}</bdi>
        </p>
        <p className={styles.soft} style={ppType.micro}>
          {joinParts(details)}
        </p>
      </div>
      <button
        ref={button}
        type="button"
        disabled={isOpening}
        aria-describedby={nameId}
        data-btn="ghost"
        data-report-open={report.id}
        style={ppBtnGhost()}
        onClick={() => onOpen(fileName)}
      >
        {isOpening ? copy.opening : copy.open}
      </button>
    </li>
  );
}

/**
 * One object for all of it, so that the list, its time and its flags change together and no
 * drawing sees a mix of two reads.
 */
type Shared = Known & {
  /** Null until the clinic has answered once. */
  reports: SharedReport[] | null;
  /**
   * True for first and later reads alike; whether there is anything to show meanwhile depends on
   * reports.
   */
  isReading: boolean;
};

/** A list that couldn't be read is asked for again until it comes, and whenever somebody comes back to the page. */
function useSharedReports(reloadKey: number): Shared & { readAgain: () => void } {
  // Reading is true from the start, before the effect has run. Otherwise the first drawing would
  // claim that the reports could not be loaded.
  const [shared, setShared] = useState<Shared>({
    reports: null,
    readAt: 0,
    hasFailed: false,
    isReading: true,
  });
  // The number itself means nothing; any change makes the effect below run again.
  const [attempt, setAttempt] = useState(0);
  // Counts from the current value and so needs no dependencies. The function stays the same
  // between drawings, and the listener below isn't removed and added each time.
  const readAgain = useCallback(() => setAttempt((current) => current + 1), []);
  // The condition turns false while a read runs and true again if that one fails too, so each
  // failure can lead to another try.
  useAnotherTry(shared.hasFailed && !shared.isReading, readAgain);
  // What onReturn gives back serves as the cleanup of the effect.
  useEffect(() => onReturn(readAgain), [readAgain]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another key or attempt reads the list again
  useEffect(() => {
    // Belongs to this one read. Example: the read for key 1 is slow and key 2 is asked for; the
    // cleanup sets the flag of the first to false, and its late answer is dropped instead of
    // replacing the newer list.
    let isNewest = true;
    // Taken before the request, not when the answer arrives: what changes on the way may be
    // missing from the list, so the earlier time is the one that it can vouch for.
    const askedAt = clinicNow();
    // Only the flag changes; the known list stays on the page during the read.
    setShared((known) => ({ ...known, isReading: true }));
    // A success replaces everything and clears an earlier failure. A failure keeps the list and
    // its old readAt, from which the patient can tell its age.
    readReports().then(
      (reports) => isNewest && setShared({ reports, readAt: askedAt, hasFailed: false, isReading: false }),
      () => isNewest && setShared((known) => ({ ...known, hasFailed: true, isReading: false })),
    );
    // Runs before the next read and also when the section goes away, so no answer touches the
    // state afterwards.
    return () => {
      isNewest = false;
    };
  }, [reloadKey, attempt]);

  return { ...shared, readAgain };
}

async function readReports(): Promise<SharedReport[]> {
  const answer = await portalRequest<SharedReport[]>("/api/portal/media/reports");
  // The type given to portalRequest is not checked at run time. An object such as one with items
  // would have no length, and the section would show neither rows nor the empty text; thrown here,
  // it takes the path of a failed read.
  if (!Array.isArray(answer)) throw new Error("no list of reports");
  return answer;
}
