// The clinic's data in its owner's hands: backups, their return after a disaster, and the log of who changed what.
import { useStaff } from "../workspace/staff-context.tsx";
import { ActivityLogCard } from "./activity/ActivityLogCard.tsx";
import { ExportCard } from "./export/ExportCard.tsx";
import { useExportJobs } from "./export/use-export-jobs.ts";
import { useLane } from "./lane.ts";
import { RestoreCard } from "./restore/RestoreCard.tsx";
import { useDataSecurityTexts } from "./use-data-security-texts.ts";

export function DataSecurityScreen() {
  const { t } = useStaff();
  const texts = useDataSecurityTexts();
  const lane = useLane();
  const jobs = useExportJobs();
  return (
    <section data-screen-label="Data & Security">
      <p>{texts.dsKicker}</p>
      <h2>{t.dsTitle}</h2>
      <ExportCard lane={lane} jobs={jobs} />
      <RestoreCard lane={lane} readyArchive={jobs.readyArchive} />
      <ActivityLogCard />
    </section>
  );
}
