// The reports and diagnostic files that the clinic has shared. A PDF opens in the browser, any other file is saved.

import { use, useCallback, useEffect, useId, useState } from "react";
import { portalRequest } from "../../data/api/portal/requests.ts";
import type { SharedReport } from "../../data/records/portal.ts";
import type { Id } from "../../data/records/session.ts";
import { Icon } from "../../kit/Icon.tsx";
import { joinParts } from "../../kit/join-parts.tsx";
import { onReturn } from "../../kit/on-return.ts";
import { asWritten } from "../../kit/text-language.ts";
import { useFocusBack } from "../../kit/use-focus-back.ts";
import { openReport, ReportOpenError } from "../../shell/files/open-report.ts";
import { useAnotherTry } from "../../shell/images/use-another-try.ts";
import { ppBtnGhost, ppEmpty, ppInset, ppType } from "../look/style-tokens.ts";
import { PortalContext } from "../portal-context.ts";
import { clinicZone } from "../portal-dates.ts";
import styles from "./PortalReports.module.css";
import { reportRow } from "./report-rows.ts";

const COPY = {
  en: {
    title: "Reports",
    empty: "No reports have been shared with you yet.",
    open: "Open",
    opening: "Opening…",
    failed: "Could not open the report — try again.",
    gone: "This report is no longer available.",
    chooser: "Save report",
  },
  ar: {
    title: "التقارير",
    empty: "لم تتم مشاركة أي تقرير معك بعد.",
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

export function PortalReports({ isAr, reloadKey = 0 }: PortalReportsProps) {
  const copy = isAr ? COPY.ar : COPY.en;
  const titleId = useId();
  const { reports, readAgain } = useSharedReports(reloadKey);
  const [openingId, setOpeningId] = useState<Id | null>(null);
  const [error, setError] = useState("");

  async function open({ id, url, contentType }: SharedReport, fileName: string): Promise<void> {
    setOpeningId(id);
    setError("");
    try {
      await openReport(url, fileName, copy.chooser, contentType || undefined);
    } catch (error) {
      const isGone = error instanceof ReportOpenError && error.status === 404;
      setError(isGone ? copy.gone : copy.failed);
      readAgain();
    }
    // Another report may have been pressed meanwhile.
    setOpeningId((current) => (current === id ? null : current));
  }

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
  onOpen: (fileName: string) => void;
};

function ReportItem({ report, isAr, isOpening, onOpen }: ReportItemProps) {
  const copy = isAr ? COPY.ar : COPY.en;
  const zone = clinicZone(use(PortalContext)?.brand);
  const { name, details, fileName } = reportRow(report, isAr, zone);
  const nameId = useId();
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
 * `reports` is null until the first answer. Patients see no error when the list can't be read: it looks empty, or as it was,
 * and is asked for again until it comes. It is also read anew when they come back to the page, as the rest of it is.
 */
function useSharedReports(reloadKey: number): { reports: SharedReport[] | null; readAgain: () => void } {
  const [reports, setReports] = useState<SharedReport[] | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const [attempt, setAttempt] = useState(0);
  const readAgain = useCallback(() => {
    setFailed(false);
    setAttempt((current) => current + 1);
  }, []);
  useAnotherTry(hasFailed, readAgain);
  useEffect(() => onReturn(readAgain), [readAgain]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another key or attempt reads the list again
  useEffect(() => {
    let isNewest = true;
    portalRequest("/api/portal/media/reports").then(
      (answer) => {
        if (isNewest) setReports(Array.isArray(answer) ? answer : []);
      },
      () => {
        if (!isNewest) return;
        setReports((known) => known ?? []);
        setFailed(true);
      },
    );
    return () => {
      isNewest = false;
    };
  }, [reloadKey, attempt]);

  return { reports, readAgain };
}
