// Brings the clinic's data back from an archive that its recovery key opens.
import type { ExportJob } from "../../../data/records/administration.ts";
import { DataCard } from "../DataCard.tsx";
import { DesktopOnlyLane } from "../DesktopOnlyLane.tsx";
import type { Lane } from "../lane.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { RestoreForm } from "./RestoreForm.tsx";

type RestoreCardProps = {
  lane: Lane;
  /** An archive that the server still has. */
  readyArchive: ExportJob | undefined;
};

export function RestoreCard({ lane, readyArchive }: RestoreCardProps) {
  const texts = useDataSecurityTexts();
  return (
    <DataCard title={texts.dsImportTitle} data-ds-card="restore">
      <div data-ds-recovery="">
        {lane === "desktop" ? (
          <RestoreForm readyArchive={readyArchive} />
        ) : (
          <DesktopOnlyLane which={lane === "phone" ? "restore" : "recovery"} />
        )}
      </div>
    </DataCard>
  );
}
