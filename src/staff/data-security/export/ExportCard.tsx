// Has a backup of the clinic's data prepared, and gives it to the owner: a zip file in a browser, a sealed archive in the
// desktop app.
import { type MouseEvent, useState } from "react";
import { addDays } from "../../../data/tables/day-keys.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useClinicDay } from "../../workspace/use-clinic-clock.ts";
import { DataCard } from "../DataCard.tsx";
import { DesktopOnlyLane } from "../DesktopOnlyLane.tsx";
import type { Lane } from "../lane.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { ArchiveExport } from "./ArchiveExport.tsx";
import { ScopeChoice } from "./ScopeChoice.tsx";
import type { ExportChoice, ExportJobs } from "./use-export-jobs.ts";
import { ZipExport } from "./ZipExport.tsx";

type ExportCardProps = { lane: Lane; jobs: ExportJobs };

const DAYS_AT_FIRST = 90;

export function ExportCard({ lane, jobs }: ExportCardProps) {
  const texts = useDataSecurityTexts();
  const today = useClinicDay();
  const patients = useClinicReadWhen(lane !== "phone", "listPatients", "");
  const [chosen, setChosen] = useState<Partial<ExportChoice>>({});
  // The screen may stay open past midnight. What is exported then must not end on the day before.
  const days = { from: addDays(today, -DAYS_AT_FIRST), to: today };
  const choice: ExportChoice = { scope: "full", patientId: "", ...days, ...chosen };
  const change = (part: Partial<ExportChoice>) => setChosen((last) => ({ ...last, ...part }));

  // The field always shows somebody. Whoever that is stays chosen when the list is read again.
  const listed = patients.value;
  if (listed && !listed.some(({ id }) => id === choice.patientId)) {
    const patientId = listed[0]?.id ?? "";
    if (patientId !== choice.patientId) change({ patientId });
  }

  const { scope, patientId, from, to } = choice;
  const isComplete = scope === "full" || Boolean(scope === "patient" ? patientId : from || to);
  const onRequest = (press: MouseEvent) => {
    if (!isSecondPress(press)) void jobs.request(lane === "desktop" ? "v4" : "zip", choice);
  };
  const parts = { jobs, patients: listed ?? [], isComplete, onRequest };
  return (
    <DataCard title={texts.dsExportTitle} data-ds-card="export">
      {lane === "phone" ? (
        <DesktopOnlyLane which="export" />
      ) : (
        <>
          <ScopeChoice choice={choice} onChange={change} patients={patients} />
          {lane === "desktop" ? <ArchiveExport {...parts} choice={choice} /> : <ZipExport {...parts} />}
        </>
      )}
    </DataCard>
  );
}
