// Brings the clinic's data back from an archive that its recovery key opens.
import type { ExportJob } from "../../data/records/administration.ts";
import type { Lane } from "../lane.ts";

type RestoreCardProps = {
  lane: Lane;
  /** An archive that the server still has. */
  readyArchive: ExportJob | undefined;
};

export function RestoreCard(_: RestoreCardProps) {
  return null;
}
