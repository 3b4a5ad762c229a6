// The clinic's data in its owner's hands: backups, their return after a disaster, and the log of who changed what. All cards
// stay mounted and draw what the device can do, so that a window that gets narrower loses nothing.
import { inLanguage } from "../../data/tables/in-language.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { ActivityLogCard } from "./activity/ActivityLogCard.tsx";
import styles from "./DataSecurityScreen.module.css";
import { ExportCard } from "./export/ExportCard.tsx";
import { noteKept, useReceivedKeys } from "./export/received-keys.ts";
import { useExportJobs } from "./export/use-export-jobs.ts";
import { useLane } from "./lane.ts";
import { RecoveryKeyReveal } from "./recovery-key/RecoveryKeyReveal.tsx";
import { RestoreCard } from "./restore/RestoreCard.tsx";

export function DataSecurityScreen() {
  const { isAr, session } = useStaff();
  const lane = useLane();
  const jobs = useExportJobs();
  const newKey = useReceivedKeys().find(({ isKept }) => !isKept);
  return (
    <section className={styles.screen} data-screen-label="Data & Security">
      <div className={styles.cards}>
        <ExportCard lane={lane} jobs={jobs} />
        <RestoreCard lane={lane} readyArchive={jobs.readyArchive} />
      </div>
      <ActivityLogCard />
      {newKey && (
        <RecoveryKeyReveal
          key={newKey.display}
          display={newKey.display}
          clinicName={inLanguage(session.clinic.name, session.clinic.nameAr, isAr)}
          onAcknowledged={() => noteKept(newKey.jobId)}
        />
      )}
    </section>
  );
}
